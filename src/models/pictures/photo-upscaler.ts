/** Makes photos twice as large, with a model that sees them in overlapping parts. */
import { once } from '../../shell';
import { onBestDevice } from '../gpu';
import { downloadProgress, modelHub } from '../hub';
import { PHOTO_UPSCALER } from '../places';

type Progress = (fraction: number, status?: string) => void;

export const photoUpscaler = once(async (progress: Progress = () => {}) => {
  const { pipeline, RawImage } = await modelHub();
  const model = await onBestDevice((device) =>
    pipeline('image-to-image', PHOTO_UPSCALER, {
      device,
      dtype: 'fp32',
      progress_callback: downloadProgress('AI model', progress),
    }),
  );
  return { model, RawImage };
});

/**
 * Parts start 256 pixels apart and only these are written, so no pixel of the result is made
 * twice; with both edges, the model sees up to 280 a side.
 */
const PART = 256;
/** What each part sees of its neighbours, so that no seam shows. */
const EDGE = 12;
const FACTOR = 2;

/** All opaque. */
export async function enlargeInParts(photo: ImageData, progress: Progress): Promise<ImageData> {
  const { model, RawImage } = await photoUpscaler();
  const { width, height, data } = photo;
  const large = new ImageData(FACTOR * width, FACTOR * height);
  // This sets the opacity, as the loops below write only three of each four bytes.
  large.data.fill(255);
  const count = Math.ceil(width / PART) * Math.ceil(height / PART);
  let done = 0;
  for (let y = 0; y < height; y += PART) {
    for (let x = 0; x < width; x += PART) {
      // The edge ends at the picture's border: for x = 0, left is 0, for x = 256 it is 244. So
      // parts differ in size.
      const [left, top] = [Math.max(0, x - EDGE), Math.max(0, y - EDGE)];
      const right = Math.min(width, x + PART + EDGE);
      const bottom = Math.min(height, y + PART + EDGE);
      const seen = new Uint8ClampedArray(3 * (right - left) * (bottom - top));
      for (let to = 0, row = top; row < bottom; row++) {
        for (let column = left; column < right; column++) {
          const from = 4 * (row * width + column);
          for (let colour = 0; colour < 3; colour++) seen[to++] = data[from + colour]!;
        }
      }
      const output = await model(new RawImage(seen, right - left, bottom - top, 3));
      const made = Array.isArray(output) ? output[0]! : output;
      // The last part may be narrower: 600 pixels wide, at x = 512, it gives 2 * 88 = 176 columns.
      const across = FACTOR * Math.min(PART, width - x);
      const down = FACTOR * Math.min(PART, height - y);
      for (let row = 0; row < down; row++) {
        // Skips the enlarged edge: at x = 256, 2 * (256 - 244) = 24 columns, at x = 0 none. The
        // row length comes from the output itself, so one wider than twice the part is still read
        // in step.
        const line = (FACTOR * (y - top) + row) * made.width + FACTOR * (x - left);
        for (let column = 0; column < across; column++) {
          // The output is stepped by its own number of channels, the result by four.
          const from = made.channels * (line + column);
          const to = 4 * ((FACTOR * y + row) * large.width + FACTOR * x + column);
          for (let colour = 0; colour < 3; colour++) large.data[to + colour] = made.data[from + colour]!;
        }
      }
      progress(++done / count, `${done} of ${count} parts`);
    }
  }
  return large;
}
