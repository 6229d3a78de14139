/** The markup of the piano roll. Ids are what other rooms find the controls by. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { NOTE_NAMES } from '../../../audio/dsp';
import { button } from '../../../audio/editor';
import {
  byId,
  type Choice,
  counted,
  fieldRow,
  fmtPercent,
  icon,
  isTouchScreen,
  openToolbarMenu,
  optionsHtml,
  queryAll,
  typedValue,
  VIEW_NAMES,
} from '../../../shell';
import { musicBar } from '../../bar';
import { startNewProject } from '../../projects/kinds';
import { CHORD_PROGRESSIONS, type ChordPattern, type ProgressionKey } from '../chords';
import { INSTR, type InstrumentKey } from '../instruments/bank';
import { ksToggleRecord } from '../keyboard';
import { ksImportMidi, ksWriteMidi } from '../midi/files';
import { ksToggleMixer } from '../mixer/mixer';
import { ksDrawGrid, playBeat } from '../operations';
import { ksTogglePlay } from '../playback';
import { ksCanRedo, ksRedo, ksUndo } from '../song';
import { ksStartSongDialog } from '../starter/dialog';
import { ksLongerDialog } from '../starter/longer';
import { ksSaveStems } from '../starter/stems';
import {
  currentPart,
  isPartAudible,
  KS,
  MAX_BPM,
  MAX_PARTS,
  MIN_BPM,
  type PianoRollPart,
  partColour,
  SCALE_LABELS,
  SONG_BARS,
  type SongScale,
} from '../state';
import { gridEvents, zoomTo } from './grid-pointer';
import { isDrumPart, midiNoteName, noteLength, ROLL } from './notes';
import { exportSong, singOver } from './outputs';
import { openPartMenu } from './part-menu';
import {
  endVelocities,
  onKeysPress,
  onRulerClick,
  onRulerKey,
  onVelocityMove,
  onVelocityPress,
} from './side-pointer';
import {
  addPart,
  chooseLength,
  choosePart,
  fillWithChords,
  flip,
  renamePart,
  setBars,
  setInstrument,
  setSong,
  setTempo,
  setVolume,
} from './song-actions';

/**
 * Describes what the pointer code does with a finger; the two have to change together.
 */
const TOUCH_HINT =
  'Tap to add a note, tap it again to delete it. Hold a note, then drag it to move it; at its right end, that changes its length. Hold beside the notes, then drag to select several. Tap the bar numbers to choose where playback starts. Two fingers zoom.';
const HINT =
  'Click to add a note, drag to move, drag the right edge to change its length, click a note again to delete it. Shift-drag to select several, then use the arrow keys, Delete, Ctrl+C, Ctrl+V or Ctrl+D. Ctrl+← and Ctrl+→ go from note to note, Enter adds one. Click the bar numbers to choose where playback starts. Play with the keys A to L (Z and X change octave). Ctrl + scroll zooms.';

/**
 * A control's value is text. Callers turn it into a number themselves, or cast it, which checks
 * nothing at run time.
 */
const textOf = (event: Event) => (event.target as HTMLInputElement | HTMLSelectElement).value;
const isChecked = (event: Event) => (event.target as HTMLInputElement).checked;

/**
 * Builds the controls from the song as it is now; lit-html then changes only the bindings that
 * differ. The pictures on the canvases are not part of this: `ksDrawGrid` paints them, and
 * scrolling calls it because they show only the visible window. The box of the mixer has no
 * bindings, so a later render leaves its `hidden` and its content alone. The ruler's value counts
 * beats from 1: step 6 gives 2.5.
 */
export function keysView(): TemplateResult {
  return html`
  ${musicBar('keys', { title: VIEW_NAMES.keys, actions: fileActions(), primary: exportButton() })}
  <div class="mwork ksed">
    <div class="pane" id="ksBox">
      <div class="tbar">${partsBar()}${songTools()}</div>
      <div id="ksMixer" hidden></div>
      <div id="ksScroll" tabindex="-1" @scroll=${() => ksDrawGrid()} @wheel=${gridEvents.wheel}><div id="ksSize"><div id="ksWindow">
        <i></i>
        <canvas id="ksRuler" tabindex="0" role="slider" aria-label="Where playback starts, in beats"
          aria-valuemin="1" aria-valuemax=${KS.bars * 4} aria-valuenow=${KS.start / 4 + 1}
          @click=${onRulerClick} @keydown=${onRulerKey}></canvas>
        <canvas id="ksKeys" role="img" aria-label="Piano keys. Press one to hear it." @pointerdown=${onKeysPress}></canvas>
        ${grid()}
        <span>Velocity</span>
        <canvas id="ksVel" role="img" aria-label="How hard each note is played" title="Drag to set how hard notes are played (Alt+↑ and Alt+↓ for selected ones)" @pointerdown=${onVelocityPress}
          @pointermove=${onVelocityMove} @pointerup=${endVelocities} @pointercancel=${endVelocities}></canvas>
      </div></div></div>
      ${transport()}
    </div>
    <div class="pane" id="ksSet"><div class="pbody">${songSettings()}${partSettings()}<p class="hint">${isTouchScreen() ? TOUCH_HINT : HINT}</p></div></div>
  </div>`;
}

/**
 * A canvas says nothing to a screen reader, so it poses as a slider whose value is the number of
 * selected notes and whose text describes them. There is no handler for `pointerup` here, since a
 * drag adds its own when it begins. `touch` is an object and not a function because it has to be
 * registered as not passive; otherwise it could not stop the browser from scrolling.
 */
function grid(): TemplateResult {
  const { press, move, menu, touch, release } = gridEvents;
  const notes = currentPart()?.notes ?? [];
  return html`<canvas id="ksGrid" tabindex="0" role="slider" aria-label="Notes of ${currentPart()?.name}: ${notes.length}"
    aria-valuemin="0" aria-valuemax=${notes.length} aria-valuenow=${KS.sel.size} aria-valuetext=${aboutChosen()}
    @pointerdown=${press} @pointermove=${move} @contextmenu=${menu} @touchmove=${touch} @touchend=${release}></canvas>`;
}

/** "C4 at 2.3, 4 steps long", for who can't see it. */
function aboutChosen(): string {
  // A set keeps the order in which notes were added, so `note` is the one selected first.
  const [note, ...others] = KS.sel;
  if (!note) return 'None selected';
  if (others.length > 0) return `${others.length + 1} selected`;
  const { p, s, l } = note;
  // Steps count from 0, bars and beats from 1: step 24 is one bar and 8 steps, which reads 2.3.
  return `${midiNoteName(p)} at ${1 + Math.floor(s / 16)}.${1 + Math.floor((s % 16) / 4)}, ${counted(l, 'step')} long`;
}

function fileActions(): TemplateResult {
  // The menu is given the buttons found at the moment it opens. A button put directly into
  // `ksFile` therefore gets into the menu too, but one nested deeper does not.
  const more = () => openToolbarMenu(byId('ksFileMore'), queryAll<HTMLButtonElement>('#ksFile > .btn'));
  return html`<div id="ksFile">
      ${button('ksNewB', 'plus', 'Start a new, empty song. This one stays saved in Projects.', () => startNewProject('keys'), { cls: 'ghost', label: 'New' })}
      ${button('ksImport', 'open', 'Open a MIDI file from another music program', () => void ksImportMidi(), { cls: 'ghost', label: 'Open MIDI' })}
      ${button('ksMidiOut', 'music', 'Save the notes for another music program', () => void ksWriteMidi(), { cls: 'ghost', label: 'Save MIDI' })}
    </div>
    ${button('ksFileMore', 'dots', 'More', more, { cls: 'ghost' })}`;
}

const exportButton = () =>
  button('ksExport', 'export', 'Export the song as sound (Ctrl+S)', () => void exportSong(), {
    cls: 'primary',
    label: 'Export',
  });

function partsBar(): TemplateResult {
  // `muted` comes from `isPartAudible` and not from the part's own switch. A double click sends
  // its single clicks first, so the part is already the current one when `renamePart` runs, which
  // is why that needs no index.
  const tab = (part: PianoRollPart, index: number) => {
    // `nothing` takes the `aria-current` attribute away altogether on the other tabs.
    const isCurrent = index === KS.cur;
    return html`<button class="kspart ${isCurrent ? 'on' : ''} ${isPartAudible(part) ? '' : 'muted'}"
      style="--part:${partColour(index)}" title="${part.name} (double-click to rename)" aria-current=${isCurrent ? 'true' : nothing}
      @click=${() => choosePart(index)} @dblclick=${() => void renamePart()}><span>${part.name}</span></button>`;
  };
  // At the limit the add button disappears instead of being disabled.
  return html`<div id="ksParts" role="group" aria-label="Parts">${KS.parts.map(tab)}${
    KS.parts.length < MAX_PARTS
      ? html`<button class="btn ghost" id="ksAddPart" title="Add a part" @click=${addPart}>${icon('plus')}Part</button>`
      : nothing
  }</div>`;
}

function songTools(): TemplateResult {
  return html`<div class="kstools">
    ${button('ksMixB', 'mix', 'Volume, pan, reverb and echo for every part', () => ksToggleMixer(), { label: 'Mixer' })}
    ${button('ksLongB', 'loop', 'Repeat a section to make the song longer', ksLongerDialog, { label: 'Longer' })}
    ${button('ksStemB', 'fx_stems', 'Save every part as its own file', () => void ksSaveStems(), { label: 'Stems' })}
    ${button('ksSingB', 'fx_vocal', 'Sends the song to the multitrack so you can record vocals or guitar over it', () => void singOver(), { label: 'Sing over it' })}
  </div>`;
}

/**
 * In steps of a sixteenth, from which the labels follow: 4 steps are a quarter.
 */
const LENGTHS: readonly Choice[] = [
  [1, '1/16'],
  [2, '1/8'],
  [4, '1/4'],
  [8, '1/2'],
  [16, 'Whole'],
];

/**
 * The bar and beat are plain text here, without a binding. `drawRoll` writes the real position
 * into that element, and a render in between doesn't set it back to 1.1. Undo and redo are enabled
 * from the state at render time, so a change to the history shows only after the controls are
 * drawn again.
 */
function transport(): TemplateResult {
  // A note that was drawn may have given another length.
  const length = noteLength();
  // The list needs an entry for the current length, or the menu could not show it. A note drawn 5
  // steps long adds "5/16" at the end, and the entry goes again once a usual length is chosen.
  const lengths: readonly Choice[] = LENGTHS.some(([steps]) => steps === length)
    ? LENGTHS
    : [...LENGTHS, [length, `${length}/16`]];
  // Zooming in and out by the same factor cancels out, except at the limits of `fitCell`: a cell
  // of 50 pixels grows to 60 and not 75, and then shrinks to 40. The buttons give no place, so the
  // middle of the grid stays where it is.
  return html`<div class="transport">
    <output class="tc ${KS.rec ? 'recording' : ''}" id="ksTc" aria-live="off" title="Bar and beat">1.1</output>
    <div class="keys3">
      ${button('ksPlay', KS.playing ? 'stop' : 'play', 'Play or stop (Space)', () => void ksTogglePlay(), { cls: 'play', toggles: true, on: KS.playing })}
      ${button('ksRec', 'mic', 'Record from the computer keyboard or a MIDI keyboard', () => void ksToggleRecord(), { cls: KS.rec ? 'recording' : '', label: 'Record', toggles: true, on: KS.rec })}
    </div>
    <div class="keys3">
      <label for="ksLen">Note</label><select id="ksLen" title="How long new notes are (Alt+← and Alt+→ change selected ones)"
        @change=${(event: Event) => chooseLength(Number(textOf(event)))}>${optionsHtml(lengths, length)}</select>
      ${button('ksUndoB', 'undo', 'Undo (Ctrl+Z)', ksUndo, { cls: 'ghost', disabled: KS.undo.length === 0 })}
      ${button('ksRedoB', 'redo', 'Redo (Ctrl+Shift+Z)', ksRedo, { cls: 'ghost', disabled: !ksCanRedo() })}
      ${button('ksZout', 'zout', 'Zoom out (Ctrl + scroll)', () => zoomTo(KS.cellW / 1.5), { cls: 'ghost' })}
      ${button('ksZin', 'zin', 'Zoom in (Ctrl + scroll)', () => zoomTo(KS.cellW * 1.5), { cls: 'ghost' })}
    </div>
  </div>`;
}

/**
 * A checkbox changes itself when clicked, before any render. `live` compares with what the box
 * really shows and not with the last rendered value, so the box returns to `on` if `set` left the
 * state as it was.
 */
function check(
  id: string,
  label: string,
  title: string,
  on: boolean,
  set: (on: boolean) => void,
): TemplateResult {
  return html`<label class="check" title=${title}><input type="checkbox" id=${id} .checked=${live(on)}
    @change=${(event: Event) => set(isChecked(event))}>${label}</label>`;
}

/**
 * The number field's limits don't keep anyone from typing something else, so `setTempo` gets the
 * raw text. Key and length are numbers in the song and are converted here. "Stay in key" is set
 * directly on `ROLL`, not through a song action: it affects how notes are placed from now on, not
 * those already there. The beat switch shows only if something has provided `playBeat`.
 */
function songSettings(): TemplateResult {
  const bars = SONG_BARS.map((count): Choice => [count, count === 1 ? '1 bar' : `${count} bars`]);
  // The place in the list is the key's value, so the order of `NOTE_NAMES` matters.
  const keys = NOTE_NAMES.map((name, key): Choice => [key, name]);
  return html`<section class="rows" aria-label="Song">
    <h3>Song</h3>
    ${button('ksStyleB', 'fx_enhance', 'Pick a style or describe a song and get a full arrangement', ksStartSongDialog, { label: 'Start a song' })}
    ${fieldRow(
      'Tempo',
      html`<span class="unit"><input type="number" id="ksBpm" min=${MIN_BPM} max=${MAX_BPM} .value=${typedValue(String(KS.bpm))}
        @change=${(event: Event) => setTempo(textOf(event))}>BPM</span>`,
      'ksBpm',
    )}
    ${fieldRow(
      'Key',
      html`<select id="ksKey" @change=${(event: Event) => setSong('key', Number(textOf(event)))}>${optionsHtml(keys, KS.key)}</select>`,
      'ksKey',
    )}
    ${fieldRow(
      'Scale',
      html`<select id="ksScale" @change=${(event: Event) => setSong('scale', textOf(event) as SongScale)}>${optionsHtml(Object.entries(SCALE_LABELS), KS.scale)}</select>`,
      'ksScale',
    )}
    ${fieldRow(
      'Length',
      html`<select id="ksBars" @change=${(event: Event) => setBars(Number(textOf(event)))}>${optionsHtml(bars, KS.bars)}</select>`,
      'ksBars',
    )}
    ${check('ksSnap', 'Stay in key', 'New notes go to the nearest note of the key', ROLL.stayInKey, (on) => {
      ROLL.stayInKey = on;
    })}
    ${playBeat.provided ? check('ksBeat', 'With beat', 'Play the pattern from the beat maker along with your notes', KS.withBeat, (on) => setSong('withBeat', on)) : nothing}
  </section>`;
}

/**
 * The first word goes to `fillWithChords` as the pattern; the second is only what the menu shows.
 */
const CHORDS: readonly (readonly [ChordPattern, string])[] = [
  ['block', 'Held chords'],
  ['pulse', 'Pulsing chords'],
  ['arp', 'Arpeggio'],
  ['bass', 'Bass line'],
];

/**
 * A menu used as a button: each choice fills in chords, and the menu then shows "Add chords…"
 * again. It is disabled for drum parts, where a pitch stands for a drum.
 */
function chordMenu(): TemplateResult {
  const choose = (event: Event) => {
    const list = event.target as HTMLSelectElement;
    // An option's value joins both keys, as in "key:pattern", so neither may contain a colon.
    const [progression, pattern] = list.value.split(':');
    // Back to the first entry, after the choice has been read. Otherwise choosing the same chords
    // twice in a row would send no `change` event.
    list.value = '';
    void fillWithChords(progression as ProgressionKey, pattern as ChordPattern);
  };
  // The group shows the full label. Its options drop everything from the first " (" on, so "Name
  // (details)" becomes "Name: Bass line".
  return html`<select id="ksChords" ?disabled=${isDrumPart(currentPart())} @change=${choose}>
    <option value="">Add chords…</option>
    ${Object.entries(CHORD_PROGRESSIONS).map(
      ([key, { label }]) =>
        html`<optgroup label=${label}>${CHORDS.map(
          ([pattern, name]) =>
            html`<option value="${key}:${pattern}">${label.replace(/ \(.*/, '')}: ${name}</option>`,
        )}</optgroup>`,
    )}
  </select>`;
}

function instrumentMenu(chosen: string | undefined): TemplateResult {
  const entries = Object.entries(INSTR);
  // The last group takes whatever is neither drums nor sampled, so a new instrument appears in the
  // menu even if it has neither mark.
  const groups = [
    ['Drums', entries.filter(([, { drums }]) => drums)],
    ['Recorded instruments', entries.filter(([, { sampled }]) => sampled)],
    ['Synths', entries.filter(([, { drums, sampled }]) => !drums && !sampled)],
  ] as const;
  return html`<select id="ksInst" @change=${(event: Event) => setInstrument(textOf(event) as InstrumentKey)}>${groups.map(
    ([label, instruments]) =>
      html`<optgroup label=${label}>${optionsHtml(
        instruments.map(([key, { name }]) => [key, name] as const),
        chosen,
      )}</optgroup>`,
  )}</select>`;
}

/**
 * Without a current part the controls still render, with volume 0 and both switches off. The
 * slider calls `setVolume` on every movement, and `live` compares with where the user has dragged
 * it, not with the last render. The colour is looked up by the same index as the part's tab, so
 * the two match.
 */
function partSettings(): TemplateResult {
  const part = currentPart();
  const volume = part?.vol ?? 0;
  // The letter is both the button's text and the end of its class: `mute` gives "M" and, when on,
  // `on-m`. `aria-pressed` is written as "true" or "false" and never left out, so that it is
  // announced as a switch even when off.
  const toggle = (id: string, key: 'mute' | 'solo', title: string) => {
    const letter = key === 'mute' ? 'M' : 'S';
    return html`<button class="ms ${part?.[key] ? `on-${letter.toLowerCase()}` : ''}" id=${id} title=${title} aria-label=${title}
      aria-pressed=${String(part?.[key] === true)} @click=${() => flip(key)}>${letter}</button>`;
  };
  return html`<section class="rows" aria-label="Part" style="--part:${partColour(KS.cur)}">
    <h3 class="kspartname"><span>${part?.name}</span>${toggle('ksMute', 'mute', 'Mute this part')}${toggle('ksSolo', 'solo', 'Solo this part')}
      ${button('ksMore', 'dots', 'Part options', openPartMenu, { cls: 'ghost' })}</h3>
    ${fieldRow('Instrument', instrumentMenu(part?.inst), 'ksInst')}
    <div class="field"><div class="frow"><label for="ksVol">Vol</label><output id="ksVol-o">${fmtPercent(volume)}</output></div>
      <input type="range" id="ksVol" min="0" max="1.2" step="0.02" .value=${live(String(volume))}
        @input=${(event: Event) => setVolume(Number(textOf(event)))}></div>
    ${fieldRow('Chords', chordMenu(), 'ksChords')}
  </section>`;
}
