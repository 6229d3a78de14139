/** The pages that designs are made for. Those for print have 300 pixels per inch. */
export const GEN_SIZES: readonly (readonly [name: string, w: number, h: number, category: string])[] = [
  ['Instagram post', 1080, 1080, 'Social'],
  ['Instagram story', 1080, 1920, 'Social'],
  ['YouTube thumbnail', 1280, 720, 'Video'],
  ['Facebook post', 1200, 630, 'Social'],
  ['LinkedIn post', 1200, 1200, 'Social'],
  ['Pinterest pin', 1000, 1500, 'Social'],
  ['X header', 1500, 500, 'Banners'],
  ['YouTube banner', 2560, 1440, 'Banners'],
  ['Facebook cover', 1640, 624, 'Banners'],
  ['Email header', 1200, 400, 'Banners'],
  ['Presentation (16:9)', 1920, 1080, 'Work'],
  ['Poster (A3)', 3508, 4961, 'Print'],
  ['Flyer (A5)', 1748, 2480, 'Print'],
  ['Invitation (5×7 in)', 1500, 2100, 'Print'],
  ['Postcard', 1800, 1200, 'Print'],
];
