/** Lays a plan out in several ways to pick from. */
import {
  BASE_FONT_PAIRS,
  BASE_PALETTES,
  type BitmapId,
  type BuiltPage,
  coveringPart,
  DEFAULT_ADJ,
  type DesignLayer,
  type DesignPalette,
  type DesignTopic,
  draftLayer,
  type FontPair,
  IM_ICONS,
  IM_LAYOUTS,
  IMB,
  type PageDraft,
} from '../../core';
import { GEN_SIZES, genBusinessCard, genLogo } from '../../templates';
import { type DesignPlan, fullPlan, type GivenPlan } from './plan';

export interface DesignOption {
  /** Of the page. */
  readonly W: number;
  readonly H: number;
  /** The size's name. */
  readonly fmt: string;
  /** The layout's name, where one was used. */
  readonly lay?: string;
  readonly P: DesignPalette;
  readonly F: FontPair;
  build(): PageDraft;
}

/** Rows of `BASE_PALETTES`. */
const MOOD_PALETTES: Readonly<Record<string, readonly number[]>> = {
  dark: [0, 4, 8, 12],
  light: [1, 3, 7, 9, 11],
  bright: [2, 6, 10, 5],
  elegant: [4, 13, 1, 0],
  playful: [2, 10, 5, 13],
  calm: [3, 7, 11, 6],
};

const WITH_PICTURE = ['photoFull', 'photoTop', 'split', 'circlePhoto', 'centered', 'blobs'];
const WITHOUT_PICTURE = ['centered', 'blobs', 'left', 'band', 'border', 'split'];
/** Longer ones have no room as the largest thing on a page. */
const LONGEST_NUMBER = 5;
const MOST_CHOICES = 6;

type Size = readonly [name: string, w: number, h: number];

function sizeOf(format: string): Size {
  const [first] = GEN_SIZES;
  if (format === 'A4 document') return ['Poster (A3)', 2480, 3508];
  const [name, w, h] = GEN_SIZES.find((row) => row[0] === format) ?? first!;
  return [name, w, h];
}

function topicOf({ kicker, title, subtitle, cta, details, list, number, icon }: DesignPlan): DesignTopic {
  const points = list.length > 0 ? list : [subtitle, details, cta];
  return {
    label: 'AI',
    k: kicker,
    t: title,
    s: subtitle,
    c: cta || 'Find out more',
    n: number || title.split(' ')[0]!,
    d: details,
    l: points.slice(0, 3),
    ic: iconFor(icon),
    q: subtitle || title,
    a: details,
  };
}

const iconFor = (name: string) => (Object.hasOwn(IM_ICONS, name) ? name : 'star');

const inTurn = <T>(rows: readonly T[], at: number): T => rows[at % rows.length]!;

export function imDesignOptions(given: GivenPlan, count = MOST_CHOICES): DesignOption[] {
  const plan = fullPlan(given);
  const { format, title, kicker, subtitle, details, icon, mood, number } = plan;
  const palettes = (MOOD_PALETTES[mood] ?? MOOD_PALETTES['bright']!).map((row) => BASE_PALETTES[row]!);
  const choices = Array.from({ length: Math.min(count, MOST_CHOICES) }, (_, i) => i);
  if (format === 'Logo') {
    const tagline = subtitle.split(/[.,]/)[0]!.slice(0, 30) || kicker;
    return choices.map((i): DesignOption => {
      const [P, F] = [inTurn(palettes, i), inTurn(BASE_FONT_PAIRS, 5 * i + 1)];
      const build = () => genLogo(i, 1000, 1000, P, F, [title, tagline, iconFor(icon)]);
      return { W: 1000, H: 1000, fmt: format, P, F, build };
    });
  }
  if (format === 'Business card') {
    return choices.map((i): DesignOption => {
      const [P, F] = [inTurn(palettes, i), inTurn(BASE_FONT_PAIRS, 3 * i + 2)];
      const card = [title, kicker || subtitle, details || 'hello@example.com', '', ''] as const;
      return { W: 1050, H: 600, fmt: format, P, F, build: () => genBusinessCard(i % 3, 1050, 600, P, F, card) };
    });
  }
  const [fmt, W, H] = sizeOf(format);
  const topic = topicOf(plan);
  const isShort = number !== '' && number.length <= LONGEST_NUMBER;
  const layouts = [
    ...(plan.image_prompt ? WITH_PICTURE : WITHOUT_PICTURE),
    ...(isShort ? ['bigNumber'] : []),
    ...['list', 'quote'],
  ].flatMap((id) => IM_LAYOUTS.find(id) ?? []);
  return choices.map((i): DesignOption => {
    const layout = inTurn(layouts, i);
    const [P, F] = [inTurn(palettes, i), inTurn(BASE_FONT_PAIRS, 7 * i + title.length)];
    return { W, H, fmt, lay: layout.id, P, F, build: () => layout.make(W, H, P, F, topic) };
  });
}

/** The page of an option. With a picture, all places for photos show it. */
export function buildDesignOption(option: DesignOption, picture: BitmapId | null): BuiltPage {
  const { bg, layers } = option.build();
  const bitmap = picture === null ? undefined : IMB.get(picture);
  return {
    bg,
    layers: layers.map(draftLayer).map((layer): DesignLayer => {
      if (layer.type !== 'frame' || !bitmap || picture === null) return layer;
      const crop = coveringPart({ width: bitmap.w, height: bitmap.h }, layer);
      return { ...layer, type: 'image', name: 'Photo', src: picture, crop, adj: { ...DEFAULT_ADJ } };
    }),
  };
}
