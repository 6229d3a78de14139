/** What becomes of a camera's pictures wherever they are read: whole frames in the colours that they were meant in. */
import { runFfmpeg } from '../ffmpeg/engine';
import { ITU_709 } from '../master/codecs';
import { type ProbeInfo, parseProbeLog } from './probe';

const known = new WeakMap<File, ProbeInfo>();

export async function probeCamera(camera: File, signal?: AbortSignal): Promise<ProbeInfo> {
  const before = known.get(camera);
  if (before) return before;
  // It says what it has found, and complains that there is nothing to be made of it.
  const found = parseProbeLog((await runFfmpeg(['-i', 'camera'], { inputs: { camera }, signal })).log);
  known.set(camera, found);
  return found;
}

/** Two half pictures of different moments become one. By itself, the filter would make two of them. */
export const WHOLE_FRAMES = 'bwdif=mode=send_frame:deint=interlaced';

/** Where a file doesn't say how its colours are coded, players go by its size. FFmpeg takes all for old television. */
export function colourMatrix({ matrix, w, h }: ProbeInfo): string {
  if (matrix) return 'auto';
  return w >= 1280 || h > 576 ? 'bt709' : 'bt601';
}

/** H.264 takes no odd sides. */
const EVEN_SIDES = 'crop=trunc(iw/2)*2:trunc(ih/2)*2';

/** The filter for an edit copy. Browsers show the colours of HD right, and those of HDR, which stay as they are. */
export function editPicture(found: ProbeInfo): string {
  const coding = `scale=in_color_matrix=${colourMatrix(found)}:out_color_matrix=bt709:out_range=tv`;
  const colours = found.matrix?.startsWith('bt2020')
    ? []
    : [coding, 'format=yuv420p', `setparams=${ITU_709}:range=tv`];
  return [WHOLE_FRAMES, ...colours, EVEN_SIDES].join();
}
