/** Media elements that are never seen: they tell what a file holds and show its pictures. */
import { waitMs } from '../../base';

/** The elements that play from each address. */
const playing = new Map<string, Set<HTMLVideoElement>>();
/** Addresses that are released with their last element, which may still read on. */
const replaced = new Set<string>();

/** Gives an element its file. Let go of it with `releaseVideo`. */
export function loadVideo(video: HTMLVideoElement, url: string): void {
  video.src = url;
  const elements = playing.get(url) ?? new Set();
  playing.set(url, elements.add(video));
}

/** Releases an address that nothing new will play from. */
export function releaseAddress(url: string): void {
  if (playing.has(url)) replaced.add(url);
  else URL.revokeObjectURL(url);
}

/** A silent element that loads a file ahead. Let go of it with `releaseVideo`. */
export function hiddenVideo(url: string): HTMLVideoElement {
  const video = document.createElement('video');
  video.muted = true;
  video.playsInline = true;
  video.preload = 'auto';
  loadVideo(video, url);
  return video;
}

/** Detaches the file, which gives its decoder back at once. */
export function releaseVideo(video: HTMLVideoElement): void {
  const url = video.getAttribute('src') ?? '';
  video.removeAttribute('src');
  video.load();
  const elements = playing.get(url);
  elements?.delete(video);
  if (elements?.size !== 0) return;
  playing.delete(url);
  if (replaced.delete(url)) URL.revokeObjectURL(url);
}

/** Waits for an event: false when it hasn't come in time. Fails when the element can't go on. */
export function videoEvent(video: HTMLVideoElement, name: string, milliseconds: number): Promise<boolean> {
  return new Promise((resolve, reject) => {
    const waiting = new AbortController();
    const settle = (answer: () => void) => () => {
      clearTimeout(timer);
      waiting.abort();
      answer();
    };
    const timer = setTimeout(
      settle(() => resolve(false)),
      milliseconds,
    );
    const { signal } = waiting;
    video.addEventListener(
      name,
      settle(() => resolve(true)),
      { signal },
    );
    video.addEventListener(
      'error',
      settle(() => reject(video.error)),
      { signal },
    );
  });
}

/** Elements say that they have arrived a little before they show the new picture. Hidden pages aren't told of it. */
const DRAWN_MS = 250;

/** Shows another moment: false when the element didn't get there in time. */
export async function seekVideo(video: HTMLVideoElement, t: number, milliseconds: number): Promise<boolean> {
  const drawn = new Promise((resolve) => {
    if (document.hidden || !video.requestVideoFrameCallback) resolve(null);
    else video.requestVideoFrameCallback(resolve);
  });
  const arriving = videoEvent(video, 'seeked', milliseconds);
  video.currentTime = t;
  const arrived = await arriving;
  if (arrived) await Promise.race([drawn, waitMs(DRAWN_MS)]);
  return arrived;
}
