/** Every idea in seven styles, which is most of the catalogue. */
import type { ClipEffects, ClipTransition, TextItem } from '../../../video/core';
import type { TemplateAspect, TemplateText, VideoTemplate } from '../record';
import { at, lookFx, templateSlots } from '../slots';
import { type TemplateIdea, TPL_IDEAS } from './ideas';

interface TemplateStyle {
  /**
   * Ends the id of each template in this style, as in "g-0-fast". It must be unique in TPL_STYLES,
   * and changing it changes those ids.
   */
  key: string;
  name: string;
  /**
   * Also steers the texts: in 9:16 the first one is a size smaller and the middle one moves to the
   * top.
   */
  aspect: TemplateAspect;
  /** How many slots, and how long each is in seconds. */
  slots: readonly [count: number, seconds: number];
  look: string;
  efx?: Partial<ClipEffects>;
  tr?: ClipTransition;
  font: string;
  weight: number;
  style: TextItem['style'];
  /**
   * Goes with the "box" style here; when absent, the key is left out of texts and preview
   * altogether.
   */
  boxColor?: string;
  color: string;
  anim: string;
  upper: boolean;
  /** In place of the idea's own. */
  music?: string;
}

/**
 * Their number must stay odd, since ideaTemplates walks through them in steps of two. Seven gives
 * 0, 2, 4, 6, 1, 3, 5; eight would give 0, 2, 4, 6 twice, so four styles would repeat with the
 * same ids and four would never appear.
 */
export const TPL_STYLES: readonly TemplateStyle[] = [
  {
    key: 'fast',
    name: 'Fast cuts',
    aspect: '9:16',
    slots: [10, 1.05],
    look: 'vivid',
    efx: { pulse: 0.5 },
    tr: { type: 'zoom', dur: 0.25 },
    font: 'g:Montserrat',
    weight: 800,
    style: 'box',
    boxColor: '#ffffff',
    color: '#111111',
    anim: 'pop',
    upper: true,
  },
  {
    key: 'cine',
    name: 'Cinematic',
    aspect: '16:9',
    slots: [6, 3.4],
    look: 'cinematic',
    tr: { type: 'cross', dur: 0.8 },
    font: 'g:Playfair Display',
    weight: 700,
    style: 'shadow',
    color: '#ffffff',
    anim: 'fade',
    upper: false,
    music: 'cine',
  },
  {
    key: 'clean',
    name: 'Clean',
    aspect: '9:16',
    slots: [6, 2.4],
    look: 'bright',
    tr: { type: 'slide', dur: 0.4 },
    font: 'g:Poppins',
    weight: 700,
    style: 'box',
    boxColor: 'rgba(12,14,18,0.78)',
    color: '#ffffff',
    anim: 'slide',
    upper: false,
  },
  {
    key: 'retro',
    name: 'Retro',
    aspect: '9:16',
    slots: [8, 1.6],
    look: 'vintage',
    efx: { grain: 0.4, vhs: 0.3 },
    tr: { type: 'blur', dur: 0.3 },
    font: 'g:Bebas Neue',
    weight: 400,
    style: 'neon',
    color: '#ffd23f',
    anim: 'glitch',
    upper: true,
  },
  {
    key: 'square',
    name: 'Square',
    aspect: '1:1',
    slots: [7, 2.2],
    look: 'warm',
    tr: { type: 'cross', dur: 0.5 },
    font: 'g:Fredoka',
    weight: 700,
    style: 'shadow',
    color: '#ffffff',
    anim: 'bounce',
    upper: false,
  },
  {
    key: 'moody',
    name: 'Moody',
    aspect: '9:16',
    slots: [7, 2],
    look: 'moody',
    tr: { type: 'black', dur: 0.4 },
    font: 'g:Oswald',
    weight: 600,
    style: 'outline',
    color: '#ffffff',
    anim: 'rise',
    upper: true,
  },
  {
    key: 'wide',
    name: 'YouTube intro',
    aspect: '16:9',
    slots: [5, 1.8],
    look: 'vivid',
    efx: { leak: 0.35 },
    tr: { type: 'push', dur: 0.35 },
    font: 'g:Archivo Black',
    weight: 400,
    style: 'shadow',
    color: '#ffffff',
    anim: 'zoom',
    upper: true,
  },
];

/**
 * Spreads up to three texts over the length of the slots. "Fast cuts" lasts 10 × 1.05 = 10.5
 * seconds: the first text runs from 0 to 2.6, the middle one from 4.725 to 6.825, the last from
 * 8.1 to 10.4.
 */
function textsOf({ first, middle, last }: TemplateIdea, style: TemplateStyle): TemplateText[] {
  const { font, weight, color, anim, upper, boxColor } = style;
  // Below about 6.9 seconds the middle text would still be showing when the last one starts. The
  // shortest style, "wide", has 5 × 1.8 = 9.
  const length = style.slots[0] * style.slots[1];
  const isTall = style.aspect === '9:16';
  const look = { font, weight, style: style.style, color, anim, upper, ...(boxColor && { boxColor }) };
  // Outside 9:16 the middle and last texts both sit at the bottom, so only their times keep them
  // apart.
  const middlePlace: Partial<TextItem> = isTall
    ? { pos: 'top', xf: at(0.06) }
    : { pos: 'bottom', xf: at(-0.08) };
  const texts: (TemplateText | '')[] = [
    {
      text: first,
      start: 0,
      dur: Math.min(2.6, 0.3 * length),
      size: isTall ? 'l' : 'xl',
      pos: 'middle',
      ...look,
    },
    middle && {
      text: middle,
      start: 0.45 * length,
      dur: Math.min(2.2, 0.2 * length),
      size: 'm',
      ...middlePlace,
      ...look,
    },
    last && {
      text: last,
      start: Math.max(0, length - 2.4),
      dur: 2.3,
      size: 'm',
      pos: 'bottom',
      xf: at(-0.1),
      ...look,
    },
  ];
  return texts.filter((text) => text !== '');
}

/**
 * The number is the idea's place in TPL_IDEAS and becomes part of the id. A line inserted among
 * the ideas shifts the ids of all that follow: "Grand opening" is 21 now and would be 22 after one
 * more Social idea.
 */
function styled(idea: TemplateIdea, number: number, style: TemplateStyle): VideoTemplate {
  const { font, weight, color, upper, boxColor, efx, tr, look, aspect, slots } = style;
  return {
    id: `g-${number}-${style.key}`,
    name: idea.name,
    style: style.name,
    cat: idea.cat,
    q: idea.q,
    aspect,
    slots: templateSlots(...slots, { fx: lookFx(look), ...(efx && { efx }), ...(tr && { tr }) }),
    texts: textsOf(idea, style),
    music: style.music ?? idea.music,
    musicVol: 0.8,
    prev: { font, weight, style: style.style, color, upper, title: idea.first, ...(boxColor && { boxColor }) },
  };
}

/**
 * Kept for good after the first call, so callers share one array and its objects; a change to a
 * template would show everywhere.
 */
let made: readonly VideoTemplate[] | undefined;

/** Made when somebody first asks. Neighbours in the list differ, since each idea begins with another style. */
export function ideaTemplates(): readonly VideoTemplate[] {
  // Idea 0 runs fast, clean, square, wide, cine, retro, moody; idea 1 starts with cine, retro,
  // moody. The remainder keeps the index within the list, which is why the "!" holds.
  made ??= TPL_IDEAS.flatMap((idea, i) =>
    TPL_STYLES.map((_, c) => styled(idea, i, TPL_STYLES[(i + 2 * c) % TPL_STYLES.length]!)),
  );
  return made;
}
