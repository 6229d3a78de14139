/** Ids of layers, bitmaps, designs and what belongs to them. */

let counter = 0;

/** l layers, p pages, b bitmaps, i designs, g groups, c comments, f fonts, o logos. */
export type IdPrefix = 'l' | 'p' | 'b' | 'i' | 'g' | 'c' | 'f' | 'o';

export function newId(prefix: IdPrefix): string {
  counter++;
  return prefix + Date.now().toString(36) + counter.toString(36);
}
