/** What the pictures' worker does: it keeps the models loaded, and does the sums around them. */
import { Failure, type JobTools, once, transfer } from '../../shell';
import { hasGpu } from '../gpu';
import { loadModel } from '../load-model';
import { BETWEEN_MODEL, CUTOUT_MODEL, ERASER_MODEL, UPSCALER_MODEL } from '../places';
import { type ObjectPoint, objectFinder, outlineObject, type SeenPicture, seeObjects } from './object-finder';
import { enlargeInParts, photoUpscaler } from './photo-upscaler';
import { CUTOUT_SIDE, ERASER_SIDE } from './sides';
import { type UpscaleFactor, upscaleTiles } from './upscale-tiles';

type Progress = (fraction: number) => void;

/** On the graphics card where there is one, and else on the processor. */
function pictureModel(address: string) {
  // Each call of `pictureModel` makes a loader of its own. Jobs that do the work call that loader
  // without `progress`, so a model that wasn't loaded ahead comes then, but silently.
  return once(async (progress?: Progress) => {
    const onCard = await hasGpu();
    return loadModel(
      [address],
      async (ort, file) => {
        const session = (executionProviders: string[]) =>
          ort.InferenceSession.create(file!, { executionProviders });
        if (!onCard) return { ort, session: await session(['wasm']) };
        // The second attempt has to be in here: an error that left this function would make
        // `loadModel` forget the file, though it may be sound and only the card unable to run it.
        return { ort, session: await session(['webgpu', 'wasm']).catch(() => session(['wasm'])) };
      },
      progress,
    );
  });
}

const cutout = pictureModel(CUTOUT_MODEL);
const eraser = pictureModel(ERASER_MODEL);

/** Planes of colours, without what lies in the holes. */
async function erase(colours: Float32Array, holes: Float32Array): Promise<Float32Array> {
  const { ort, session } = await eraser();
  const { inputNames, outputNames } = session;
  // Inputs are found by a word in their names, and by their order where no name has it: the
  // picture first, then the mask.
  const named = (word: string) => inputNames.find((name) => name.toLowerCase().includes(word));
  const shape = (planeCount: number) => [1, planeCount, ERASER_SIDE, ERASER_SIDE];
  const output = await session.run({
    [named('image') ?? inputNames[0]!]: new ort.Tensor('float32', colours, shape(3)),
    [named('mask') ?? inputNames[1]!]: new ort.Tensor('float32', holes, shape(1)),
  });
  return output[outputNames[0]!]!.data as Float32Array;
}

/**
 * The limit is 2 and not 1, so that an answer in 0 to 1 that overshoots a little isn't taken for
 * one in 0 to 255.
 */
const isBeyondOne = (levels: Float32Array) => levels.some((level) => level > 2);

/** Some editions of the eraser answer 0 to 1, others 0 to 255. Dark pictures don't tell which, a white one does. */
const eraserFactor = once(async () => {
  const size = ERASER_SIDE ** 2;
  const white = await erase(new Float32Array(3 * size).fill(1), new Float32Array(size));
  // What the answers are to be multiplied by to become levels of 0 to 255. White that comes back
  // as about 255 needs nothing more; white that comes back as about 1 needs 255.
  return isBeyondOne(white) ? 1 : 255;
});

/** Far too slow on a processor. The page has made sure that there is a graphics card. */
const cardModel = (address: string) =>
  once(async (progress?: Progress) => {
    await (await import('../runtime')).openRuntime('webgpu');
    return loadModel(
      [address],
      async (ort, file) => ({
        ort,
        session: await ort.InferenceSession.create(file!, { executionProviders: ['webgpu'] }),
      }),
      progress,
    );
  });
const upscaler = cardModel(UPSCALER_MODEL);
const between = cardModel(BETWEEN_MODEL);

/** It sees pictures whose sides are multiples of this. */
const BETWEEN_STEP = 32;

function context(width: number, height: number): OffscreenCanvasRenderingContext2D {
  const made = new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true });
  if (!made) throw new Failure('memory');
  made.imageSmoothingQuality = 'high';
  return made;
}

function pixelsOf(picture: ImageBitmap): ImageData {
  const drawing = context(picture.width, picture.height);
  drawing.drawImage(picture, 0, 0);
  return drawing.getImageData(0, 0, picture.width, picture.height);
}

/** Planes of red, green and blue. */
function planes(pixels: Uint8ClampedArray, value: (level: number) => number): Float32Array<ArrayBuffer> {
  const size = pixels.length / 4;
  const values = new Float32Array(3 * size);
  for (let i = 0; i < size; i++) {
    // Pixels come as red, green, blue, opacity; models want all reds first, then all greens, then
    // all blues. Of two pixels, the reds go to 0 and 1, the greens to 2 and 3, the blues to 4 and
    // 5. Opacity is left out.
    for (let colour = 0; colour < 3; colour++) values[colour * size + i] = value(pixels[4 * i + colour]!);
  }
  return values;
}

function opacityOf(picture: ImageBitmap): Float32Array<ArrayBuffer> {
  const { data } = pixelsOf(picture);
  // The same opacities three times over, as equal planes of a grey picture. The remainder starts
  // again at the first pixel: with two pixels, `data` has 8 numbers and the places read are 3, 7,
  // 3, 7, 3, 7.
  return Float32Array.from({ length: (3 * data.length) / 4 }, (_, i) => data[(4 * i + 3) % data.length]! / 255);
}

interface Seen {
  pixels: ImageData;
  isOpaque: boolean;
}

/** The picture as models see it, who know no opacity: transparent places get the colours beside them. */
function look(picture: ImageBitmap): Seen {
  const { width, height } = picture;
  const drawing = context(width, height);
  drawing.drawImage(picture, 0, 0);
  const pixels = drawing.getImageData(0, 0, width, height);
  if (isAllOpaque(pixels.data)) return { pixels, isOpaque: true };
  // From here on, what is drawn goes beneath what is there, so opaque pixels keep their colours.
  // Each round draws the result of the one before, so colours spread up to 1 + 2 + 4 + 8 = 15
  // pixels to each side; places farther inside a hole stay empty.
  drawing.globalCompositeOperation = 'destination-over';
  for (const far of [1, 2, 4, 8]) {
    for (const [x, y] of [
      [1, 0],
      [-1, 0],
      [0, 1],
      [0, -1],
    ] as const) {
      drawing.drawImage(drawing.canvas, far * x, far * y);
    }
  }
  return { pixels: drawing.getImageData(0, 0, width, height), isOpaque: false };
}

function isAllOpaque(pixels: Uint8ClampedArray): boolean {
  for (let i = 3; i < pixels.length; i += 4) if (pixels[i]! < 255) return false;
  return true;
}

/** With `shape`, only as opaque as that picture. */
function handOver(pixels: ImageData, shape: ImageBitmap | null = null): ImageBitmap {
  const drawing = context(pixels.width, pixels.height);
  drawing.putImageData(pixels, 0, 0);
  if (shape) {
    // Has to follow `putImageData`, which ignores such modes. The shape is stretched to the size
    // of `pixels`, so a small original can give its opacity to its enlarged copy.
    drawing.globalCompositeOperation = 'destination-in';
    drawing.drawImage(shape, 0, 0, pixels.width, pixels.height);
  }
  const picture = drawing.canvas.transferToImageBitmap();
  return transfer(picture, [picture]);
}

/** Of the same size. */
export interface Between {
  before: ImageBitmap;
  after: ImageBitmap;
  /** The moment between them, 0 to 1. */
  part: number;
}

export interface ObjectSearch {
  seen: SeenPicture;
  points: readonly ObjectPoint[];
  /** Of the answer. */
  width: number;
  height: number;
}

/** Squares of the eraser's size. */
export interface Erasing {
  picture: ImageBitmap;
  /** What is to go: its opaque places. */
  mask: ImageBitmap;
}

/**
 * A job closes the pictures it is given when it has done with them; they can't be used again
 * afterwards. Jobs that only load a model take `null` and report the download.
 */
export const pictureJobs = {
  async loadCutout(_: null, { progress }: JobTools) {
    await cutout(progress);
  },

  /** White, and as opaque as it is sure that the subject is there. */
  async findSubject(picture: ImageBitmap) {
    const { ort, session } = await cutout();
    // The picture has to be a square of `CUTOUT_SIDE` already: nothing here resizes it, and the
    // tensor below accepts only that many values.
    const { data } = pixelsOf(picture);
    picture.close();
    // The brightest level of any colour, so that dark pictures use the whole range of -0.5 to 0.5
    // as well. Starting at 1 keeps a black picture from a division by 0. With a brightest level of
    // 200, a level of 100 becomes 0.
    let most = 1;
    for (let i = 0; i < data.length; i += 4) most = Math.max(most, data[i]!, data[i + 1]!, data[i + 2]!);
    const input = planes(data, (level) => level / most - 0.5);
    const output = await session.run({
      [session.inputNames[0]!]: new ort.Tensor('float32', input, [1, 3, CUTOUT_SIDE, CUTOUT_SIDE]),
    });
    const sure = output[session.outputNames[0]!]!.data as Float32Array;
    const size = CUTOUT_SIDE ** 2;
    let [low, high] = [Infinity, -Infinity];
    for (let i = 0; i < size; i++) {
      low = Math.min(low, sure[i]!);
      high = Math.max(high, sure[i]!);
    }
    // Stretches the answer so that its lowest value is fully transparent and its highest fully
    // opaque: between 1 and 6 the factor is 51, and 3 becomes 102. An answer that is the same
    // everywhere gives an empty mask, not a division by 0.
    const factor = 255 / Math.max(1e-6, high - low);
    const mask = new ImageData(CUTOUT_SIDE, CUTOUT_SIDE);
    mask.data.fill(255);
    for (let i = 0; i < size; i++) mask.data[4 * i + 3] = (sure[i]! - low) * factor;
    return handOver(mask);
  },

  async loadEraser(_: null, { progress }: JobTools) {
    await eraser(progress);
  },

  /** The picture as it would look without what the mask covers. */
  async fillIn({ picture, mask }: Erasing) {
    const { pixels, isOpaque } = look(picture);
    const covered = pixelsOf(mask).data;
    const size = ERASER_SIDE ** 2;
    // Faint traces of the mask don't count: an opacity of 10 leaves the pixel as it is, 11 makes
    // it part of the hole.
    const holes = Float32Array.from({ length: size }, (_, i) => (covered[4 * i + 3]! > 10 ? 1 : 0));
    const colours = await erase(
      planes(pixels.data, (level) => level / 255),
      holes,
    );
    // Values above 2 settle it at once. Without any, the picture may just be dark, so the white
    // one has to tell.
    const factor = isBeyondOne(colours) ? 1 : await eraserFactor();
    // How opaque it would be there is a picture of its own, in grey.
    const opacity = isOpaque ? null : await erase(opacityOf(picture), holes);
    const filled = new ImageData(ERASER_SIDE, ERASER_SIDE);
    for (let i = 0; i < size; i++) {
      for (let colour = 0; colour < 3; colour++) {
        filled.data[4 * i + colour] = colours[colour * size + i]! * factor;
      }
      // The three planes of the grey picture stand for the same thing, so the first is enough. It
      // comes from the same model and needs the same factor.
      filled.data[4 * i + 3] = opacity ? opacity[i]! * factor : 255;
    }
    picture.close();
    mask.close();
    return handOver(filled);
  },

  async loadUpscaler(_: null, { progress }: JobTools) {
    await upscaler(progress);
  },

  async upscale({ picture, scale }: { picture: ImageBitmap; scale: UpscaleFactor }, { progress }: JobTools) {
    const { ort, session } = await upscaler();
    const { pixels, isOpaque } = look(picture);
    const { width, height } = pixels;
    // Takes one tile of 128 by 128 pixels in three planes, 49,152 values; `upscaleTiles` cuts the
    // picture up and puts the answers together.
    const run = async (tile: Float32Array) => {
      const { upscaled_image } = await session.run({
        image: new ort.Tensor('float32', tile, [1, 3, 128, 128]),
      });
      return upscaled_image!.data as Float32Array;
    };
    const data = await upscaleTiles(pixels, scale, run, progress);
    const large = new ImageData(data, width * scale, height * scale);
    // The model saw colours spread into the transparent places, so the original has to cut them
    // out again. That is why it is closed only after this.
    const result = handOver(large, isOpaque ? null : picture);
    picture.close();
    return result;
  },

  async loadPhotoUpscaler(_: null, { progress }: JobTools) {
    await photoUpscaler(progress);
  },

  async enlargePhoto(picture: ImageBitmap, { progress }: JobTools) {
    const { pixels, isOpaque } = look(picture);
    const result = handOver(await enlargeInParts(pixels, progress), isOpaque ? null : picture);
    picture.close();
    return result;
  },

  async loadObjectFinder(_: null, { progress }: JobTools) {
    await objectFinder(progress);
  },

  async seeObjects(picture: ImageBitmap) {
    const pixels = pixelsOf(picture);
    picture.close();
    return seeObjects(pixels);
  },

  // What `seeObjects` answered comes back here as `seen`, so several searches in one picture need
  // not look at it again. `size` is the width and height left over from the request.
  async findObject({ seen, points, ...size }: ObjectSearch) {
    return handOver(await outlineObject(seen, points, size));
  },

  async loadBetween(_: null, { progress }: JobTools) {
    await between(progress);
  },

  async pictureBetween({ before, after, part }: Between) {
    const { ort, session } = await between();
    const { width, height } = before;
    // Sides are rounded up to the next multiple of 32: 100 becomes 128, while 64 stays 64.
    const [across, down] = [width, height].map((side) => BETWEEN_STEP * Math.ceil(side / BETWEEN_STEP)) as [
      number,
      number,
    ];
    const seen = (picture: ImageBitmap) => {
      const drawing = context(across, down);
      // Black fills the margin at the right and at the bottom, and lies beneath transparent
      // places, since the model gets no opacity.
      drawing.fillRect(0, 0, across, down);
      // Both pictures are drawn at the size of `before`; an `after` of another size would be
      // stretched to it.
      drawing.drawImage(picture, 0, 0, width, height);
      picture.close();
      const { data } = drawing.getImageData(0, 0, across, down);
      return new ort.Tensor(
        'float32',
        planes(data, (level) => level / 255),
        [1, 3, down, across],
      );
    };
    const { output } = await session.run({
      img0: seen(before),
      img1: seen(after),
      timestep: new ort.Tensor('float32', [part], [1]),
    });
    const colours = output!.data as Float32Array;
    const made = new ImageData(width, height);
    // Makes the result opaque throughout; the loops below set only the colours.
    made.data.fill(255);
    for (let y = 0; y < height; y++) {
      for (let x = 0; x < width; x++) {
        const to = 4 * (y * width + x);
        // Rows of the answer are `across` long, margin included, and those of the result only
        // `width`. With 100 and 128, the pixel at x = 5, y = 2 is read at 261 and written at 820.
        // The margin is never read.
        const from = y * across + x;
        for (let colour = 0; colour < 3; colour++) {
          made.data[to + colour] = 255 * colours[colour * across * down + from]!;
        }
      }
    }
    return handOver(made);
  },
};

export type PictureJobs = typeof pictureJobs;
