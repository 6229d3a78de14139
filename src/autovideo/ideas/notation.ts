/** How the ideas are written down: "What one reads|what finds its clip", or only what one reads. */

export interface Noted {
  readonly name: string;
  readonly search: string;
}

/** Many of them in one text. */
export const noted = (items: string): readonly string[] => items.split(', ');

export function readNoted(item: string): Noted {
  const [name = '', search = name.toLowerCase()] = item.split('|');
  return { name, search };
}
