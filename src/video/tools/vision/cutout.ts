/** Cuts people out of their background, frame by frame. */
import { clamp, embeddedHost, showToast, withBusy } from '../../../shell';
import {
  edit,
  findItem,
  type ItemId,
  mediaOf,
  missCard,
  type Picture,
  prepareRender,
  type TimelineClip,
  type VideoDocument,
} from '../../core';
import { MP, mpLoad } from './models';

const LOOK_WIDTH = 256;
const LEAST_HEIGHT = 16;
export const TIGHTNESS = 0.5;
const SOFTNESS = 0.3;
/** Around the tightness, people fade into what is cut away. */
const HALF_BAND = 0.12;
/** The share of the mask before, so that edges don't flicker. */
const KEPT = 0.3;
/** Seconds between two frames that follow each other; anything longer is a jump. */
const JUMP = 0.15;

/** The last mask of a clip, and the one before, with which it was blended. */
interface Seen {
  at: number;
  tightness: number;
  mask: Float32Array;
  before: Float32Array | null;
}

/** The preview has a player for each clip, and so has an export whose video can't be decoded. */
const seenByPlayer = new WeakMap<Picture, Seen>();
/** Decoded frames, by clip. */
const seenByClip = new Map<ItemId, Seen>();

function steady(clip: TimelineClip, picture: Picture, at: number, tightness: number, mask: Float32Array): void {
  const isPlayer = picture instanceof HTMLVideoElement;
  const last = isPlayer ? seenByPlayer.get(picture) : seenByClip.get(clip.id);
  let before: Float32Array | null = null;
  if (last?.mask.length === mask.length && last.tightness === tightness) {
    const step = at - last.at;
    // The same frame, drawn again, looks as it did.
    if (step === 0) before = last.before;
    else if (step > 0 && step <= JUMP) before = last.mask;
  }
  if (before) for (let i = 0; i < mask.length; i++) mask[i] = (1 - KEPT) * mask[i]! + KEPT * before[i]!;
  const seen = { at, tightness, mask, before };
  if (isPlayer) seenByPlayer.set(picture, seen);
  else seenByClip.set(clip.id, seen);
}

interface Sureness {
  width: number;
  height: number;
  /** For each pixel how surely it belongs to a person, 0 to 1. */
  values: Float32Array;
  /** The player has gone on to another frame. */
  isOver?: boolean;
}

let looked: OffscreenCanvas | undefined;
/** Photos stay as they are, and a film's frame is on the screen for several of its pictures. */
const known = new WeakMap<Picture, Sureness>();

function keepFor(picture: Picture, found: Sureness): void {
  const isPlayer = picture instanceof HTMLVideoElement && 'requestVideoFrameCallback' in picture;
  if (isPlayer) {
    picture.requestVideoFrameCallback(() => {
      found.isOver = true;
    });
  }
  if (isPlayer || picture instanceof ImageBitmap) known.set(picture, found);
}

function look(picture: Picture, width: number, height: number): Sureness | null {
  const last = known.get(picture);
  // While it is sent to and fro, a player tells too late.
  const isStill = picture instanceof HTMLVideoElement ? !picture.paused && !last?.isOver : true;
  if (last && isStill) return last;
  const high = Math.max(LEAST_HEIGHT, Math.round((LOOK_WIDTH * height) / width));
  looked ??= new OffscreenCanvas(LOOK_WIDTH, high);
  if (looked.height !== high) looked.height = high;
  const pen = looked.getContext('2d', { willReadFrequently: true })!;
  pen.drawImage(picture, 0, 0, LOOK_WIDTH, high);
  try {
    const result = MP.seg!.segment(looked);
    const mask = result.confidenceMasks?.[0];
    const found = mask && { width: mask.width, height: mask.height, values: mask.getAsFloat32Array().slice() };
    result.close();
    if (found) keepFor(picture, found);
    return found ?? null;
  } catch {
    // It looks on the card, and is loaded anew when that was reset.
    void mpLoad('seg');
    missCard();
    return null;
  }
}

/** None until the model is there: it is then drawn again. So does an export, in which the background must not show. */
export function personMask(
  clip: TimelineClip,
  picture: Picture,
  width: number,
  height: number,
  local?: number,
): OffscreenCanvas | null {
  if (!MP.seg) {
    if (!MP.failed.seg) void mpLoad('seg');
    missCard();
    return null;
  }
  const sure = look(picture, width, height);
  if (!sure) return null;
  const tightness = clip.seg?.threshold ?? TIGHTNESS;
  const mask = sure.values.map((value) => clamp((value - tightness + HALF_BAND) / (2 * HALF_BAND), 0, 1));
  if (local !== undefined) steady(clip, picture, local, tightness, mask);
  const pixels = new ImageData(sure.width, sure.height);
  pixels.data.fill(255);
  for (let i = 0; i < mask.length; i++) pixels.data[4 * i + 3] = 255 * mask[i]!;
  const canvas = new OffscreenCanvas(sure.width, sure.height);
  canvas.getContext('2d')!.putImageData(pixels, 0, 0);
  return canvas;
}

const NO_MODEL = "Couldn't load the cut-out model. Check your connection and try again.";

/** What is kept must not show a background that was removed. */
async function prepareCutouts({ v1, ovl }: VideoDocument): Promise<void> {
  // Another run begins, whose first frame follows none.
  seenByClip.clear();
  if ([...v1, ...ovl].some(({ seg }) => seg?.on) && !(await mpLoad('seg'))) throw new Error(NO_MODEL);
}

export function installCutouts(): void {
  prepareRender.extend('finds people', (next) => async (project) => {
    await Promise.all([next(project), prepareCutouts(project)]);
  });
}

/** Takes a clip's background away, or brings it back. */
export async function vRemoveBg(given: TimelineClip | null): Promise<void> {
  if (!given || !mediaOf(given)) {
    showToast('Select a video or photo first.');
    return;
  }
  const { id } = given;
  const find = () => findItem('v1', id) ?? findItem('ovl', id);
  if (given.seg?.on) {
    edit(() => {
      const clip = find();
      if (!clip?.seg) return false;
      clip.seg.on = false;
    });
    return;
  }
  if (!(await withBusy('Loading the cut-out model', () => mpLoad('seg')))) {
    showToast(embeddedHost ? 'Background removal works on the Velmoran website.' : NO_MODEL, 'warn');
    return;
  }
  const done = edit(() => {
    const clip = find();
    if (!clip) return false;
    clip.seg = { threshold: TIGHTNESS, soft: SOFTNESS, ...clip.seg, on: true };
  });
  if (!done) return;
  const hint = findItem('v1', id)
    ? ' Put a photo or video on the main track below, or set a background colour.'
    : '';
  showToast(`Background removed.${hint}`);
}
