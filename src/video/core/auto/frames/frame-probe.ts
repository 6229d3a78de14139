/** A hidden player that gives small samples of a video, one by one or while it plays fast. */
import { clamp, Failure, hiddenVideo, releaseVideo, seekVideo, videoEvent } from '../../../../shell';
import type { MediaRecord, Picture } from '../../types';
import { type FrameSample, samplePixels } from './frame-sample';

const OPEN_MS = 10_000;
/** Only broken files take this long, however busy the machine is. */
const SEEK_MS = 30_000;
/** The last picture can't be reached at the very end. */
const BEFORE_END = 0.02;

export const PROBE_WIDTH = 64;

export function probeHeight(width: number, videoWidth: number, videoHeight: number): number {
  return Math.max(8, Math.round((width * videoHeight) / videoWidth) || 0);
}

/** Frames per second of a file whose tables say so, else 30. */
export function frameRate({ demux }: MediaRecord): number {
  const { n = 0, duration = 0 } = demux?.video ?? {};
  const rate = Math.round((1000 * n) / duration) / 1000;
  return Number.isFinite(rate) && rate > 0 ? clamp(rate, 5, 240) : 30;
}

/** Makes small samples of pictures. */
export function sampler(width: number, height: number): (picture: Picture, t: number) => FrameSample {
  const surface = new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true });
  if (!surface) throw new Failure('video');
  return (picture, t) => {
    surface.drawImage(picture, 0, 0, width, height);
    return samplePixels(surface.getImageData(0, 0, width, height).data, width, t);
  };
}

export interface FrameProbe {
  readonly w: number;
  readonly h: number;
  readonly el: HTMLVideoElement;
  readonly fps: number;
  /** Goes to a time and samples what shows there. */
  at(t: number): Promise<FrameSample>;
  /** Samples what the player shows now, which is said to be at this time. */
  grab(t: number): FrameSample;
  close(): void;
}

/** Fails with "video" when the file can't be played. */
export async function frameProbe(media: MediaRecord, width = PROBE_WIDTH): Promise<FrameProbe> {
  const el = hiddenVideo(media.url);
  try {
    if (el.readyState < el.HAVE_CURRENT_DATA) await videoEvent(el, 'loadeddata', OPEN_MS);
  } catch {
    releaseVideo(el);
    throw new Failure('video');
  }
  const height = probeHeight(width, el.videoWidth || media.width, el.videoHeight || media.height);
  const grab = sampler(width, height);
  return {
    w: width,
    h: height,
    el,
    fps: frameRate(media),
    grab: (t) => grab(el, t),
    async at(t) {
      const end = Number.isFinite(el.duration) ? el.duration : media.duration;
      await seekVideo(el, clamp(t, 0, Math.max(0, end - BEFORE_END)), SEEK_MS);
      return grab(el, t);
    },
    close: () => releaseVideo(el),
  };
}

/** How often it is looked whether the player still gets on. */
const WATCH_MS = 300;
const STUCK_AT_END_MS = 600;
const STUCK_MS = 4000;

/**
 * Plays a stretch as fast as the player can and hands over the time of so many frames a second. True when it saw
 * enough of them, false when the caller must seek instead, "cancel" when it was stopped.
 */
export async function fastPlay(
  { el }: Pick<FrameProbe, 'el'>,
  t0: number,
  t1: number,
  rate: number,
  onFrame: (t: number) => void,
  isCancelled: () => boolean = () => false,
  minSpan = 20,
): Promise<boolean | 'cancel'> {
  if (!('requestVideoFrameCallback' in el) || t1 - t0 < minSpan) return false;
  if (Math.abs(el.currentTime - t0) > 0.05) await seekVideo(el, t0, SEEK_MS);
  let count = 0;
  let next = t0;
  let newest = t0;
  let changed = performance.now();
  let watch: ReturnType<typeof setInterval> | undefined;
  let callback = 0;
  const isEnough = () => count >= Math.min(rate, 0.5) * (t1 - t0) * 0.6;
  const played = new Promise<boolean | 'cancel'>((resolve, reject) => {
    const look = (_now: number, { mediaTime }: VideoFrameCallbackMetadata) => {
      if (isCancelled()) {
        resolve('cancel');
        return;
      }
      if (mediaTime !== newest) changed = performance.now();
      newest = mediaTime;
      if (mediaTime >= next - 0.4 / rate && mediaTime <= t1) {
        try {
          onFrame(mediaTime);
        } catch (error) {
          reject(error);
          return;
        }
        count++;
        next = mediaTime + 1 / rate;
      }
      if (mediaTime >= t1 - 0.05 || el.ended) resolve(isEnough());
      else callback = el.requestVideoFrameCallback(look);
    };
    callback = el.requestVideoFrameCallback(look);
    watch = setInterval(() => {
      const still = performance.now() - changed;
      if (isCancelled()) resolve('cancel');
      else if (el.ended || (newest >= t1 - 1.5 && still > STUCK_AT_END_MS)) resolve(isEnough());
      else if (still > STUCK_MS) resolve(false);
    }, WATCH_MS);
    el.muted = true;
    el.playbackRate = clamp(Math.floor(36 / rate), 2, 16);
    el.play().catch(() => resolve(false));
  });
  try {
    return await played;
  } finally {
    clearInterval(watch);
    el.cancelVideoFrameCallback(callback);
    el.pause();
    el.playbackRate = 1;
  }
}
