/** The voices of the model that comes with the program: English by itself, other languages by their sounds. */
import { loadVoiceModel, phonemesOf, speakText } from '../../../../audio/dsp';
import { ttsProgress, type VoiceChoice, type VoiceEngine } from './voices';

const KOKORO_EN: readonly (readonly [id: string, name: string, sounds: string])[] = [
  ['af_heart', 'Heart', 'US, warm'],
  ['af_bella', 'Bella', 'US, lively'],
  ['af_nicole', 'Nicole', 'US, soft'],
  ['af_sarah', 'Sarah', 'US, clear'],
  ['af_sky', 'Sky', 'US, young'],
  ['am_michael', 'Michael', 'US, calm'],
  ['am_fenrir', 'Fenrir', 'US, deep'],
  ['am_puck', 'Puck', 'US, upbeat'],
  ['am_eric', 'Eric', 'US, steady'],
  ['am_adam', 'Adam', 'US, plain'],
  ['bf_emma', 'Emma', 'UK, clear'],
  ['bf_isabella', 'Isabella', 'UK, bright'],
  ['bm_george', 'George', 'UK, deep'],
  ['bm_fable', 'Fable', 'UK, storyteller'],
  ['bm_lewis', 'Lewis', 'UK, relaxed'],
];

interface KokoroLanguage {
  /** As the phonemizer calls it. */
  code: string;
  voices: readonly VoiceChoice[];
}

const KOKORO_LANGS: Readonly<Record<string, KokoroLanguage>> = {
  es: {
    code: 'es',
    voices: [
      ['ef_dora', 'Dora (woman)'],
      ['em_alex', 'Alex (man)'],
    ],
  },
  fr: { code: 'fr', voices: [['ff_siwis', 'Siwis (woman)']] },
  it: {
    code: 'it',
    voices: [
      ['if_sara', 'Sara (woman)'],
      ['im_nicola', 'Nicola (man)'],
    ],
  },
  pt: {
    code: 'pt-br',
    voices: [
      ['pf_dora', 'Dora (woman, Brazil)'],
      ['pm_alex', 'Alex (man, Brazil)'],
    ],
  },
  hi: {
    code: 'hi',
    voices: [
      ['hf_alpha', 'Alpha (woman)'],
      ['hf_beta', 'Beta (woman)'],
      ['hm_omega', 'Omega (man)'],
    ],
  },
};

/** Loads the model, once; the download is told to `ttsProgress`. */
export function ttsLoad(): Promise<void> {
  return loadVoiceModel((fraction) => ttsProgress.report?.(fraction));
}

/** Text as the sounds of a language, by espeak-ng's name for it. */
export const phonemize = phonemesOf;

/** "kx:es:ef_dora" speaks Spanish; "af_heart" and "k:af_heart" speak English. */
export const kokoro: VoiceEngine = {
  id: 'kokoro',
  voices: (lang) =>
    lang === 'en'
      ? KOKORO_EN.map(([id, name, sounds]) => [id, `${name} (${sounds})`])
      : (KOKORO_LANGS[lang]?.voices ?? []).map(([id, label]) => [`kx:${lang}:${id}`, label]),
  suits: (voice) => /^(k:|kx:\w+:)?[a-z][fm]_\w+$/.test(voice),
  load: ttsLoad,
  async speak(text, voice, speed) {
    await ttsLoad();
    const [kind, lang = '', name = ''] = voice.split(':');
    if (kind === 'kx') return speakText({ text, voice: name, speed, code: KOKORO_LANGS[lang]?.code ?? lang });
    return speakText({ text, voice: voice.replace(/^k:/, ''), speed });
  },
};
