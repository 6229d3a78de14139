/** Colours stripes of a photo away from the page. */
import { serveJobs, transfer } from '../../../shell';
import { takeColours } from './colours';

interface Stripe {
  readonly photo: ImageBitmap;
  /** The whole photo in colour, in any size. */
  readonly colours: ImageBitmap;
  /** Where the stripe lies in the photo, and how large that is. */
  readonly top: number;
  readonly width: number;
  readonly height: number;
}

const jobs = {
  colour({ photo, colours, top, width, height }: Stripe) {
    const read = (draw: (context: OffscreenCanvasRenderingContext2D) => void) => {
      const context = new OffscreenCanvas(photo.width, photo.height).getContext('2d', {
        willReadFrequently: true,
      })!;
      context.imageSmoothingQuality = 'high';
      draw(context);
      return { context, pixels: context.getImageData(0, 0, photo.width, photo.height) };
    };
    const own = read((context) => context.drawImage(photo, 0, 0));
    const other = read((context) => context.drawImage(colours, 0, -top, width, height));
    takeColours(own.pixels.data, other.pixels.data);
    own.context.putImageData(own.pixels, 0, 0);
    photo.close();
    colours.close();
    const picture = own.context.canvas.transferToImageBitmap();
    return transfer({ picture }, [picture]);
  },
};

export type ColourJobs = typeof jobs;

serveJobs(jobs);
