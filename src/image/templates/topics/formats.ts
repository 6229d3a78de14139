/** The pages that every topic comes in. */
export type DesignTemplateFormat = readonly [
  name: string,
  w: number,
  h: number,
  category: string,
  /** How many designs a topic has in this format. */
  weight: number,
];

/**
 * PAIR_TEXTS lists all 19 formats for each topic in this order, so a row's place counts: 'X
 * header' is at 10, and for the second topic at 19 + 10 = 29. Moving a row moves these texts. The
 * weights add up to 9790 designs for each topic.
 */
export const FMT26: readonly DesignTemplateFormat[] = [
  ['Instagram post', 1080, 1080, 'Social', 1500],
  ['Instagram story', 1080, 1920, 'Social', 1200],
  ['Instagram portrait', 1080, 1350, 'Social', 900],
  ['YouTube thumbnail', 1280, 720, 'Video', 900],
  ['Facebook post', 1200, 630, 'Social', 500],
  ['X post', 1600, 900, 'Social', 400],
  ['LinkedIn post', 1200, 1200, 'Social', 500],
  ['Pinterest pin', 1000, 1500, 'Social', 700],
  ['YouTube banner', 2560, 1440, 'Banners', 150],
  ['Facebook cover', 1640, 624, 'Banners', 200],
  ['X header', 1500, 500, 'Banners', 150],
  ['LinkedIn banner', 1584, 396, 'Banners', 120],
  ['Email header', 1200, 400, 'Banners', 120],
  ['Presentation (16:9)', 1920, 1080, 'Work', 400],
  ['Poster (A3)', 3508, 4961, 'Print', 600],
  ['Flyer (A5)', 1748, 2480, 'Print', 600],
  ['Flyer (US Letter)', 2550, 3300, 'Print', 300],
  ['Invitation (5×7 in)', 1500, 2100, 'Print', 250],
  ['Postcard', 1800, 1200, 'Print', 300],
];
