/** Films as files: each picture exact, with its sound beside it. */
import { isCancel, openGif, yieldToEventLoop } from '../../../shell';
import { type DrawnPicture, writeFilm } from '../../../video/core';
import { type DesignDocument, holdDesign, type LayerFrame, type LayerId } from '../../core';
import { type Film, type FilmPage, filmOf, type LayerFrames, movingTypes, openFilmSound } from './film';
import { FilmCanvas } from './film-canvas';

export { mp4SoundNote } from '../../../video/core';

export type FilmKind = 'mp4' | 'gif';

/** Pictures in a second, and the longest side in pixels. */
const LIMITS = { mp4: { rate: 30, side: 1920 }, gif: { rate: 15, side: 720 } } as const;
const BITS_PER_PIXEL = 0.15;
const SOUND_BITS = 160_000;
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

/** Draws the film onto the canvas, picture by picture. */
async function* pictures(
  film: Film,
  canvas: OffscreenCanvas,
  kind: FilmKind,
  { progress, signal }: Tools,
): AsyncGenerator<DrawnPicture> {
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

function writeMp4(film: Film, canvas: OffscreenCanvas, tools: Tools): Promise<Blob> {
  const { signal, soundLost } = tools;
  const { rate: fps } = LIMITS.mp4;
  return writeFilm(
    {
      canvas,
      fps,
      bitrate: Math.round(canvas.width * canvas.height * fps * BITS_PER_PIXEL),
      soundBitrate: SOUND_BITS,
      seconds: film.seconds,
      soundLost,
      openSound: () =>
        openFilmSound(film, signal, soundLost).catch((error: unknown) => {
          if (isCancel(error)) throw error;
          soundLost();
          return null;
        }),
    },
    () => pictures(film, canvas, 'mp4', tools),
  );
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
