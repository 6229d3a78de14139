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

/** For the dialog, and to measure the photo's exposure by. */
const [SHOWN_SIDE, MEASURED_SIDE] = [1100, 900];

const jobs = {
  /** The photo itself is handed back. */
  measure(raw: DecodedRaw): MeasuredRaw {
    const small = downscaleRaw(raw, SHOWN_SIDE);
    const auto = rawAutoExposure(downscaleRaw(raw, MEASURED_SIDE));
    const measured = { raw, small, smallAuto: rawAutoExposure(small), auto };
    return transfer(measured, [raw.data.buffer as ArrayBuffer, small.f.buffer as ArrayBuffer]);
  },

  /** The finished pixels of a part of the photo. */
  develop({ part, settings, auto }: { part: Part; settings: RawSettings; auto: number }): Blob {
    return new Blob([developPart(part, settings, auto)]);
  },

  async findJpeg(file: Blob): Promise<readonly [number, number] | null> {
    return findJpeg(new Uint8Array(await file.arrayBuffer()));
  },
};

export type RawJobs = typeof jobs;

serveJobs(jobs);
