/** Music's beat: finding it, cutting to it, pulsing on it. */
import { inBackground, mixToMono, type TempoEstimate } from '../../../audio/dsp';
import { showToast, withBusy } from '../../../shell';
import { SourceEdge } from '../edit/edge';
import { editMainTrack } from '../edit/follow-clips';
import { isImageClip, mediaOf, sourceLength } from '../items';
import { decodeAudioRange } from '../media/sound/sound-range';
import { edit, UNDO_ACTION } from '../project/undo';
import { beatTimes, itemDur, transitionOverlap, v1Starts } from '../time';
import type { MainClip, SoundItem, VideoDocument } from '../types';
import { defaultEffects, VX } from '../vx';

/** The beat doesn't change after that long, and more would take long to hear. */
const LISTEN_SECONDS = 240;
/** No clip gets shorter than this to meet a beat. */
const SHORTEST = 0.4;
const PULSE = 0.5;

export async function findBeats(item: SoundItem): Promise<TempoEstimate | null> {
  const media = mediaOf(item);
  const sound = media && (await decodeAudioRange(media, 0, Math.min(media.duration, LISTEN_SECONDS)));
  if (!sound) return null;
  return inBackground('estimateTempo', [mixToMono(sound.ch), sound.sr]);
}

/** Makes an item's beat known, and with "fit" cuts the clips to it. */
export async function vBeats(item: SoundItem, mode?: 'fit', every = 2): Promise<void> {
  if (!item.beats) {
    let found: TempoEstimate | null;
    try {
      found = await withBusy('Finding the beat', () => findBeats(item));
    } catch {
      showToast("Couldn't read this sound.", 'warn');
      return;
    }
    const current = VX.audio.find((sound) => sound.id === item.id);
    if (!found || !current) {
      if (current) showToast("Couldn't find a steady beat.", 'warn');
      return;
    }
    const { bpm, beat0 } = found;
    edit(() => Object.assign(current, { beats: { bpm, beat0 }, beatSnap: true }));
    showToast(`${Math.round(bpm)} BPM. Edges now snap to the beat.`);
    item = current;
  }
  if (mode === 'fit') vFitToBeat(item, every);
}

/** Moves the end of each clip but the last onto the beat that is nearest to it; answers how many were moved. */
function fitToBeat(beats: readonly number[], project: VideoDocument): number {
  return project.v1.slice(0, -1).filter((clip, i) => endOnBeat(clip, i, beats, project)).length;
}

/**
 * Cuts the clips to every so many beats of a song. In the open project that is a step to undo, and the user is told; a
 * document that is given is only changed.
 */
export function vFitToBeat(item: SoundItem, every: number, project?: VideoDocument): void {
  if (project) {
    fitToBeat(beatTimes(item, every), project);
    return;
  }
  if (!item.beats || VX.v1.length < 2) {
    showToast('Add at least two clips to the main track first.');
    return;
  }
  const beats = beatTimes(item, every);
  if (beats.length === 0) return;
  const isChanged = editMainTrack(() => fitToBeat(beats, VX) > 0, { sounds: 'stay' });
  const each = every === 1 ? 'every beat' : `every ${every} beats`;
  if (isChanged) showToast(`Cuts moved onto the beat (${each})`, '', UNDO_ACTION);
  else showToast('Cuts already sit on the beat');
}

function endOnBeat(clip: MainClip, index: number, beats: readonly number[], project: VideoDocument): boolean {
  // A ramp or a backward clip ends with another part of its source; its length is the user's own.
  if (clip.ramp || (clip.rev && !isImageClip(clip, project))) return false;
  const start = v1Starts(project)[index] ?? 0;
  const overlap = transitionOverlap(index, project);
  const speed = clip.speed || 1;
  const end = start + (clip.out - clip.in) / speed - overlap;
  const near = beats
    .filter((beat) => beat > start + SHORTEST)
    .sort((a, b) => Math.abs(a - end) - Math.abs(b - end));
  const longest = isImageClip(clip, project) ? Number.POSITIVE_INFINITY : sourceLength(clip, project);
  for (const beat of near) {
    const length = beat - start + overlap;
    const out = clip.in + length * speed;
    if (length <= SHORTEST || out > longest + 0.001) continue;
    const moved = Math.abs(out - clip.out) > 0.001;
    new SourceEdge(clip, 'r', project).grow(length - itemDur(clip), SHORTEST);
    return moved;
  }
  return false;
}

/** Makes sure that the music's beat is known, for effects that follow it. */
export async function ensureBeats(): Promise<void> {
  if (VX.audio.some((sound) => sound.beats)) return;
  const [longest] = VX.audio
    .filter((sound) => mediaOf(sound)?.kind === 'audio')
    .sort((a, b) => b.out - b.in - (a.out - a.in));
  if (longest) await vBeats(longest);
  else showToast('Add music to pulse on its beat. Until then it pulses at 120 BPM.', 'tip');
}

export const isPulsing = () => VX.v1.some((clip) => clip.efx?.pulse);

export async function vBeatPulse(): Promise<void> {
  if (VX.v1.length === 0) {
    showToast('Add clips to the main track first.');
    return;
  }
  const on = !isPulsing();
  if (on) await ensureBeats();
  edit(() => {
    for (const clip of VX.v1) clip.efx = { ...defaultEffects(), ...clip.efx, pulse: on ? PULSE : 0 };
  });
  showToast(on ? 'The video now pulses on every beat' : 'Beat pulse removed', '', UNDO_ACTION);
}
