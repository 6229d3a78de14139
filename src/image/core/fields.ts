/** Fields of a layer by their path, "stroke.w" say. */
import { type FieldPath, typeOf } from './tables/layer-types';
import type { DesignLayer, StyleKey } from './types';

type Fields = Record<string, unknown>;

const STYLES: readonly StyleKey[] = ['shadow', 'glow', 'stroke', 'inner'];
const LENGTHS: readonly FieldPath[] = [
  ...['shadow.x', 'shadow.y', 'shadow.b'],
  ...STYLES.flatMap((style) => ['b', 'x', 'y', 'w'].map((length) => `fx.${style}.${length}`)),
];

export function fieldOf(layer: DesignLayer, path: FieldPath): unknown {
  return path.split('.').reduce<unknown>((from, key) => (from as Fields | null | undefined)?.[key], layer);
}

/** Sets a field. Records on the way are copied, since templates and undone steps may share them. */
export function setField(layer: DesignLayer, path: FieldPath, value: unknown): void {
  const keys = path.split('.');
  const last = keys.pop()!;
  let into = layer as unknown as Fields;
  for (const key of keys) {
    into[key] = { ...(into[key] as Fields | null | undefined) };
    into = into[key] as Fields;
  }
  into[last] = value;
}

/** Scales everything of a layer that is a length, beside its box: type size, borders, shadows, styles. */
export function scaleLengths(layer: DesignLayer, factor: number): void {
  for (const path of [...LENGTHS, ...(typeOf(layer)?.lengths ?? [])]) {
    const length = fieldOf(layer, path);
    if (typeof length === 'number') setField(layer, path, length * factor);
  }
}
