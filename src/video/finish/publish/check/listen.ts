/** What the check hears: how loud the video is, and when it begins to sound. */
import { blocksOfSteps, inBackground, lufsOfBlocks } from '../../../../audio/dsp';
import { gainToDb, quantile } from '../../../../shell';
import { VX, vDuration } from '../../../core';
import { mixPieces } from '../../mixer/pieces';

const RATE = 24_000;
/** 20 ms. */
const BLOCK = 480;
const QUIETEST = -50;
const USUAL_THRESHOLD = -40;

export interface Heard {
  /** LUFS; minus infinity for silence. */
  loudness: number;
  /** Decibels of the largest sample. */
  peak: number;
  /** Seconds before something is heard. */
  silentStart: number;
}

/** Seconds until a block is as loud as the video's quieter parts. */
export function silentStart(levels: readonly number[]): number {
  const heard = levels.filter((level) => level > QUIETEST);
  const threshold = heard.length > 0 ? quantile(heard, 0.3) - 6 : USUAL_THRESHOLD;
  const first = levels.findIndex((level) => level >= threshold);
  return ((first < 0 ? levels.length : first) * BLOCK) / RATE;
}

function blockLevels(channel: Float32Array): number[] {
  return Array.from({ length: Math.floor(channel.length / BLOCK) }, (_, block) => {
    let energy = 0;
    for (const sample of channel.subarray(block * BLOCK, (block + 1) * BLOCK)) energy += sample * sample;
    return 10 * Math.log10(energy / BLOCK + 1e-12);
  });
}

/** Mixes the project stretch by stretch. `onProgress` may throw to stop it. */
export async function hearProject(onProgress: (fraction: number) => void): Promise<Heard> {
  const steps: number[] = [];
  const levels: number[] = [];
  let highest = 0;
  for await (const ch of mixPieces({ project: VX, from: 0, to: vDuration(), rate: RATE, onProgress })) {
    levels.push(...blockLevels(ch[0]!));
    for (const channel of ch) {
      for (const sample of channel) highest = Math.max(highest, Math.abs(sample));
    }
    steps.push(...(await inBackground('measurePart', [ch, RATE])).steps);
  }
  return {
    loudness: lufsOfBlocks(blocksOfSteps(steps)),
    peak: gainToDb(highest),
    silentStart: silentStart(levels),
  };
}
