/** A song and its moving picture as an MP4 file. */
import { type PlanarAudio, resample, toStereo } from '../../audio/dsp';
import { jobPool, threadCount } from '../../shell';
import {
  type DrawnPicture,
  SOUND_RATE,
  type Stereo,
  USUAL_COLOURS,
  vOutSize,
  writeFilm,
} from '../../video/core';
import { secondsOf } from '../sound/files';
import type { frameJobs } from './jobs';
import { sceneOf } from './scene';
import { barsOf, type VisualizerSettings } from './settings';
import { spectrumOf } from './spectrum';
import { wordsOf } from './words';

const FPS = 30;
const BITS_PER_PIXEL = 0.09;
const SOUND_BITS = 192_000;
/** Seconds of sound that are brought to the film's rate at once, and what is looked at around them. */
const STRETCH = 10;
const MARGIN = 1;
/** Each time, the whole page is drawn anew. */
const TELL_EVERY_MS = 500;

/** Whole seconds of the song are whole seconds of the film, whatever their rates, so the stretches meet exactly. */
async function stretchAt({ ch, sr }: PlanarAudio, at: number): Promise<Stereo> {
  const before = Math.min(at, MARGIN);
  const part = ch.map((samples) => samples.subarray((at - before) * sr, (at + STRETCH + MARGIN) * sr));
  const [left, right = left] = await resample(toStereo(part), sr, SOUND_RATE);
  const own = (samples: Float32Array) => samples.subarray(before * SOUND_RATE, (before + STRETCH) * SOUND_RATE);
  return [own(left!), own(right!)];
}

/** A second at a time, so that the pictures needn't wait; the next stretch is made meanwhile. */
async function* soundOf(song: PlanarAudio): AsyncGenerator<Stereo> {
  let coming = stretchAt(song, 0);
  for (let at = 0; at < secondsOf(song); at += STRETCH) {
    const [left, right] = await coming;
    coming = stretchAt(song, at + STRETCH);
    // Whoever takes it hears of it.
    coming.catch(() => {});
    for (let from = 0; from < left.length; from += SOUND_RATE) {
      yield [left.subarray(from, from + SOUND_RATE), right.subarray(from, from + SOUND_RATE)];
    }
  }
}

export function frameSizeOf({ res, shape }: Pick<VisualizerSettings, 'res' | 'shape'>) {
  return vOutSize(`${res}`, shape);
}

interface FilmTools {
  signal: AbortSignal;
  /** Gets the share that is done. */
  progress(done: number): void;
  soundLost(): void;
}

/** Frames that are on their way for each thread, so that none waits for the page. */
const AHEAD = 2;
const MOST_THREADS = 3;

/** The pictures of the whole song in their order. Threads draw them: the page is busy with the encoder. */
async function* drawnFrames(
  sound: PlanarAudio,
  settings: VisualizerSettings,
  copies: boolean,
): AsyncGenerator<VideoFrame> {
  const seconds = secondsOf(sound);
  const [W, H] = frameSizeOf(settings);
  const scene = sceneOf(settings, W, H, seconds);
  const read = spectrumOf(sound, barsOf(settings));
  const words = wordsOf(settings, W, H, seconds);
  const pool = jobPool<typeof frameJobs>(
    () => new Worker(new URL('./worker.ts', import.meta.url), { type: 'module' }),
  );
  const threads = Array.from({ length: threadCount(MOST_THREADS) }, (_, i) => pool.thread(i));
  const coming: Promise<VideoFrame>[] = [];
  /** The words that each thread has. */
  const known = new Map<object, ImageBitmap>();
  let next = 0;
  const ask = () => {
    const t = next / FPS;
    const thread = threads[next % threads.length]!;
    const told = words(t);
    const isNew = known.get(thread) !== told;
    const frame = thread.run('draw', { frame: read(t), t, ...(isNew ? { words: told } : {}) });
    known.set(thread, told);
    // Whoever takes it hears of it.
    frame.catch(() => {});
    coming.push(frame);
    next++;
  };
  try {
    const stage = { scene, W, H, colours: copies ? USUAL_COLOURS : null };
    await Promise.all(threads.map((thread) => thread.run('begin', stage)));
    const count = Math.ceil(seconds * FPS);
    for (let n = 0; n < count; n++) {
      while (next < count && coming.length < AHEAD * threads.length) ask();
      yield await coming.shift()!;
    }
  } finally {
    for (const frame of coming) frame.then((left) => left.close()).catch(() => {});
    pool.end();
  }
}

export function visualizerFilm(
  sound: PlanarAudio,
  settings: VisualizerSettings,
  { progress, signal, soundLost }: FilmTools,
): Promise<Blob> {
  const seconds = secondsOf(sound);
  const [W, H] = frameSizeOf(settings);

  async function* pictures(copies: boolean): AsyncGenerator<DrawnPicture> {
    let n = 0;
    let told = 0;
    for await (const drawn of drawnFrames(sound, settings, copies)) {
      yield { n, drawn };
      n++;
      signal.throwIfAborted();
      if (performance.now() - told < TELL_EVERY_MS) continue;
      told = performance.now();
      progress(n / (seconds * FPS));
    }
  }

  const film = {
    canvas: new OffscreenCanvas(W, H),
    fps: FPS,
    bitrate: Math.round(W * H * FPS * BITS_PER_PIXEL),
    soundBitrate: SOUND_BITS,
    seconds,
    soundLost,
    openSound: async () => soundOf(sound),
  };
  return writeFilm(film, pictures);
}
