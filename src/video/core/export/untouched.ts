/**
 * Projects that only cut, join or slow a video down leave its pictures as they are: its frames can then go from the
 * decoder to the encoder without being drawn, which is faster and keeps their colours to the last bit.
 */
import { needsGrade } from '../grade/needs-grade';
import { mediaOf } from '../items';
import { compose, drawClip } from '../operations';
import type { MainClip, VideoDocument } from '../types';
import { normItem, trackSwitch } from '../vx';

/** What changes only the order, the speed or the sound; a fit changes nothing where the sizes are the same. */
const FREE: ReadonlySet<string> = new Set([
  ...['id', 'mediaId', 'in', 'out', 'speed', 'ramp', 'fit'],
  ...['mute', 'volume', 'afx', 'eq', 'comp', 'vk'],
]);

const alike = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other);

/** Whether every frame of this size is one of the same video, as it was filmed. */
export function isUntouched(project: VideoDocument, width: number, height: number): boolean {
  const { legal, ovl, texts, tracks, v1 } = project;
  // What rooms above add to the drawing can't be known here.
  if (compose.links.length > 0 || drawClip.links.length > 0) return false;
  if (legal || ovl.length > 0 || texts.length > 0 || tracks[trackSwitch('hide', 'v1')]) return false;
  const media = v1[0] && mediaOf(v1[0], project);
  if (media?.kind !== 'video' || media.width !== width || media.height !== height) return false;
  const plain: Partial<MainClip> = normItem({ id: 0, in: 0, out: 1 }, 'v1');
  return v1.every(
    (clip) =>
      clip.mediaId === media.id &&
      !needsGrade(clip, project) &&
      Object.entries(clip).every(([key, value]) => FREE.has(key) || alike(value, plain[key as keyof MainClip])),
  );
}

const EIGHT_BIT: ReadonlySet<string | null> = new Set(['I420', 'NV12']);
/** Brighter pictures than screens show have to be drawn. */
const BRIGHTER: ReadonlySet<string | null | undefined> = new Set(['pq', 'hlg', 'linear']);

/** Whether the encoder can take a frame as it is. */
export function fits(
  { colorSpace, displayHeight, displayWidth, format, visibleRect }: VideoFrame,
  width: number,
  height: number,
): boolean {
  const isWhole = visibleRect?.width === width && visibleRect.height === height;
  const isSquare = displayWidth === width && displayHeight === height;
  // Phones film in the full range of colours, which many players show wrongly.
  const isUsual = !colorSpace.fullRange && !BRIGHTER.has(colorSpace.transfer);
  return isWhole && isSquare && EIGHT_BIT.has(format) && isUsual;
}
