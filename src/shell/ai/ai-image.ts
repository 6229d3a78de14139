/** Pictures from the site's AI. */
import { clamp } from '../../base';
import { askAi } from './ask-ai';
import { AiRefusal, aiRefusal, aiUnreached } from './refusal';

const PIXELS = 1024 ** 2;
/** Models make pictures of whole blocks. */
const BLOCK = 16;

/** Asks one of the services that answer with a picture. Every failure has a message for people. */
export async function aiPicture(
  service: 'image' | 'edit' | 'fill' | 'recolor',
  body: object,
  signal?: AbortSignal,
): Promise<Blob> {
  const reply = await askAi(service, body, signal).catch(aiUnreached);
  const isPicture = reply.ok && reply.headers.get('Content-Type')?.includes('image');
  if (!isPicture) throw await aiRefusal(reply).catch(aiUnreached);
  const picture = await reply.blob().catch(aiUnreached);
  // Only what can be decoded is one.
  const decoded = await createImageBitmap(picture).catch(() => null);
  if (!decoded) throw new AiRefusal('ai');
  decoded.close();
  return picture;
}

/** Whole blocks for a side of that length. */
export function aiSide(length: number): number {
  return Math.round(length / BLOCK) * BLOCK;
}

/**
 * A picture from a description, of about a megapixel.
 *
 * @param style More words for the model, after the description.
 * @param ratio Width to height.
 */
export function imAiImage(description: string, style = '', ratio = 1, signal?: AbortSignal): Promise<Blob> {
  const shape = Number.isFinite(ratio) ? clamp(ratio, 0.4, 2.5) : 1;
  const size = { w: aiSide(Math.sqrt(PIXELS * shape)), h: aiSide(Math.sqrt(PIXELS / shape)) };
  return aiPicture('image', { prompt: style ? `${description}, ${style}` : description, ...size }, signal);
}
