/** What people choose for a video from text. */
import { type Choice, wordsIn } from '../../shell';
import { type Aspect, aspectParts } from '../../video/core';

export type PictureSource = 'video' | 'mix' | 'photo' | 'ai';

export interface TextToVideoRequest {
  /** The description; empty with a script. */
  prompt: string;
  /** The user's own words; empty with a description. */
  script: string;
  aspect: Aspect;
  /** Seconds. */
  len: number;
  styleId: string;
  /** The style as the language model is told. */
  styleText: string;
  pics: PictureSource;
  /** Speech language: its code, and its name in English. */
  lang: string;
  langName: string;
  /** Empty for texts on the screen. */
  voice: string;
  speed: 1;
  /** "auto", "none" or a key of the library's music. */
  music: string;
  trans: 'cross' | 'none' | 'zoom' | 'slide' | 'blur';
  /** Captions of what the voice says. */
  caps: boolean;
  /** A title at the start. */
  title: boolean;
}

/** A style's id, its name, and what the language model is told. */
export const VIDEO_STYLES: readonly (readonly [id: string, label: string, text: string])[] = [
  ['explainer', 'Explainer', 'clear and helpful, teaches one thing well'],
  ['story', 'Story', 'a short story with a hook, a turn and an ending'],
  ['promo', 'Ad or promo', 'sells the idea, ends with a clear call to action'],
  ['list', 'Top list', 'counts down a short list of points'],
  ['facts', 'Fun facts', 'surprising facts, fast and playful'],
  ['motivation', 'Motivational', 'emotional and uplifting, short punchy lines'],
];

export const VIDEO_LENGTHS: readonly Choice[] = [
  [15, '15 seconds'],
  [30, '30 seconds'],
  [60, '1 minute'],
  [90, '1.5 minutes'],
  [120, '2 minutes'],
  [180, '3 minutes'],
];

export const VIDEO_FORMATS: readonly Choice[] = [
  ['9:16', 'Short (TikTok, Reels, Shorts)'],
  ['16:9', 'YouTube (wide)'],
  ['1:1', 'Square'],
  ['4:5', 'Feed (4:5)'],
];

export const PICTURE_SOURCES: readonly Choice[] = [
  ['video', 'Stock video clips'],
  ['mix', 'Video clips and AI pictures'],
  ['photo', 'Stock photos'],
  ['ai', 'AI pictures only'],
];

export const SCENE_CHANGES: readonly Choice[] = [
  ['cross', 'Crossfade'],
  ['none', 'Straight cut'],
  ['zoom', 'Zoom'],
  ['slide', 'Slide'],
  ['blur', 'Blur'],
];

/** How many words a voice says in a second. */
const SPOKEN = 2.45;
/** How many can be read beside pictures. */
const READ = 1.6;

export function wordsWanted({ len, voice }: Pick<TextToVideoRequest, 'len' | 'voice'>): number {
  return Math.round(len * (voice ? SPOKEN : READ));
}

/** How long it takes to say a script. */
export function secondsToSay(script: string): number {
  return Math.round(wordsIn(script).length / SPOKEN);
}

export function isTall({ aspect }: Pick<TextToVideoRequest, 'aspect'>): boolean {
  const [width, height] = aspectParts(aspect);
  return height > width;
}
