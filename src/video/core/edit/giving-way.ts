/** What has to give way to others, or to the end of the video, goes back as soon as there is room. */
import { itemDur } from '../time';
import type { ItemPlace, LanedItem, OwnPlace } from '../types';

/** Less than this is rounding. */
export const SAME = 1e-6;

export function placeOf(item: LanedItem): ItemPlace {
  const { start, lane } = item;
  return { start, length: 'dur' in item ? item.dur : itemDur(item), lane };
}

export const endOf = ({ start, length }: ItemPlace) => start + length;

export const meet = (one: ItemPlace, other: ItemPlace) =>
  one.start < endOf(other) - SAME && other.start < endOf(one) - SAME;

const isSame = (one: ItemPlace, other: ItemPlace) =>
  one.lane === other.lane &&
  Math.abs(one.start - other.start) < SAME &&
  Math.abs(one.length - other.length) < SAME;

/** Where an item belongs. What somebody has moved or trimmed since belongs where it lies. */
export function ownPlace(item: LanedItem): OwnPlace {
  const { gaveWay } = item;
  const now = placeOf(item);
  return gaveWay && isSame(gaveWay.now, now) ? gaveWay.own : { ...now, lasts: now.length };
}

export function goBack(item: LanedItem): void {
  const { start, lane, lasts } = ownPlace(item);
  Object.assign(item, { start, lane }, 'dur' in item && { dur: lasts });
}

/** Call it when an item has its new place. */
export function noteOwnPlace(item: LanedItem, own: OwnPlace): void {
  const now = placeOf(item);
  if (isSame(own, now) && Math.abs(own.lasts - now.length) < SAME) delete item.gaveWay;
  else item.gaveWay = { own, now };
}
