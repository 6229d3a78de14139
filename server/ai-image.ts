/** Pictures from a model, by the interface for images that most of them offer. */
import * as v from 'valibot';
import { askModel, modelService } from './model-service';
import { refusal, type Service } from './service';
import { imageModel } from './settings';

const base64 = v.pipe(v.string(), v.base64());
const LONGEST_SIDE = 4096;
const side = v.pipe(v.number(), v.integer(), v.minValue(16), v.maxValue(LONGEST_SIDE));

/** What each service is asked with. */
const ASKED = {
  image: v.object({ prompt: v.string(), w: side, h: side }),
  edit: v.object({ prompt: v.string(), image: base64, w: side, h: side }),
  fill: v.object({ prompt: v.string(), image: base64, mask: base64 }),
  recolor: v.object({ prompt: v.string(), image: base64, strength: v.number() }),
};

interface Asked {
  readonly prompt: string;
  readonly image?: string;
  /** White is painted. */
  readonly mask?: string;
  readonly w?: number;
  readonly h?: number;
}

const Reply = v.object({
  data: v.looseTuple([v.union([v.object({ b64_json: base64 }), v.object({ url: v.string() })])]),
});

/** Models make one of three kinds of files. */
const FIRST_BYTE: Readonly<Record<number, string>> = { 137: 'image/png', 255: 'image/jpeg' };

/** Pixels. */
const LARGE = 1_200_000;

const NOTHING_NEW = 'what would naturally be there, continuing the surroundings';

const pngFile = (bytes: Uint8Array) => new File([Uint8Array.from(bytes)], 'picture.png', { type: 'image/png' });

/** A small file can hold far more than any memory does. */
const MOST_PIXELS = LONGEST_SIDE ** 2;

/** Models paint where a mask is transparent. */
async function clearWhite(mask: string): Promise<Uint8Array> {
  const { default: sharp } = await import('sharp');
  const { data, info } = await sharp(Buffer.from(mask, 'base64'), { limitInputPixels: MOST_PIXELS })
    .ensureAlpha()
    .raw()
    .toBuffer({ resolveWithObject: true });
  for (let at = 0; at < data.length; at += 4) data[at + 3] = 255 - data[at]!;
  return sharp(data, { raw: { width: info.width, height: info.height, channels: 4 } })
    .png()
    .toBuffer();
}

async function request({ prompt, image, mask, w, h }: Asked, model?: string) {
  const fields = {
    prompt: prompt || NOTHING_NEW,
    ...(model && { model }),
    ...(w && h && { size: `${w}x${h}` }),
  };
  if (!image) {
    const headers = { 'Content-Type': 'application/json' };
    return { task: 'generations', headers, body: JSON.stringify(fields) };
  }
  const body = new FormData();
  for (const [name, value] of Object.entries(fields)) body.set(name, value);
  body.set('image', pngFile(Buffer.from(image, 'base64')));
  if (mask) body.set('mask', pngFile(await clearWhite(mask)));
  return { task: 'edits', body };
}

async function fetchPicture(address: string): Promise<Uint8Array<ArrayBuffer>> {
  const response = await fetch(address);
  if (!response.ok) throw new Error(`The picture can't be had: ${response.status}.`);
  return new Uint8Array(await response.arrayBuffer());
}

async function ask(asked: Asked): Promise<Response> {
  const { address, model, key } = imageModel();
  // Only a mask that is no picture can keep it from being written.
  const written = await request(asked, model).catch(() => null);
  if (!written) return refusal('request', 400);
  const { task, ...given } = written;
  return askModel(`${address!.replace(/\/$/, '')}/${task}`, key, given, Reply, async ({ data: [made] }) => {
    const picture =
      'url' in made ? await fetchPicture(made.url) : Uint8Array.from(Buffer.from(made.b64_json, 'base64'));
    return new Response(picture, { headers: { 'Content-Type': FIRST_BYTE[picture[0]!] ?? 'image/webp' } });
  });
}

export const aiImages: readonly Service[] = Object.entries(ASKED).map(([service, schema]) =>
  modelService({
    path: `/api/ai/${service}`,
    folder: 'ai-image',
    limit: 8_000_000,
    // The services share a folder, so its answers are told apart by that.
    schema: v.pipe(
      schema as v.GenericSchema<unknown, Asked>,
      v.transform((asked) => ({ service, ...asked })),
    ),
    isThere: () => Boolean(imageModel().address),
    // A new look for a whole picture is the most work for a model.
    cost: ({ w = 0, h = 0 }) => (service !== 'edit' ? 1 : w * h > LARGE ? 3 : 2),
    ask,
  }),
);
