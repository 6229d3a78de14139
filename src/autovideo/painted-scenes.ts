/** Small upright pictures that ship with the program: they stand for clips that haven't been looked for. */

const SCENES = ['dunes', 'dawn', 'meadow', 'night', 'flowers', 'forest', 'lake', 'coast', 'dusk'];

/** The address of one of them; any whole number has one. */
export const paintedScene = (i: number): string =>
  new URL(`./shorts/stills/${SCENES[i % SCENES.length]}.webp`, import.meta.url).href;
