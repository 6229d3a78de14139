/** Runs in the page: reads files as the video editor does and tells what comes out. */
import { hiddenVideo, seekVideo, videoEvent } from '../../src/shell/media/hidden-video';
import { openFrameSource } from '../../src/video/core/media/frames/frame-source';
import { readMedia } from '../../src/video/core/media/import/import-media';
import { decodeAudioRange } from '../../src/video/core/media/sound/sound-range';
import type { FrameSource, MediaRecord, TimelineClip } from '../../src/video/core/types';
import { VX } from '../../src/video/core/vx';

export async function readFrom(url: string): Promise<MediaRecord> {
  const blob = await (await fetch(url)).blob();
  return readMedia(new File([blob], url.split('/').at(-1) ?? ''), 1);
}

async function openClip(media: MediaRecord, look: Partial<TimelineClip>): Promise<FrameSource> {
  const clip = { mediaId: media.id, in: 0, out: media.duration, ...look } as TimelineClip;
  const source = await openFrameSource(clip, { ...VX, media: new Map([[media.id, media]]) });
  if (!source) throw new Error('The clip has no pictures.');
  return source;
}

function pixels(picture: CanvasImageSource, width: number, height: number): Uint8ClampedArray {
  const surface = new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true })!;
  surface.drawImage(picture, 0, 0, width, height);
  return surface.getImageData(0, 0, width, height).data;
}

const BANDS = 12;

/** The number that a picture of a numbered video shows; see `kit/numbered.ts`. */
function numberIn(picture: CanvasImageSource): number {
  const data = pixels(picture, 8 * BANDS, 1);
  let number = 0;
  for (let bit = 0; bit < BANDS; bit++) if (data[4 * (8 * bit + 4)] > 128) number += 1 << bit;
  return number;
}

/** The frames that a clip of this file shows at these source times, and when each of them begins. */
export async function framesAt(
  url: string,
  times: number[],
  look: Partial<TimelineClip> = {},
): Promise<{ numbers: number[]; since: (number | undefined)[] }> {
  const source = await openClip(await readFrom(url), look);
  const numbers: number[] = [];
  const since: (number | undefined)[] = [];
  for (const t of times) {
    const frame = await source.at(t);
    numbers.push(frame ? numberIn(frame.img) : -1);
    since.push(frame?.since);
  }
  source.close();
  return { numbers, since };
}

/**
 * Reads frames with a decoder that fails after every so many. Answers them, and how many decoded frames were never closed
 * on the various ways out.
 */
export async function framesFromBadDecoder(
  url: string,
  times: number[],
  failsAfter: number,
): Promise<{ numbers: number[]; leftOpen: number }> {
  const Decoder = VideoDecoder;
  const { close } = VideoFrame.prototype;
  const open = new Set<VideoFrame>();
  let count = 0;
  VideoFrame.prototype.close = function () {
    open.delete(this);
    close.call(this);
  };
  globalThis.VideoDecoder = class extends Decoder {
    constructor({ output, error }: VideoDecoderInit) {
      super({
        output(frame) {
          open.add(frame);
          output(frame);
          if (++count % failsAfter === 0) error(new DOMException('Taken away', 'QuotaExceededError'));
        },
        error,
      });
    }
  };
  try {
    const media = await readFrom(url);
    const { numbers } = await framesAt(url, times);
    for (const rev of [false, true]) {
      const source = await openClip(media, { rev });
      // Closed while it is still looking for the picture.
      const late = source.at(times.at(-1) ?? 0).catch(() => null);
      source.close();
      await late;
    }
    // Filmstrips are still being made.
    for (let i = 0; i < 100 && open.size > 0; i++) await new Promise((resolve) => setTimeout(resolve, 100));
    return { numbers, leftOpen: open.size };
  } finally {
    globalThis.VideoDecoder = Decoder;
    VideoFrame.prototype.close = close;
  }
}

/**
 * How far a clip's picture lies from the media element's at the same moment, played forwards and backwards: the largest
 * difference of any colour value, or infinity when their sizes differ.
 */
export async function differenceFromPlayer(url: string, t: number): Promise<number[]> {
  const media = await readFrom(url);
  const video = hiddenVideo(media.url);
  await videoEvent(video, 'loadeddata', 10_000);
  await seekVideo(video, t, 10_000);
  const { videoWidth: width, videoHeight: height } = video;
  const played = pixels(video, width, height);
  const differences: number[] = [];
  for (const rev of [false, true]) {
    const source = await openClip(media, { rev });
    const frame = await source.at(t);
    const isSameSize = frame?.iw === width && frame.ih === height && frame.rot === 0;
    const own = isSameSize ? pixels(frame.img, width, height) : null;
    differences.push(
      own ? own.reduce((most, value, i) => Math.max(most, Math.abs(value - played[i])), 0) : Infinity,
    );
    source.close();
  }
  return differences;
}

/** A tone that rises, so that every moment sounds different. */
const rising = (t: number) => 0.4 * Math.sin(2 * Math.PI * (200 * t + 60 * t * t));

/** The largest distance between a channel and what it should be. */
const farthest = (channel: Float32Array, wanted: (index: number) => number) =>
  channel.reduce((most, value, i) => Math.max(most, Math.abs(value - wanted(i))), 0);

/**
 * The rising tone's third and fourth second as a project gets them: how far they lie from the tone, heard `late` seconds
 * late, and from the same two seconds read one by one. Compared here, since samples take long to leave the page.
 */
export async function readRisingTone(url: string, late: number) {
  const media = await readFrom(url);
  const between = async (from: number, to: number) => {
    const sound = await decodeAudioRange(media, from, to);
    if (!sound) throw new Error('The file has no sound.');
    return sound;
  };
  const { sr, ch } = await between(2, 4);
  const [first, second] = [(await between(2, 3)).ch[0]!, (await between(3, 4)).ch[0]!];
  return {
    sr,
    lengths: ch.map(({ length }) => length),
    fromTone: farthest(ch[0]!, (i) => rising(2 + i / sr - late)),
    atSeam: farthest(ch[0]!, (i) => (i < first.length ? first[i]! : (second[i - first.length] ?? Infinity))),
  };
}

/** How loud a stretch of the file gets, left and right. */
export async function peaksOf(url: string, from: number, to: number): Promise<number[]> {
  const sound = await decodeAudioRange(await readFrom(url), from, to);
  return (sound?.ch ?? []).map((channel) => farthest(channel, () => 0));
}
