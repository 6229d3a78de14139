/** What a master's engines are given while they work: pictures of 16 bits a colour, and the mixed sound. */
import { cancelled, freeMemory, yieldToEventLoop } from '../../../../shell';
import {
  compose,
  drawSurely,
  glState,
  mediaOf,
  mix51,
  openFrameSource,
  Pictures,
  type VideoDocument,
  vMixAudio,
  vOutSize,
} from '../../../core';
import { endPipe, openPipe, type Pipe, writeBlock } from '../ffmpeg/pipe';
import type { MasterKey, MasterSize } from './codecs';
import { deepSurface, HALF_FLOATS, halvesOf, packPicture } from './deep-colour';
import { isReadDeep, readDeepFrames } from './deep-frames';

export const SOUND_RATE = 48_000;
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
export type Guard = <T>(work: Promise<T>) => Promise<T>;

export const openFrames = ([width, height]: readonly [number, number]) => openPipe(width * height * 6, AHEAD);
export const openSound = (channels: number) => openPipe(STRETCH * SOUND_RATE * 4 * channels, 2);

/** As long as the pictures, to the sample: a file ends with the shorter of both. */
export async function sendSound(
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
export interface Part {
  first: number;
  count: number;
}

export async function sendPictures(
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
      freeMemory(halves);
      onPicture();
      await yieldToEventLoop();
    }
    await guard(endPipe(pipe));
  } finally {
    pictures.close();
  }
}
