/**
 * Pictures from a model: answers that lie in the folder, else those of the model that the settings name. It is reached
 * by the interface for images that most of them offer.
 */
import * as v from 'valibot';
import { json, type Service } from './service';
import { setAnswer } from './set-answers';
import { imageModel } from './settings';

const base64 = v.pipe(v.string(), v.base64());
const side = v.pipe(v.number(), v.integer(), v.minValue(16), v.maxValue(4096));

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

const NOTHING_NEW = 'what would naturally be there, continuing the surroundings';

const pngFile = (bytes: Uint8Array) => new File([Uint8Array.from(bytes)], 'picture.png', { type: 'image/png' });

/** Models paint where a mask is transparent. */
async function clearWhite(mask: string): Promise<Uint8Array> {
  const { default: sharp } = await import('sharp');
  const { data, info } = await sharp(Buffer.from(mask, 'base64'))
    .ensureAlpha()
    .raw()
    .toBuffer({ resolveWithObject: true });
  for (let at = 0; at < data.length; at += 4) data[at + 3] = 255 - data[at]!;
  return sharp(data, { raw: { width: info.width, height: info.height, channels: 4 } })
    .png()
    .toBuffer();
}

async function request({ prompt, image, mask, w, h }: Asked, model?: string): Promise<[string, RequestInit]> {
  const fields = {
    prompt: prompt || NOTHING_NEW,
    ...(model && { model }),
    ...(w && h && { size: `${w}x${h}` }),
  };
  if (!image) {
    const headers = { 'Content-Type': 'application/json' };
    return ['generations', { headers, body: JSON.stringify(fields) }];
  }
  const body = new FormData();
  for (const [name, value] of Object.entries(fields)) body.set(name, value);
  body.set('image', pngFile(Buffer.from(image, 'base64')));
  if (mask) body.set('mask', pngFile(await clearWhite(mask)));
  return ['edits', { body }];
}

async function askModel(asked: Asked): Promise<Response> {
  const { address, model, key } = imageModel();
  if (!address) return json({ error: 'unavailable' }, 503);
  const [task, { headers, body }] = await request(asked, model);
  const response = await fetch(`${address.replace(/\/$/, '')}/${task}`, {
    method: 'POST',
    headers: { ...headers, ...(key && { Authorization: `Bearer ${key}` }) },
    body,
  });
  if (response.status === 429) return json({ error: 'limit' }, 429);
  const reply = v.safeParse(Reply, await response.json());
  if (!response.ok || !reply.success) return json({ error: 'failed' }, 502);
  const [made] = reply.output.data;
  const picture =
    'url' in made
      ? new Uint8Array(await (await fetch(made.url)).arrayBuffer())
      : Uint8Array.from(Buffer.from(made.b64_json, 'base64'));
  return new Response(picture, { headers: { 'Content-Type': FIRST_BYTE[picture[0]!] ?? 'image/webp' } });
}

export const aiImages: readonly Service[] = Object.entries(ASKED).map(([name, schema]) => ({
  path: `/api/ai/${name}`,
  folder: 'ai-image',
  limit: 8_000_000,
  async answer(incoming, { folder }) {
    if (incoming.method !== 'POST') return new Response(null, { status: 405 });
    const asked = v.safeParse(schema, await incoming.json().catch(() => null));
    if (!asked.success) return json({ error: 'request' }, 400);
    const set = await setAnswer(folder, { service: name, ...asked.output });
    return set ?? askModel(asked.output).catch(() => json({ error: 'failed' }, 502));
  },
}));
