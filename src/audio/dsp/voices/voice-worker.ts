/** Speaks typed text, in a thread of its own: the model is loaded once and blocks its thread while it speaks. */
import type { KokoroTTS } from 'kokoro-js';
import { hasGpu, modelHub } from '../../../models';
import { buffersOf, type JobTools, once, serveJobs, transfer } from '../../../shell';
import { phonemize } from './phonemes';
import { speakWithPiper } from './piper';
import { voiceFiles } from './voice-files';

// The library asks a fixed address for its voices. They come with the program instead.
const plainFetch = self.fetch;
self.fetch = (address, options) => {
  const name = /\/voices\/(\w+)\.bin$/.exec(address instanceof Request ? address.url : String(address))?.[1];
  const own = name && voiceFiles[name];
  return plainFetch(own ? new URL(own, location.origin) : address, options);
};

const MODEL = 'onnx-community/Kokoro-82M-v1.0-ONNX';
/** Smaller files are there at once: they say nothing about how far the download is. */
const LARGE_FILE = 5_000_000;

const loaded = once(async ({ progress }: JobTools): Promise<KokoroTTS> => {
  const [{ KokoroTTS }] = await Promise.all([import('kokoro-js'), modelHub()]);
  const load = (device: 'webgpu' | 'wasm', dtype: 'fp32' | 'q8') =>
    KokoroTTS.from_pretrained(MODEL, {
      device,
      dtype,
      progress_callback(state) {
        if (state.status === 'progress' && state.total > LARGE_FILE) progress(state.loaded / state.total);
      },
    });
  if (await hasGpu()) {
    try {
      return await load('webgpu', 'fp32');
    } catch {
      // The processor can do it, too.
    }
  }
  return load('wasm', 'q8');
});

export interface SpokenText {
  text: string;
  voice: string;
  speed: number;
  /** The language as the phonemizer calls it; none for English, which the model reads by itself. */
  code?: string;
}

const voiceJobs = {
  async load(_: null, tools: JobTools) {
    await loaded(tools);
  },

  async speak({ text, voice, speed, code }: SpokenText, tools: JobTools) {
    const tts = await loaded(tools);
    type Voice = Parameters<typeof tts.generate>[1];
    const how = { voice, speed } as Voice;
    const spoken = code
      ? await tts.generate_from_ids(
          tts.tokenizer(await phonemize(text, code), { truncation: true }).input_ids,
          how,
        )
      : await tts.generate(text, how);
    const audio = Float32Array.from(spoken.audio as Float32Array);
    return transfer({ audio, sampling_rate: spoken.sampling_rate }, buffersOf([audio]));
  },

  speakWithPiper,

  phonemize: ({ text, code }: { text: string; code: string }) => phonemize(text, code),
};

export type VoiceJobs = typeof voiceJobs;

serveJobs(voiceJobs);
