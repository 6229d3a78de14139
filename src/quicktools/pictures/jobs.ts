/** Writing palettes into pictures takes too long for the page's own thread. */
import { type PngPixels, palettedPng } from './png';

export const pictureJobs = {
  png: ({ picture, colours }: { picture: PngPixels; colours: number }) => palettedPng(picture, colours),
};
