/** A photo's filters, which are applied one after the other to what its sliders make of it. */
import { clamp, jobPool } from '../../../shell';
import {
  type AdjustStep,
  copyCanvas,
  inStripes,
  newCanvas,
  type PhotoAdjust,
  type PhotoFilterEntry,
  rgbOf,
} from '../../core';
import { drawFilter } from './filter-drawing';
import { type FilterSettings, PIXEL_FILTERS } from './filter-pixels';
import type { FilterJobs } from './filter-worker';

/** In the order in which they are offered, with the amount that a new one begins with. */
export const PHOTO_FILTERS: readonly (readonly [key: string, label: string, amount: number])[] = [
  ['denoise', 'Remove noise', 0.5],
  ['glow', 'Soft glow', 0.4],
  ['tilt', 'Tilt-shift', 0.6],
  ['motion', 'Motion blur', 0.4],
  ['pixel', 'Pixelate', 0.3],
  ['poster', 'Posterize', 0.5],
  ['halftone', 'Halftone', 0.4],
  ['duotone', 'Duotone', 1],
  ['rgb', 'RGB split', 0.3],
  ['emboss', 'Emboss', 0.6],
  ['sketch', 'Sketch', 0.7],
  ['oil', 'Oil paint', 0.4],
];

export const USUAL_FILTER = { v: 0.5, a: 0, y: 0.55, c1: '#1e1b4b', c2: '#fbbf24' } as const;

function settingsFor(
  entry: PhotoFilterEntry,
  { width, height }: { width: number; height: number },
): FilterSettings {
  const { k, v, a, y, c1, c2 } = { ...USUAL_FILTER, ...entry };
  return {
    ...{ kind: k, amount: clamp(v, 0, 1), angle: a, focus: clamp(y, 0.1, 0.9) },
    ...{ dark: rgbOf(c1), light: rgbOf(c2), longest: Math.max(width, height) },
  };
}

const scratch = (w: number, h: number) => newCanvas(w, h).getContext('2d', { willReadFrequently: true })!;

/** Changes the canvas. A filter that nobody knows leaves it as it is. */
export function imApplyFilter(canvas: HTMLCanvasElement, entry: PhotoFilterEntry): void {
  drawFilter(canvas.getContext('2d')!, settingsFor(entry, canvas), scratch);
}

export const photoThreads = jobPool<FilterJobs>(
  () => new Worker(new URL('./filter-worker.ts', import.meta.url), { type: 'module' }),
);

/** What looks at neighbours goes in stripes, what is drawn goes as a whole. */
async function filterAway(picture: HTMLCanvasElement, entry: PhotoFilterEntry): Promise<HTMLCanvasElement> {
  const settings = settingsFor(entry, picture);
  const filter = PIXEL_FILTERS.get(settings.kind);
  if (!filter && !('filter' in OffscreenCanvasRenderingContext2D.prototype)) {
    const copy = copyCanvas(picture);
    imApplyFilter(copy, entry);
    return copy;
  }
  const around = filter ? (filter.reach?.(settings) ?? 0) : Number.POSITIVE_INFINITY;
  return inStripes(picture, picture, around, async ({ index, picture: rows }) => {
    const done = await photoThreads
      .thread(index)
      .run('filter', { picture: rows, settings }, { transfer: [rows] });
    return done.picture;
  });
}

const OIL = 'oil';
const MOST_FOR_OIL = 1600;

/** Their strokes are as many pixels wide in every picture, and so look thinner in a larger one. */
const FINE = ['denoise', 'emboss', 'sketch', OIL];

const known = ({ fl }: PhotoAdjust) => (fl ?? []).filter(({ k }) => PHOTO_FILTERS.some(([key]) => key === k));

/** A filter that fails is left out; the others still run. */
const FILTERS: Pick<AdjustStep, 'apply' | 'away' | 'fine'> = {
  fine: (adj) => known(adj).some(({ k }) => FINE.includes(k)),
  apply(picture, adj) {
    const result = copyCanvas(picture);
    for (const entry of known(adj)) {
      try {
        imApplyFilter(result, entry);
      } catch {}
    }
    return result;
  },
  async away(picture, adj) {
    let result = picture;
    for (const entry of known(adj)) result = await filterAway(result, entry).catch(() => result);
    return result === picture ? copyCanvas(picture) : result;
  },
};

const hasOil = (adj: PhotoAdjust) => known(adj).some(({ k }) => k === OIL);

export const FILTER_STEPS: readonly AdjustStep[] = [
  { id: 'filters', ...FILTERS, suits: (adj) => known(adj).length > 0 && !hasOil(adj) },
  { id: 'filters with oil', ...FILTERS, suits: hasOil, most: MOST_FOR_OIL },
];
