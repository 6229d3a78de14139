import { lumaAt } from '../../core';

/** A little more than the AI gives. */
const STRENGTH = 1.1;

/** Gives the photo's pixels the colours of others. Each stays as bright and as opaque as it is. */
export function takeColours(photo: Uint8ClampedArray, colours: Uint8ClampedArray): void {
  for (let at = 0; at < photo.length; at += 4) {
    const own = lumaAt(photo, at);
    const other = lumaAt(colours, at);
    for (let channel = at; channel < at + 3; channel++) {
      photo[channel] = own + STRENGTH * (colours[channel]! - other);
    }
  }
}
