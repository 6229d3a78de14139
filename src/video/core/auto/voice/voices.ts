/** Who can speak which language. Rooms above add engines with more voices. */
import { EMOJI, Failure, type Row, table } from '../../../../shell';

export const TTS_LANGS: Readonly<Record<string, string>> = {
  en: 'English',
  es: 'Spanish',
  fr: 'French',
  it: 'Italian',
  pt: 'Portuguese (Brazil)',
  hi: 'Hindi',
  de: 'German',
  nl: 'Dutch',
  tr: 'Turkish',
  ru: 'Russian',
  pl: 'Polish',
  ar: 'Arabic',
  zh: 'Chinese',
};

export type VoiceChoice = readonly [id: string, label: string];

export interface Utterance {
  audio: Float32Array;
  sampling_rate: number;
}

export interface VoiceEngine extends Row {
  voices(lang: string): readonly VoiceChoice[];
  /** Whether a voice is one of its own. The last row that says so speaks. */
  suits(voice: string): boolean;
  /** Its voices can't be made faster or slower. */
  readonly oneSpeed?: boolean;
  /** Brings what all its voices need, so that the first sentence comes as quickly as the others. */
  load?(): Promise<unknown>;
  speak(text: string, voice: string, speed: number): Promise<Utterance>;
}

export const voiceEngines = table<VoiceEngine>('voiceEngines');

/** A language's voices come from the first engine that has any. */
export function voicesFor(lang: string): readonly VoiceChoice[] {
  for (const engine of voiceEngines.rows()) {
    const voices = engine.voices(lang);
    if (voices.length > 0) return voices;
  }
  return [];
}

export function engineOf(voice: string): VoiceEngine {
  const engine = voiceEngines.rows().findLast((row) => row.suits(voice));
  if (!engine) throw new Failure('voice');
  return engine;
}

/** Says one sentence, in one channel. Emojis are for the eyes; voices would name them. */
export async function speakSentence(text: string, voice: string, speed = 1): Promise<Utterance> {
  const said = text.replace(EMOJI, '').trim();
  return engineOf(voice).speak(said || text, voice, speed);
}

/** Whoever waits for a voice that has to be downloaded first puts a function here, and takes it away again. */
export const ttsProgress: { report: ((fraction: number) => void) | null } = { report: null };
