/** The selected clip as it will be exported, played from the source. */
import { byId, clamp, drawView, listen, loadVideo, releaseVideo, stopOtherPlayers } from '../../shell';
import { aspectParts, compose, SAME_FRAME } from '../../video/core';
import { placeHeads } from './bar-drawing';
import { ckFormat } from './project';
import { CK, selectedClip } from './state';

const MARGIN = 24;
const MOST_DENSITY = 2;
/** The player is close enough to a time. */
const NEAR = 0.02;

/** Seconds from the start of the selected clip. */
let time = 0;
/** The source time of the picture that the player shows, where the platform tells. */
let shown: number | undefined;

export const previewTime = () => time;

const lengthOf = ({ s, e }: { s: number; e: number }) => e - s;

/** The player of the open video; it is made when it is first needed. */
function player(): HTMLVideoElement | null {
  if (CK.el || !CK.media?.url) return CK.el;
  const el = document.createElement('video');
  el.preload = 'auto';
  el.playsInline = true;
  loadVideo(el, CK.media.url);
  const redraw = () => {
    if (!CK.playing) drawPreview();
  };
  for (const type of ['seeked', 'loadeddata', 'error']) listen(el, type, redraw);
  const follow: VideoFrameRequestCallback = (_, { mediaTime }) => {
    shown = mediaTime;
    redraw();
    el.requestVideoFrameCallback(follow);
  };
  el.requestVideoFrameCallback?.(follow);
  CK.el = el;
  return el;
}

function dropPlayer(): void {
  if (CK.el) releaseVideo(CK.el);
  CK.el = null;
  shown = undefined;
}

/** For another video, or none. */
export function releasePlayer(): void {
  ckStopPreview();
  dropPlayer();
  time = 0;
}

export function drawPreview(): void {
  const canvas = byId<HTMLCanvasElement>('ckPrev');
  const surface = canvas.getContext('2d');
  const clip = selectedClip();
  if (!surface || canvas.width === 0) return;
  if (!clip || !CK.proj) {
    surface.clearRect(0, 0, canvas.width, canvas.height);
    return;
  }
  const el = player();
  const hasPicture = el && el.videoWidth > 0 && el.readyState >= HTMLMediaElement.HAVE_CURRENT_DATA;
  // The last picture stays until the next one is there.
  if (el?.seeking && shown !== undefined) return;
  const frame = hasPicture ? { img: el, iw: el.videoWidth, ih: el.videoHeight, rot: 0 } : null;
  const t = clamp(time, 0, lengthOf(clip));
  compose(surface, canvas.width, canvas.height, t, { [-clip.id]: frame }, CK.proj);
}

/** Gives the picture the size that the window and its shape allow. */
export function sizePreview(): void {
  const stage = byId('ckStage');
  const canvas = byId<HTMLCanvasElement>('ckPrev');
  const [across, down] = aspectParts(ckFormat());
  const room = [stage.clientWidth - MARGIN, stage.clientHeight - MARGIN] as const;
  if (Math.min(...room) <= 0) return;
  const width = Math.min(room[0], (room[1] * across) / down);
  const height = (width * down) / across;
  const density = Math.min(MOST_DENSITY, devicePixelRatio || 1);
  const [w, h] = [Math.round(width * density), Math.round(height * density)];
  Object.assign(canvas.style, { width: `${width}px`, height: `${height}px` });
  if (canvas.width !== w || canvas.height !== h) Object.assign(canvas, { width: w, height: h });
  drawPreview();
}

function showTime(): void {
  const clip = selectedClip();
  byId('ckT').textContent = time.toFixed(1);
  byId('ckLen').textContent = `/ ${(clip ? lengthOf(clip) : 0).toFixed(1)}`;
  placeHeads(clip ? clip.s + time : null);
}

/** Shows another moment of the selected clip. */
export function seekPreview(t: number): void {
  const clip = selectedClip();
  time = clip ? clamp(t, 0, lengthOf(clip)) : 0;
  showTime();
  // The store's copy has taken the place of the file, which may be moved from then on.
  if (!CK.playing && CK.el?.src !== CK.media?.url) dropPlayer();
  const el = clip && player();
  if (!el) return;
  const target = Math.min(clip.s + time + SAME_FRAME, CK.media?.duration ?? Infinity);
  if (Math.abs(el.currentTime - target) > NEAR) el.currentTime = target;
  else drawPreview();
}

export function ckStopPreview(): void {
  if (!CK.playing) return;
  CK.playing = false;
  CK.el?.pause();
  drawView('clips');
}

/** Follows the player until the clip ends. */
function follow(): void {
  const clip = selectedClip();
  if (!CK.playing) return;
  if (!clip || !CK.el || CK.el.error) {
    ckStopPreview();
    return;
  }
  const { currentTime, ended } = CK.el;
  time = clamp((shown ?? currentTime) - clip.s, 0, lengthOf(clip));
  drawPreview();
  showTime();
  if (ended || currentTime >= clip.e) {
    ckStopPreview();
    time = lengthOf(clip);
    showTime();
  } else {
    requestAnimationFrame(follow);
  }
}

export async function togglePreview(): Promise<void> {
  const clip = selectedClip();
  if (CK.playing || !clip) {
    ckStopPreview();
    return;
  }
  stopOtherPlayers('clips');
  if (time >= lengthOf(clip) - 0.05) seekPreview(0);
  CK.playing = true;
  drawView('clips');
  try {
    await player()?.play();
    follow();
  } catch {
    ckStopPreview();
  }
}
