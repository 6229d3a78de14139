/** Notes that are played while the song goes round become the current part's. */
import { getAudioContext } from '../../audio/dsp';
import { ksDrawGrid, ksShowPlaying } from './operations';
import { ksSave } from './song';
import { currentPart, KS, ksPlayhead, ksStepSeconds, songSteps } from './state';

interface HeldNote {
  /** The part that was current when the key went down. */
  part: number;
  start: number;
  velocity: number;
  /** On the audio clock. */
  time: number;
}

/** By pitch. */
const ksHeldNotes = new Map<number, HeldNote>();

/** A key has gone down. */
export function holdNote(pitch: number, velocity: number): void {
  const part = currentPart();
  if (!KS.rec || !KS.playing || !part) return;
  releaseNote(pitch);
  const start = Math.round(ksPlayhead()) % songSteps();
  ksHeldNotes.set(pitch, { part: part.id, start, velocity, time: getAudioContext().currentTime });
}

/** A key has gone up. Its note takes the place of one that begins there at the same pitch. */
export function releaseNote(pitch: number): void {
  const held = ksHeldNotes.get(pitch);
  if (!held) return;
  ksHeldNotes.delete(pitch);
  const part = KS.parts.find(({ id }) => id === held.part);
  const room = songSteps() - held.start;
  if (!part || room < 1) return;
  const steps = Math.max(1, Math.round((getAudioContext().currentTime - held.time) / ksStepSeconds()));
  part.notes = part.notes.filter(({ p, s }) => p !== pitch || s !== held.start);
  part.notes.push({
    p: pitch,
    s: held.start,
    l: Math.min(steps, room),
    v: Math.round(held.velocity * 100) / 100,
  });
  ksSave();
  ksDrawGrid();
}

/** Recording ends; so do the notes whose keys are still down. */
export function endTake(): void {
  if (!KS.rec) return;
  for (const pitch of [...ksHeldNotes.keys()]) releaseNote(pitch);
  KS.rec = false;
  ksShowPlaying();
}
