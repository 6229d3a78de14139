/**
 * Pictures that are worked out once and kept for the next frames, bounded by their bytes. Their keys name the fields
 * and bitmaps that they come from.
 */
import type { Box } from '../geometry';
import { imDraw } from '../operations';
import { typeOf } from '../tables/layer-types';
import type { BitmapId, DesignLayer } from '../types';

const revisions = new Map<BitmapId, number>();
const arrivals = new Map<BitmapId, number>();
let allArrivals = 0;

const count = (counts: Map<BitmapId, number>, id: BitmapId) => counts.set(id, (counts.get(id) ?? 0) + 1);

/** Places that changed in place, newest last: one for each revision. */
const places = new Map<BitmapId, (Box | null)[]>();
const MOST_PLACES = 100;

/**
 * The pixels under this id have changed in place, as during a stroke. Of what was made of them, only that place is made
 * anew, in pixels of the bitmap; all of it without one.
 */
export function touchBitmap(id: BitmapId, place: Box | null = null): void {
  count(revisions, id);
  places.set(id, [...(places.get(id) ?? []), place].slice(-MOST_PLACES));
}

/** What is made of these pixels from now on is made of all of them. */
export function forgetPlaces(id: BitmapId): void {
  places.delete(id);
  origins.delete(id);
}

const origins = new Map<BitmapId, BitmapId>();

/** A stroke begins: the new bitmap is the old one until it is touched. Smaller copies of it needn't be made anew. */
export function bitmapFollows(id: BitmapId, before: BitmapId): void {
  origins.set(id, before);
}

export function originOf(id: BitmapId): BitmapId | undefined {
  return origins.get(id);
}

/** The box around all that has changed since then; none when that isn't known any more. */
export function changedSince(id: BitmapId, revision: number): Box | null {
  const since = revisionOf(id) - revision;
  const known = places.get(id) ?? [];
  if (since === 0) return { x: 0, y: 0, w: 0, h: 0 };
  if (since > known.length) return null;
  return known.slice(-since).reduce((all, place) => {
    if (!all || !place) return null;
    const [x, y] = [Math.min(all.x, place.x), Math.min(all.y, place.y)];
    const right = Math.max(all.x + all.w, place.x + place.w);
    const bottom = Math.max(all.y + all.h, place.y + place.h);
    return { x, y, w: right - x, h: bottom - y };
  }, known.at(-since) ?? null);
}

/** Part of the key of everything that is made of these pixels alone. */
export function revisionOf(id: BitmapId): number {
  return revisions.get(id) ?? 0;
}

/** A better picture of this bitmap is there than the one that was shown meanwhile. */
export function bitmapArrived(id: BitmapId): void {
  count(arrivals, id);
  imDraw();
}

/** Something that layers are drawn with has arrived late, a font or an icon: all of them are drawn anew. */
export function redrawLayers(): void {
  allArrivals++;
  imDraw();
}

const awaited = new WeakSet<DesignLayer>();

/** A layer is kept as it is drawn now: if its font or icon is still on its way, it is drawn anew then. */
export function redrawWhenReady(layer: DesignLayer): void {
  if (awaited.has(layer)) return;
  awaited.add(layer);
  const ready = typeOf(layer)?.ready?.(layer);
  if (!ready) return;
  let isLate = false;
  setTimeout(() => {
    isLate = true;
  });
  void ready.then(() => {
    if (isLate) redrawLayers();
  });
}

/** Part of the key of every picture of a layer that shows these bitmaps. */
export function stateOf(bitmaps: readonly BitmapId[]): string {
  return [allArrivals, ...bitmaps.map((id) => `${revisionOf(id)}.${arrivals.get(id) ?? 0}`)].join();
}

export const bytesOf = ({ width, height }: { width: number; height: number }) => 4 * width * height;

/** Drops the least recently used beyond the limit, but never the one that was just kept. */
export class Keep<T> {
  private readonly entries = new Map<string, { key: string; value: T; bytes: number }>();
  private bytes = 0;

  constructor(private readonly mostBytes: number) {}

  /** What is kept in this place, if it still has that key. */
  get(place: string, key: string): T | undefined {
    const entry = this.entries.get(place);
    if (entry?.key !== key) return undefined;
    this.entries.delete(place);
    this.entries.set(place, entry);
    return entry.value;
  }

  /** What is kept in this place, whatever its key. */
  stale(place: string): { readonly key: string; readonly value: T } | undefined {
    return this.entries.get(place);
  }

  set(place: string, key: string, value: T, bytes: number): T {
    this.drop(place);
    this.entries.set(place, { key, value, bytes });
    this.bytes += bytes;
    for (const oldest of this.entries.keys()) {
      if (this.bytes <= this.mostBytes || oldest === place) break;
      this.drop(oldest);
    }
    return value;
  }

  drop(place: string): void {
    this.bytes -= this.entries.get(place)?.bytes ?? 0;
    this.entries.delete(place);
  }

  /** Drops every place whose name begins so. */
  dropAll(start: string): void {
    for (const place of this.entries.keys()) if (place.startsWith(start)) this.drop(place);
  }

  clear(): void {
    this.entries.clear();
    this.bytes = 0;
  }
}
