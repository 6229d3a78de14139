/** Recognises speech with models on this device; each is loaded once. */
import type { AutomaticSpeechRecognitionPipeline, Tensor } from '@huggingface/transformers';
import { downloadProgress, modelHub } from '../../../models';
import { type JobTools, serveJobs } from '../../../shell';
import type { TimedWord } from '../types';
import { spreadWords, wordsOfParts } from './words';

interface Listener {
  listen: AutomaticSpeechRecognitionPipeline;
  /** It tells the time of each word, not only that of sentences. */
  byWord: boolean;
}

/**
 * Loading goes through the shared hub set up for WebAssembly, and the download share it reports
 * goes to the `progress` of the job that began the load.
 */
async function open(id: string, { progress }: JobTools): Promise<AutomaticSpeechRecognitionPipeline> {
  const { pipeline } = await modelHub('wasm');
  return pipeline('automatic-speech-recognition', id, {
    device: 'wasm',
    dtype: 'q8',
    progress_callback: downloadProgress('speech model', progress),
  });
}

/**
 * Holds promises, not finished models, so that two jobs asking for the same id during a download
 * wait for one load.
 */
const listeners = new Map<string, Promise<Listener>>();

/**
 * Tries the `_timestamped` variant of the model first. Any failure there leads to the plain one,
 * which times only sentences; if that fails too, the error reaches `listenerFor`.
 */
async function load(id: string, tools: JobTools): Promise<Listener> {
  try {
    return { listen: await open(`${id}_timestamped`, tools), byWord: true };
  } catch {
    return { listen: await open(id, tools), byWord: false };
  }
}

function listenerFor(id: string, tools: JobTools): Promise<Listener> {
  let loading = listeners.get(id);
  if (!loading) {
    loading = load(id, tools).catch((error: unknown) => {
      // A failed load is forgotten, or its rejected promise would answer all later jobs for this
      // id.
      listeners.delete(id);
      throw error;
    });
    listeners.set(id, loading);
  }
  return loading;
}

const speechJobs = {
  async load(id: string, tools: JobTools) {
    await listenerFor(id, tools);
  },

  /** The language of up to 30 s of speech, as a code; empty when the model can't tell. Not asked, it writes English. */
  async language({ id, samples }: { id: string; samples: Float32Array }, tools: JobTools): Promise<string> {
    const { listen } = await listenerFor(id, tools);
    const { input_features: inputs } = await listen.processor!(samples);
    // The library's types have no fields of single models.
    const known = listen.model.generation_config as unknown as {
      decoder_start_token_id: number;
      lang_to_id?: Record<string, number>;
    };
    // The first thing that the model says is "<|de|>", say.
    const decoder_input_ids = [known.decoder_start_token_id];
    const said = (await listen.model.generate({ inputs, decoder_input_ids, max_new_tokens: 1 })) as Tensor;
    // The one new token comes last, after the start token. Its id may be a bigint, which would not
    // equal the plain numbers of `lang_to_id`.
    const first = Number(said.data.at(-1));
    const token = Object.entries(known.lang_to_id ?? {}).find(([, id]) => id === first)?.[0];
    return token?.replace(/[<|>]/g, '') ?? '';
  },

  async listen({ id, samples, lang }: { id: string; samples: Float32Array; lang: string }, tools: JobTools) {
    const { listen, byWord } = await listenerFor(id, tools);
    const run = (words: boolean) =>
      listen(samples, {
        chunk_length_s: 30,
        stride_length_s: 5,
        task: 'transcribe',
        ...(lang ? { language: lang } : {}),
        return_timestamps: words ? 'word' : true,
      });
    let inWords = byWord;
    // Word times can fail although the model loaded. The same samples are then heard again with
    // sentence times, and `inWords` remembers which kind of chunks came back.
    const heard = await run(byWord).catch((error: unknown) => {
      if (!byWord) throw error;
      inWords = false;
      return run(false);
    });
    const parts = (heard.chunks ?? []).flatMap(({ text, timestamp }): TimedWord[] => {
      // A chunk without a start can't be placed and is dropped. One without an end gets 0.4 s:
      // from 12 it lasts to 12.4.
      const [s, end] = timestamp as [number | null, number | null];
      return s === null || !text.trim() ? [] : [{ w: text, s, e: end ?? s + 0.4 }];
    });
    // Parts of words are joined to whole ones; sentences are cut into words that share their time.
    return inWords ? wordsOfParts(parts) : parts.flatMap(({ w, s, e }) => spreadWords(w, s, e));
  },
};

export type SpeechJobs = typeof speechJobs;

serveJobs(speechJobs);
