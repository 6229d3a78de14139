/** What the models' worker does: it keeps them loaded, and does the sums around them. */
import { DFN_MODEL_BASE, hasGpu, loadModel, VOCAL_MODEL_BASE } from '../../../models';
import { buffersOf, Failure, type JobTools, once, transfer } from '../../../shell';
import { deepFilter, deepFilterTables } from './deep-filter';
import { type CleanMode, cleanVocalLeftovers } from './vocal-clean-up';
import { type GapMode, trimVocalGaps } from './vocal-gaps';
import { SPECTRA_SHAPE, vocalsByMasks } from './vocal-masks';

type Pair = [Float32Array<ArrayBuffer>, Float32Array<ArrayBuffer>];
type Progress = (fraction: number) => void;

/**
 * The loader gets the files in the order of the list: first the model, then the tables. denoise
 * calls this without progress and counts on once to hand it what loadDenoiser loaded.
 */
const denoiser = once((progress?: Progress) =>
  loadModel(
    [`${DFN_MODEL_BASE}deepfilter.onnx`, `${DFN_MODEL_BASE}deepfilter-auxiliary.bin`],
    async (ort, model, auxiliary) => ({
      ort,
      tables: deepFilterTables(auxiliary!),
      session: await ort.InferenceSession.create(model!, { executionProviders: ['wasm'] }),
    }),
    progress,
  ),
);

/**
 * The library itself is imported only when stems are first asked for, so the worker can start and
 * do other jobs without it.
 */
const stemModel = once(async (progress?: Progress) => {
  const { CONSTANTS, DemucsProcessor } = await import('demucs-web');
  const made = (executionProviders: string[], onLoading?: Progress) =>
    loadModel(
      [CONSTANTS.DEFAULT_MODEL_URL],
      async (ort, model) => {
        const processor = new DemucsProcessor({ ort, sessionOptions: { executionProviders } });
        await processor.loadModel(model!.buffer);
        return processor;
      },
      onLoading,
    );
  // With a graphics card, wasm stands second in the list. onProcessor makes another processor with
  // wasm alone, and only when splitStems asks for it, so the usual run doesn't pay for two.
  const gpu = await hasGpu();
  return {
    gpu,
    processor: await made(gpu ? ['webgpu', 'wasm'] : ['wasm'], progress),
    onProcessor: once(() => made(['wasm'])),
  };
});

const vocalModel = once(async (progress?: Progress) => {
  // Asked before loading, so that a computer without a card doesn't download the model in vain.
  // runBoth looks for this code to choose its note.
  if (!(await hasGpu())) throw new Failure('nogpu');
  // The weights come first in the list and so first in the callback. The path under externalData
  // must be the name by which the model refers to its weights, not the address they came from.
  return loadModel(
    [`${VOCAL_MODEL_BASE}.onnx.data`, `${VOCAL_MODEL_BASE}.onnx`],
    async (ort, data, model) => ({
      ort,
      session: await ort.InferenceSession.create(model!, {
        executionProviders: [{ name: 'webgpu', storageBufferCacheMode: 'simple' } as { name: 'webgpu' }],
        externalData: [{ path: 'duality_student_core_t1100.onnx.data', data: data! }],
      }),
    }),
    progress,
  );
});

/** Sound that no model should give: a graphics card that went out of range. */
const isBroken = ({ left }: { left: Float32Array }) => {
  // Takes every third sample of the left channel. The comparison is turned round so that NaN
  // counts as broken too: NaN < 4 is false, just as it is for 4 and above.
  for (let i = 0; i < left.length; i += 3) if (!(Math.abs(left[i]!) < 4)) return true;
  return false;
};

/**
 * A stretch of one channel at DFN_RATE, together with what it shares with its neighbours.
 */
export interface DenoiseBlock {
  x: Float32Array<ArrayBuffer>;
  /** The share of the result, 0 to 1. */
  strength: number;
  /** Samples over which the block comes in and goes out, to lie over its neighbours. */
  fadeIn: number;
  fadeOut: number;
}

export const modelJobs = {
  async loadDenoiser(_: null, { progress }: JobTools) {
    await denoiser(progress);
  },

  async denoise({ x, strength, fadeIn, fadeOut }: DenoiseBlock) {
    const { ort, session, tables } = await denoiser();
    const clean = await deepFilter(x, tables, async ({ bands, voice }, frames) => {
      // The shapes must fit the features of deep-filter.ts: 32 bands and 96 voice bins per frame.
      // The 2 stands for real and imaginary parts, which voiceFeatures lays one after the other as
      // two whole planes.
      const { erb_mask, df_coefs } = await session.run({
        feat_erb: new ort.Tensor('float32', bands, [1, 1, frames, 32]),
        feat_spec: new ort.Tensor('float32', voice, [1, 2, frames, 96]),
      });
      return { mask: erb_mask!.data as Float32Array, coefs: df_coefs!.data as Float32Array };
    });
    for (let i = 0; i < clean.length; i++) {
      // Two blocks that overlap by 96000 samples add up to 1: at the overlap's sample i one has (i
      // + 0.5) / 96000, the other (96000 - i - 0.5) / 96000. A fade of 0 divides to Infinity, so
      // the minimum ignores it and the sound's ends stay at full level.
      const weight = Math.min(1, (i + 0.5) / fadeIn, (clean.length - i - 0.5) / fadeOut);
      // deepFilter writes into a new array of the same length and leaves x as it was, so both can
      // be mixed sample by sample.
      clean[i] = weight * (strength * clean[i]! + (1 - strength) * x[i]!);
    }
    return transfer(clean, buffersOf([clean]));
  },

  /** Answers whether it runs on a graphics card. */
  async loadStems(_: null, { progress }: JobTools) {
    return (await stemModel(progress)).gpu;
  },

  /** Two channels at 44.1 kHz into four sounds; nothing when the graphics card gave nonsense. */
  async splitStems({ ch, onProcessor }: { ch: Pair; onProcessor: boolean }, { progress }: JobTools) {
    const model = await stemModel();
    const processor = onProcessor ? await model.onProcessor() : model.processor;
    // Set for each run, since the processor outlives the job and would otherwise report to an
    // earlier one.
    processor.onProgress = (state) => progress(Math.min(1, state.progress));
    const stems = await processor.separate(...ch);
    // One broken stem is enough to drop all four. The null makes separateStems ask again with
    // onProcessor, whose result isn't checked.
    if (model.gpu && !onProcessor && Object.values(stems).some(isBroken)) return null;
    const pairs = {
      vocals: pair(stems.vocals),
      drums: pair(stems.drums),
      bass: pair(stems.bass),
      other: pair(stems.other),
    };
    return transfer(pairs, buffersOf(Object.values(pairs).flat()));
  },

  async loadVocals(_: null, { progress }: JobTools) {
    await vocalModel(progress);
  },

  /** The vocals of two channels at 44.1 kHz. */
  async findVocals(ch: Pair, { progress }: JobTools) {
    const { ort, session } = await vocalModel();
    const run = async (spectra: Float32Array) => {
      const { masks } = await session.run({
        stft_repr: new ort.Tensor('float32', spectra, [...SPECTRA_SHAPE]),
      });
      return masks!.data as Float32Array;
    };
    const vocals = await vocalsByMasks(ch, run, progress);
    return transfer(vocals, buffersOf(vocals));
  },

  /** Sums of sounds of one shape, each with its factor. */
  mix(parts: readonly { ch: readonly Float32Array[]; gain: number }[]) {
    // The first part sets the number of channels and the length. A shorter part would turn the end
    // into NaN, and an empty list throws. With gains 1 and -1, samples 0.5 and 0.2 give 0.3.
    const [first] = parts;
    const mixed = first!.ch.map((channel, c) => {
      const out = new Float32Array(channel.length);
      for (const { ch, gain } of parts) {
        const from = ch[c]!;
        for (let i = 0; i < out.length; i++) out[i] = out[i]! + gain * from[i]!;
      }
      return out;
    });
    return transfer(mixed, buffersOf(mixed));
  },

  /** The vocals without the music that models leave in them, and without the parts where nobody sings. */
  cleanVocals({ song, vocals, stem, rate, clean, gaps }: VocalCleaning, { progress }: JobTools) {
    // The clean-up runs even when it is off, because trimVocalGaps needs its act and hopS. Its
    // vocals are then replaced below by the plain mix, in the shares that separateVocals uses.
    const found = cleanVocalLeftovers(song, vocals, stem, rate, clean === 'off' ? 'normal' : clean, progress);
    let ch = found.vocals;
    if (clean === 'off') {
      ch = vocals.map((channel, c) =>
        stem ? channel.map((value, i) => 0.6 * value + 0.4 * stem[c]![i]!) : channel,
      );
    }
    const trimmed = trimVocalGaps(ch, rate, found.act, found.hopS, gaps);
    return transfer(trimmed, buffersOf(trimmed.ch));
  },
};

export interface VocalCleaning {
  song: Float32Array<ArrayBuffer>[];
  vocals: Float32Array<ArrayBuffer>[];
  /** A second model's vocals. */
  stem: Float32Array<ArrayBuffer>[] | null;
  rate: number;
  clean: CleanMode | 'off';
  gaps: GapMode;
}

const pair = ({ left, right }: { left: Float32Array<ArrayBuffer>; right: Float32Array<ArrayBuffer> }): Pair => [
  left,
  right,
];

export type ModelJobs = typeof modelJobs;
