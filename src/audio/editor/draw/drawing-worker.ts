/** What the waveform editor has worked out beside the page: levels and spectrograms. */
import { buffersOf, serveJobs, transfer } from '../../../shell';
import { type Levels, measureBlocks } from './peaks';
import { type TileRequest, tilePicture } from './spectrogram-tile';

const jobs = {
  /** The samples go back with the answer, for the next piece: fresh memory costs more than the measuring. */
  peaks({ samples, length }: { samples: Float32Array; length: number }) {
    const levels: Levels = measureBlocks(samples.subarray(0, length));
    return transfer({ samples, levels }, buffersOf([samples, levels.mn, levels.mx, levels.sq]));
  },
  async tile(request: TileRequest) {
    const picture = await tilePicture(request);
    return transfer({ picture, samples: request.samples }, [picture, ...buffersOf(request.samples)]);
  },
};

export type DrawingJobs = typeof jobs;

serveJobs(jobs);
