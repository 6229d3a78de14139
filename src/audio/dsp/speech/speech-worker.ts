/** Recognises speech with models on this device; each is loaded once. */
import { type AutomaticSpeechRecognitionPipeline, pipeline } from '@huggingface/transformers';
import { type JobTools, serveJobs } from '../../../shell';
import { prepareHub } from '../models/hub';
import type { TimedWord } from '../types';
import { spreadWords } from './words';

prepareHub();

interface Listener {
  listen: AutomaticSpeechRecognitionPipeline;
  /** It tells the time of each word, not only that of sentences. */
  byWord: boolean;
}

const MEGABYTE = 1_048_576;
const megabytes = (bytes: number) => Math.round(bytes / MEGABYTE);

async function open(id: string, { progress }: JobTools): Promise<AutomaticSpeechRecognitionPipeline> {
  const files = new Map<string, { loaded: number; total: number }>();
  return pipeline('automatic-speech-recognition', id, {
    device: 'wasm',
    dtype: 'q8',
    progress_callback(state) {
      if (state.status !== 'progress') return;
      files.set(state.file, state);
      let loaded = 0;
      let total = 0;
      for (const file of files.values()) {
        loaded += file.loaded;
        total += file.total;
      }
      const text = `Downloading the speech model… ${megabytes(loaded)} of ${megabytes(total)} MB`;
      progress(total > 0 ? loaded / total : 0, text);
    },
  });
}

const listeners = new Map<string, Promise<Listener>>();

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
    const heard = await run(byWord).catch((error: unknown) => {
      if (!byWord) throw error;
      inWords = false;
      return run(false);
    });
    return (heard.chunks ?? []).flatMap(({ text, timestamp }): TimedWord[] => {
      const [s, end] = timestamp as [number | null, number | null];
      const said = text.trim();
      if (s === null || !said) return [];
      const e = end ?? s + 0.4;
      return inWords ? [{ w: said, s, e }] : spreadWords(said, s, e);
    });
  },
};

export type SpeechJobs = typeof speechJobs;

serveJobs(speechJobs);
