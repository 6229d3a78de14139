/** The mixed sound of an export, in stretches that follow the pictures: an hour of it would fill the memory. */
import {
  limitPeaks,
  loudnessBlocks,
  lufsOfBlocks,
  normalizeLoudness,
  probeAacPriming,
} from '../../../audio/dsp';
import { clamp, dbToGain } from '../../../shell';
import { vMixAudio } from '../operations';
import type { VideoDocument } from '../types';
import type { AudioChoice } from './codecs';
import { SOUND_RATE } from './writer';

type Stereo = readonly [left: Float32Array, right: Float32Array];

const CEILING = -1;
/** Up to here the whole sound is levelled at once, which meets the target most exactly. */
const WHOLE_SECONDS = 600;
const STRETCH = 30;
/** The limiter has forgotten what was this long ago. */
const MARGIN = 0.5;

export class Soundtrack {
  private whole: Stereo | null = null;
  private gain = 1;
  /** Samples that the encoder puts in front by itself, and that are therefore left out. */
  private skip = 0;

  constructor(
    private readonly project: VideoDocument,
    private readonly from: number,
    private readonly to: number,
    private readonly target: number | null,
  ) {}

  private mix(from: number, to: number, onProgress?: (fraction: number) => void): Promise<Stereo> {
    return vMixAudio(SOUND_RATE, onProgress, from, to, this.project);
  }

  /** Mixes short sounds and measures long ones. `onProgress` gets a fraction and whether it is about loudness. */
  async prepare(
    { codec }: AudioChoice,
    onProgress: (fraction: number, levelling: boolean) => void,
  ): Promise<void> {
    const { from, to, target } = this;
    if (codec.startsWith('mp4a')) {
      const prime = await probeAacPriming(SOUND_RATE);
      if (prime > 0 && (to - from) * SOUND_RATE > 8 * prime) this.skip = prime;
    }
    if (to - from <= WHOLE_SECONDS) {
      this.whole = await this.mix(from, to, (fraction) => onProgress(fraction, false));
      if (target === null) return;
      onProgress(1, true);
      const even = normalizeLoudness(this.whole, SOUND_RATE, target, CEILING);
      if (even?.[0] && even[1]) this.whole = [even[0], even[1]];
      return;
    }
    if (target === null) return;
    const blocks: number[] = [];
    for (let at = from; at < to; at += STRETCH) {
      blocks.push(...loudnessBlocks(await this.mix(at, Math.min(to, at + STRETCH)), SOUND_RATE));
      onProgress((at - from) / (to - from), true);
    }
    const loudness = lufsOfBlocks(blocks);
    if (Number.isFinite(loudness)) this.gain = dbToGain(clamp(target - loudness, -40, 40));
  }

  /** The stretches in order. */
  async *stretches(): AsyncGenerator<Stereo> {
    const { from, to } = this;
    for (let at = from; at < to; at += STRETCH) {
      const end = Math.min(to, at + STRETCH);
      const [left, right] = await this.stretch(at, end);
      const start = at === from ? this.skip : 0;
      yield [left.subarray(start), right.subarray(start)];
    }
    // What was left out in front is missing at the end.
    if (this.skip > 0) yield [new Float32Array(this.skip), new Float32Array(this.skip)];
  }

  private async stretch(at: number, end: number): Promise<Stereo> {
    const place = (t: number) => Math.round((t - this.from) * SOUND_RATE);
    if (this.whole) {
      const [left, right] = this.whole;
      return [left.subarray(place(at), place(end)), right.subarray(place(at), place(end))];
    }
    if (this.gain === 1) return this.mix(at, end);
    const before = Math.max(this.from, at - MARGIN);
    const mixed = await this.mix(before, Math.min(this.to, end + MARGIN));
    const raised = mixed.map((channel) => channel.map((sample) => sample * this.gain));
    const [left, right] = limitPeaks(raised, SOUND_RATE, CEILING);
    const start = Math.round((at - before) * SOUND_RATE);
    const stop = start + Math.round((end - at) * SOUND_RATE);
    return [left!.subarray(start, stop), right!.subarray(start, stop)];
  }
}
