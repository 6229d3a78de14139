import { type JobTools, serveJobs, transfer } from '../../../shell';
import { type DecodedRaw, developRows, downscaleRaw, type RawSettings, type SmallRaw } from './develop';
import { findJpeg } from './embedded';

const BAND_ROWS = 256;
/** How much of the work is done before the file is written. */
const DEVELOPED = 0.7;

const jobs = {
  /** Smaller copies. The photo itself is handed back. */
  shrink({ raw, sides }: { raw: DecodedRaw; sides: readonly number[] }): {
    raw: DecodedRaw;
    small: SmallRaw[];
  } {
    const small = sides.map((side) => downscaleRaw(raw, side));
    return transfer({ raw, small }, [
      raw.data.buffer as ArrayBuffer,
      ...small.map(({ f }) => f.buffer as ArrayBuffer),
    ]);
  },

  /** The finished photo as a PNG. */
  async render(
    { raw, settings, auto }: { raw: DecodedRaw; settings: RawSettings; auto: number },
    { progress }: JobTools,
  ): Promise<Blob> {
    const canvas = new OffscreenCanvas(raw.w, raw.h);
    const context = canvas.getContext('2d')!;
    for (let top = 0; top < raw.h; top += BAND_ROWS) {
      const band = developRows(raw, [top, Math.min(raw.h, top + BAND_ROWS)], settings, auto);
      context.putImageData(band, 0, top);
      progress((DEVELOPED * top) / raw.h);
    }
    return canvas.convertToBlob({ type: 'image/png' });
  },

  async findJpeg(file: Blob): Promise<readonly [number, number] | null> {
    return findJpeg(new Uint8Array(await file.arrayBuffer()));
  },
};

export type RawJobs = typeof jobs;

serveJobs(jobs);
