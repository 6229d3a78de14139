/** Sound that is stored as it is, sample by sample. */

/**
 * What turns samples of a form that platforms don't take into one that they do; none where that isn't needed. Cameras
 * write the highest byte first, and at 24 bits, which recorders like, Chromium's decoder ends the whole page.
 */
export function evenSamples(codec: string): { codec: string; convert(data: Uint8Array): Uint8Array } | null {
  const [, kind, bits, highFirst] = /^pcm-([sf])(16|24|32)(be)?$/.exec(codec) ?? [];
  if (!kind || (bits !== '24' && !highFirst)) return null;
  const size = Number(bits) / 8;
  const wide = size === 3 ? 4 : size;
  return {
    codec: `pcm-${kind}${8 * wide}`,
    convert(data) {
      const count = Math.floor(data.length / size);
      const even = new Uint8Array(count * wide);
      for (let i = 0; i < count; i++) {
        for (let byte = 0; byte < size; byte++) {
          even[(i + 1) * wide - size + byte] = data[i * size + (highFirst ? size - 1 - byte : byte)]!;
        }
      }
      return even;
    },
  };
}
