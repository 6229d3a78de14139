/** The key that somebody sings in. */
import { toChannels } from '../basics/channels';
import { type KeyEstimate, keyOf } from '../music/key';
import { LISTEN_SECONDS } from '../music/tempo';
import type { Channels } from '../types';
import { inBackground } from '../work/background';
import type { NoteSegment } from './notes';
import { inScale, SCALE_STEPS } from './retune';

/** How much of a recording is listened to when telling a voice from a song. */
const FIRST_SECONDS = 40;

const firstSeconds = (ch: Channels, sr: number, seconds: number) =>
  ch.map((channel) => channel.subarray(0, Math.round(seconds * sr)));

/** Whether music sounds with the voice. */
export async function isSungToMusic(ch: Channels, sr: number, signal?: AbortSignal): Promise<boolean> {
  return (await inBackground('hearSinging', [firstSeconds(ch, sr, FIRST_SECONDS), sr], signal)).song;
}

/** A scale that lacks a sung note would put that one out of tune: this counts more than how well the key fits else. */
const HAS_ALL = 2;

/** By how long each note is sung. In the sound itself, a voice's overtones would count as notes. */
export function keyOfNotes(notes: readonly NoteSegment[]): KeyEstimate {
  const sung = new Float64Array(12);
  for (const { k0, k1, t } of notes) sung[t % 12]! += k1 - k0;
  const all = sung.reduce((sum, frames) => sum + frames, 0) || 1;
  return keyOf(sung, (tonic, mode) => {
    const inside = sung.reduce(
      (sum, frames, note) => sum + (inScale(note, tonic, SCALE_STEPS[mode]) ? frames : 0),
      0,
    );
    return (HAS_ALL * inside) / all;
  });
}

/** Music tells its key better than the voice over it. */
export async function keyOfSinging(
  ch: Channels,
  sr: number,
  { notes, toMusic }: { notes: readonly NoteSegment[]; toMusic: boolean },
  signal?: AbortSignal,
): Promise<KeyEstimate> {
  if (!toMusic) return keyOfNotes(notes);
  const [mono] = toChannels(firstSeconds(ch, sr, LISTEN_SECONDS), 1);
  return inBackground('detectKey', [mono!, sr], signal);
}
