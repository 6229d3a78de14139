/** Which part of the timeline shows, and how large. */
import { byId, clamp } from '../../shell';
import { drawMix } from './operations';
import { mixPosition } from './playback';
import { MX, mixLength, mixRate } from './state';

/** An empty or short mix still shows this many seconds. */
const SHORTEST_SPAN = 10;
/** Room behind the end when the whole mix shows. */
const FIT = 1.04;

/** The mix was to be shown whole while its view had no width. */
let needFit = false;

/** In CSS pixels; 0 while there is nothing to see. Asking the page would make it lay itself out each time. */
let mixViewWidth = 0;

/** Called when the view has changed its size, been shown or hidden. */
export function measureTimeline(): void {
  mixViewWidth = byId('mRuler').clientWidth;
}

export function mixSampleToX(sample: number): number {
  return (sample - MX.viewStart) / MX.spp;
}

export function mixXToSample(x: number): number {
  return MX.viewStart + x * MX.spp;
}

/** A recording may run past everything that is there. */
function span(): number {
  return Math.max(mixLength(), mixPosition(), SHORTEST_SPAN * mixRate());
}

export function clampMixView(): void {
  if (mixViewWidth === 0) return;
  MX.spp = clamp(MX.spp, 1, (span() * 2) / mixViewWidth);
  MX.viewStart = clamp(MX.viewStart, 0, Math.max(0, span() - mixViewWidth * MX.spp * 0.5));
}

/** Shows the whole mix. */
export function mixZoomFit(): void {
  needFit = mixViewWidth === 0;
  if (needFit) return;
  MX.spp = (span() * FIT) / mixViewWidth;
  MX.viewStart = 0;
  drawMix();
}

/** Makes up for a fit that came while nothing could be measured. */
export function fitWhenSeen(): void {
  if (needFit) mixZoomFit();
}

/** The sample at `x` stays there. */
export function zoomMix(factor: number, x = mixViewWidth / 2): void {
  const anchor = mixXToSample(x);
  MX.spp *= factor;
  clampMixView();
  MX.viewStart = anchor - x * MX.spp;
  clampMixView();
  drawMix();
}

export function scrollMix(pixels: number): void {
  MX.viewStart += pixels * MX.spp;
  clampMixView();
  drawMix();
}

/** Turns the page when the playhead has left it. */
export function followPlayhead(position: number): boolean {
  const x = mixSampleToX(position);
  if (x >= 0 && x <= mixViewWidth - 4) return false;
  MX.viewStart = position - mixViewWidth * 0.04 * MX.spp;
  clampMixView();
  return true;
}
