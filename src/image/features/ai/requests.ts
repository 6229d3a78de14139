/** What the site's AI does with a picture, or with a part of one. */
import { AiRefusal, aiPicture, aiSide, clamp, isCancel } from '../../../shell';
import { copyCanvas, decodeToCanvas, newCanvas } from '../../core';

/** Pictures go out no larger than this. */
const MOST_SENT = 496;
const FILL_SIDE = 512;
/** From here on, a mask's pixel is to be painted. */
const MARKED = 110;

const TOO_MANY = 429;

const pngText = (picture: HTMLCanvasElement) => picture.toDataURL('image/png').split(',')[1]!;

export function sentSize({ width, height }: HTMLCanvasElement): readonly [w: number, h: number] {
  const factor = MOST_SENT / Math.max(width, height);
  return [width * factor, height * factor];
}

/** Changes a picture as the instruction says; the answer has about that length on its longer side. */
export async function aiEditRequest(
  picture: HTMLCanvasElement,
  instruction: string,
  side: number,
  signal?: AbortSignal,
): Promise<HTMLCanvasElement> {
  const factor = side / Math.max(picture.width, picture.height);
  const body = {
    prompt: instruction,
    image: pngText(picture),
    w: aiSide(picture.width * factor),
    h: aiSide(picture.height * factor),
  };
  return decodeToCanvas(await aiPicture('edit', body, signal));
}

/** Tries another way, unless it would be refused as well or nobody wants it any more. */
export async function orElse<T>(first: Promise<T>, other: () => Promise<T>): Promise<T> {
  try {
    return await first;
  } catch (error) {
    if (isCancel(error) || (error instanceof AiRefusal && error.status === TOO_MANY)) throw error;
    return other();
  }
}

/** Paints the picture anew, close to how it is, by a description. */
export async function aiRecolorRequest(
  picture: HTMLCanvasElement,
  description: string,
  signal?: AbortSignal,
): Promise<HTMLCanvasElement> {
  const image = pngText(copyCanvas(picture, FILL_SIDE, FILL_SIDE));
  return decodeToCanvas(await aiPicture('recolor', { prompt: description, image, strength: 0.5 }, signal));
}

/** Paints the white part of the mask. */
async function aiFillRequest(
  picture: HTMLCanvasElement,
  mask: HTMLCanvasElement,
  description: string,
  signal?: AbortSignal,
): Promise<HTMLCanvasElement> {
  const [image, white] = [picture, mask].map((canvas) => pngText(copyCanvas(canvas, FILL_SIDE, FILL_SIDE)));
  return decodeToCanvas(await aiPicture('fill', { prompt: description, image, mask: white }, signal));
}

/** The picture as it is sent, with the white part of the mask in a colour that pictures don't have. */
function marked(picture: HTMLCanvasElement, mask: HTMLCanvasElement): HTMLCanvasElement {
  const factor = Math.min(1, MOST_SENT / Math.max(picture.width, picture.height));
  const [w, h] = [picture.width * factor, picture.height * factor];
  const [canvas, white] = [picture, mask].map((source) => {
    const small = newCanvas(w, h);
    const context = small.getContext('2d', { willReadFrequently: true })!;
    context.imageSmoothingQuality = 'high';
    context.drawImage(source, 0, 0, small.width, small.height);
    return small;
  }) as [HTMLCanvasElement, HTMLCanvasElement];
  const context = canvas.getContext('2d')!;
  const pixels = context.getImageData(0, 0, canvas.width, canvas.height);
  const shares = white.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height).data;
  for (let at = 0; at < shares.length; at += 4) {
    if (shares[at]! > MARKED) pixels.data.set([255, 0, 255, 255], at);
  }
  context.putImageData(pixels, 0, 0);
  return canvas;
}

const instructionFor = (description: string) =>
  description
    ? `Replace the magenta area with ${description}. It must blend in naturally with the rest of the picture: same lighting, shadows, perspective, colours, grain and style. Keep everything outside the magenta area exactly as it is. No magenta anywhere in the result.`
    : 'Remove the magenta area and fill it with exactly what would naturally be there, continuing the surrounding background, textures, edges and lighting seamlessly. Do not add any new objects. Keep everything outside the magenta area exactly as it is. No magenta anywhere in the result.';

/**
 * Paints the white part of the mask; without a description, with what would be there.
 *
 * @param side How long the picture is on the page.
 */
export function aiFillArea(
  picture: HTMLCanvasElement,
  mask: HTMLCanvasElement,
  description: string,
  side = 1024,
  signal?: AbortSignal,
): Promise<HTMLCanvasElement> {
  const wanted = description.trim();
  return orElse(
    aiEditRequest(marked(picture, mask), instructionFor(wanted), clamp(side, 1024, 1536), signal),
    () => aiFillRequest(picture, mask, wanted, signal),
  );
}
