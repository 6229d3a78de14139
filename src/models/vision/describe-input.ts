/**
 * The vision runtime wants to read in a model's file what pixels are to be divided by. Files as they are published
 * don't always say it, so that is written in front of them.
 */
import { type Part, writeFlatBuffer } from './flatbuffer';

/** Pixels, 0 to 255, become (pixel - mean) / deviation. */
export interface PixelScale {
  mean: number;
  deviation: number;
}

const RGB = 1;
const IMAGE_PROPERTIES = 2;
const NORMALIZATION = 1;

function description({ mean, deviation }: PixelScale, outputs: number): Uint8Array {
  const scale: Part = { table: [{ floats: [mean] }, { floats: [deviation] }] };
  const content: Part = { table: [{ int: IMAGE_PROPERTIES }, { table: [{ int: RGB }] }] };
  const input: Part = {
    table: [
      { text: 'image' },
      undefined,
      undefined,
      content,
      { list: [{ table: [{ int: NORMALIZATION }, scale] }] },
    ],
  };
  const output = (_: unknown, i: number): Part => ({ table: [{ text: `output ${i}` }] });
  const graph: Part = {
    table: [undefined, undefined, { list: [input] }, { list: Array.from({ length: outputs }, output) }],
  };
  const parts: Part[] = [];
  parts[3] = { list: [graph] };
  parts[7] = { text: '1.0.0' };
  return writeFlatBuffer({ table: Array.from(parts) }, 'M001');
}

/** The model's own tables stay as they are; a new root names them and the description. */
export function describeInput(model: Uint8Array, scale: PixelScale, outputs: number): Uint8Array<ArrayBuffer> {
  const view = new DataView(model.buffer, model.byteOffset, model.byteLength);
  const root = view.getUint32(0, true);
  const layout = root - view.getInt32(root, true);
  const layoutSize = view.getUint16(layout, true);
  const field = (number: number) => {
    const at = 4 + 2 * number;
    const offset = at < layoutSize ? view.getUint16(layout + at, true) : 0;
    return offset && root + offset;
  };
  const target = (at: number) => at + view.getUint32(at, true);
  const kept = (number: number): Part | undefined => {
    const at = field(number);
    return at ? { after: target(at) } : undefined;
  };
  const members = (number: number): Part[] => {
    const at = field(number);
    if (!at) return [];
    const list = target(at);
    return Array.from({ length: view.getUint32(list, true) }, (_, i) => ({ after: target(list + 4 + 4 * i) }));
  };
  const version = field(0);
  const buffers = members(4);
  const head = writeFlatBuffer(
    {
      table: [
        { int: version ? view.getUint32(version, true) : 3 },
        kept(1),
        kept(2),
        kept(3),
        { list: [...buffers, { table: [{ bytes: description(scale, outputs) }] }] },
        undefined,
        { list: [...members(6), { table: [{ text: 'TFLITE_METADATA' }, { int: buffers.length }] }] },
      ],
    },
    'TFL3',
  );
  const described = new Uint8Array(head.length + model.length);
  described.set(head);
  described.set(model, head.length);
  return described;
}
