/** The mixed sound of an export, in stretches that follow the pictures: an hour of it would fill the memory. */
import { inBackground, lufsOfBlocks, newChannels, SampleCopier, setLoudness } from '../../../audio/dsp';
import { clamp, dbToGain } from '../../../shell';
import { vMixAudio } from '../operations';
import type { VideoDocument } from '../types';
import type { AudioChoice } from './codecs';
import { primingOf, type Stereo, withoutPriming } from './priming';
import { SOUND_RATE } from './writer';

/** Encoding raises peaks by up to a decibel: in the file they are to stay below −1 dB. */
const CEILING = -2;
/** Up to here the whole sound is levelled at once, which meets the target most exactly. */
const WHOLE_SECONDS = 600;
/** Longer ones would hold up the pictures while they are copied. */
const STRETCH = 10;
/** The limiter has forgotten what was this long ago. */
const MARGIN = 0.5;

/** In samples. */
const lengthOf = (seconds: number) => Math.round(seconds * SOUND_RATE);

/** A project's sound between two times as one. Mixed all at once, an hour would take several times its size. */
export async function mixWhole(
  project: VideoDocument,
  from: number,
  to: number,
  onProgress: (fraction: number) => void,
): Promise<Float32Array[]> {
  const ch = await newChannels(2, lengthOf(to - from));
  const copier = new SampleCopier();
  for (let at = from; at < to; at += STRETCH) {
    const tell = () => onProgress((at - from) / (to - from));
    const part = await vMixAudio(SOUND_RATE, tell, at, Math.min(to, at + STRETCH), project);
    const start = lengthOf(at - from);
    for (const [c, channel] of ch.entries()) {
      await copier.copy(channel, start, part[c]!, 0, Math.min(part[c]!.length, channel.length - start));
    }
  }
  return ch;
}

export class Soundtrack {
  /** The levelled sound of short videos. */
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

  private mix(from: number, to: number, onProgress?: () => void): Promise<Stereo> {
    return vMixAudio(SOUND_RATE, onProgress, from, to, this.project);
  }

  /** Listens to the sound where its loudness is set. `onProgress` gets a fraction and whether it is about loudness. */
  async prepare(
    choice: AudioChoice,
    onProgress: (fraction: number, levelling: boolean) => void,
  ): Promise<void> {
    const { from, to, target } = this;
    onProgress(0, false);
    this.skip = await primingOf(choice, to - from);
    if (target === null) return;
    if (to - from <= WHOLE_SECONDS) await this.levelWhole(target, onProgress);
    else await this.measure(target, onProgress);
  }

  private async levelWhole(target: number, onProgress: (fraction: number, levelling: boolean) => void) {
    const ch = await mixWhole(this.project, this.from, this.to, (fraction) => onProgress(fraction, false));
    onProgress(1, true);
    const [left, right] = await setLoudness({ ch, sr: SOUND_RATE }, target, CEILING);
    this.whole = [left!, right!];
  }

  private async measure(target: number, onProgress: (fraction: number, levelling: boolean) => void) {
    const { from, to } = this;
    const blocks: number[] = [];
    for (let at = from; at < to; at += STRETCH) {
      const tell = () => onProgress((at - from) / (to - from), true);
      const part = await this.mix(at, Math.min(to, at + STRETCH), tell);
      blocks.push(...(await inBackground('loudnessBlocks', [part, SOUND_RATE])));
    }
    const loudness = lufsOfBlocks(blocks);
    if (Number.isFinite(loudness)) this.gain = dbToGain(clamp(target - loudness, -40, 40));
  }

  /** The stretches in order. */
  stretches(): AsyncGenerator<Stereo> {
    return withoutPriming(this.mixed(), this.skip);
  }

  private async *mixed(): AsyncGenerator<Stereo> {
    const { from, to } = this;
    for (let at = from; at < to; at += STRETCH) yield await this.stretch(at, Math.min(to, at + STRETCH));
  }

  /** In samples from the start. */
  private place(t: number): number {
    return lengthOf(t - this.from);
  }

  private async stretch(at: number, end: number): Promise<Stereo> {
    if (this.whole) {
      const [left, right] = this.whole;
      const [start, stop] = [this.place(at), this.place(end)];
      return [left.subarray(start, stop), right.subarray(start, stop)];
    }
    if (this.gain === 1) return this.mix(at, end);
    const before = Math.max(this.from, at - MARGIN);
    const mixed = await this.mix(before, Math.min(this.to, end + MARGIN));
    const [left, right] = await inBackground('limitPeaks', [
      mixed,
      SOUND_RATE,
      CEILING,
      this.gain,
      'between samples',
    ]);
    const start = lengthOf(at - before);
    const stop = start + lengthOf(end - at);
    return [left!.subarray(start, stop), right!.subarray(start, stop)];
  }
}
