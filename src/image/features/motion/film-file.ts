/** Films as files: each picture exact, with its sound beside it. */
import { Failure, isCancel, openGif, yieldToEventLoop } from '../../../shell';
import {
  growFile,
  pickVideoAudioCodec,
  pickVideoCodec,
  primingOf,
  SOUND_RATE,
  VideoWriter,
  withoutPriming,
} from '../../../video/core';
import { type DesignDocument, holdDesign, type LayerFrame, type LayerId } from '../../core';
import { type Film, type FilmPage, filmOf, type LayerFrames, movingTypes, openFilmSound } from './film';
import { FilmCanvas } from './film-canvas';
import type { Part } from './page-at';

export type FilmKind = 'mp4' | 'gif';

/** Pictures in a second, and the longest side in pixels. */
const LIMITS = { mp4: { rate: 30, side: 1920 }, gif: { rate: 15, side: 720 } } as const;
const BITS_PER_PIXEL = 0.15;
const SOUND_BITS = 160_000;
/** Seconds by which the sound is written ahead of its pictures. */
const SOUND_AHEAD = 1;
/** The encoder takes its next pictures only while the page is free. */
const YIELD_EVERY = 2;
/** Each time takes as long as some pictures. */
const TELL_EVERY_MS = 500;

interface Tools {
  progress(fraction: number): void;
  /** Called when the film is made without all of its sound. */
  soundLost(): void;
  readonly signal: AbortSignal;
}

/** Encoders take only even sides. */
export function frameSize(kind: FilmKind, { w, h }: Pick<DesignDocument, 'w' | 'h'>, size: number) {
  const scale = Math.min(size, LIMITS[kind].side / Math.max(w, h));
  const side = (length: number) => Math.max(2, 2 * Math.round((length * scale) / 2));
  return { width: side(w), height: side(h) };
}

/** The exact pictures of the layers on a page that move by themselves. */
class PageFrames {
  private constructor(private readonly sources: readonly (readonly [LayerId, LayerFrames])[]) {}

  static async open({ layers }: FilmPage): Promise<PageFrames> {
    const sources: [LayerId, LayerFrames][] = [];
    try {
      for (const layer of layers) {
        const source = layer.hidden ? null : await movingTypes.find(layer.type)?.open(layer);
        if (source) sources.push([layer.id, source]);
      }
    } catch (error) {
      new PageFrames(sources).close();
      throw error;
    }
    return new PageFrames(sources);
  }

  async at(time: number): Promise<ReadonlyMap<LayerId, LayerFrame>> {
    const frames = new Map<LayerId, LayerFrame>();
    await Promise.all(
      this.sources.map(async ([id, source]) => {
        const frame = await source.at(time);
        if (frame) frames.set(id, frame);
      }),
    );
    return frames;
  }

  close(): void {
    for (const [, source] of this.sources) source.close();
  }
}

interface Picture {
  /** Its place in the film. */
  readonly n: number;
  /** Where it differs from the one before; none when it is the same. */
  readonly changed: Part | null;
}

/** Draws the film onto the canvas, picture by picture. */
async function* pictures(
  film: Film,
  canvas: OffscreenCanvas,
  kind: FilmKind,
  { progress, signal }: Tools,
): AsyncGenerator<Picture> {
  const { rate } = LIMITS[kind];
  const total = Math.round(film.seconds * rate);
  const screen = new FilmCanvas(film, canvas, { full: true, readsBack: kind === 'gif' });
  const prepare = (i: number) => {
    const ready = screen.prepare(i);
    // Whoever waits for it hears of it.
    ready.catch(() => {});
    return ready;
  };
  let next = prepare(0);
  let n = 0;
  let told = 0;
  for (const [i, page] of film.pages.entries()) {
    const moving = await PageFrames.open(page);
    try {
      (await next)();
      // Its photos are worked out while this page is drawn.
      if (i + 1 < film.pages.length) next = prepare(i + 1);
      // Counted from the film's beginning, so that no page drifts away from the sound.
      for (const end = Math.round((page.begin + page.dur) * rate); n < end; n++) {
        signal.throwIfAborted();
        const time = Math.max(0, n / rate - page.begin);
        yield { n, changed: screen.draw(time, await moving.at(time)) };
        if (n % YIELD_EVERY > 0) continue;
        if (performance.now() - told > TELL_EVERY_MS) {
          told = performance.now();
          progress(n / total);
        }
        await yieldToEventLoop();
      }
    } finally {
      moving.close();
    }
  }
}

async function writeMp4(film: Film, canvas: OffscreenCanvas, tools: Tools): Promise<Blob> {
  if (typeof VideoEncoder === 'undefined') throw new Failure('unsupported');
  const { signal, soundLost } = tools;
  const { seconds } = film;
  const { width, height } = canvas;
  const { rate: fps } = LIMITS.mp4;
  const bitrate = Math.round(width * height * fps * BITS_PER_PIXEL);
  const video = await pickVideoCodec('avc', width, height, fps, bitrate);
  if (!video) throw new Failure('encode');
  const sound = await openFilmSound(film, signal, soundLost).catch((error: unknown) => {
    if (isCancel(error)) throw error;
    soundLost();
    return null;
  });
  const audio = sound && (await pickVideoAudioCodec());
  if (sound && !audio) soundLost();
  const destination = await growFile('video/mp4', ((bitrate + SOUND_BITS) * seconds) / 8);
  const writer = await VideoWriter.open({
    container: 'mp4',
    canvas,
    video: { ...video, fps, bitrate, frames: Math.round(seconds * fps) },
    audio: audio && { ...audio, bitrate: SOUND_BITS, seconds },
    destination,
  });
  const stretches =
    sound && audio && withoutPriming(sound, await primingOf(audio, seconds))[Symbol.asyncIterator]();
  let heard = 0;
  const soundUntil = async (time: number) => {
    while (stretches && heard < time) {
      const { done, value } = await stretches.next();
      if (done) {
        heard = Infinity;
        return;
      }
      await writer.sound(...value);
      heard += value[0].length / SOUND_RATE;
    }
  };
  try {
    for await (const { n, changed } of pictures(film, canvas, 'mp4', tools)) {
      await soundUntil(n / fps + SOUND_AHEAD);
      await writer.picture(n / fps, 1 / fps, changed);
    }
    await soundUntil(Infinity);
    await writer.finish();
    return (await destination.finish())!;
  } catch (error) {
    await writer.abandon();
    await destination.abandon();
    throw error;
  } finally {
    await stretches?.return?.(undefined);
  }
}

async function writeGif(film: Film, canvas: OffscreenCanvas, tools: Tools): Promise<Blob> {
  const { width, height } = canvas;
  const context = canvas.getContext('2d', { alpha: false, willReadFrequently: true })!;
  const gif = openGif(width, height);
  /** Files count in hundredths of a second. */
  const timeOf = (n: number) => Math.round((100 * n) / LIMITS.gif.rate);
  let shown: { data: Uint8ClampedArray<ArrayBuffer>; from: number } | null = null;
  const end = async (n: number) => {
    if (shown) await gif.add(shown.data, timeOf(n) - timeOf(shown.from), false);
  };
  let count = 0;
  try {
    // What stands still is one long picture.
    for await (const { n, changed } of pictures(film, canvas, 'gif', tools)) {
      count = n + 1;
      if (!changed) continue;
      await end(n);
      shown = { data: context.getImageData(0, 0, width, height).data, from: n };
    }
    await end(count);
    return await gif.end();
  } finally {
    gif.close();
  }
}

/** All pages one after the other. Whatever is done to the design meanwhile doesn't get into the film. */
export async function filmFile(doc: DesignDocument, kind: FilmKind, size: number, tools: Tools): Promise<Blob> {
  const film = filmOf(structuredClone(doc));
  const { width, height } = frameSize(kind, doc, size);
  const canvas = new OffscreenCanvas(width, height);
  // Somebody else may take a layer out of the design meanwhile, and with it its pixels.
  const letGo = holdDesign(film.doc);
  try {
    return await (kind === 'gif' ? writeGif : writeMp4)(film, canvas, tools);
  } finally {
    letGo();
  }
}
