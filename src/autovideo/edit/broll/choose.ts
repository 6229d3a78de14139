/** Chooses the free clip whose picture fits best what is being said. */
import { type StockItem, stockFileAddress } from '../../../library';
import { pictureVector, textVector } from '../../../models';
import { Failure } from '../../../shell';
import type { MakeTools } from '../../templates/apply';

/** By address: the same results come again and again. */
const pictures = new Map<string, Promise<Float32Array>>();

async function lookAt(thumb: string, signal: AbortSignal): Promise<Float32Array> {
  const response = await fetch(stockFileAddress({ file: thumb }), { signal });
  if (!response.ok) throw new Failure('download');
  return pictureVector(await response.blob(), { signal });
}

export interface ClipModel {
  /** The direction of texts that say the same, of length 1. */
  text(texts: readonly string[]): Promise<Float32Array>;
  /** That of a picture with this address. */
  image(address: string): Promise<Float32Array>;
}

/** The model that knows both words and pictures. It is fetched at its first use, which it tells. */
export function clipModel({ report, signal }: MakeTools): ClipModel {
  return {
    text: (texts) =>
      textVector(texts, { signal, onProgress: (fraction, status = '') => report(fraction, status) }),
    image(address) {
      const known = pictures.get(address);
      if (known) return known;
      const vector = lookAt(address, signal);
      pictures.set(address, vector);
      vector.catch(() => pictures.delete(address));
      return vector;
    },
  };
}

const dot = (a: Float32Array, b: Float32Array) => a.reduce((sum, value, i) => sum + value * b[i]!, 0);

/** Below this the picture shows something else. */
const FITS = 0.2;

/** The candidate that fits the texts best; the first one when there is nothing to compare, `null` when none fits. */
export async function bestMatch(
  model: ClipModel,
  candidates: readonly StockItem[],
  texts: readonly string[],
): Promise<StockItem | null> {
  const wanted = await model.text(texts);
  let [best, score] = [candidates[0] ?? null, -1];
  for (const item of candidates) {
    if (!item.thumb) continue;
    const fit = dot(wanted, await model.image(item.thumb));
    if (fit > score) [best, score] = [item, fit];
  }
  return score >= 0 && score < FITS ? null : best;
}
