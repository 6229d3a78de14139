/** Names for files, from what people call their work. */

/** What no system allows in a file name. */
const FORBIDDEN = /[\\/:*?"<>|]+/g;

/** The text without what a file name can't hold; empty when nothing is left. */
export function cleanFileName(text: string): string {
  return text.replace(FORBIDDEN, '').trim();
}

const LONGEST_TITLE = 60;
/** What is left of an emoji that was cut in two: no address can hold it. */
const HALF_EMOJI = /[\uD800-\uDBFF]$/;

/** A title that can be a part of a file name; "Media" when there is none. */
export function cleanMediaName(text: string): string {
  const title = text.replace(FORBIDDEN, ' ').replace(/\s+/g, ' ').trim().slice(0, LONGEST_TITLE);
  return title.replace(HALF_EMOJI, '').trimEnd() || 'Media';
}
