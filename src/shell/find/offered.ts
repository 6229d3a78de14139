/** The part of the tool index that can be used: a tool is on offer once its owner has added it to the runners. */
import { toolRunners } from '../tool-runners';
import { TOOLS, type Tool } from './tool-index';

export function offeredTools(): readonly Tool[] {
  return TOOLS.filter(({ id }) => toolRunners.find(id));
}

interface Example {
  id: string;
  /** As a wish, and as a word to search for. */
  phrase: string;
  word: string;
}

const EXAMPLES: readonly Example[] = [
  { id: 'nr', phrase: 'remove noise', word: 'noise' },
  { id: 'captions', phrase: 'subtitles', word: 'subtitles' },
  { id: 'vcompress', phrase: 'compress', word: 'compress' },
  { id: 'ring', phrase: 'make a ringtone', word: 'ringtone' },
  { id: 'convert', phrase: 'convert', word: 'convert' },
  { id: 'mix', phrase: 'mix tracks', word: 'mix' },
];

/** Up to three things that people search for, and will find. */
export function exampleWords(): readonly Example[] {
  return EXAMPLES.filter(({ id }) => toolRunners.find(id)).slice(0, 3);
}
