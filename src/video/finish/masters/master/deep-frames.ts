/** A camera file's own pictures, 16 bits a colour, where the edit copy has 8. */
import { isCancel } from '../../../../shell';
import { evenSide, type FrameSource, type MediaRecord, SAME_FRAME, type TimelineClip } from '../../../core';
import { colourMatrix, probeCamera, WHOLE_FRAMES } from '../camera/picture';
import { cameraRate } from '../camera/pro-media';
import { runFfmpeg } from '../ffmpeg/engine';
import { openPipe, type Pipe, readBlock, takeBlock } from '../ffmpeg/pipe';
import { cameraFrom, exactRate, rateText } from './codecs';
import { deepSurface, HALF_FLOATS, halvesOf, unpackPicture } from './deep-colour';

/** Pictures that are decoded ahead. */
const AHEAD = 3;
/** So many are gone through rather than jumped over: a jump starts the engine anew. */
const MOST_PASSED = 60;
/** Seconds by which decoding begins earlier: in streams of cameras a jump ends up to a second behind where it should. */
const LEAD = 3;

interface Run {
  pipe: Pipe;
  /** The number of the next picture in the pipe. */
  next: number;
  stop: AbortController;
  /** Fails when the engine does. */
  failed: Promise<never>;
}

/** Whether a clip's pictures come from the camera file. */
export function isReadDeep(clip: TimelineClip, media: MediaRecord | undefined): boolean {
  return Boolean(media?.pro && media.proFile && media.kind === 'video' && !clip.rev && !clip.seg?.on);
}

/** No larger than the master on its longer side. */
export async function readDeepFrames(media: MediaRecord, largest: number): Promise<FrameSource> {
  const matrix = colourMatrix(await probeCamera(media.proFile!));
  const rate = exactRate(cameraRate(media));
  const scale = Math.min(1, largest / Math.max(media.width, media.height));
  const [width, height] = [evenSide(media.width * scale), evenSide(media.height * scale)];
  const surface = deepSurface(width, height);
  const picture = new ImageData(width, height, HALF_FLOATS);
  const image = { img: surface.canvas, iw: width, ih: height, rot: 0 };
  let run: Run | null = null;
  let shown = -1;

  const start = (frame: number): Run => {
    const pipe = openPipe(width * height * 8, AHEAD);
    const stop = new AbortController();
    const from = frame / rate;
    const before = Math.max(0, from - LEAD);
    const wanted = `fps=${rateText(rate)}:start_time=${(from - before).toFixed(6)}`;
    const scale = `scale=${width}:${height}:flags=lanczos:in_color_matrix=${matrix}`;
    const filter = `${WHOLE_FRAMES},${wanted},${scale},format=rgba64le`;
    // Else the time up to the first picture would be filled with it, where the file has sound as well.
    const asTheyCome = ['-fps_mode', 'passthrough', '-f', 'rawvideo'];
    const args = [...cameraFrom(before), '-map', '0:v:0', '-an', '-vf', filter, ...asTheyCome];
    const work = runFfmpeg([...args, '-y', 'pictures'], {
      inputs: { camera: media.proFile! },
      output: { name: 'pictures', type: '', to: pipe },
      signal: stop.signal,
    });
    const failed = work.then(
      () => new Promise<never>(() => {}),
      (error) => {
        if (isCancel(error)) return new Promise<never>(() => {});
        throw error;
      },
    );
    failed.catch(() => {});
    return { pipe, next: frame, stop, failed };
  };

  return {
    async at(t) {
      // The one that shows then: the nearest may already be the next shot's.
      const wanted = Math.max(0, Math.floor((t + SAME_FRAME) * rate));
      if (wanted === shown) return image;
      if (!run || wanted < run.next || wanted > run.next + MOST_PASSED) {
        run?.stop.abort();
        run = start(wanted);
      }
      for (;;) {
        const block = await Promise.race([readBlock(run.pipe), run.failed]);
        // Past the end the last picture stays.
        if (!block) return shown < 0 ? null : image;
        const isWanted = run.next === wanted;
        if (isWanted) {
          unpackPicture(new Uint16Array(block.buffer, 0, block.length / 2), halvesOf(picture));
          surface.putImageData(picture, 0, 0);
          shown = wanted;
        }
        takeBlock(run.pipe);
        run.next++;
        if (isWanted) return image;
      }
    },
    close() {
      run?.stop.abort();
      run = null;
    },
  };
}
