/** Shorts as video templates: to choose from, and filled with a list. */
import type { TemplateSlot, VideoTemplate } from '../templates/record';
import { lookFx, templateSlots } from '../templates/slots';
import type { ShortsFormat } from './format';
import { formatOfTemplate, SHORTS_FORMATS } from './formats';
import { layOutShort } from './layouts';
import type { ShortsList } from './list';
import { isLook, lookOf, type ShortsLookKey } from './looks';

export const SHORTS_CATEGORY = 'Rankings & quizzes';

/** Rows quicker than this zoom into each other; there is no time for a flash. */
const QUICK = 2.2;
const CHANGE = 0.2;

const HEADING =
  /^(?:top\s*\d+|blind ranking:?|rank these|ranking|tier list:?|rating|guess the|\d+ facts about)\s+/i;

/** What a title is about, as words to search clips by. */
function subjectOf(title: string, other: RegExp): string {
  return title.replace(HEADING, '').replace(other, ' ').replace(/\s+/g, ' ').trim();
}

export function shortsTemplate(format: ShortsFormat, key: string): VideoTemplate {
  const lookKey: ShortsLookKey = isLook(key) ? key : 'classic';
  const look = lookOf(lookKey);
  const { k, name, blurb, title, dur, items, music, cardLines = [] } = format;
  const fx = lookFx(look.fx);
  const isBoxed = look.style === 'shadow';
  return {
    id: `vv-${k}-${lookKey}`,
    name,
    style: `${look.name} · ${blurb}`,
    cat: SHORTS_CATEGORY,
    q: subjectOf(title, /[^a-z\s]/gi) || title,
    aspect: '9:16',
    vv: k,
    look: lookKey,
    slots: templateSlots(items.length, dur, {
      fx: { ...fx, exposure: fx.exposure - (look.darker ?? 0) },
      tr: { type: dur < QUICK ? 'zoom' : 'flash', dur: CHANGE },
    }),
    music,
    musicVol: 0.5,
    texts: [],
    prevList: cardLines,
    prev: {
      font: look.font,
      weight: look.weight,
      style: isBoxed ? 'box' : look.style,
      ...(isBoxed && { boxColor: 'rgba(12,14,18,.8)' }),
      color: look.color,
      upper: true,
      title,
    },
  };
}

/** Ready to be made into a video. Its texts may still be too long for their places: see `fitShort`. */
export function fillShortsTemplate(template: VideoTemplate, list: ShortsList): VideoTemplate {
  const format = formatOfTemplate(template) ?? SHORTS_FORMATS[0]!;
  const { texts, sfx, du } = layOutShort(format, list, lookOf(template.look));
  const usual: TemplateSlot = template.slots[0] ?? { dur: format.dur, fit: 'fill' };
  return {
    ...template,
    texts,
    sfx,
    slots: du.map((dur, i) => ({ ...(template.slots[i] ?? usual), dur: Number(dur.toFixed(2)) })),
    q: subjectOf(list.title, /[^\p{L}\s]/gu) || (template.q ?? ''),
  };
}

export const SHORTS_TEMPLATES: readonly VideoTemplate[] = SHORTS_FORMATS.flatMap((format) =>
  format.looks.map((look) => shortsTemplate(format, look)),
);

/** Whether it is a short that still has to be filled. */
export const isOpenShort = (template: VideoTemplate): boolean =>
  template.sfx === undefined && formatOfTemplate(template) !== undefined;
