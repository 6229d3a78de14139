/** Where people are in a still picture, with soft edges. */
import { personSegmenter } from '../../../../models';
import { clamp } from '../../../../shell';

const LOOK_WIDTH = 512;
const LEAST_HEIGHT = 16;
/** Less sure than this is background; a little more, and it is kept whole. */
const SURE = 0.4;
const SOFTNESS = 0.25;
/** A smaller share of the picture is no person. */
const LEAST_SHARE = 0.01;

/** As large as the picture, and opaque where people are; none when there are none, or when it can't be told. */
export async function thMask(picture: OffscreenCanvas | null): Promise<OffscreenCanvas | null> {
  const model = await personSegmenter().catch(() => null);
  if (!model || !picture) return null;
  const { width, height } = picture;
  const small = new OffscreenCanvas(
    LOOK_WIDTH,
    Math.max(LEAST_HEIGHT, Math.round((LOOK_WIDTH * height) / width)),
  );
  small.getContext('2d', { willReadFrequently: true })!.drawImage(picture, 0, 0, small.width, small.height);
  let found: ImageData;
  try {
    const result = model.segment(small);
    const sure = result.confidenceMasks?.[0];
    if (!sure) return null;
    found = new ImageData(sure.width, sure.height);
    let sum = 0;
    for (const [i, value] of sure.getAsFloat32Array().entries()) {
      const alpha = clamp((value - SURE) / SOFTNESS, 0, 1);
      found.data[4 * i + 3] = 255 * alpha;
      sum += alpha;
    }
    result.close();
    if (sum < LEAST_SHARE * sure.width * sure.height) return null;
  } catch {
    return null;
  }
  const rough = new OffscreenCanvas(found.width, found.height);
  rough.getContext('2d')!.putImageData(found, 0, 0);
  const mask = new OffscreenCanvas(width, height);
  const pen = mask.getContext('2d')!;
  pen.imageSmoothingQuality = 'high';
  const blur = Math.max(1, width / 900);
  pen.filter = `blur(${blur}px)`;
  // A little larger, so that people don't fade towards the picture's own edges.
  pen.drawImage(rough, -3 * blur, -3 * blur, width + 6 * blur, height + 6 * blur);
  return mask;
}
