/** Which part of the clip the waveform shows: samples to pixels, zoom and scroll. */
import { byId, clamp, showToast } from '../../shell';
import { fitCanvas } from './draw/surface';
import { drawMeter } from './meter';
import { drawOverview, drawRuler, drawWave, render } from './operations';
import { A } from './state';

/** 50 pixels for one sample. */
const CLOSEST_SPP = 0.02;
/** The share of the width that a selection gets when the view zooms to it. */
const SELECTION_SHARE = 0.9;

/** In CSS pixels, at least 1; 1 also while the view is hidden. */
export function waveWidth(): number {
  return Math.max(1, byId('wave').clientWidth);
}

/** Whether the waveform is laid out, so that a view can be fitted to it. */
function hasWidth(): boolean {
  return byId('wave').clientWidth > 0;
}

export function xToSample(x: number): number {
  return A.viewStart + x * A.spp;
}

export function sampleToX(sample: number): number {
  return (sample - A.viewStart) / A.spp;
}

export function clampSample(sample: number): number {
  return clamp(Math.round(sample), 0, A.len);
}

/** The zoom at which the whole clip shows. */
function farthestSpp(): number {
  return Math.max(A.len / waveWidth(), CLOSEST_SPP);
}

export function fitAudioView(): void {
  A.spp = farthestSpp();
  A.viewStart = 0;
}

export function showsWholeClip(width = waveWidth()): boolean {
  return A.viewStart === 0 && A.spp * (width + 1) >= A.len;
}

/** Fits a new clip now, or as soon as the view has been laid out. */
export function fitWhenShown(): void {
  A.needFit = !hasWidth();
  if (!A.needFit) fitAudioView();
}

export function clampView(): void {
  if (!A.ch) return;
  A.spp = clamp(A.spp, CLOSEST_SPP, farthestSpp());
  A.viewStart = clamp(A.viewStart, 0, Math.max(0, A.len - waveWidth() * A.spp));
}

/** Zooms so that the sample under pixel `x` stays where it is. */
export function zoomAt(factor: number, x: number): void {
  const kept = xToSample(x);
  A.spp *= factor;
  clampView();
  A.viewStart = kept - x * A.spp;
  clampView();
  render();
}

/** Zooms around the middle of the waveform. */
export function zoomBy(factor: number): void {
  zoomAt(factor, waveWidth() / 2);
}

export function showWholeClip(): void {
  fitAudioView();
  render();
}

export function zoomToSelection(): void {
  if (!A.sel) {
    showToast('Select a region to zoom to it.');
    return;
  }
  const { a, b } = A.sel;
  const width = waveWidth();
  A.spp = (b - a) / (width * SELECTION_SHARE);
  clampView();
  A.viewStart = a - (width * (1 - SELECTION_SHARE) * A.spp) / 2;
  clampView();
  render();
}

/** Centres the view on a sample that lies outside it. */
export function revealSample(sample: number): void {
  const x = sampleToX(sample);
  const width = waveWidth();
  if (x >= 0 && x <= width) return;
  A.viewStart = sample - (width * A.spp) / 2;
  clampView();
}

/** The width that the view was last laid out for. */
let lastWidth = 0;

/** Runs whenever the canvases may have another size. */
export function layoutAudioView(): void {
  const showedAll = showsWholeClip(lastWidth);
  let isNew = false;
  for (const id of ['wave', 'levels', 'ruler', 'ov', 'meter'])
    isNew = fitCanvas(byId<HTMLCanvasElement>(id)) || isNew;
  if (A.ch && (A.needFit || showedAll)) fitWhenShown();
  if (hasWidth()) lastWidth = waveWidth();
  clampView();
  // A canvas of another size is empty; waiting for the next frame would let it flicker.
  if (isNew) for (const draw of [drawRuler, drawWave, drawOverview, drawMeter]) draw();
  render();
}
