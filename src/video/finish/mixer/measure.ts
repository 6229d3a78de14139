/** How loud a mix is, measured piece by piece as if it were whole. */
import { blocksOfSteps, inBackground, lufsOfBlocks, shortTermOfSteps, truePeakDb } from '../../../audio/dsp';
import { MIX_RATE, type MixedPieces, mixPieces } from './pieces';
import type { LoudnessTarget } from './targets';

export interface Loudness {
  /** LUFS; minus infinity for silence. */
  integrated: number;
  /** The loudest three seconds. */
  shortTerm: number;
  /** dBTP. */
  peak: number;
}

/** Samples on each side of a seam that the peaks near it depend on. */
const AROUND = 12;

export async function measureMix(options: MixedPieces): Promise<Loudness> {
  const steps: number[] = [];
  let peak = Number.NEGATIVE_INFINITY;
  let last: Float32Array[] | null = null;
  for await (const ch of mixPieces(options)) {
    const part = await inBackground('measurePart', [ch, options.rate ?? MIX_RATE]);
    steps.push(...part.steps);
    const seam = last?.map((before, c) => Float32Array.of(...before, ...ch[c]!.subarray(0, AROUND)));
    peak = Math.max(peak, part.peak, seam ? truePeakDb(seam) : peak);
    last = ch.map((channel) => channel.slice(-AROUND));
  }
  return { integrated: lufsOfBlocks(blocksOfSteps(steps)), shortTerm: shortTermOfSteps(steps), peak };
}

const NEAR_LU = 1;
const PEAK_SLACK = 0.05;

export const isLoudnessRight = ({ integrated }: Loudness, { lufs }: LoudnessTarget) =>
  Math.abs(integrated - lufs) <= NEAR_LU;
export const isPeakRight = ({ peak }: Loudness, { ceiling }: LoudnessTarget) =>
  Number.isFinite(peak) && peak <= ceiling + PEAK_SLACK;

/** What is wrong with the mix, and what helps. */
export function verdictOf(measured: Loudness, target: LoudnessTarget): string {
  if (!Number.isFinite(measured.integrated)) return 'This mix is silent.';
  const apart = target.lufs - measured.integrated;
  const isLoud = isLoudnessRight(measured, target);
  const isLow = isPeakRight(measured, target);
  if (isLoud && isLow) return 'This mix meets the target.';
  const level = isLoud ? '' : `About ${Math.abs(apart).toFixed(1)} dB too ${apart > 0 ? 'quiet' : 'loud'}. `;
  const peaks = isLow ? '' : `Peaks go ${(measured.peak - target.ceiling).toFixed(1)} dB over. `;
  return `${level}${peaks}Fix it sets the master and turns the limiter on.`;
}

/** Both ends of the master fader. */
export const MASTER_RANGE = [-30, 12] as const;

/** Where the master must stand for a target, in tenths; `short` is what the fader can't give. */
export function masterFor(master: number, measured: Loudness, { lufs }: LoudnessTarget) {
  const [lowest, highest] = MASTER_RANGE;
  const wanted = Math.round((master + lufs - measured.integrated) * 10) / 10;
  const set = Math.max(lowest, Math.min(highest, wanted));
  return { master: set, short: Math.abs(wanted - set) };
}
