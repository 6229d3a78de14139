/** Reads RAW files of all cameras that the decoder knows, in a thread of its own. */
import { cancelled, Failure, once } from '../../../shell';
import type { DecodedRaw, RawFacts } from './develop';
import { LINEAR } from './linear';

export const loadLibRaw = once(async () => (await import('libraw-wasm')).default);

/** How the decoder says that its own program couldn't be had. */
const NOT_FETCHED = /NetworkError|failed to fetch|fetching of the wasm/i;

export async function decodeRaw(file: Blob, signal?: AbortSignal): Promise<DecodedRaw> {
  const LibRaw = await loadLibRaw();
  signal?.throwIfAborted();
  const decoder = new LibRaw();
  const stop = () => decoder.dispose();
  signal?.addEventListener('abort', stop);
  let isFetched = true;
  // Without its program the thread would never answer. Only one that has begun can tell what went wrong in it.
  const { worker } = decoder as unknown as { worker?: Worker };
  worker?.addEventListener('error', ({ message }) => {
    isFetched = message !== undefined;
    stop();
  });
  try {
    await decoder.open(new Uint8Array(await file.arrayBuffer()), LINEAR);
    const meta = ((await decoder.metadata().catch(() => null)) ?? {}) as RawFacts;
    const image = await decoder.imageData();
    const { width: w, height: h, colors: ch = 3, data } = image ?? {};
    if (!w || !h || !(data instanceof Uint16Array) || ch < 3 || data.length < w * h * ch)
      throw new Failure('empty');
    return { w, h, ch, data, meta };
  } catch (error) {
    if (signal?.aborted) throw cancelled();
    throw isFetched && !NOT_FETCHED.test(String(error)) ? error : new Failure('network');
  } finally {
    signal?.removeEventListener('abort', stop);
    stop();
  }
}
