/** Draws the pictures on the cards, one after the other, from the finished frame of each clip. */
import { byId, drawView, waitMs } from '../../shell';
import { aspectParts, compose, openVideo, prepareRender } from '../../video/core';
import { ckFormat, ckProject } from './project';
import { CK } from './state';
import type { ClipRecord } from './types';

const WIDE = 240;
const TALL = 135;
const QUALITY = 0.75;
const AGAIN_MS = 50;

let isRunning = false;
let again = false;

/** Called when clips have come or changed; a call while it is at work has it look again afterwards. */
export async function fillPictures(): Promise<void> {
  if (isRunning) {
    again = true;
    return;
  }
  isRunning = true;
  try {
    await drawMissing();
  } catch {
    // The cards stay without a picture.
  } finally {
    isRunning = false;
  }
  if (!again) return;
  again = false;
  await waitMs(AGAIN_MS);
  await fillPictures();
}

const missing = () => CK.clips.find(({ thumb }) => thumb === undefined);
const isSeen = () => !byId('view-clips').hidden;

async function drawMissing(): Promise<void> {
  const { media } = CK;
  if (!media || !missing() || !isSeen()) return;
  const source = await openVideo(media);
  try {
    for (let clip = missing(); clip && isSeen() && CK.media === media; clip = missing()) {
      const { s, e } = clip;
      const t = Math.min(e - 0.05, s + Math.min(1.5, (e - s) / 3));
      const project = ckProject(clip);
      await prepareRender(project);
      const frame = await source.at(t);
      const canvas = canvasFor();
      compose(canvas.getContext('2d')!, canvas.width, canvas.height, t - s, { [-clip.id]: frame }, project);
      // Dragged meanwhile, it is drawn again.
      if (clip.s === s && clip.e === e) setPicture(clip, canvas.toDataURL('image/jpeg', QUALITY));
    }
  } finally {
    source.close();
  }
}

function canvasFor(): HTMLCanvasElement {
  const [across, down] = aspectParts(ckFormat());
  const width = across >= down ? WIDE : TALL;
  return Object.assign(document.createElement('canvas'), {
    width,
    height: Math.round((width * down) / across),
  });
}

function setPicture(clip: ClipRecord, address: string): void {
  clip.thumb = address;
  drawView('clips');
}

/** After what changes the look of all clips. */
export function clearPictures(): void {
  for (const clip of CK.clips) delete clip.thumb;
}
