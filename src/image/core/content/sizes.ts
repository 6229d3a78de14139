/** The page sizes that are offered by name. */

export type SizeGroup = 'Social' | 'Work' | 'Print' | 'Brand' | 'Other';

/**
 * Widths and heights are in pixels. Paper sizes are reckoned at 300 pixels per inch: the 5×7 in
 * invitation is 1500 by 2100. Two names may share a size, as the story and the TikTok cover do, so
 * a size alone doesn't tell which row was chosen. Every side here lies within the limits below.
 */
export const DESIGN_SIZES: readonly (readonly [name: string, w: number, h: number, group: SizeGroup])[] = [
  ['Instagram post', 1080, 1080, 'Social'],
  ['Instagram story / Reel cover', 1080, 1920, 'Social'],
  ['Instagram portrait', 1080, 1350, 'Social'],
  ['TikTok cover', 1080, 1920, 'Social'],
  ['YouTube thumbnail', 1280, 720, 'Social'],
  ['YouTube banner', 2560, 1440, 'Social'],
  ['Facebook post', 1200, 630, 'Social'],
  ['Facebook cover', 1640, 624, 'Social'],
  ['X post', 1600, 900, 'Social'],
  ['X header', 1500, 500, 'Social'],
  ['LinkedIn post', 1200, 1200, 'Social'],
  ['LinkedIn banner', 1584, 396, 'Social'],
  ['Pinterest pin', 1000, 1500, 'Social'],
  ['Presentation (16:9)', 1920, 1080, 'Work'],
  ['A4 document', 2480, 3508, 'Print'],
  ['A4 landscape', 3508, 2480, 'Print'],
  ['US Letter', 2550, 3300, 'Print'],
  ['Poster (A3)', 3508, 4961, 'Print'],
  ['Flyer (A5)', 1748, 2480, 'Print'],
  ['Business card', 1050, 600, 'Print'],
  ['Postcard', 1800, 1200, 'Print'],
  ['Invitation (5×7 in)', 1500, 2100, 'Print'],
  ['Logo', 1000, 1000, 'Brand'],
  ['Desktop wallpaper', 3840, 2160, 'Other'],
  ['Phone wallpaper', 1179, 2556, 'Other'],
  ['Email header', 1200, 400, 'Other'],
  ['Square', 2000, 2000, 'Other'],
];

/** Sides that a person may type, in pixels. */
export const LEAST_SIDE = 16;
/**
 * Limits each side, not the area: 12,000 by 12,000 is 144 million pixels, or 576 MB at four bytes
 * each.
 */
export const MOST_SIDE = 12_000;
