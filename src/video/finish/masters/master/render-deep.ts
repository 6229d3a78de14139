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
import { type FfmpegOptions, lastWords, type Ran, runFfmpeg } from '../ffmpeg/engine';
import { endPipe, openPipe, type Pipe, writeBlock } from '../ffmpeg/pipe';
import {
  copyArgs,
  fileArgs,
  MASTER_CODECS,
  type MasterKey,
  type MasterSize,
  pictureArgs,
  rateText,
} from './codecs';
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

/** As long as the pictures, to the sample: a file ends with the shorter of both. */
async function sendSound(
  { range, surround, project, signal }: DeepMaster,
  seconds: number,
  pipe: Pipe,
  guard: Guard,
) {
  const [from] = range;
  const to = from + seconds;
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

/** Some frames of a master, counted from its first. */
interface Part {
  first: number;
  count: number;
}

async function sendPictures(
  { range, size, project, signal }: DeepMaster,
  rate: number,
  { first, count }: Part,
  pipe: Pipe,
  guard: Guard,
  onPicture: () => void,
) {
  const [width, height] = vOutSize(size, project.aspect);
  const surface = deepSurface(width, height);
  const pictures = new Pictures(project, async (clip) => {
    const media = mediaOf(clip, project);
    return media && isReadDeep(clip, media)
      ? readDeepFrames(media, Math.max(width, height))
      : openFrameSource(clip, project);
  });
  try {
    for (let k = first; k < first + count; k++) {
      check(signal);
      const t = range[0] + k / rate;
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
      onPicture();
      await yieldToEventLoop();
    }
    await guard(endPipe(pipe));
  } finally {
    pictures.close();
  }
}

/** Pictures in the engines' memory and on their way there, and those of the decoders. */
const MOST_ENGINES = { 720: 4, 1080: 4, 2160: 2 } as const;
const SHORTEST = 24;

/**
 * Each engine codes a part of the film, since one takes much longer than the pictures do. People who are cut out need
 * their pictures one after the other: the edge follows from the one before.
 */
function partsOf(frames: number, { size, project }: DeepMaster): Part[] {
  const inTurn = [...project.v1, ...project.ovl].some(({ seg }) => seg?.on);
  const engines = Math.min(
    MOST_ENGINES[size],
    navigator.hardwareConcurrency - 1,
    Math.floor(frames / SHORTEST),
  );
  const count = inTurn ? 1 : Math.max(1, engines);
  const at = (i: number) => Math.round((frames * i) / count);
  return Array.from({ length: count }, (_, i) => ({ first: at(i), count: at(i + 1) - at(i) }));
}

/** Runs a command that reads what is sent to it meanwhile; both end when one fails. */
async function runFed(
  args: readonly string[],
  options: FfmpegOptions,
  feed: (guard: Guard) => Promise<unknown>,
): Promise<Ran & { file: Blob }> {
  const stop = new AbortController();
  const giveUp = () => stop.abort();
  options.signal?.addEventListener('abort', giveUp, { once: true });
  const engine = runFfmpeg(args, { ...options, signal: stop.signal }).then((ran) => {
    if (ran.file) return { ...ran, file: ran.file };
    console.error('[deep master]', lastWords(ran.log));
    throw new Error('encode');
  });
  try {
    // It only ends by itself once all has been sent.
    const [ran] = await Promise.all([engine, feed((work) => Promise.race([work, engine.then(() => work)]))]);
    return ran;
  } catch (error) {
    giveUp();
    await engine.catch(() => {});
    throw error;
  } finally {
    options.signal?.removeEventListener('abort', giveUp);
  }
}

export async function renderMasterDeep(master: DeepMaster): Promise<Blob> {
  const { key, size, range, surround, project, tell } = master;
  const rate = frameRate(project);
  const [width, height] = vOutSize(size, project.aspect);
  const { container } = MASTER_CODECS[key];
  tell(0.01, 'Getting ready…');
  await prepareRender(project);
  const frames = Math.max(1, Math.round((range[1] - range[0]) * rate));
  const seconds = frames / rate;
  const parts = partsOf(frames, master);

  const began = performance.now();
  let drawn = 0;
  const onPicture = () => {
    const done = ++drawn / frames;
    const spent = (performance.now() - began) / 1000;
    if (drawn % 3 === 0) tell(0.02 + 0.9 * done, progressText(done, spent, 'Rendering in deep colour'));
  };
  // One look at the first picture is enough: more of them would lie in the engine's memory.
  const raw = ['-probesize', '32', '-analyzeduration', '0', '-f', 'rawvideo', '-pix_fmt', 'rgb48le'];
  const pictures = [...raw, '-s', `${width}x${height}`, '-r', rateText(rate), '-i', 'frames'];

  const channels = surround ? 6 : 2;
  const layout = surround ? ['-channel_layout', '5.1'] : [];
  const sounds = ['-f', 'f32le', '-ar', String(SOUND_RATE), '-ac', String(channels), ...layout, '-i', 'sound'];
  const name = `master.${container}`;
  const end = ['-map', '0:v', '-map', '1:a'];
  const file = fileArgs(formatTimecode(range[0], rate, 1), name);
  const output = { name, type: container === 'mov' ? 'video/quicktime' : 'application/mxf' };
  const sound = openPipe(STRETCH * SOUND_RATE * 4 * channels, 2);
  const openFrames = () => openPipe(width * height * 6, AHEAD);

  const made: Ran[] = [];
  const stop = new AbortController();
  const giveUp = () => stop.abort();
  master.signal.addEventListener('abort', giveUp, { once: true });
  const job = { ...master, signal: stop.signal };
  const { signal } = stop;
  try {
    if (parts.length === 1) {
      const pipe = openFrames();
      const args = [...pictures, ...sounds, ...end, ...pictureArgs(key, rate), ...file];
      const ran = await runFed(args, { inputs: { frames: pipe, sound }, output, signal }, (guard) =>
        Promise.all([
          sendPictures(job, rate, parts[0]!, pipe, guard, onPicture),
          sendSound(job, seconds, sound, guard),
        ]),
      );
      return ran.file;
    }
    const coded = parts.map(async (part, i) => {
      const pipe = openFrames();
      const piece = { name: 'part.mov', type: 'video/quicktime', use: 'media' } as const;
      const args = [...pictures, ...pictureArgs(key, rate), '-an', '-y', piece.name];
      made[i] = await runFed(args, { inputs: { frames: pipe }, output: piece, signal }, (guard) =>
        sendPictures(job, rate, part, pipe, guard, onPicture),
      );
    });
    await Promise.all(coded).catch(async (error) => {
      giveUp();
      await Promise.allSettled(coded);
      throw error;
    });
    const list = parts.map(({ count }, i) => `file 'part${i}'\nduration ${(count / rate).toFixed(6)}\n`);
    const inputs = Object.fromEntries(made.map((ran, i) => [`part${i}`, ran.file!]));
    const joined = ['-f', 'concat', '-safe', '0', '-i', 'list', ...sounds, ...end, ...copyArgs(rate), ...file];
    const onProgress = (done: number) => tell(0.92 + 0.07 * done, 'Joining the master…');
    onProgress(0);
    const ran = await runFed(
      joined,
      { inputs: { ...inputs, list: new Blob(list), sound }, output, seconds, signal, onProgress },
      (guard) => sendSound(job, seconds, sound, guard),
    );
    return ran.file;
  } finally {
    master.signal.removeEventListener('abort', giveUp);
    for (const ran of made) await ran?.discard();
  }
}
