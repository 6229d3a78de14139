/** The browser's own translator, where it has one: messages then stay on the device. */

interface Detector {
  detect(text: string): Promise<{ detectedLanguage?: string; confidence?: number }[]>;
}
interface Translator {
  translate(text: string): Promise<string>;
}
interface Platform {
  LanguageDetector?: { create(): Promise<Detector> };
  Translator?: {
    availability(languages: Languages): Promise<string>;
    create(languages: Languages): Promise<Translator>;
  };
}
interface Languages {
  sourceLanguage: string;
  targetLanguage: string;
}

/** It was written in the reader's own language. */
export const SAME = '=';

const SURE = 0.6;
/** It may load a model first, and never say when that fails. */
const PATIENCE_MS = 8000;

/** What is being loaded goes on, and is there for a later message. */
const loading = new Map<string, { ready: Promise<unknown>; isLate: boolean }>();

async function loaded<T>(name: string, load: () => Promise<T>): Promise<T | null> {
  let entry = loading.get(name);
  if (!entry) {
    entry = { ready: load(), isLate: false };
    loading.set(name, entry);
    entry.ready.catch(() => loading.delete(name));
  }
  const { ready } = entry;
  // Whoever has waited once in vain doesn't wait again.
  const late = new Promise<null>((resolve) => setTimeout(resolve, entry.isLate ? 0 : PATIENCE_MS, null));
  const result = (await Promise.race([ready, late])) as T | null;
  entry.isLate = result === null;
  return result;
}

async function translate(text: string, target: string): Promise<string | null> {
  const { LanguageDetector, Translator: translators } = globalThis as Platform;
  if (!LanguageDetector || !translators) return null;
  const detector = await loaded('detector', () => LanguageDetector.create());
  const [best] = (await detector?.detect(text)) ?? [];
  const { detectedLanguage = 'und', confidence = 0 } = best ?? {};
  if (confidence < SURE || detectedLanguage === 'und') return null;
  const sourceLanguage = detectedLanguage.slice(0, 2);
  if (sourceLanguage === target) return SAME;
  const languages = { sourceLanguage, targetLanguage: target };
  if ((await translators.availability(languages)) === 'unavailable') return null;
  const translator = await loaded(sourceLanguage, () => translators.create(languages));
  return (await translator?.translate(text)) || null;
}

/** `null` when this browser can't say. */
export async function localTr(text: string, target: string): Promise<string | null> {
  const late = new Promise<null>((resolve) => setTimeout(resolve, 2 * PATIENCE_MS, null));
  return Promise.race([translate(text, target).catch(() => null), late]);
}
