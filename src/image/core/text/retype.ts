/** What a text says, and the name that it gets from that. */
import type { TextLayer } from '../types';

const LONGEST_NAME = 24;

export function nameOfText(text: string): string {
  return text.split('\n')[0]!.slice(0, LONGEST_NAME);
}

/** Changes what a text says. A name that came from its words goes with them; one that the user gave stays. */
export function retype(layer: TextLayer, text: string): void {
  if (layer.name === nameOfText(layer.text)) layer.name = nameOfText(text);
  layer.text = text;
}
