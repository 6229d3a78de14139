/**
 * What a short shows and plays besides its clips and music. From the top: the title, the list or a counter, what a row says,
 * its answer, and the last line. Each has a part of the frame for itself, whatever somebody types.
 */
import type { SoundCue, TemplateText } from '../templates/record';
import type { ShortsFormat } from './format';
import { type ShortsList, shortsTiming, trimText } from './list';
import type { ShortsLook } from './looks';
import { shortsCtaText, shortsText, shortsTitleText } from './texts';

export interface ShortsLayout {
  texts: TemplateText[];
  sfx: SoundCue[];
  total: number;
  du: readonly number[];
}

export function layOutShort(format: ShortsFormat, list: ShortsList, look: ShortsLook): ShortsLayout {
  const { du, st, rv, total } = shortsTiming(format, list);
  const texts = [shortsTitleText(look, list.title, total)];
  const sfx: SoundCue[] = [];
  format.layOut({
    look,
    title: list.title,
    total,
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
