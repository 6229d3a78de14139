/** The ways in which a design's words are set. Empty ones make nothing. */
import type { FontPair } from '../../../core';
import { capitalsOf } from './capitals';
import { fitText, inkBox, type Text, type TextSpec } from './layers';

/** Rather than get smaller than this part of their size, texts take more lines. */
const LEAST = 0.6;

/** `least` takes the place of the usual one. */
type Setter = (text: string, spec: TextSpec, mostLines: number, least?: number) => Text | null;

export interface Lettering {
  readonly title: Setter;
  readonly figure: Setter;
  /** Small capitals with air between them. */
  readonly caps: Setter;
  readonly plain: Setter;
}

/** A short title would look lost: it grows to this part of the width, though not without end. */
const LEAST_WIDTH = 0.72;
const MOST_GROWTH = 2;

function notLost(layer: Text, spec: TextSpec): Text {
  const growth = Math.min(MOST_GROWTH, (LEAST_WIDTH * spec.w) / inkBox(layer).w);
  return growth > 1 && layer.size === spec.size
    ? fitText(layer.text, { ...spec, size: growth * spec.size }, 1)
    : layer;
}

/** Some letters fill their lines, and need higher ones: this many times the height of their capitals. */
const TALL_LINE = 1.3;

/** A sign that belongs to the word after it. */
const AND = /(\s&) (?=\S)/g;

/** No text begins smaller than `smallest`. */
export function lettering([title, titleWeight, body, bodyWeight = 400]: FontPair, smallest = 0): Lettering {
  const large = { font: title, weight: titleWeight, lh: 1.02 };
  const setter =
    (usual: Partial<TextSpec>, after = (layer: Text, _spec: TextSpec) => layer): Setter =>
    (text, given, most, least = LEAST) => {
      if (!text.trim()) return null;
      const spec = { ...usual, ...given, size: Math.max(smallest, given.size) };
      const { height, rise } = capitalsOf(spec.font!, spec.weight!);
      if (usual === large) spec.lh = Math.max(spec.lh!, TALL_LINE * height);
      const layer = after(fitText(text.trim().replace(AND, '$1\u00a0'), spec, most, least), spec);
      layer.y += rise * layer.size;
      return layer;
    };
  return {
    title: setter(large, notLost),
    figure: setter(large),
    caps: setter({ font: body, weight: 700, upper: true }),
    plain: setter({ font: body, weight: bodyWeight, lh: 1.35 }),
  };
}
