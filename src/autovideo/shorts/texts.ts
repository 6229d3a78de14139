/** The texts of shorts: how they look, and how much room each has. */
import { TEXT_SIZES, type TextSize, type TextTransform } from '../../video/core';
import type { TemplateText } from '../templates/record';
import type { ShortsLook } from './looks';

/** Height of a line in a 9:16 frame, as a part of it. */
export const lineStep = (size: TextSize): number => (9 / 16) * TEXT_SIZES[size] * 1.15 * 1.18;

/**
 * From top to bottom in parts of the frame, its box included. A text that is too long for it gets smaller there, and stays
 * where `hold` says.
 */
export interface TextRoom {
  top: number;
  bottom: number;
  hold: 'top' | 'middle' | 'bottom';
}

const rooms = new WeakMap<TemplateText, TextRoom>();

export const roomOf = (text: TemplateText): TextRoom | undefined => rooms.get(text);

type Overrides = Omit<Partial<TemplateText>, 'xf'> & { xf?: Partial<TextTransform>; room?: TextRoom };

const SHORTEST = 0.3;
const hundredths = (seconds: number) => Number(seconds.toFixed(2));

/** How long to show something so that it ends at that time, and not a rounding later: the next text may begin there. */
export function secondsUntil(end: number, start: number): number {
  const last = hundredths(end);
  const dur = hundredths(last - start);
  return start + dur > last ? last - start : dur;
}

export function shortsText(
  look: ShortsLook,
  text: string,
  start: number,
  dur: number,
  { xf, room, ...more }: Overrides = {},
): TemplateText {
  const begin = hundredths(start);
  const item: TemplateText = {
    text,
    start: begin,
    dur: secondsUntil(start + Math.max(SHORTEST, dur), begin),
    font: look.font,
    weight: look.weight,
    style: look.style,
    ...(look.outline && { outline: look.outline }),
    color: look.color,
    size: 'm',
    pos: 'top',
    align: 'center',
    anim: 'pop',
    upper: false,
    ...more,
    xf: { x: 0, y: 0, scale: 1, rot: 0, opacity: 1, ...xf },
  };
  if (room) rooms.set(item, room);
  return item;
}

export function boxStyle({ font, weight }: ShortsLook, boxColor: string, color: string): Overrides {
  return { style: 'box', boxColor, color, font, weight };
}

export const DARK_BOX = 'rgba(12,14,18,0.8)';
export const WHITE = '#ffffff';
export const INK = '#111111';
const YELLOW = '#ffd23f';
export const GREEN = '#2ecc71';
export const RED = '#ff3b30';

/** Texts that stand at the top are counted from here. */
const TOP = 0.1;
/** Under the title. */
export const COUNTER_Y = 0.09;
/** What a row says, and its answer below it. */
export const SAYING_ROOM: TextRoom = { top: 0.27, bottom: 0.495, hold: 'middle' };
export const ANSWER_ROOM: TextRoom = { top: 0.5, bottom: 0.65, hold: 'middle' };
export const ANSWER_Y = 0.08;
/** Of numbers that stand there alone. */
export const LARGE = 1.5;

/** One line of a list, with a hair's breadth to the next. */
export const lineRoom = (middle: number, step: number): TextRoom => ({
  top: TOP + middle - 0.48 * step,
  bottom: TOP + middle + 0.48 * step,
  hold: 'middle',
});

/** Where white is the accent, it wouldn't stand out. */
export const accentOf = ({ acc }: ShortsLook): string => (acc === WHITE ? YELLOW : acc);

export function shortsTitleText(look: ShortsLook, title: string, total: number): TemplateText {
  return shortsText(look, title, 0, total, {
    ...(look.titleBox ? boxStyle(look, ...look.titleBox) : { color: look.acc }),
    upper: true,
    anim: 'slide',
    xf: { y: -0.05 },
    room: { top: 0.035, bottom: 0.162, hold: 'top' },
  });
}

const CTA_SECONDS = 2.4;

/** Above what the apps write over the foot of a short. */
export function shortsCtaText(look: ShortsLook, cta: string, total: number): TemplateText {
  return shortsText(look, cta, total - CTA_SECONDS, CTA_SECONDS, {
    ...boxStyle(look, look.acc, look.accInk),
    size: 's',
    pos: 'bottom',
    anim: 'bounce',
    xf: { y: -0.06 },
    room: { top: 0.655, bottom: 0.7275, hold: 'bottom' },
  });
}
