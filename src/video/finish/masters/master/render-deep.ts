/** A master whose pictures never have less than 16 bits a colour on their way from the camera file. */
import { cancelled, yieldToEventLoop } from '../../../../shell';
import {
  compose,
  drawSurely,
  formatTimecode,
  frameRate,
  glState,
  mediaOf,
  mix51,
  openFrameSource,
  Pictures,
  prepareRender,
  progressText,
  type VideoDocument,
  vMixAudio,
  vOutSize,
} from '../../../core';
import { lastWords, runFfmpeg } from '../ffmpeg/engine';
import { endPipe, openPipe, type Pipe, writeBlock } from '../ffmpeg/pipe';
import { MASTER_CODECS, type MasterKey, type MasterSize, masterArgs, rateText } from './codecs';
import { deepSurface, HALF_FLOATS, halvesOf, packPicture } from './deep-colour';
import { isReadDeep, readDeepFrames } from './deep-frames';

const SOUND_RATE = 48_000;
/** Seconds of sound that are mixed at once. */
const STRETCH = 10;
/** Pictures that may wait for the encoder. */
const AHEAD = 3;

export interface DeepMaster {
  key: MasterKey;
  size: MasterSize;
  /** Seconds of the project. */
  range: readonly [from: number, to: number];
  surround: boolean;
  project: VideoDocument;
  signal: AbortSignal;
  tell(fraction: number, status?: string): void;
}

function check(signal: AbortSignal): void {
  if (signal.aborted) throw cancelled();
}

/** Waits no longer for an engine that has failed. */
type Guard = <T>(work: Promise<T>) => Promise<T>;

async function sendSound({ range, surround, project, signal }: DeepMaster, pipe: Pipe, guard: Guard) {
  const [from, to] = range;
  const mix = surround ? mix51 : vMixAudio;
  const place = (t: number) => Math.round((t - from) * SOUND_RATE);
  for (let at = from; at < to; at += STRETCH) {
    check(signal);
    const end = Math.min(to, at + STRETCH);
    const mixed: readonly Float32Array[] = await mix(SOUND_RATE, undefined, at, end, project);
    const length = place(end) - place(at);
    await guard(
      writeBlock(pipe, (block) => {
        const samples = new Float32Array(block.buffer, 0, length * mixed.length);
        for (const [c, channel] of mixed.entries())
          for (let i = 0; i < length; i++) samples[i * mixed.length + c] = channel[i] ?? 0;
        return samples.byteLength;
      }),
    );
  }
  await guard(endPipe(pipe));
}

async function sendPictures(
  { range, size, project, signal, tell }: DeepMaster,
  rate: number,
  pipe: Pipe,
  guard: Guard,
) {
  const [from, to] = range;
  const [width, height] = vOutSize(size, project.aspect);
  const frames = Math.max(1, Math.round((to - from) * rate));
  const surface = deepSurface(width, height);
  const pictures = new Pictures(project, async (clip) => {
    const media = mediaOf(clip, project);
    return media && isReadDeep(clip, media)
      ? readDeepFrames(media, Math.max(width, height))
      : openFrameSource(clip, project);
  });
  const began = performance.now();
  try {
    for (let k = 0; k < frames; k++) {
      check(signal);
      const t = from + k / rate;
      const shown = await guard(pictures.at(t));
      await drawSurely(() => {
        // Only while this is drawn: the preview has 8 bits.
        glState.deep = true;
        try {
          compose(surface, width, height, t, shown, project);
        } finally {
          glState.deep = false;
        }
      });
      const halves = halvesOf(surface.getImageData(0, 0, width, height, HALF_FLOATS));
      await guard(
        writeBlock(pipe, ({ buffer, length }) => {
          packPicture(halves, new Uint16Array(buffer));
          return length;
        }),
      );
      const done = (k + 1) / frames;
      const seconds = (performance.now() - began) / 1000;
      if (k % 3 === 0) tell(0.02 + 0.96 * done, progressText(done, seconds, 'Rendering in deep colour'));
      await yieldToEventLoop();
    }
    await guard(endPipe(pipe));
  } finally {
    pictures.close();
  }
}

export async function renderMasterDeep(master: DeepMaster): Promise<Blob> {
  const { key, size, range, surround, project, signal, tell } = master;
  const rate = frameRate(project);
  const [width, height] = vOutSize(size, project.aspect);
  const { container } = MASTER_CODECS[key];
  const channels = surround ? 6 : 2;
  tell(0.01, 'Getting ready…');
  await prepareRender(project);
  const frames = openPipe(width * height * 6, AHEAD);
  const sound = openPipe(STRETCH * SOUND_RATE * 4 * channels, 2);

  // One look at the first picture is enough: more of them would lie in the engine's memory.
  const raw = ['-probesize', '32', '-analyzeduration', '0', '-f', 'rawvideo', '-pix_fmt', 'rgb48le'];
  const layout = surround ? ['-channel_layout', '5.1'] : [];
  const name = `master.${container}`;
  const stop = new AbortController();
  signal.addEventListener('abort', () => stop.abort());
  const engine = runFfmpeg(
    [
      ...[...raw, '-s', `${width}x${height}`, '-r', rateText(rate), '-i', 'frames'],
      ...['-f', 'f32le', '-ar', String(SOUND_RATE), '-ac', String(channels), ...layout, '-i', 'sound'],
      ...['-map', '0:v', '-map', '1:a', ...masterArgs(key, rate, formatTimecode(range[0], rate, 1), name)],
    ],
    {
      inputs: { frames, sound },
      output: { name, type: container === 'mov' ? 'video/quicktime' : 'application/mxf' },
      signal: stop.signal,
    },
  ).then(({ code, file, log }) => {
    if (code === 0 && file) return file;
    console.error('[deep master]', lastWords(log));
    throw new Error('encode');
  });
  // It only ends by itself once both rows have.
  const guard: Guard = (work) => Promise.race([work, engine.then(() => work)]);
  try {
    const [file] = await Promise.all([
      engine,
      sendPictures(master, rate, frames, guard),
      sendSound(master, sound, guard),
    ]);
    return file;
  } catch (error) {
    stop.abort();
    await engine.catch(() => {});
    throw error;
  }
}
