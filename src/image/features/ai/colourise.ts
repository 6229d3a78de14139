/** Colours for black-and-white photos: the AI's colours, in the photo's own light. */
import { showToast } from '../../../shell';
import {
  addBitmap,
  copyCanvas,
  type DesignLayer,
  editDesign,
  inStripes,
  isPixelLayer,
  toastWithUndo,
  turned,
  turnsOf,
  whereProperties,
  workOnPhoto,
} from '../../core';
import { photoThreads } from '../photo/filters';
import { tellAiFailure } from './failure';
import { aiEditRequest, aiRecolorRequest, orElse, sentSize } from './requests';

/**
 * Gets colours for a photo from the AI and puts them on the photo's own pixels, stripe by stripe
 * in worker threads. `imColorize` checks the layer and notes its turns, `colourised` fetches the
 * answer and hands out the stripes, and the joined result becomes the layer's new source. The
 * design is touched only at the end, in one `editDesign` step, so a failure on the way leaves it
 * as it was.
 */
const INSTRUCTION =
  'Colourise this black and white photo with natural, realistic, true-to-life colours, like a modern colour photograph. Keep every detail, face, texture and the composition exactly the same. Do not add or remove anything.';
const DESCRIPTION = 'restored colour photograph, natural realistic colours, vivid';

/** The AI sees the photo after so many quarter turns, as it stands on the page. */
async function colourised(
  photo: HTMLCanvasElement,
  turns: number,
  signal: AbortSignal,
): Promise<HTMLCanvasElement> {
  // A photo 600 pixels long asks for 1024, one of 4000 for 1536; the answer may differ in size
  // from the photo.
  const side = Math.min(1536, Math.max(1024, photo.width, photo.height));
  // The first request is already running when `orElse` gets it. The second is a function, so that
  // it starts only after a failure that is neither a cancel nor a 429.
  const answer = await orElse(
    aiEditRequest(turned(copyCanvas(photo, ...sentSize(photo)), turns), INSTRUCTION, side, signal),
    () => aiRecolorRequest(turned(photo, turns), DESCRIPTION, signal),
  );
  // Turned back, so that the colours lie the same way as the stored pixels, which were never
  // turned.
  const made = turned(answer, -turns);
  const { width, height } = photo;
  return inStripes(photo, photo, 0, async ({ index, picture, top }) => {
    // Each stripe needs its own bitmap of the whole answer, because transferring it gives it away
    // and the worker closes it.
    const colours = await createImageBitmap(made);
    const given = { photo: picture, colours, top, width, height };
    return (await photoThreads.thread(index).run('colour', given, { transfer: [picture, colours], signal }))
      .picture;
  });
}

export async function imColorize(layer: DesignLayer | undefined): Promise<void> {
  if (!isPixelLayer(layer)) {
    showToast('Select a photo first.');
    return;
  }
  const turns = turnsOf(layer);
  try {
    const found = await workOnPhoto(layer, 'Adding colour with AI', ({ cv }, dialog, signal) => {
      dialog.set(0.1, 'This takes a few seconds…');
      return colourised(cv, turns, signal);
    });
    if (!found) return;
    editDesign(() => {
      found.photo.src = addBitmap(found.result);
    });
    toastWithUndo(`Colour added. Adjust warmth or saturation ${whereProperties()} to taste.`);
  } catch (error) {
    tellAiFailure(error, "Couldn't add colour.");
  }
}
