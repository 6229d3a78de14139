/** Formats that go round on short-video apps. */
import type { TemplatePreview, TemplateText, VideoTemplate } from '../record';
import { at, lookFx, TPL_CAP_STYLE, templateSlots } from '../slots';

/** A white label at the top, unless told otherwise; what is `undefined` is left out. */
export function trendingText(
  text: string,
  start: number,
  dur: number,
  other: { [K in keyof TemplateText]?: TemplateText[K] | undefined } = {},
): TemplateText {
  // The caller's values are spread last so that they win over the defaults, and that includes an
  // explicit undefined, which overwrites a default and is then removed below. Filtering "other"
  // before the merge would bring the default back.
  const all = {
    text,
    start,
    dur,
    font: 'g:Montserrat',
    weight: 800,
    size: 'm',
    style: 'box',
    boxColor: '#ffffff',
    color: '#111111',
    pos: 'top',
    anim: 'pop',
    xf: at(0.08),
    ...other,
  };
  // "It’s November…" passes undefined for boxColor, weight and xf, so its text has none of these
  // keys, where leaving them out of the call would have given it a white box, weight 800 and the
  // shift from the top. Only undefined is removed: a start of 0 stays. The cast is needed because
  // fromEntries forgets which keys there are.
  return Object.fromEntries(Object.entries(all).filter(([, value]) => value !== undefined)) as TemplateText;
}

/**
 * For previews only. trendingText has the same five values written into its own defaults, so a new
 * label look has to be changed in both places, or the preview no longer resembles the video.
 */
const LABEL = {
  font: 'g:Montserrat',
  weight: 800,
  style: 'box',
  boxColor: '#ffffff',
  color: '#111111',
} as const;
/**
 * White letters without a box, likewise for previews only. Two formats with no texts at all use it
 * as it is, and "tr-pov" and "tr-survival" change its style to an outline.
 */
const PLAIN = { font: 'g:Montserrat', weight: 800, style: 'shadow', color: '#ffffff' } as const;

/**
 * Without a look the title gets the white label. The title is more than decoration: findTemplates
 * searches it along with the name, so "Anna" finds "Wedding day highlights" among the first
 * matches although its name doesn't contain the word.
 */
const preview = (title: string, look: Omit<TemplatePreview, 'title'> = LABEL): TemplatePreview => ({
  ...look,
  title,
});

/** Small captions, one for each slot. */
const SMALL = { size: 's', font: 'g:Inter', weight: 700, pos: 'bottom', xf: at(-0.06), anim: 'fade' } as const;
/**
 * The seconds must be the length of one slot, since caption i starts at i × seconds and lasts just
 * as long. With 1.8 the four lines of "tr-sorry" start at 0, 1.8, 3.6 and 5.4, and its fifth slot
 * is left for the red caption at 7.2. SMALL names no colours, so the white box and dark letters of
 * trendingText remain.
 */
const smallCaptions = (seconds: number, ...lines: string[]): TemplateText[] =>
  lines.map((line, i) => trendingText(line, i * seconds, seconds, SMALL));

/**
 * The part that all chat bubbles share. Colours come from THEIRS or MINE, and each bubble needs an
 * xf of its own: the earlier ones stay on screen, so with the default xf they would lie on top of
 * each other. "tr-oneword" puts them at 0.08, 0.145 and 0.21, and all three end at second 8.
 */
const BUBBLE = { size: 's', font: 'g:Inter', weight: 600, align: 'left', anim: 'pop' } as const;
/**
 * Also laid over LABEL for the preview of "tr-oneword", so the preview has the same grey as the
 * first bubble.
 */
const THEIRS = { boxColor: '#e9e9eb', color: '#111111' } as const;
const MINE = { boxColor: '#1f8bff', color: '#ffffff' } as const;

/**
 * Changes the box alone; the dark letters come from the defaults of trendingText.
 */
const YELLOW = { boxColor: '#ffd23f' } as const;
/**
 * Has to set the letters as well, because their default #111111 is the very colour of this box and
 * the word would vanish in it.
 */
const BLACK = { boxColor: '#111111', color: '#ffffff' } as const;

/**
 * The category must be spelled like the "Trending" chip in videoTemplateCategories, because
 * findTemplates compares the two exactly. The template is spread last, but its type leaves out cat
 * and aspect, so an entry can't replace them by accident.
 */
const trending = (template: Omit<VideoTemplate, 'cat' | 'aspect'>): VideoTemplate => ({
  cat: 'Trending',
  aspect: '9:16',
  ...template,
});

/**
 * Slots and texts are timed separately, and nothing ties them together, so whoever changes a slot
 * must move the texts too. In "tr-november" the slots add up to 2.2 + 5 × 1.2 = 8.2 seconds, and
 * the second text ends there as well: 2.3 + 5.9. In "tr-gogo" eight shots of 0.7 make 5.6, and
 * "Made it" covers the last two, from 4.2 on. In "tr-survival" the fifth shot and "Still alive"
 * both begin at 4 × 2.6 = 10.4.
 */
export const TRENDING_TPL: readonly VideoTemplate[] = [
  trending({
    id: 'tr-costume',
    name: 'Costume loading',
    style: 'The wait, then the look',
    q: 'costume party',
    prev: preview('Costume loading…'),
    slots: [
      ...templateSlots(1, 2.6, { tr: { type: 'flash', dur: 0.3 } }),
      ...templateSlots(1, 4, { fx: lookFx('vivid'), efx: { pulse: 0.6 } }),
    ],
    music: 'trap',
    musicVol: 0.9,
    texts: [trendingText('Costume loading…', 0, 2.6, { anim: 'type' })],
  }),
  trending({
    id: 'tr-november',
    name: 'It’s November…',
    style: 'Grey day, warm memories',
    q: 'autumn leaves',
    prev: preview('It’s November…', { font: 'serif', weight: 700, style: 'shadow', color: '#ffffff' }),
    slots: [
      ...templateSlots(1, 2.2, { fx: lookFx('cool'), tr: { type: 'flash', dur: 0.35 } }),
      ...templateSlots(5, 1.2, { fx: lookFx('warm'), efx: { leak: 0.3 } }),
    ],
    music: 'piano',
    musicVol: 0.85,
    texts: [
      trendingText('It’s November…', 0, 2.2, {
        font: 'serif',
        weight: undefined,
        size: 'l',
        style: 'shadow',
        boxColor: undefined,
        color: '#ffffff',
        pos: 'middle',
        anim: 'fade',
        xf: undefined,
      }),
      trendingText('…but I remember July', 2.3, 5.9, {
        size: 'l',
        style: 'outline',
        boxColor: undefined,
        color: '#ffd23f',
        pos: 'middle',
        xf: undefined,
      }),
    ],
  }),
  trending({
    id: 'tr-sorry',
    name: 'I’m so sorry',
    style: 'An apology that isn’t one',
    q: 'sofa relaxing',
    prev: preview('I’m so sorry'),
    slots: templateSlots(5, 1.8, { fit: 'blur' }),
    music: 'lofi',
    musicVol: 0.7,
    texts: [
      ...smallCaptions(1.8, 'I’m so sorry', 'I can’t come tonight', 'I have plans', 'Important ones'),
      trendingText('These plans', 7.2, 1.8, { ...SMALL, boxColor: '#e62117', color: '#ffffff' }),
    ],
  }),
  trending({
    id: 'tr-wedding-but',
    name: 'Stop the wedding, but…',
    style: 'Big words, small wishes',
    q: 'wedding party',
    prev: preview('Stop the wedding'),
    slots: templateSlots(4, 2, { fit: 'blur' }),
    music: 'piano',
    musicVol: 0.7,
    texts: [
      trendingText('Stop the wedding', 0, 2),
      trendingText('But not the music', 2, 2),
      trendingText('And not the buffet', 4, 2),
      trendingText('Fine. Carry on.', 6, 2, YELLOW),
    ],
  }),
  trending({
    id: 'tr-fan',
    name: 'Fan transition outfits',
    style: 'Four looks, one wave of the hand',
    q: 'fashion model',
    prev: preview('Next look', PLAIN),
    slots: templateSlots(4, 1.4, { fx: lookFx('bright'), tr: { type: 'clock', dur: 0.45 } }),
    music: 'house',
    musicVol: 0.9,
    texts: [],
  }),
  trending({
    id: 'tr-weddingday',
    name: 'Wedding day highlights',
    style: 'Film look, soft music',
    q: 'wedding couple',
    prev: preview('Anna & Leo', { font: 'g:Great Vibes', weight: 400, style: 'shadow', color: '#ffffff' }),
    slots: [
      ...templateSlots(6, 1.8, { fx: lookFx('film'), tr: { type: 'cross', dur: 0.6 } }),
      ...templateSlots(1, 4, { fx: lookFx('film'), speed: 0.6 }),
    ],
    music: 'piano',
    musicVol: 0.85,
    texts: [
      trendingText('Anna & Leo', 0.5, 3.2, {
        font: 'g:Great Vibes',
        weight: 400,
        size: 'xl',
        style: 'shadow',
        boxColor: undefined,
        color: '#ffffff',
        pos: 'middle',
        anim: 'fade',
        xf: undefined,
      }),
    ],
  }),
  trending({
    id: 'tr-aivs',
    name: 'AI vs handmade',
    style: 'Five guesses, then the question',
    q: 'painting artist',
    prev: preview('AI or handmade?'),
    slots: templateSlots(6, 1, { efx: { pulse: 0.6, glitch: 0.2 } }),
    music: 'edm',
    musicVol: 0.9,
    texts: [
      ...['AI', 'Handmade', 'AI', 'Handmade', 'AI'].map((word, i) =>
        trendingText(word, i, 1, i % 2 === 0 ? BLACK : YELLOW),
      ),
      trendingText('Could you tell?', 5, 1, { size: 'l', pos: 'middle', xf: undefined }),
    ],
  }),
  trending({
    id: 'tr-oneword',
    name: 'Answer in one word',
    style: 'A chat that asks you',
    q: 'night window',
    prev: preview('Answer in one word', { ...LABEL, ...THEIRS }),
    slots: templateSlots(1, 8, { fx: lookFx('moody') }),
    music: 'lofi',
    musicVol: 0.6,
    texts: [
      trendingText('Answer in one word', 0.2, 7.8, { ...BUBBLE, ...THEIRS, xf: at(0.08) }),
      trendingText('What do you miss?', 2, 6, { ...BUBBLE, ...THEIRS, xf: at(0.145) }),
      trendingText('Summer', 4, 4, { ...BUBBLE, ...MINE, xf: at(0.21, 0.58) }),
    ],
  }),
  trending({
    id: 'tr-slowmo',
    name: 'Slow-mo squad entrance',
    style: 'One clip, half the speed',
    q: 'friends walking',
    prev: preview('Here we come', PLAIN),
    slots: templateSlots(1, 6, { fx: lookFx('cinematic'), speed: 0.5 }),
    music: 'cine',
    musicVol: 0.9,
    texts: [],
  }),
  trending({
    id: 'tr-pov',
    name: 'POV glow-up',
    style: 'Before, then the reveal',
    q: 'portrait woman',
    prev: preview('POV: you slept 8 hours', { ...PLAIN, style: 'outline' }),
    slots: [
      ...templateSlots(1, 2.4, { fx: lookFx('cool'), tr: { type: 'flash', dur: 0.3 } }),
      ...templateSlots(4, 1.2, { fx: lookFx('vivid'), efx: { pulse: 0.5 } }),
    ],
    music: 'pop',
    musicVol: 0.9,
    texts: [
      trendingText('POV: you slept 8 hours', 0, 2.4, {
        style: 'outline',
        boxColor: undefined,
        color: '#ffffff',
        outline: '#000000',
      }),
    ],
  }),
  trending({
    id: 'tr-gogo',
    name: 'Go, go, go',
    style: 'Eight quick shots',
    q: 'running city',
    prev: preview('Go, go, go'),
    slots: templateSlots(8, 0.7, { efx: { shake: 0.4, pulse: 0.5 }, tr: { type: 'zoom', dur: 0.15 } }),
    music: 'edm',
    musicVol: 0.9,
    texts: [
      trendingText('Go, go, go', 0, 2.8, { size: 'l' }),
      trendingText('Made it', 4.2, 1.4, { size: 'l', ...YELLOW }),
    ],
  }),
  trending({
    id: 'tr-survival',
    name: 'Survival story, day 1',
    style: 'Told in five shots',
    q: 'forest tent',
    prev: preview('Day 1', { ...PLAIN, font: 'g:Oswald', style: 'outline' }),
    slots: templateSlots(5, 2.6, {
      fx: lookFx('moody'),
      efx: { grain: 0.3 },
      tr: { type: 'black', dur: 0.4 },
    }),
    music: 'cine',
    musicVol: 0.6,
    caps: 'words',
    capStyle: TPL_CAP_STYLE,
    texts: [trendingText('Day 1', 0, 2.6, { size: 'l' }), trendingText('Still alive', 10.4, 2.6, YELLOW)],
  }),
  trending({
    id: 'tr-deceive',
    name: 'Why would I lie?',
    style: 'The claim, then the proof',
    q: 'kitchen chaos',
    prev: preview('Why would I lie?'),
    slots: templateSlots(2, 3, { tr: { type: 'shake', dur: 0.3 } }),
    music: 'funk',
    musicVol: 0.7,
    texts: [
      trendingText('I cleaned the kitchen. Why would I lie?', 0, 3),
      trendingText('The kitchen:', 3, 3, YELLOW),
    ],
  }),
  trending({
    id: 'tr-runway',
    name: 'Runway walk',
    style: 'One walk, slowed down',
    q: 'fashion walking',
    prev: preview('The hallway is my runway'),
    slots: templateSlots(1, 5, { fx: lookFx('cinematic'), speed: 0.75 }),
    music: 'house',
    musicVol: 0.9,
    texts: [trendingText('The hallway is my runway', 0, 5)],
  }),
];
