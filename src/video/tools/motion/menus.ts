/** What can be made of a clip or photo, with how long it takes. */
import type { ContextMenuItem } from '../../../shell';
import { type MediaRecord, mediaOf, openMenuUnder, type TimelineClip } from '../../core';
import { vSlowMo, vSlowMoAI, vUpscale, vUpscaleAI, vUpscaleImageAI, vUpscaleImageQuick } from './later';

type Size = Pick<MediaRecord, 'width' | 'height'>;

/** Longer than this nobody waits. */
const MOST_SLOW_SECONDS = 2400;
const MOST_UPSCALE_SECONDS = 1800;
const USUAL_RATE = 30;
const LONGEST_SLOW_SIDE = 1920;
const LONGEST_SMALL_SIDE = 1280;

/** Seconds that the AI needs for so many new pictures of this size. */
function rifeSeconds(width: number, height: number, frames: number): number {
  // Each picture costs a fixed 0.08 s and a part that grows with its area: 0.78 s at 1920×1080.
  return frames * (0.08 + (0.7 * width * height) / (1920 * 1080));
}

/** Seconds for enlarging so many pictures. The model sees squares. */
function esrganSeconds(width: number, height: number, frames: number): number {
  // A square that is only partly filled costs as much as a full one, so both sides round up.
  // 640×360 takes 6 × 4 = 24 squares, about 1.2 s a picture.
  return frames * (Math.ceil(width / 112) * Math.ceil(height / 112) * 0.048 + 0.05);
}

export function formatEstimate(seconds: number): string {
  // Steps of five seconds, and at least 5, below a minute and a half: 3 gives 5 and 44 gives 45.
  // From 90 on it is whole minutes, so 91 reads as 2 min.
  return seconds < 90
    ? `about ${Math.max(5, 5 * Math.round(seconds / 5))} s`
    : `about ${Math.round(seconds / 60)} min`;
}

/**
 * An estimate from source seconds, as the real rate isn't read for a menu: 20 s count as 600
 * pictures.
 */
const framesOf = (clip: TimelineClip) => Math.round((clip.out - clip.in) * USUAL_RATE);

export function slowMotionRows(clip: TimelineClip, { width, height }: Size): ContextMenuItem[] {
  // The same limit as in slow-motion.ts, so that the time is told for the size that is really
  // made. The two have to change together.
  const scale = Math.min(1, LONGEST_SLOW_SIDE / Math.max(width, height));
  return [
    ...[2, 4, 8].map((factor): ContextMenuItem => {
      // Only new pictures cost time, factor − 1 for each one of the source. For 20 s in full HD,
      // 2× takes 600 × 0.78 = 468 s and 4× takes 1404 s, but 8× takes 3276 s and is over the
      // limit.
      const seconds = rifeSeconds(width * scale, height * scale, framesOf(clip) * (factor - 1));
      const label = `AI slow motion ${factor}× (best, ${formatEstimate(seconds)})`;
      return ['fx_speed', label, '', () => void vSlowMoAI(clip, factor), seconds < MOST_SLOW_SECONDS];
    }),
    null,
    ...[2, 4].map((factor): ContextMenuItem => {
      return ['fx_speed', `Quick slow motion ${factor}×`, '', () => void vSlowMo(clip, factor), true];
    }),
  ];
}

export function upscaleClipRows(clip: TimelineClip, { width, height }: Size): ContextMenuItem[] {
  const isSmall = Math.max(width, height) <= LONGEST_SMALL_SIDE;
  const seconds = esrganSeconds(width, height, framesOf(clip));
  const limit = isSmall ? formatEstimate(seconds) : 'for videos up to 720p';
  // Both must hold: a small video that is too long still shows its estimate, but can't be chosen.
  const canWait = isSmall && seconds < MOST_UPSCALE_SECONDS;
  return [
    ['zin', `AI upscale 2× (best, ${limit})`, '', () => void vUpscaleAI(clip), canWait],
    ['zin', 'Quick upscale (sharpened)', '', () => void vUpscale(clip), true],
  ];
}

export function upscalePhotoRows(clip: TimelineClip, { width, height }: Size): ContextMenuItem[] {
  const side = Math.max(width, height);
  // The limits are for the longer side of the source. Either AI row ends at 4800 pixels in the
  // result, the quick one at 8192.
  return [
    ['zin', 'AI upscale 2× (best)', '', () => void vUpscaleImageAI(clip, 2), side <= 2400],
    ['zin', 'AI upscale 4× (best)', '', () => void vUpscaleImageAI(clip, 4), side <= 1200],
    ['zin', 'Quick upscale 2× (sharpened)', '', () => void vUpscaleImageQuick(clip), 2 * side <= 8192],
  ];
}

export function slowMotionMenu(clip: TimelineClip | null, button: Element): void {
  const media = clip && mediaOf(clip);
  // A media record was only looked up for a clip that exists, so the clip can't be null here.
  if (media?.kind === 'video') openMenuUnder(button, slowMotionRows(clip!, media));
}

/** For clips and photos alike. */
export function upscaleMenu(clip: TimelineClip | null, button: Element): void {
  const media = clip && mediaOf(clip);
  if (!clip || !media || media.kind === 'audio') return;
  openMenuUnder(button, (media.kind === 'image' ? upscalePhotoRows : upscaleClipRows)(clip, media));
}
