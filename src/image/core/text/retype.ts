/** What a text says, and the name that it gets from that. */
import { turn } from '../geometry';
import { typeOf } from '../tables/layer-types';
import type { DesignLayer, TextLayer } from '../types';
import { isFontMissing } from './missing-fonts';

const LONGEST_NAME = 24;

export function nameOfText(text: string): string {
  return text.split('\n')[0]!.slice(0, LONGEST_NAME);
}

/** Before a text changes: what is known of its height without its font belongs to its words and letters as they are. */
export function noteHeight(layer: DesignLayer): void {
  if (layer.type === 'text' && isFontMissing(layer.font)) typeOf(layer)?.layOut?.(layer);
}

/**
 * Changes what a text says. A name that came from its words goes with them; one that the user gave stays. Turned texts,
 * too, grow away from their first line, which stays where it is.
 */
export function retype(layer: TextLayer, text: string): void {
  noteHeight(layer);
  if (layer.name === nameOfText(layer.text)) layer.name = nameOfText(text);
  const { h } = layer;
  layer.text = text;
  typeOf(layer)?.layOut?.(layer);
  const down = (layer.h - h) / 2;
  const [dx, dy] = turn([0, down], layer.rot ?? 0);
  layer.x += dx;
  layer.y += dy - down;
}
