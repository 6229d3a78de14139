/** Layers of Photoshop files become pixels in several threads at once, those first that are wanted first. */
import { getLayerCanvas, type Layer } from 'ag-psd';
import { failureCode, jobPool, threadCount, transfer } from '../../../../shell';
import { inProfile } from '../../pixels/jobs';
import { useCanvases } from './canvases';

const MOST_THREADS = 4;
/** Less isn't worth a thread of its own. */
const PIXELS_PER_THREAD = 2_000_000;
/** A channel begins with how it is packed. */
const CODE_BYTES = 2;
const HIGHEST_CODE = 3;

type RawData = NonNullable<Layer['rawData']>;

interface ChannelPlace {
  readonly id: RawData['channels'][number]['id'];
  readonly from: number;
  readonly length: number;
}

/** A layer, or its mask, whose pixels still lie in the file if there is one. */
export interface PackedLayer {
  readonly file: Blob | null;
  readonly layer: Layer;
  readonly channels: readonly ChannelPlace[];
}

/** With a file, `source` has nothing where the pixels should be. */
export function packedLayer(file: Blob | null, source: Layer, what: 'pixels' | 'mask'): PackedLayer {
  if (!file) return { file, layer: source, channels: [] };
  const { left, top, right, bottom, mask, rawData } = source;
  const channels = (rawData?.channels ?? []).flatMap(({ id, data }) =>
    data && id >= -1 === (what === 'pixels') ? [{ id, from: data.byteOffset, length: data.byteLength }] : [],
  );
  return {
    file,
    layer: { left, top, right, bottom, mask, ...(rawData && { rawData: { ...rawData, channels: [] } }) },
    channels,
  };
}

/** The same with its pixels, as the library unpacks them. */
export async function readPacked({ file, layer, channels }: PackedLayer): Promise<Layer> {
  if (!file || channels.length === 0) return layer;
  const start = Math.min(...channels.map(({ from }) => from)) - CODE_BYTES - 1;
  const end = Math.max(...channels.map(({ from, length }) => from + length)) + 1;
  const view = new DataView(await file.slice(start, end).arrayBuffer());
  const read = ({ id, from, length }: ChannelPlace) => {
    const place = from - CODE_BYTES - start;
    // Some programs write a channel one byte off.
    const at = [place, place + 1, place - 1].find((code) => view.getUint16(code) <= HIGHEST_CODE) ?? place;
    return { id, compression: view.getUint16(at), data: new Uint8Array(view.buffer, at + CODE_BYTES, length) };
  };
  return { ...layer, rawData: { ...layer.rawData!, channels: channels.map(read) } };
}

export type Profile = Uint8Array<ArrayBuffer> | undefined;

/** None for a layer without pixels. */
async function pixelsOf(packed: PackedLayer, profile: Profile): Promise<ImageBitmap | null> {
  const canvas = getLayerCanvas(await readPacked(packed)) as unknown as OffscreenCanvas | undefined;
  return canvas ? inProfile(canvas.transferToImageBitmap(), profile) : null;
}

/** For the threads that help with that. */
export const unpackJobs = {
  async unpack({ layer, profile }: { layer: PackedLayer; profile: Profile }): Promise<ImageBitmap | null> {
    useCanvases();
    const picture = await pixelsOf(layer, profile);
    return picture && transfer(picture, [picture]);
  },
};

const pixelsToRead = ({ file, layer: { left = 0, top = 0, right = 0, bottom = 0 } }: PackedLayer) =>
  file ? (right - left) * (bottom - top) : 0;

/** Each call answers the pixels of the next layer. Those that follow are under way meanwhile. */
export function unpackInOrder(
  layers: readonly PackedLayer[],
  profile: Profile,
): () => Promise<ImageBitmap | null> {
  const pixels = layers.reduce((sum, layer) => sum + pixelsToRead(layer), 0);
  const count = Math.min(threadCount(MOST_THREADS), Math.floor(pixels / PIXELS_PER_THREAD));
  // They run the same file as this thread.
  const pool = jobPool<typeof unpackJobs>(() => new Worker(self.location.href, { type: 'module' }));
  const unpack = (index: number) => {
    const layer = layers[index]!;
    if (count === 0) return pixelsOf(layer, profile);
    return pool
      .thread(index % count)
      .run('unpack', { layer, profile })
      .catch((error: unknown) => {
        if (failureCode(error) !== 'worker') throw error;
        return pixelsOf(layer, profile);
      });
  };
  const coming: Promise<ImageBitmap | null>[] = [];
  let begun = 0;
  return () => {
    // Each thread has the next one read while it unpacks.
    while (begun < layers.length && coming.length < Math.max(1, 2 * count)) {
      const picture = unpack(begun++);
      // Somebody waits for it only when its turn has come.
      picture.catch(() => {});
      coming.push(picture);
    }
    return coming.shift()!;
  };
}
