/** Draws chord progressions that sound good, plays them, and hands them on. */
import './chords.css';
import { html } from 'lit-html';
import * as v from 'valibot';
import { getAudioContext } from '../../audio/dsp';
import { type Sequence, startSequence } from '../../music';
import {
  clamp,
  type DialogHandle,
  icon,
  openDialog,
  readSetting,
  saveBlob,
  showToast,
  stopOtherPlayers,
  writeSetting,
} from '../../shell';
import { qtChips, qtRow } from '../frame';
import { qtMidi } from './midi';
import { type ChordPlayer, chordPlayer } from './player';
import { CHORD_MOODS, type ChordMode, type ChordMood, newProgression } from './progressions';
import { chordsToPianoRoll } from './song';
import { type ChordLevel, FLAT_NAMES, keyName, qtChordList, SHARP_NAMES, type SpelledChord } from './spelling';

const SETTING = 'velmoran.chords';
const TEMPO = { least: 40, most: 200, usual: 90 } as const;
const MODES = [
  ['major', 'Major'],
  ['minor', 'Minor'],
] as const;
const LEVELS = [
  ['triad', 'Simple'],
  ['seventh', 'With 7ths'],
  ['rich', 'Rich (9ths)'],
] as const;
/** How long a chord sounds that was pressed. */
const TOUCH_SECONDS = 1.4;
const COPIED_MS = 1200;

/**
 * A stored value that isn't among the choices becomes the usual one, and the other settings are
 * kept.
 */
const choiceOf = <T extends string>(choices: readonly (readonly [T, string])[], usual: T) =>
  v.fallback(v.picklist(choices.map(([value]) => value)), usual);

/**
 * Every field has a fallback, so parsing an empty object gives the complete defaults.
 */
const settings = v.object({
  key: v.fallback(v.pipe(v.number(), v.integer(), v.minValue(0), v.maxValue(11)), 0),
  mode: choiceOf<ChordMode>(MODES, 'major'),
  mood: choiceOf<ChordMood>(CHORD_MOODS, 'pop'),
  level: choiceOf<ChordLevel>(LEVELS, 'triad'),
  bpm: v.fallback(v.pipe(v.number(), v.minValue(TEMPO.least), v.maxValue(TEMPO.most)), TEMPO.usual),
});

/**
 * The set leaves one name where both spellings are the same, as for C.
 */
const keyLabel = (key: number) => [...new Set([SHARP_NAMES[key], FLAT_NAMES[key]])].join(' / ');

/**
 * The choices are stored and come back next time; the progression, the locks and the sound belong
 * to this one dialog.
 */
export function qtChords(): void {
  const chosen = readSetting(SETTING, settings, v.parse(settings, {}));
  const locked = new Set<number>();
  let progression = newProgression(chosen.mode, chosen.mood, '', locked);
  let player: ChordPlayer | null = null;
  let loop: Sequence | null = null;
  let sounding = -1;
  let silence = 0;
  let isCopied = false;
  let dialog: DialogHandle | null = null;

  // Before the dialog is there, and after it has closed, this does nothing.
  const draw = () => dialog?.update();
  // Worked out anew at each call, so a running loop takes up another key or level at its next bar.
  const chords = () => qtChordList(chosen.key, chosen.mode, progression, chosen.level);
  const title = () => `${keyName(chosen.key, chosen.mode)} ${chosen.mode}`;

  const sound = ({ notes, bass }: SpelledChord, time: number, seconds: number, bassVelocity: number) => {
    // The player is made at the first sound and then kept for as long as the dialog is open.
    player ??= chordPlayer();
    for (const note of notes) player.note(note, time, seconds);
    player.note(bass, time, seconds, bassVelocity);
  };
  const stop = () => {
    // The loop ends before the player is silenced, so that it can't add another bar afterwards.
    loop?.stop();
    loop = null;
    player?.stop();
    clearTimeout(silence);
    sounding = -1;
    draw();
  };
  const play = () => {
    stopOtherPlayers('chords');
    stop();
    let next = 0;
    // Called once for each bar, it returns the time of the next. A missed bar still moves on to
    // the next chord but makes no sound, so the progression keeps its place.
    loop = startSequence((time, missed) => {
      // Four beats: at 120 BPM a bar takes 2 seconds, and the chord sounds for 1.92 of them,
      // ending just before the next.
      const bar = 240 / chosen.bpm;
      const all = chords();
      sounding = next % all.length;
      next = sounding + 1;
      if (!missed) sound(all[sounding]!, time, 0.96 * bar, 0.7);
      draw();
      return time + bar;
    });
    draw();
  };
  const touch = (i: number) => {
    stopOtherPlayers('chords');
    // The start lies a little ahead of the clock, so that it isn't already past when the notes are
    // set up.
    sound(chords()[i]!, getAudioContext().currentTime + 0.03, TOUCH_SECONDS, 0.6);
    // While the loop runs, it decides which card is lit. Otherwise the card goes dark when its
    // chord ends, and an earlier timer is cleared so that it can't put out the new card too soon.
    if (!loop) {
      sounding = i;
      clearTimeout(silence);
      silence = window.setTimeout(() => {
        sounding = -1;
        draw();
      }, 1000 * TOUCH_SECONDS);
    }
    draw();
  };
  /** Also while it plays: the new chords begin at once. */
  const renew = () => {
    // The old progression goes in so that another comes out, and the locked places keep their
    // chords.
    progression = newProgression(chosen.mode, chosen.mood, progression, locked);
    if (loop) play();
    else draw();
  };
  const choose = (change: Partial<typeof chosen>) => {
    Object.assign(chosen, change);
    writeSetting(SETTING, chosen);
    // Locks are places in the old progression and mean nothing in another mode or mood, so they go
    // along with it. Key, level and tempo keep the chords that were drawn.
    if ('mode' in change || 'mood' in change) {
      locked.clear();
      progression = '';
      renew();
    } else {
      draw();
    }
  };
  const copy = async () => {
    const names = chords()
      .map(({ name }) => name)
      .join(' – ');
    try {
      await navigator.clipboard.writeText(names);
    } catch {
      // When the clipboard refuses, the names are shown instead, and the button doesn't claim to
      // have copied them.
      showToast(names);
      return;
    }
    isCopied = true;
    draw();
    setTimeout(() => {
      isCopied = false;
      draw();
    }, COPIED_MS);
  };
  const lock = (i: number) => {
    // Deleting tells whether the place was locked; if it wasn't, it is now.
    if (!locked.delete(i)) locked.add(i);
    draw();
  };

  // The small line takes each note modulo 12, so 57 becomes 9, an A. It leaves out the bass, which
  // is played as well.
  const card = ({ name, rom, notes }: SpelledChord, i: number) => {
    const isLocked = locked.has(i);
    return html`<div class="qtcard ${sounding === i ? 'on' : ''}">
      <button class="play" aria-label="Play ${name}" @click=${() => touch(i)}>
        <b>${name}</b><span>${rom}</span><small>${notes.map((note) => SHARP_NAMES[note % 12]).join(' ')}</small></button>
      <button class="btn ghost icon sm lock" aria-pressed=${isLocked} aria-label="Keep ${name}"
        title="Keep this chord when you make a new progression" @click=${() => lock(i)}>${icon(isLocked ? 'lock' : 'unlock')}</button>
    </div>`;
  };

  // The tempo is rounded and held between 40 and 200: 250 becomes 200, and an empty field 90. It
  // is also written straight into the field, since lit-html leaves a value alone that is the same
  // as at the last drawing. A running loop starts again from the first chord.
  const body = () => html`<div class="qt">
    ${qtRow(
      'Key',
      html`<div class="qtchips"><select id="qtKey" class="qtkey" @change=${(event: Event) =>
        choose({ key: Number((event.target as HTMLSelectElement).value) })}>
        ${SHARP_NAMES.map((_, key) => html`<option value=${key} ?selected=${key === chosen.key}>${keyLabel(key)}</option>`)}
      </select>${qtChips('Mode', MODES, chosen.mode, (mode) => choose({ mode }))}</div>`,
      'qtKey',
    )}
    ${qtRow(
      'Mood',
      qtChips('Mood', CHORD_MOODS, chosen.mood, (mood) => choose({ mood })),
    )}
    ${qtRow(
      'Chords',
      qtChips('Chords', LEVELS, chosen.level, (level) => choose({ level })),
    )}
    <div class="qtcards">${chords().map(card)}</div>
    <p class="qtinfo" role="status"><b>${title()}</b><span>${progression}</span></p>
    <div class="btnrow qtbeat"><div class="btnrow qtsound">
      <button class="btn" id="qtNew" @click=${renew}>${icon('loop')}New progression</button>
      <button class="btn" id="qtPlay" aria-pressed=${loop !== null} @click=${() => (loop ? stop() : play())}>${
        loop ? html`${icon('stop')}Stop` : html`${icon('play')}Play`
      }</button></div>
      <label class="qtnum">Tempo <input type="number" id="qtBpm" min=${TEMPO.least} max=${TEMPO.most} .value=${String(chosen.bpm)}
        @change=${(event: Event) => {
          const field = event.target as HTMLInputElement;
          const bpm = clamp(Math.round(Number(field.value)) || TEMPO.usual, TEMPO.least, TEMPO.most);
          field.value = String(bpm);
          choose({ bpm });
          if (loop) play();
        }}> BPM</label>
    </div>
  </div>`;

  dialog = openDialog({
    title: 'Chord progression generator',
    workshop: true,
    sub: 'Pick a key and a mood and get chord progressions that sound good, with smooth voicings. Play them, then take them to the piano roll or your DAW.',
    width: 640,
    body,
    // A function, so that each call reads isCopied anew and the label can change for a moment.
    buttons: () => [
      { label: isCopied ? 'Copied' : 'Copy chords', cls: 'left', onClick: () => void copy() },
      {
        label: 'Download MIDI',
        onClick: () =>
          void saveBlob(`Chords in ${title()}.mid`, qtMidi(chords(), chosen.bpm, `${title()} ${chosen.mood}`)),
      },
      {
        label: 'Open in the piano roll',
        cls: 'primary',
        onClick: (close) => {
          const song = { chords: chords(), key: chosen.key, mode: chosen.mode, bpm: chosen.bpm };
          close();
          void chordsToPianoRoll(song);
        },
      },
    ],
    onClose: () => {
      // Forgotten before stop is called, since stop draws and the closed dialog must not be
      // updated.
      dialog = null;
      stop();
    },
  });
}
