/** Colours as bytes, as text and as brightness. */

/** Two digits for each byte. */
export const hexText = (bytes: Iterable<number>): string =>
  Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');

/** "#ffaa00", from bytes. */
export const hexColour = (red: number, green: number, blue: number): string =>
  `#${hexText([red, green, blue])}`;

/** How bright a colour of today's screens looks, in the range of its parts. */
export const luma = (red: number, green: number, blue: number): number =>
  0.2126 * red + 0.7152 * green + 0.0722 * blue;

/** The same by the older rule, which pictures are judged by: it gives red and blue more weight. */
export const greyOf = (red: number, green: number, blue: number): number =>
  0.299 * red + 0.587 * green + 0.114 * blue;
