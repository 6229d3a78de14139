/**
 * What a short shows and plays besides its clips and music. From the top: the title, the list or a counter, what a row says,
 * its answer, and the last line. Each has a part of the frame for itself, whatever somebody types.
 */
import { clamp, luma } from '../../shell';
import type { TextSize } from '../../video/core';
import type { SoundCue, TemplateText } from '../templates/record';
import {
  EASY_HARD_COLORS,
  MEDAL_COLORS,
  type PlaceKind,
  type ShortsFormat,
  type ShortsLook,
  TIER_COLORS,
} from './formats';
import { type ShortsList, type ShortsTiming, shortsTiming, trimText, versusNames } from './list';
import {
  accentOf,
  boxStyle,
  DARK_BOX,
  INK,
  lineStep,
  secondsUntil,
  shortsCtaText,
  shortsText,
  shortsTitleText,
  type TextRoom,
  WHITE,
} from './texts';

export interface ShortsLayout {
  texts: TemplateText[];
  sfx: SoundCue[];
  total: number;
  du: readonly number[];
}

interface Row {
  i: number;
  name: string;
  place: string;
  start: number;
  dur: number;
  /** From its start to its answer. */
  reveal: number;
}

interface Drawing {
  format: ShortsFormat;
  look: ShortsLook;
  list: ShortsList;
  timing: ShortsTiming;
  rows: readonly Row[];
  text(...given: Parameters<typeof shortsText> extends [unknown, ...infer Rest] ? Rest : never): TemplateText;
  cue(k: string, t: number, vol: number): void;
}

const GREEN = '#2ecc71';
const RED = '#ff3b30';
const LETTERS = 'ABCDEFGHIJ';

/** Texts that stand at the top are counted from here. */
const TOP = 0.1;
/** Under the title. */
const COUNTER_Y = 0.09;
const COUNTER_ROOM: TextRoom = { top: 0.18, bottom: 0.262, hold: 'top' };
/** What a row says, and its answer below it. */
const SAYING_ROOM: TextRoom = { top: 0.27, bottom: 0.495, hold: 'middle' };
const ANSWER_ROOM: TextRoom = { top: 0.5, bottom: 0.65, hold: 'middle' };
const ANSWER_Y = 0.08;
/** Of numbers that stand there alone. */
const LARGE = 1.5;

/** One line of a list, with a hair's breadth to the next. */
const lineRoom = (middle: number, step: number): TextRoom => ({
  top: TOP + middle - 0.48 * step,
  bottom: TOP + middle + 0.48 * step,
  hold: 'middle',
});

const isNumber = (text: string) => text !== '' && Number.isFinite(Number(text));

// ---------------------------------------------------------------- Rankings

function slotColor({ colors }: ShortsFormat, place: number, n: number, plain: string): string {
  if (colors === 'easy') return EASY_HARD_COLORS[Math.round(((place - 1) * 4) / Math.max(1, n - 1))] ?? plain;
  return (colors === 'top3' && MEDAL_COLORS[place]) || plain;
}

const FIRST_SLOT = 0.08;
/** Up to so many rows are written large, with some air between them. */
const MOST_LARGE = 6;
const AIR = 1.15;
/** The large number has more room below so few rows. */
const FEW = 5;
/** Longer names are written smaller than their number. */
const LONG_NAME = 12;

function rankLayout({ format, look, timing: { n, total }, rows, text, cue }: Drawing): void {
  const size: TextSize = n > MOST_LARGE ? 's' : 'm';
  const step = lineStep(size) * (size === 'm' ? AIR : 1);
  const indent = n > 9 || format.letters ? 0.115 : 0.1;
  for (let place = 1; place <= n; place++) {
    text(`${format.letters ? LETTERS[place - 1] : place}.`, 0, total, {
      size,
      align: 'left',
      anim: 'fade',
      color: slotColor(format, place, n, look.color),
      xf: { y: FIRST_SLOT + (place - 0.5) * step - lineStep(size) / 2 },
    });
  }
  for (const { i, name, place, start, dur } of rows) {
    const slot = format.letters ? i + 1 : Number(place) || i + 1;
    const nameSize = size === 'm' && name.length > LONG_NAME ? 's' : size;
    const middle = FIRST_SLOT + (slot - 0.5) * step;
    text(name, start + 0.2, total - start - 0.2, {
      size: nameSize,
      align: 'left',
      // Small letters stand closer to their left edge.
      xf: { x: indent + (nameSize === size ? 0 : 0.01), y: middle - lineStep(nameSize) / 2 },
      room: lineRoom(middle, step),
    });
    if (format.big) {
      const medal = MEDAL_COLORS[slot] ?? accentOf(look);
      text(`#${slot}`, start, Math.min(1.3, dur), {
        size: 'xl',
        pos: 'middle',
        anim: 'zoom',
        color: look.style === 'neon' ? look.acc : medal,
        xf: { y: ANSWER_Y, scale: n > FEW ? 1 : LARGE },
      });
    }
    const isFinale = format.order === 'down' && i > 0 && i === n - 1;
    if (isFinale) cue('drumroll', Math.max(0, start - 1.6), 0.55);
    cue(isFinale ? 'tada' : i === 0 ? 'whoosh' : format.letters ? 'pop' : 'swipe', start + 0.15, 0.7);
  }
}

/** Boxes around the letters, with a little between them. */
const TIER_STEP = 1.45;

function tierLayout({ look, timing: { total }, rows, text, cue }: Drawing): void {
  const step = TIER_STEP * lineStep('m');
  const tiers = Object.entries(TIER_COLORS).map(([letter, color], i) => {
    const y = COUNTER_Y + i * step;
    text(letter, 0, total, {
      ...boxStyle(look, color, INK),
      font: 'g:Montserrat',
      weight: 900,
      align: 'left',
      anim: 'fade',
      xf: { y },
    });
    return { letter, y, names: [] as string[], shown: null as TemplateText | null };
  });
  for (const { name, place, start } of rows) {
    const tier = tiers.find(({ letter }) => letter === place) ?? tiers[0]!;
    const since = start + 0.2;
    tier.names.push(name);
    if (tier.shown) tier.shown.dur = secondsUntil(since, tier.shown.start);
    const middle = tier.y + lineStep('m') / 2;
    tier.shown = text(tier.names.join(' · '), since, total - since, {
      size: 's',
      align: 'left',
      anim: tier.shown ? 'fade' : 'pop',
      xf: { x: 0.14, y: middle - lineStep('s') / 2 },
      room: lineRoom(middle, step),
    });
    cue({ S: 'sparkle', D: 'bonk' }[tier.letter] ?? 'pop', since, 0.7);
  }
}

// ---------------------------------------------------------------- A row and its answer

function scoreLayout({ look, rows, text, cue }: Drawing): void {
  for (const { name, place, start, dur, reveal } of rows) {
    const score = isNumber(place) ? clamp(Number(place), 0, 10) : 0;
    text(name, start + 0.1, dur - 0.15, {
      ...boxStyle(look, DARK_BOX, WHITE),
      anim: 'slide',
      xf: { y: COUNTER_Y },
      room: { top: 0.18, bottom: 0.48, hold: 'top' },
    });
    text(`${score}/10`, start + reveal, dur - reveal - 0.05, {
      size: 'xl',
      pos: 'middle',
      anim: 'zoom',
      style: look.style === 'neon' ? 'neon' : 'outline',
      outline: '#000000',
      color: score >= 8 ? '#4cd964' : score >= 5 ? '#ffd23f' : RED,
      xf: { y: ANSWER_Y, scale: LARGE },
    });
    cue('whoosh', start, 0.5);
    cue(score >= 8 ? 'success' : score >= 5 ? 'ding' : 'wrong', start + reveal, 0.75);
  }
}

function flagLayout({ look, rows, text, cue }: Drawing): void {
  for (const { name, place, start, dur, reveal } of rows) {
    const isGreen = place === 'green';
    text(name, start + 0.1, dur - 0.15, {
      ...boxStyle(look, WHITE, INK),
      pos: 'middle',
      xf: { y: -0.12 },
      room: SAYING_ROOM,
    });
    text(isGreen ? '💚 GREEN FLAG' : '🚩 RED FLAG', start + reveal, dur - reveal - 0.05, {
      ...boxStyle(look, isGreen ? GREEN : RED, WHITE),
      size: 'l',
      pos: 'middle',
      anim: 'zoom',
      xf: { y: ANSWER_Y },
      room: ANSWER_ROOM,
    });
    cue(isGreen ? 'success' : 'error', start + reveal, 0.75);
  }
}

const COUNTDOWN = 2.65;
const COUNT_EVERY = 0.85;

function guessLayout({ format, look, timing: { n }, rows, text, cue }: Drawing): void {
  const isPrice = format.k === 'price';
  for (const { i, name, place, start, dur, reveal } of rows) {
    text(`${i + 1}/${n}`, start, dur, {
      ...boxStyle(look, DARK_BOX, WHITE),
      size: 's',
      anim: 'fade',
      xf: { y: COUNTER_Y },
    });
    if (isPrice) {
      text(name, start + 0.1, dur - 0.15, {
        ...boxStyle(look, WHITE, INK),
        pos: 'middle',
        anim: 'slide',
        xf: { y: -0.1 },
        room: SAYING_ROOM,
      });
    }
    for (const [k, digit] of ['3', '2', '1'].entries()) {
      const at = start + reveal - COUNTDOWN + k * COUNT_EVERY;
      text(digit, at, 0.8, {
        size: 'xl',
        pos: 'middle',
        anim: 'zoom',
        color: accentOf(look),
        style: look.style === 'neon' ? 'neon' : 'outline',
        outline: '#000000',
        xf: { y: ANSWER_Y, scale: LARGE },
      });
      cue('tap', at, 0.8);
    }
    text(isPrice ? place : name, start + reveal, dur - reveal - 0.05, {
      ...boxStyle(look, accentOf(look), look.accInk),
      size: 'l',
      pos: 'middle',
      xf: { y: ANSWER_Y },
      room: ANSWER_ROOM,
    });
    cue(format.ding ?? 'ding', start + reveal, 0.8);
  }
}

function factsLayout({ look, rows, text, cue }: Drawing): void {
  for (const { i, name, start, dur } of rows) {
    text(`#${i + 1}`, start, dur, {
      ...boxStyle(look, accentOf(look), look.accInk),
      size: 'l',
      align: 'left',
      anim: 'slide',
      xf: { y: COUNTER_Y },
    });
    text(name, start + 0.25, dur - 0.3, {
      ...boxStyle(look, 'rgba(12,14,18,0.85)', WHITE),
      font: 'g:Poppins',
      weight: 700,
      size: 's',
      pos: 'bottom',
      anim: 'rise',
      xf: { y: -0.14 },
      room: { top: 0.3, bottom: 0.65, hold: 'bottom' },
    });
    cue('whoosh', start, 0.55);
  }
}

// ---------------------------------------------------------------- Two against each other

const LIGHT = 0.6;

/** White can't be read on yellow. */
function inkOn(color: string): string {
  const [red = 0, green = 0, blue = 0] = color.match(/[\da-f]{2}/gi)!.map((byte) => Number.parseInt(byte, 16));
  return luma(red, green, blue) > 255 * LIGHT ? INK : WHITE;
}

function duoLayout({ format, look, rows, text, cue }: Drawing): void {
  const colors = format.cols ?? [RED, '#2b6cff'];
  for (const { i, name, start, dur } of rows) {
    const isSecond = i % 2 === 1;
    const color = colors[isSecond ? 1 : 0];
    text(name, start + 0.1, dur - 0.15, {
      ...boxStyle(look, color, inkOn(color)),
      size: 'l',
      pos: 'middle',
      anim: 'zoom',
      xf: { y: 0.05 },
      room: { top: 0.42, bottom: 0.65, hold: 'middle' },
    });
    if (format.rounds) {
      text(`Round ${Math.floor(i / 2) + 1}`, start, dur, {
        ...boxStyle(look, DARK_BOX, WHITE),
        size: 's',
        anim: 'fade',
        xf: { y: COUNTER_Y },
      });
    }
    cue((isSecond && format.sfx2) || 'whoosh', start + 0.1, 0.7);
  }
}

function vsLayout({ look, list, rows, text, cue }: Drawing): void {
  const [a, b] = versusNames(list.title);
  const score = [0, 0] as [number, number];
  const scoreLine = (start: number, dur: number, anim: 'fade' | 'pop') =>
    text(`${a} ${score[0]} – ${score[1]} ${b}`, start, dur, {
      ...boxStyle(look, DARK_BOX, WHITE),
      size: 's',
      anim,
      xf: { y: COUNTER_Y },
      room: COUNTER_ROOM,
    });
  for (const { name, place, start, dur, reveal } of rows) {
    const isDraw = place === 'draw';
    scoreLine(start, reveal, 'fade');
    text(name, start + 0.1, reveal - 0.15, {
      ...boxStyle(look, WHITE, INK),
      size: 'l',
      pos: 'middle',
      anim: 'slide',
      xf: { y: -0.1 },
      room: SAYING_ROOM,
    });
    if (isDraw || place !== 'b') score[0]++;
    if (isDraw || place === 'b') score[1]++;
    const rest = dur - reveal - 0.05;
    text(isDraw ? 'Draw 🤝' : `🏆 ${place === 'b' ? b : a}`, start + reveal, rest, {
      ...boxStyle(look, accentOf(look), look.accInk),
      size: 'l',
      pos: 'middle',
      anim: 'zoom',
      xf: { y: ANSWER_Y },
      room: ANSWER_ROOM,
    });
    scoreLine(start + reveal, rest, 'pop');
    cue('whoosh', start, 0.5);
    cue(isDraw ? 'ding' : 'success', start + reveal, 0.75);
  }
}

export const SHORTS_LAYOUTS: Readonly<Record<PlaceKind, (drawing: Drawing) => void>> = {
  rank: rankLayout,
  tier: tierLayout,
  score: scoreLayout,
  flag: flagLayout,
  guess: guessLayout,
  facts: factsLayout,
  duo: duoLayout,
  vs: vsLayout,
};

export function layOutShort(format: ShortsFormat, list: ShortsList, look: ShortsLook): ShortsLayout {
  const timing = shortsTiming(format, list);
  const { du, st, rv, total } = timing;
  const texts = [shortsTitleText(look, list.title, total)];
  const sfx: SoundCue[] = [];
  SHORTS_LAYOUTS[format.fmt]({
    format,
    look,
    list,
    timing,
    rows: list.items.map(({ name, place }, i) => ({
      i,
      name: trimText(name) || '?',
      place: trimText(place),
      start: st[i]!,
      dur: du[i]!,
      reveal: rv[i]!,
    })),
    text(...given) {
      const item = shortsText(look, ...given);
      texts.push(item);
      return item;
    },
    cue: (k, t, vol) => void sfx.push({ k, t, vol }),
  });
  texts.push(shortsCtaText(look, list.cta, total));
  return { texts, sfx, total, du };
}
