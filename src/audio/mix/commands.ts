/** What the buttons and the track menu do to the mix. */
import { dbToGain, hintText, pickFiles, SOUND_FILES, showToast } from '../../shell';
import { NEEDS_CREDIT, soundLibrary } from '../dsp';
import { prepareDucking } from './graph';
import { mixEdited, toastWithUndo } from './history';
import { mixReady, renderMixRows, saveMixSoon } from './operations';
import { followSliders, playFrom, restartMix } from './playback';
import { type MixTrack, MX } from './state';
import { addMixFiles, makeVoice, mxAdd, tracksAdded, useTake } from './tracks';

/** After a change that the running sound has to be built anew for. */
export function heardChange(): void {
  mixEdited();
  // A playing graph is built from copies of the tracks, so a changed flag or trim is heard only
  // once a new one is built.
  restartMix();
}

/**
 * In dB; 0 leaves the sound as it is, and -6 about halves it.
 */
export function setGain(track: MixTrack, gain: number): void {
  track.gain = gain;
  sliderMoved(track);
}

export function setPan(track: MixTrack, pan: number): void {
  track.pan = pan;
  sliderMoved(track);
}

/**
 * Adds no step to undo, since a drag calls this many times; the next mixEdited takes the whole
 * move as one step.
 */
function sliderMoved(track: MixTrack): void {
  followSliders(track, dbToGain(track.gain));
  renderMixRows();
  saveMixSoon();
}

/** An empty name leaves the old one. */
export function renameTrack(track: MixTrack, name: string): void {
  // A name of blanks is empty once trimmed. The text of the mix then stays the same, and mixEdited
  // adds no step for it.
  track.name = name.trim() || track.name;
  mixEdited();
}

export function toggleMute(track: MixTrack): void {
  track.mute = !track.mute;
  heardChange();
}

export function toggleSolo(track: MixTrack): void {
  track.solo = !track.solo;
  heardChange();
}

export async function chooseVoice(track: MixTrack): Promise<void> {
  makeVoice(track);
  mixEdited();
  // Measures the voice in slices; without this, the restart would do it in one go and hold up the
  // page.
  await prepareDucking();
  restartMix();
}

export async function toggleDucking(): Promise<void> {
  MX.duck = !MX.duck;
  const first = MX.tracks[0];
  // Comes before mixEdited, so that one undo takes back both the switch and the voice it picked.
  // An empty mix stays without a voice.
  if (MX.duck && first && !MX.tracks.some((track) => track.voice)) makeVoice(first);
  const voice = MX.tracks.find((track) => track.voice);
  mixEdited();
  const name = voice ? `“${voice.name}”` : 'the voice track';
  showToast(MX.duck ? `Auto-duck on: other tracks get quieter while ${name} plays` : 'Auto-duck off');
  await prepareDucking();
  restartMix();
}

/** Only one volume line is edited at a time. */
export function toggleVolumeLine(track: MixTrack): void {
  const editing = !track.envShow;
  // Steps leave envShow out, so drawing the rows is enough here.
  for (const other of MX.tracks) other.envShow = editing && other === track;
  renderMixRows();
  if (editing) {
    showToast(
      hintText(
        'Click the yellow line to add a point. Drag points up or down. Double-click a point to remove it.',
      ),
    );
  }
}

export function chooseTake(track: MixTrack, index: number): void {
  useTake(track, index);
  heardChange();
}

export function dropOtherTakes(track: MixTrack): void {
  // The track's own sound and trim stay as they are, so nothing has to restart.
  track.takes = null;
  track.take = 0;
  mixEdited();
  showToast('Kept the take you are using');
}

/** The copy stands right below its track. Both use the same channels, which nobody changes. */
export async function duplicateTrack(track: MixTrack): Promise<void> {
  const copy = await mxAdd(track.ch, MX.sr, `${track.name} copy`, {
    in: track.in,
    out: track.out,
    offset: track.offset,
    gain: track.gain,
    pan: track.pan,
    fin: track.fin,
    fout: track.fout,
    env: track.env,
    fx: track.fx && { ...track.fx },
    group: track.group,
    credits: track.credits,
    voice: false,
    from: track.from,
  });
  // Taken out first, so that it isn't listed twice: a copy of A in A, B, C goes in at index 1,
  // which gives A, copy, B, C.
  MX.tracks = MX.tracks.filter((other) => other !== copy);
  MX.tracks.splice(MX.tracks.indexOf(track) + 1, 0, copy);
  heardChange();
}

export function removeTrack(track: MixTrack): void {
  // A menu may still hold a track that is gone; going on would offer to undo some other step.
  if (!MX.tracks.includes(track)) return;
  MX.tracks = MX.tracks.filter((other) => other !== track);
  if (track.voice && MX.tracks[0]) makeVoice(MX.tracks[0]);
  heardChange();
  // Must follow heardChange, because the offer is tied to the newest step.
  toastWithUndo(`Removed “${track.name}”`);
}

export async function chooseMixFiles(): Promise<void> {
  await addMixFiles(await pickFiles({ accept: SOUND_FILES }));
}

/** Opens the free sounds; the chosen one starts at the cursor. */
export function chooseSound(): void {
  soundLibrary({
    tab: 'music',
    onAdd: async ({ ch, sr }, name, _kind, _file, credit) => {
      await mixReady();
      // Asked before mxAdd, which ends the emptiness.
      const wasEmpty = MX.tracks.length === 0;
      await mxAdd(ch, sr, name, {
        offset: wasEmpty ? 0 : MX.cursor,
        voice: false,
        ...(credit && { credits: [credit] }),
      });
      tracksAdded(wasEmpty);
      restartMix();
      showToast(`“${name}” added as a track${credit ? `. ${NEEDS_CREDIT}` : ''}`);
    },
  });
}

/** The cursor and the view go to the beginning; what plays goes on from there. */
export function goToStart(): void {
  // The view is no part of a step, so this can't be undone.
  MX.viewStart = 0;
  playFrom(0);
}
