/** The whole video as its loudness, its shots and the clips in it; below it the selected clip from near. */
import { byId, clamp, firstPlace, formatTime, THEME } from '../../shell';
import { CK, selectedClip, sourceSeconds } from './state';
import type { ClipRecord } from './types';

/** Decibels from the floor of the drawing to its top. */
const DEPTH = 60;
/**
 * Height in CSS pixels kept free at the top of the close-up; the whole bar has no ruler and starts
 * at 0.
 */
const RULER = 18;

/** A part of the video across the width of an element. */
export interface Strip {
  id: 'ckBar' | 'ckNear';
  from: number;
  to: number;
}

/** What is seen around the selected clip. While an edge is dragged, it must not run away. */
let near: Strip = { id: 'ckNear', from: 0, to: 1 };

/**
 * Half the clip's length is shown on both sides, but at least 5 seconds: a clip from 100 to 130 in
 * a long video gives 85 to 145. With no clip selected, the first minute stands in for one. The end
 * is at least 1, so the strip has a width even without a video.
 */
function aroundSelected(): Strip {
  const all = sourceSeconds();
  const { s, e } = selectedClip() ?? { s: 0, e: Math.min(60, all) };
  const margin = Math.max(5, 0.5 * (e - s));
  return { id: 'ckNear', from: Math.max(0, s - margin), to: Math.max(1, Math.min(all, e + margin)) };
}

export const wholeStrip = (): Strip => ({ id: 'ckBar', from: 0, to: sourceSeconds() || 1 });
/**
 * The strip is replaced, never changed, so a drag that holds one keeps its scale.
 */
export const nearStrip = () => near;

/**
 * 0 is the left edge and 1 the right. Times outside the strip give values beyond these, which
 * callers use to hide things.
 */
const partOf = ({ from, to }: Strip, t: number) => (t - from) / (to - from);

/**
 * Gives null while the canvas has no size, as in a hidden view. Setting the width also clears the
 * canvas and resets its scale, so scaling again doesn't add up. Callers then draw in CSS pixels.
 */
function fitCanvas(canvas: HTMLCanvasElement): { pen: CanvasRenderingContext2D; w: number; h: number } | null {
  const { clientWidth: w, clientHeight: h } = canvas;
  const pen = canvas.getContext('2d');
  if (!pen || w === 0 || h === 0) return null;
  const density = Math.min(2, devicePixelRatio || 1);
  canvas.width = Math.round(w * density);
  canvas.height = Math.round(h * density);
  pen.scale(density, density);
  return { pen, w, h };
}

function drawStrip(strip: Strip): void {
  const canvas = byId<HTMLCanvasElement>(strip.id);
  const fitted = fitCanvas(canvas);
  if (!fitted) return;
  const { pen, w, h } = fitted;
  const isNear = strip.id === 'ckNear';
  const top = isNear ? RULER : 0;
  const x = (t: number) => partOf(strip, t) * w;
  const selected = selectedClip();
  const visible = CK.clips.filter(({ s, e }) => e > strip.from && s < strip.to);
  pen.fillStyle = isNear ? THEME.panel2 : THEME.deep;
  pen.fillRect(0, 0, w, h);
  pen.fillStyle = THEME.clip;
  for (const clip of visible) {
    pen.globalAlpha = clip === selected ? 0.34 : 0.2;
    pen.fillRect(x(clip.s), top, x(clip.e) - x(clip.s), h);
  }
  pen.globalAlpha = 1;
  drawLevels(pen, strip, { w, h, top }, visible, selected);
  pen.fillStyle = THEME.line2;
  const { cuts = [] } = CK.an ?? {};
  // Starts at the first cut inside the strip, which relies on cuts being in order of time. Past
  // the last one the comparison with undefined is false and ends the loop.
  for (let i = firstPlace(cuts.length, (k) => cuts[k]! > strip.from); cuts[i]! < strip.to; i++) {
    pen.fillRect(Math.round(x(cuts[i]!)), top, 1, h);
  }
  for (const clip of visible) {
    const [left, right] = [x(clip.s), x(clip.e)];
    pen.fillStyle = clip === selected ? THEME.selEdge : THEME.clip;
    pen.fillRect(left, top, right - left, 3);
    if (clip !== selected) continue;
    pen.fillRect(left - 1.5, top, 3, h);
    pen.fillRect(right - 1.5, top, 3, h);
  }
  if (isNear) drawRuler(pen, strip, w);
}

function drawLevels(
  pen: CanvasRenderingContext2D,
  { from, to }: Strip,
  { w, h, top }: { w: number; h: number; top: number },
  clips: readonly ClipRecord[],
  selected: ClipRecord | undefined,
): void {
  const { an } = CK;
  if (!an) return;
  // The selected clip is asked first, since it is among the clips too and would otherwise get the
  // weaker tone.
  const colourAt = (t: number) => {
    if (selected && t >= selected.s && t <= selected.e) return [THEME.wave, 1] as const;
    return clips.some(({ s, e }) => t >= s && t <= e)
      ? ([THEME.wave, 0.7] as const)
      : ([THEME.waveDim, 0.6] as const);
  };
  // Each pixel column shows the loudest value in its span. With 10 values a second, 600 seconds on
  // 1000 pixels give 6 per column; from near, several columns may share one.
  for (let column = 0; column < w; column++) {
    const start = from + ((to - from) * column) / w;
    const end = from + ((to - from) * (column + 1)) / w;
    const first = Math.floor(start * an.rate);
    const after = Math.max(first + 1, Math.ceil(end * an.rate));
    let level = Number.NEGATIVE_INFINITY;
    for (let i = first; i < Math.min(after, an.db.length); i++) level = Math.max(level, an.db[i]!);
    // A level of -30 dB fills half of the height, less 8 pixels left free at the top. Silence, or
    // a column past the last value, still gets a thin line of 2 percent.
    const height = clamp((level + DEPTH) / DEPTH, 0.02, 1) * (h - top - 8);
    [pen.fillStyle, pen.globalAlpha] = colourAt(start);
    pen.fillRect(column, h - height, 1, height);
  }
  pen.globalAlpha = 1;
}

const STEPS = [1, 2, 5, 10, 15, 30, 60, 120, 300, 600];
const LEAST_PX = 70;

function drawRuler(pen: CanvasRenderingContext2D, strip: Strip, w: number): void {
  const perSecond = w / (strip.to - strip.from);
  // Takes the smallest step whose marks are at least 70 pixels apart: 90 seconds on 900 pixels are
  // 10 a second, so 5 is too tight and 10 is used.
  const step = STEPS.find((seconds) => seconds * perSecond >= LEAST_PX) ?? 1200;
  // A canvas font can't resolve a CSS variable, so its value is read from the body.
  pen.font = `11px ${getComputedStyle(document.body).getPropertyValue('--mono')}`;
  // Marks fall on multiples of the step, not on the strip's start: from 85 with a step of 10, the
  // first is at 90.
  for (let t = Math.ceil(strip.from / step) * step; t < strip.to; t += step) {
    const x = Math.round(partOf(strip, t) * w);
    pen.fillStyle = THEME.line2;
    pen.fillRect(x, 4, 1, RULER - 6);
    pen.fillStyle = THEME.muted;
    pen.fillText(formatTime(t, 0), x + 5, 13);
  }
}

/** The handles are elements, so that keys reach them. */
function placeHandles(): void {
  const selected = selectedClip();
  for (const edge of ['s', 'e'] as const) {
    const handle = byId(edge === 's' ? 'ckHandleS' : 'ckHandleE');
    const part = selected ? partOf(near, selected[edge]) : -1;
    // The small tolerance keeps a handle visible when rounding puts it just outside the strip.
    handle.hidden = !selected || part < -0.001 || part > 1.001;
    handle.style.left = `${100 * part}%`;
    handle.setAttribute('aria-valuenow', (selected?.[edge] ?? 0).toFixed(1));
    handle.setAttribute('aria-valuetext', formatTime(selected?.[edge] ?? 0, 1));
  }
}

export function drawBars({ keepNear = false } = {}): void {
  if (!CK.media) return;
  // Comes first, because the close-up and the handles both read it.
  if (!keepNear) near = aroundSelected();
  drawStrip(wholeStrip());
  drawStrip(near);
  placeHandles();
}

/** Places the playhead in both, by source time. */
export function placeHeads(t: number | null): void {
  for (const [id, strip] of [
    ['ckHead', wholeStrip()],
    ['ckNearHead', near],
  ] as const) {
    // Without a time the part is -1, which hides the head. Only styles change here, so the
    // canvases needn't be drawn again.
    const part = t === null ? -1 : partOf(strip, t);
    const head = byId(id);
    head.hidden = part < 0 || part > 1;
    head.style.left = `${100 * part}%`;
  }
}
