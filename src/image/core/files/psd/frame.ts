/**
 * What a Photoshop file says of its layers. Their pixels, nearly all of a large file, stay there until each layer's turn
 * comes.
 */

/** Read at once where single numbers are looked at. */
const CHUNK = 2 ** 16;

interface Gap {
  readonly from: number;
  readonly to: number;
  /** Of what is said about layers; the picture of all of them follows. */
  readonly end: number;
}

function numbersOf(file: Blob) {
  let from = 0;
  let view = new DataView(new ArrayBuffer(0));
  return async (at: number, length: number): Promise<DataView> => {
    if (at < from || at + length > from + view.byteLength) {
      from = at;
      view = new DataView(await file.slice(at, at + Math.max(CHUNK, length)).arrayBuffer());
    }
    return new DataView(view.buffer, at - from, length);
  };
}

/** Where the pixels lie. Fails for files that aren't quite as they should be. */
async function findPixels(file: Blob): Promise<Gap> {
  const read = numbersOf(file);
  const isLarge = (await read(4, 2)).getUint16(0) === 2;
  const wide = isLarge ? 8 : 4;
  const sizeIn = (view: DataView, at: number) => (isLarge ? Number(view.getBigUint64(at)) : view.getUint32(at));
  const size = async (at: number) => sizeIn(await read(at, wide), 0);
  const afterBlock = async (at: number) => at + 4 + (await read(at, 4)).getUint32(0);

  let at = await afterBlock(await afterBlock(26));
  const end = at + wide + (await size(at));
  at += wide;
  const layersEnd = at + wide + (await size(at));
  at += wide;
  // Where colours have more than 8 bits, the layers stand elsewhere.
  if (layersEnd === at) throw new Error('No layers stand here.');
  const count = Math.abs((await read(at, 2)).getInt16(0));
  at += 2;
  let pixels = 0;
  for (let i = 0; i < count; i++) {
    const channels = (await read(at + 16, 2)).getUint16(0);
    const list = await read(at + 18, channels * (2 + wide) + 4);
    for (let c = 0; c < channels; c++) pixels += sizeIn(list, c * (2 + wide) + 2);
    if (list.getUint32(channels * (2 + wide)) !== 0x38_42_49_4d) throw new Error('No layer stands here.');
    at = await afterBlock(at + 18 + list.byteLength + 8);
  }
  if (at + pixels > layersEnd || layersEnd > end || end > file.size) throw new Error('Something is missing.');
  return { from: at, to: at + pixels, end };
}

export interface Frame {
  readonly bytes: ArrayBuffer;
  /** The layers' pixels are in there, too. */
  readonly isWhole: boolean;
}

/** The file as its reader wants it, with nothing where the layers have their pixels. */
export async function readFrame(file: Blob): Promise<Frame> {
  const gap = await findPixels(file).catch(() => null);
  if (!gap) return { bytes: await file.arrayBuffer(), isWhole: true };
  // Memory that nobody writes to costs nothing.
  const bytes = new Uint8Array(file.size);
  const fill = async (from: number, to: number) =>
    bytes.set(new Uint8Array(await file.slice(from, to).arrayBuffer()), from);
  await Promise.all([fill(0, gap.from), fill(gap.to, gap.end)]);
  return { bytes: bytes.buffer, isWhole: false };
}
