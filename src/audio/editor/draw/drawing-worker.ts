/** What the waveform editor has worked out beside the page: levels, spectrograms and changes of a sound's box. */
import { buffersOf, serveJobs, transfer } from '../../../shell';
import { type Levels, measureBlocks } from './peaks';
import { type BoxRequest, changeBox } from './spectral-box';
import { spectrogramTile, type TileRequest } from './spectrogram-tile';

const jobs = {
  /** The samples go back with the answer, for the next piece: fresh memory costs more than the measuring. */
  peaks({ samples, length }: { samples: Float32Array; length: number }) {
    const levels: Levels = measureBlocks(samples.subarray(0, length));
    return transfer({ samples, levels }, buffersOf([samples, levels.mn, levels.mx, levels.sq]));
  },
  tile(request: TileRequest) {
    const pixels = spectrogramTile(request);
    return transfer(pixels, buffersOf([pixels]));
  },
  box(request: BoxRequest) {
    const changed = changeBox(request);
    return transfer(changed, buffersOf(changed));
  },
};

export type DrawingJobs = typeof jobs;

serveJobs(jobs);
