import { serveJobs, transfer } from '../../../shell';
import {
  type DecodedRaw,
  developPart,
  downscaleRaw,
  type MeasuredRaw,
  type RawSettings,
  rawAutoExposure,
} from './develop';
import { findJpeg } from './embedded';

type Part = Pick<DecodedRaw, 'ch' | 'data'>;

const jobs = {
  /** By a copy with that longer side. The photo itself is handed back. */
  measure({ raw, side }: { raw: DecodedRaw; side: number }): MeasuredRaw {
    const small = downscaleRaw(raw, side);
    const measured = { raw, small, auto: rawAutoExposure(small) };
    return transfer(measured, [raw.data.buffer as ArrayBuffer, small.f.buffer as ArrayBuffer]);
  },

  /** The finished pixels of a part of the photo. */
  develop({ part, settings, auto }: { part: Part; settings: RawSettings; auto: number }) {
    const pixels = developPart(part, settings, auto);
    return transfer(pixels, [pixels.buffer]);
  },

  async findJpeg(file: Blob): Promise<readonly [number, number] | null> {
    return findJpeg(new Uint8Array(await file.arrayBuffer()));
  },
};

export type RawJobs = typeof jobs;

serveJobs(jobs);
