import { buffersOf } from '../../../shell';
import type { Channels } from '../types';
import { copyChannels } from '../work/copy-samples';
import { runJob } from '../work/pool';
import type { PitchMove } from './psola';

/** New channels of the same length, each moment of the melody moved by its semitones. */
export async function resynthesizePitch(
  channels: Channels,
  sr: number,
  move: PitchMove,
  progress?: (fraction: number) => void,
  signal?: AbortSignal,
): Promise<Channels> {
  const ch = await copyChannels(channels);
  return runJob('movePitch', { ch, sr, move }, { onProgress: progress, signal, transfer: buffersOf(ch) });
}
