/** The voices that speak each language in a dub. The first one is there unless another was chosen. */
import { speakPiper } from '../../../../audio/dsp';
import { ttsProgress, type VoiceChoice, type VoiceEngine } from '../../../core';

/** Those that begin with "k" belong to the model that comes with the program, all others are files of their own. */
export const DUB_VOICES: Readonly<Record<string, readonly VoiceChoice[]>> = {
  en: [
    ['k:af_heart', 'Heart (woman)'],
    ['k:am_michael', 'Michael (man)'],
    ['k:bf_emma', 'Emma (British woman)'],
    ['k:bm_george', 'George (British man)'],
  ],
  es: [
    ['kx:es:ef_dora', 'Dora (woman, natural)'],
    ['kx:es:em_alex', 'Alex (man, natural)'],
    ['es_ES-davefx-medium', 'Davefx (man, Spain)'],
    ['es_MX-claude-high', 'Claude (Mexico)'],
    ['es_MX-ald-medium', 'Ald (Mexico)'],
  ],
  fr: [
    ['kx:fr:ff_siwis', 'Siwis (woman, natural)'],
    ['fr_FR-siwis-medium', 'Siwis (woman)'],
    ['fr_FR-tom-medium', 'Tom (man)'],
  ],
  de: [
    ['de_DE-thorsten-medium', 'Thorsten (man)'],
    ['de_DE-kerstin-low', 'Kerstin (woman)'],
  ],
  it: [
    ['kx:it:if_sara', 'Sara (woman, natural)'],
    ['kx:it:im_nicola', 'Nicola (man, natural)'],
    ['it_IT-paola-medium', 'Paola (woman)'],
    ['it_IT-riccardo-x_low', 'Riccardo (man)'],
  ],
  nl: [
    ['nl_NL-mls_5809-low', 'Netherlands voice 1'],
    ['nl_NL-mls_7432-low', 'Netherlands voice 2'],
    ['nl_BE-nathalie-medium', 'Nathalie (woman, Flemish)'],
    ['nl_BE-rdh-medium', 'Rdh (man, Flemish)'],
  ],
  pt: [
    ['kx:pt:pf_dora', 'Dora (woman, Brazil, natural)'],
    ['kx:pt:pm_alex', 'Alex (man, Brazil, natural)'],
    ['pt_BR-faber-medium', 'Faber (man, Brazil)'],
    ['pt_PT-tugão-medium', 'Tugão (man, Portugal)'],
  ],
  tr: [
    ['tr_TR-dfki-medium', 'Dfki'],
    ['tr_TR-fahrettin-medium', 'Fahrettin (man)'],
  ],
  ru: [
    ['ru_RU-irina-medium', 'Irina (woman)'],
    ['ru_RU-dmitri-medium', 'Dmitri (man)'],
  ],
  pl: [
    ['pl_PL-gosia-medium', 'Gosia (woman)'],
    ['pl_PL-darkman-medium', 'Darkman (man)'],
  ],
  ar: [['ar_JO-kareem-medium', 'Kareem (man)']],
  hi: [
    ['kx:hi:hf_alpha', 'Alpha (woman, natural)'],
    ['kx:hi:hm_omega', 'Omega (man, natural)'],
  ],
  zh: [['zh_CN-huayan-medium', 'Huayan (woman)']],
};

const isPiper = (voice: string) => /^[a-z]{2}_[A-Z]{2}-/.test(voice);

/** Speaks typed text, too, in the languages that the program's own voices can't. */
export const piper: VoiceEngine = {
  id: 'piper',
  voices: (lang) => (DUB_VOICES[lang] ?? []).filter(([voice]) => isPiper(voice)),
  suits: isPiper,
  oneSpeed: true,
  speak: (text, voice) => speakPiper(text, voice, (fraction) => ttsProgress.report?.(fraction)),
};
