/** What the sound workers do. The same jobs run on the page's thread where there are no workers. */
import { buffersOf, Failure, type JobTools, transfer } from '../../../shell';
import { mixToMono } from '../basics/channels';
import type { SoundPart } from '../decode/long';
import { decodeWav } from '../decode/wav-reader';
import { type PassageWorkName, passageWork, type WholeWorkName, wholeWork } from '../effects/sums/table';
import type { Passage, Work } from '../effects/sums/types';
import { encodeFrames, type FlacBits } from '../encode/flac/frames';
import type { Mp3Sound } from '../encode/mp3/lame';
import { wavSamples } from '../encode/wav';
import type { WavBits } from '../encode/wav-header';
import { type CentreWindow, takeCentre } from '../kernels/centre';
import { type ClickWindow, removeClicks } from '../kernels/clicks';
import { type EssWindow, softenEss } from '../kernels/de-ess';
import { closeGate, type Gating } from '../kernels/gate';
import { normalizeLoudness } from '../kernels/limiter';
import { gateNoise, hopEnergies, type NoiseWindow, powerSum, quietFrames } from '../kernels/noise';
import { type ResampleWindow, readAt } from '../kernels/resample';
import { type BoxWindow, changeBox } from '../kernels/spectral-box';
import { layGrains, type StretchWindow } from '../kernels/stretch';
import type { Excerpt } from '../kernels/window';
import { type DenoiseWindow, denoiseWindow } from '../models/small-denoiser';
import { type PitchMove, psolaShift } from '../singing/psola';
import { type Library, library } from './library';
import { giveBack } from './memory';

/** Copies that the page has given away, so that they may be changed. */
interface Given {
  ch: readonly Float32Array[];
  sr: number;
}

/**
 * `ch` and `start` are left out because `effectPassage` takes both from the excerpt.
 */
interface EffectWindow extends Omit<Passage, 'ch' | 'start'> {
  name: PassageWorkName;
  sound: Excerpt;
  /**
   * Counted on the same scale as `sound.start`, not from the excerpt's first sample.
   */
  from: number;
  to: number;
}

/** Work that makes new samples from an excerpt, whose memory stays here for the next ones. */
function making<W extends { sound: Excerpt }>(work: (window: W) => readonly Float32Array[]) {
  return (window: W) => {
    const made = work(window);
    // `made` must not share memory with the excerpt: a buffer kept here for `borrow` can't also be
    // sent away.
    giveBack(window.sound.ch);
    return transfer(made, buffersOf(made));
  };
}

/** What work has found in an excerpt, whose memory goes back to the page for the next one. */
const found = <T>(value: T, spare: readonly Float32Array[]) => transfer({ value, spare }, buffersOf(spare));

/** The encoder is large, and most sound is never saved as MP3. */
async function lame() {
  try {
    // Later calls in the same thread get the module that is already loaded.
    return await import('../encode/mp3/lame');
  } catch (error) {
    // `runJob` passes this code on unchanged; it doesn't count as a broken thread, so the pool
    // stays in use.
    throw new Failure('no-mp3-encoder', { cause: error });
  }
}

/**
 * Each key is a job name for `runJob`, which hands over one input and the tools; whatever a job
 * needs must fit into that input.
 */
export const soundJobs = {
  silence(length: number) {
    // A new array is zero already. Writing to it makes this thread, not the page, touch the memory
    // first, which is what `newChannels` wants.
    const made = new Float32Array(length).fill(0);
    return transfer(made, [made.buffer]);
  },
  hopEnergies: ({ sound, hop }: { sound: Excerpt; hop: number }) => found(hopEnergies(sound, hop), sound.ch),
  // Needs only the energies, so there is no excerpt whose memory would have to go back.
  quietFrames: ({ energies, length, size }: { energies: Float64Array; length: number; size: number }) =>
    quietFrames(energies, length, size),
  powerSum: ({ sound, frames, size }: { sound: Excerpt; frames: readonly number[]; size: number }) =>
    found(powerSum(sound, frames, size), sound.ch),
  gateNoise: making<NoiseWindow>(gateNoise),
  changeBox: making<BoxWindow>(changeBox),
  takeCentre: making<CentreWindow>(takeCentre),
  resample: making<ResampleWindow>(readAt),
  // `making` doesn't fit here, since the result is an object that holds its channels in `ch`.
  layGrains(window: StretchWindow) {
    const laid = layGrains(window);
    giveBack(window.sound.ch);
    return transfer(laid, buffersOf(laid.ch));
  },
  async decodeWav(file: Blob, tools: JobTools) {
    const sound = await decodeWav(file, tools);
    // Without a sound the empty result goes back as it is, as there are no channels to transfer.
    return sound && transfer(sound, buffersOf(sound.ch));
  },
  async soundLength(file: Blob) {
    const { lengthOf } = await import('../decode/long');
    return lengthOf(file);
  },
  async decodePart(part: SoundPart, tools: JobTools) {
    const { decodePart } = await import('../decode/long');
    const sound = await decodePart(part, tools);
    return transfer(sound, buffersOf(sound.ch));
  },
  flac({ ch, sr, bps, first }: Given & { bps: FlacBits; first: number }) {
    const { bytes, ...sizes } = encodeFrames(ch, sr, bps, first);
    // A blob need not lie in memory, and can be passed on as it is.
    return found({ bytes: new Blob([bytes]), ...sizes }, ch);
  },
  // Readies only the thread that runs it, since each thread loads modules for itself. The encoder
  // can't be sent to the page, so nothing is returned.
  async loadMp3() {
    await lame();
  },
  async mp3(sound: Mp3Sound, tools: JobTools) {
    const { encodeStream } = await lame();
    const stream = await encodeStream(sound, tools);
    return transfer(stream, buffersOf([stream]));
  },
  /** Silence stays as it is. */
  setLoudness({ ch, sr, target, ceiling }: Given & { target: number; ceiling: number }) {
    // Without a result the given channels go back themselves: the page has given them away and
    // holds no others.
    const even = normalizeLoudness(ch, sr, target, ceiling, 'between samples') ?? ch;
    return transfer(even, buffersOf(even));
  },
  // With no channels the length is 0, so the range is empty.
  wav: ({ ch, bits }: Pick<Given, 'ch'> & { bits: WavBits }) =>
    found(wavSamples(ch, bits, 0, ch[0]?.length ?? 0), ch),
  softenEss(window: EssWindow) {
    const softened = softenEss(window);
    return transfer(softened, buffersOf(softened.ch));
  },
  closeGate({ ch, sr, p }: Given & { p: Gating }, { progress }: JobTools) {
    const outcome = closeGate(ch, sr, p, progress);
    return transfer({ ch, ...outcome }, buffersOf(ch));
  },
  async denoise(window: DenoiseWindow) {
    const clean = await denoiseWindow(window);
    // Only after the wait: given back earlier, the excerpt could be borrowed and overwritten while
    // the model still reads it.
    giveBack(window.sound.ch);
    return transfer(clean, buffersOf(clean));
  },
  movePitch({ ch, sr, move }: Given & { move: PitchMove }, { progress }: JobTools) {
    const moved = psolaShift(ch, sr, mixToMono(ch), move, progress);
    return transfer(moved, buffersOf(moved));
  },
  removeClicks(window: ClickWindow) {
    const cleaned = removeClicks(window);
    giveBack(window.sound.ch);
    return transfer(cleaned, buffersOf(cleaned.ch));
  },
  effect({ name, ...work }: Work & { name: WholeWorkName }) {
    const done = wholeWork[name](work);
    // Some effects return no channels, and then there is nothing to transfer.
    return done.ch ? transfer(done, buffersOf(done.ch)) : done;
  },
  /** Changes a part of a sound where it lies; the excerpt holds what the effect must know around it. */
  effectPassage({ name, sound, from, to, ...about }: EffectWindow) {
    passageWork[name]({ ...about, ch: sound.ch, start: sound.start });
    // With `start` 1000, `from` 1200 and `to` 1500 this takes samples 200 to 500 of the excerpt.
    // These are views, so the excerpt's whole buffers travel with them and must not go to
    // `giveBack` here.
    const changed = sound.ch.map((samples) => samples.subarray(from - sound.start, to - sound.start));
    return transfer(changed, buffersOf(changed));
  },
  library({ name, args }: { name: keyof Library; args: readonly unknown[] }): { result: unknown } {
    // The cast drops the link between name and arguments; `inBackground` has checked them against
    // each other by type.
    const result = (library[name] as (...given: readonly unknown[]) => unknown)(...args);
    // One array and a list of channels both become a flat list: `[[left, right]].flat()` gives
    // both channels, `[mono].flat()` just the one. Numbers and objects are filtered out, so arrays
    // inside an object aren't listed for transfer.
    const sound = [result].flat().filter((part) => part instanceof Float32Array);
    return transfer({ result }, buffersOf(sound));
  },
};

/**
 * The pool derives the input and output of each job from this type alone, and so needn't load the
 * jobs until the page must run one itself.
 */
export type SoundJobs = typeof soundJobs;
