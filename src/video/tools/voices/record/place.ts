/** Puts a recording into the video: the screen on the main track, the camera in a corner over it. */
import {
  appendClip,
  type Crop,
  defaultMask,
  defaultXf,
  type MediaRecord,
  newClip,
  nextItemId,
  noCrop,
  normItem,
  VX,
  v1Starts,
  vOutSize,
} from '../../../core';
import type { RecordSettings } from './settings';

/** Of the frame's shorter side. */
const SIZE = 0.3;
const MARGIN = 0.035;
/** A picture that is taller than wide by more than this makes an upright video. */
const UPRIGHT = 1.1;

/** What must go from each side to leave the square in the middle. */
export function squareCrop({ width, height }: Pick<MediaRecord, 'width' | 'height'>): Crop {
  const part = (1 - Math.min(width, height) / Math.max(width, height)) / 2;
  return width > height ? { ...noCrop(), l: part, r: part } : { ...noCrop(), t: part, b: part };
}

/** `late` says by how many seconds the camera began after the screen; less than nothing when it began before. */
export function placeRecording(
  main: MediaRecord,
  camera: MediaRecord | null,
  { shape, corner }: Pick<RecordSettings, 'shape' | 'corner'>,
  late = 0,
): void {
  if (VX.v1.length === 0) VX.aspect = main.height > UPRIGHT * main.width ? '9:16' : '16:9';
  VX.media.set(main.id, main);
  const clip = newClip(main, 'v1');
  appendClip(clip);
  if (!camera) return;
  // Not where the track ended: the clip that was its last may have a transition left.
  const start = v1Starts()[VX.v1.indexOf(clip)]!;
  VX.media.set(camera.id, camera);
  const [width, height] = vOutSize('1080');
  const short = Math.min(width, height);
  const away = (SIZE / 2 + MARGIN) * short;
  const xf = {
    ...defaultXf(),
    crop: squareCrop(camera),
    scale: SIZE,
    x: (corner.endsWith('l') ? -1 : 1) * (0.5 - away / width),
    y: (corner.startsWith('t') ? -1 : 1) * (0.5 - away / height),
  };
  const type = shape === 'circle' ? 'ellipse' : 'rect';
  const mask = { ...defaultMask(), type, w: 1, h: 1, feather: 0.01, round: 0.25 } as const;
  const lane = Math.max(-1, ...VX.ovl.map((clip) => clip.lane)) + 1;
  const range = { id: nextItemId(), mediaId: camera.id, in: Math.max(0, -late), out: camera.duration };
  VX.ovl.push(normItem({ ...range, start: start + Math.max(0, late), lane, fit: 'fit', xf, mask }, 'ovl'));
}
