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
import { GEN_SIZES, genBusinessCard, genLogo, iconPanel } from '../../templates';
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

/** Rows of `BASE_FONT_PAIRS`, for moods that the letters of posters and toys don't suit. */
const MOOD_FONTS: Readonly<Record<string, readonly number[]>> = {
  elegant: [2, 5, 9, 11],
  calm: [2, 5, 8, 9],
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

const LONGEST_TAGLINE = 30;

/** The first words of a sentence, as far as they make sense alone. */
function taglineOf({ subtitle, kicker }: DesignPlan): string {
  const start = subtitle.split(/[.,]/)[0]!.trim();
  if (start.length <= LONGEST_TAGLINE) return start || kicker;
  return kicker || start.slice(0, LONGEST_TAGLINE + 1).replace(/\s+\S*$/, '');
}

/** A design that gets no picture shows an icon where it would be. */
function withoutFrames({ bg, layers }: PageDraft, palette: DesignPalette, icon: string): PageDraft {
  return {
    bg,
    layers: layers.flatMap((layer) => (layer.type === 'frame' ? iconPanel(layer, palette, icon) : [layer])),
  };
}

const inTurn = <T>(rows: readonly T[], at: number): T => rows[at % rows.length]!;

/** Others come for each further `round`. */
export function imDesignOptions(given: GivenPlan, count = MOST_CHOICES, round = 0): DesignOption[] {
  const plan = fullPlan(given);
  const { format, title, kicker, subtitle, details, mood, number } = plan;
  const icon = iconFor(plan.icon);
  const palettes = (MOOD_PALETTES[mood] ?? MOOD_PALETTES['bright']!).map((row) => BASE_PALETTES[row]!);
  const fonts = MOOD_FONTS[mood]?.map((row) => BASE_FONT_PAIRS[row]!) ?? BASE_FONT_PAIRS;
  const choices = Array.from({ length: Math.min(count, MOST_CHOICES) }, (_, i) => i + round * MOST_CHOICES);
  if (format === 'Logo') {
    const tagline = taglineOf(plan);
    return choices.map((i): DesignOption => {
      const [P, F] = [inTurn(palettes, i), inTurn(fonts, 5 * i + 1)];
      const build = () => genLogo(i, 1000, 1000, P, F, [title, tagline, icon]);
      return { W: 1000, H: 1000, fmt: format, P, F, build };
    });
  }
  if (format === 'Business card') {
    return choices.map((i): DesignOption => {
      const [P, F] = [inTurn(palettes, i), inTurn(fonts, 3 * i + 2)];
      const card = [title, kicker || subtitle, details || 'hello@example.com', '', ''] as const;
      const build = () => genBusinessCard(i % 3, 1050, 600, P, F, card, icon);
      return { W: 1050, H: 600, fmt: format, P, F, build };
    });
  }
  const [fmt, W, H] = sizeOf(format);
  const topic = topicOf(plan);
  const isShort = number !== '' && number.length <= LONGEST_NUMBER;
  const usual = plan.image_prompt ? WITH_PICTURE : WITHOUT_PICTURE;
  // A number that matters is among the first designs.
  const layouts = [
    ...usual.slice(0, -1),
    ...(isShort ? ['bigNumber'] : []),
    ...[usual.at(-1)!, 'list', 'quote'],
  ].flatMap((id) => IM_LAYOUTS.find(id) ?? []);
  return choices.map((i): DesignOption => {
    const layout = inTurn(layouts, i);
    const [P, F] = [inTurn(palettes, i), inTurn(fonts, 7 * i + title.length)];
    const make = () => layout.make(W, H, P, F, topic);
    const build = plan.image_prompt ? make : () => withoutFrames(make(), P, icon);
    return { W, H, fmt, lay: layout.id, P, F, build };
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
