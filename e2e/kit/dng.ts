/** A RAW photo as a camera would write it: red above blue, more green to the right. */

const BYTES = { 1: 1, 2: 1, 3: 2, 4: 4, 5: 8, 10: 8 } as const;
type Field = readonly [tag: number, type: keyof typeof BYTES, values: readonly number[] | string];

const BLACK = 1024;
const WHITE = 15_400;
/** From the eye's colours to the camera's: those of this camera are those of a screen. */
const COLOURS = [3.1339, -1.6169, -0.4907, -0.9785, 1.916, 0.0333, 0.072, -0.229, 1.4057];

function bytesOf(type: keyof typeof BYTES, values: readonly number[] | string): Buffer {
  if (typeof values === 'string') return Buffer.from(`${values}\0`);
  const bytes = Buffer.alloc(values.length * BYTES[type]);
  for (const [i, value] of values.entries()) {
    const at = i * BYTES[type];
    if (type === 1) bytes[at] = value;
    else if (type === 3) bytes.writeUInt16LE(value, at);
    else if (type === 4) bytes.writeUInt32LE(value, at);
    else {
      bytes.writeInt32LE(Math.round(value * 10_000), at);
      bytes.writeInt32LE(10_000, at + 4);
    }
  }
  return bytes;
}

/** `orientation` is 1 for a camera that was held level, 6 and 8 for one on its side. */
export function rawPhoto(width = 640, height = 480, orientation = 1): Buffer {
  const sensor = Buffer.alloc(2 * width * height);
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      const [red, blue] = y < height / 2 ? [0.8, 0.1] : [0.1, 0.8];
      const light = x % 2 === y % 2 ? (y % 2 ? blue : red) : x / width;
      sensor.writeUInt16LE(Math.round(BLACK + light * (WHITE - BLACK) * 0.97), 2 * (y * width + x));
    }
  }
  const fields = (start: number): Field[] => [
    [254, 4, [0]],
    [256, 4, [width]],
    [257, 4, [height]],
    [258, 3, [16]],
    [259, 3, [1]],
    [262, 3, [32_803]],
    [271, 2, 'Test'],
    [272, 2, 'Camera'],
    [273, 4, [start]],
    [274, 3, [orientation]],
    [277, 3, [1]],
    [278, 4, [height]],
    [279, 4, [sensor.length]],
    [284, 3, [1]],
    [33_421, 3, [2, 2]],
    [33_422, 1, [0, 1, 1, 2]],
    [50_706, 1, [1, 4, 0, 0]],
    [50_707, 1, [1, 1, 0, 0]],
    [50_708, 2, 'Test Camera'],
    [50_714, 3, [BLACK]],
    [50_717, 4, [WHITE]],
    [50_721, 10, COLOURS],
    [50_728, 5, [1, 1, 1]],
    [50_778, 3, [21]],
  ];
  const count = fields(0).length;
  const dataAt = 8 + 2 + 12 * count + 4;
  const write = (start: number): Buffer => {
    const head = Buffer.alloc(dataAt);
    const data: Buffer[] = [];
    let at = dataAt;
    head.write('II');
    head.writeUInt16LE(42, 2);
    head.writeUInt32LE(8, 4);
    head.writeUInt16LE(count, 8);
    for (const [i, [tag, type, values]] of fields(start).entries()) {
      const bytes = bytesOf(type, values);
      const entry = 10 + 12 * i;
      head.writeUInt16LE(tag, entry);
      head.writeUInt16LE(type, entry + 2);
      head.writeUInt32LE(bytes.length / BYTES[type], entry + 4);
      if (bytes.length <= 4) bytes.copy(head, entry + 8);
      else {
        head.writeUInt32LE(at, entry + 8);
        data.push(bytes, Buffer.alloc(bytes.length % 2));
        at += bytes.length + (bytes.length % 2);
      }
    }
    return Buffer.concat([head, ...data]);
  };
  return Buffer.concat([write(write(0).length), sensor]);
}
