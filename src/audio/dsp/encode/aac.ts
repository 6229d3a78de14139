/** What AAC encoders say about their sound, in the two bytes that files need. */

const RATES = [
  96_000, 88_200, 64_000, 48_000, 44_100, 32_000, 24_000, 22_050, 16_000, 12_000, 11_025, 8000, 7350,
];
const LOW_COMPLEXITY = 2;

/** The AudioSpecificConfig for a kind of AAC, an index of a rate, and channels. */
function configOf(kind: number, rateIndex: number, channels: number): Uint8Array<ArrayBuffer> {
  return Uint8Array.of((kind << 3) | (rateIndex >> 1), ((rateIndex & 1) << 7) | (channels << 3));
}

/**
 * The AudioSpecificConfig for AAC-LC. What the encoder reports is not asked: it says the same, but some encoders say
 * it in longer forms that not every player reads.
 */
export function buildAacConfig(
  _reported: Uint8Array | null | undefined,
  sampleRate: number,
  channels: number,
): Uint8Array<ArrayBuffer> {
  const nearest = RATES.reduce((best, rate) =>
    Math.abs(rate - sampleRate) < Math.abs(best - sampleRate) ? rate : best,
  );
  return configOf(LOW_COMPLEXITY, RATES.indexOf(nearest), channels);
}

/** A frame without the header that some encoders put before each, and the configuration that stood in it. */
export function unwrapAdts(frame: Uint8Array): { data: Uint8Array; asc: Uint8Array<ArrayBuffer> | null } {
  const plain = { data: frame, asc: null };
  if (frame.length <= 7 || frame[0] !== 0xff || (frame[1]! & 0xf6) !== 0xf0) return plain;
  const length = ((frame[3]! & 3) << 11) | (frame[4]! << 3) | (frame[5]! >> 5);
  const header = frame[1]! & 1 ? 7 : 9;
  if (length !== frame.length || length <= header) return plain;
  const kind = (frame[2]! >> 6) + 1;
  const channels = ((frame[2]! & 1) << 2) | (frame[3]! >> 6);
  return { data: frame.subarray(header), asc: configOf(kind, (frame[2]! >> 2) & 15, channels) };
}
