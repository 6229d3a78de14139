/** Turns a wish into what a model that paints needs to be told. */
import * as v from 'valibot';
import { aiText, isCancel, parseAiJson } from '../../shell';
import { isMissing, isRefused } from '../refusals';
import type { SongInfo } from './song';

export interface PictureWish {
  ask: string;
  /** Words for a style; empty to leave it to the AI. */
  style: string;
  /** What is to be written on the picture; empty for nothing. */
  titleText: string;
  /** Width to height. */
  ratio: number;
  /** Another picture than the last one. */
  again: boolean;
}

export interface PicturePrompt {
  prompt: string;
  /** May be empty. */
  name: string;
}

const MOST = { prompt: 850, name: 40 };
const SHORTEST = 20;

const text = v.fallback(v.pipe(v.string(), v.trim()), '');
const Answer = v.object({ prompt: text, name: text });

const instruction = (titleText: string) =>
  [
    'You write prompts for an AI image model of the FLUX family. Answer only with JSON: {"prompt": "", "name": ""}. name: 2 to 4 words.',
    'prompt: one vivid picture in 35 to 70 words: subject, setting, colours, light, composition, art style. Always in English, even when the request is in another language.',
    titleText
      ? `The picture shows the exact text "${titleText}" as bold, clean typography. Say where it stands and how the lettering looks.`
      : 'The picture has no text, letters, words, logos or watermarks.',
    'Never show real people, artists or brands, or characters that belong to somebody. Invent new ones instead.',
    "A song cover is a newly designed album cover that fits the song's title, lyrics and mood, with one strong central idea.",
  ].join('\n');

const shapeOf = (ratio: number) => (ratio > 1.2 ? 'wide landscape' : ratio < 0.8 ? 'tall portrait' : 'square');

export function pictureRequest({ ask, style, ratio, again }: PictureWish, song: Partial<SongInfo>): string {
  const { title, lyrics, mood } = song;
  return [
    `Request: ${ask || 'A cover for this song'}`,
    title && `Song title: ${title}`,
    lyrics && `Some of the lyrics (heard by speech recognition, may contain mistakes): ${lyrics}`,
    mood && `The music is in a ${mood}.`,
    style && `Art style to use: ${style}`,
    `Picture shape: ${shapeOf(ratio)}.`,
    again && 'Make it clearly different from the usual first idea: another scene, another colour palette.',
  ]
    .filter(Boolean)
    .join('\n');
}

/** For when the model that writes has nothing to say. */
export function plainPrompt({ ask, titleText }: PictureWish, { title, mood }: Partial<SongInfo>): string {
  const told = [ask, title && `inspired by a song called "${title}"`, mood].filter(Boolean).join(', ');
  const lettering = titleText ? `, with the text "${titleText}" in bold clean lettering` : ', no text';
  return (told || 'an original album cover') + lettering;
}

/** Fails only when the AI has refused for today or this hour, or isn't there at all. */
export async function writePicturePrompt(
  wish: PictureWish,
  song: Partial<SongInfo>,
  signal?: AbortSignal,
): Promise<PicturePrompt> {
  const { titleText, again } = wish;
  try {
    const said = await aiText(instruction(titleText), pictureRequest(wish, song), 260, again ? 1 : 0.8, signal);
    const { prompt, name } = v.parse(Answer, parseAiJson(said));
    if (prompt.length > SHORTEST) {
      return { prompt: prompt.slice(0, MOST.prompt), name: name.slice(0, MOST.name) };
    }
  } catch (error) {
    if (isCancel(error) || (isRefused(error) && !isMissing(error))) throw error;
  }
  return { prompt: plainPrompt(wish, song), name: '' };
}
