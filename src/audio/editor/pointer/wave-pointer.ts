/** The pointer on the waveform: selecting, moving the selection's ends, pinching, scrolling and zooming. */
import { byId, capturePointer, clamp, listen, scrollTurn, zoomTurn } from '../../../shell';
import { fselOn, setSel } from '../clip';
import { freqAtFraction } from '../draw/frequencies';
import { markerSpan } from '../markers';
import { render, updateUI } from '../operations';
import { restartIfPlaying } from '../playback';
import { A, chosenPart } from '../state';
import { clampSample, clampView, sampleToX, waveWidth, xToSample, zoomAt } from '../zoom';
import { type Drag, movedView, pointing } from './pointing';
import { placeSpectralBar } from './spectral-bar';

/** How near, in pixels, an end of the selection is caught by a mouse and by a finger. */
const GRAB = 8;
const TOUCH_GRAB = 22;
/** Less than this is a click. */
const CLICK = 4;
/** A drag as flat as this selects time only. */
const FLAT = 6;
/** Near a side the view scrolls along, by a share of its width on each frame. */
const EDGE = 18;
const EDGE_STEP = 0.025;

interface Pinch {
  distance: number;
  spp: number;
  /** The sample that stays between the fingers. */
  sample: number;
}

interface Point {
  x: number;
  y: number;
}

/** Where each pressed pointer is. */
const pressed = new Map<number, number>();
let pinch: Pinch | null = null;
let last: Point = { x: 0, y: 0 };
let scrolling = 0;

function pointOf(event: MouseEvent): Point {
  const box = byId('wave').getBoundingClientRect();
  return {
    x: clamp(event.clientX - box.left, 0, box.width),
    y: clamp(event.clientY - box.top, 0, box.height),
  };
}

/** The sample under a pixel, within the clip. */
export function sampleAt(x: number): number {
  return clampSample(xToSample(x));
}

/** The end of what was selected by hand that a press at `x` would take hold of. */
function edgeNear(x: number, reach: number): 'a' | 'b' | null {
  const part = chosenPart();
  if (!part) return null;
  const toStart = Math.abs(sampleToX(part.a) - x);
  const toEnd = Math.abs(sampleToX(part.b) - x);
  if (Math.min(toStart, toEnd) > reach) return null;
  return toStart < toEnd ? 'a' : 'b';
}

function fingers(): { distance: number; middle: number } {
  const [one = 0, other = 0] = pressed.values();
  return { distance: Math.max(1, Math.abs(one - other)), middle: (one + other) / 2 };
}

function startPinch(): void {
  pointing.drag = null;
  const { distance, middle } = fingers();
  pinch = { distance, spp: A.spp, sample: xToSample(middle) };
}

function movePinch({ distance: from, spp, sample }: Pinch): void {
  const { distance, middle } = fingers();
  A.spp = (spp * from) / distance;
  clampView();
  A.viewStart = sample - middle * A.spp;
  clampView();
  movedView();
  render();
}

function press(event: PointerEvent): void {
  if (event.button !== 0 || !A.ch || A.len === 0) return;
  capturePointer(byId('wave'), event);
  const point = pointOf(event);
  pressed.set(event.pointerId, point.x);
  if (pressed.size === 2) {
    startPinch();
    return;
  }
  if (pressed.size > 2) return;
  last = point;
  pointing.drag = dragFrom(event, point);
  if (pointing.drag.mode === 'edge' && event.shiftKey) follow(point);
}

function dragFrom(event: PointerEvent, { x, y }: Point): Drag {
  const sample = sampleAt(x);
  if (A.sel) {
    const edge = edgeNear(x, event.pointerType === 'touch' ? TOUCH_GRAB : GRAB);
    if (edge) return { mode: 'edge', fixed: edge === 'a' ? A.sel.b : A.sel.a };
  }
  if (event.shiftKey) {
    const { a, b } = A.sel ?? { a: A.cursor, b: A.cursor };
    return { mode: 'edge', fixed: Math.abs(sample - a) > Math.abs(sample - b) ? a : b };
  }
  return { mode: 'new', anchor: sample, x, y, moved: false };
}

/** Lets the selection reach to where the pointer is now. */
function follow({ x, y }: Point): void {
  const { drag } = pointing;
  if (!drag) return;
  const sample = sampleAt(x);
  if (drag.mode === 'edge') {
    const boxed = fselOn();
    selectTo(drag.fixed, sample);
    if (boxed) A.fselFor = A.sel;
  } else {
    drag.moved ||= Math.abs(x - drag.x) >= CLICK;
    if (!drag.moved) return;
    selectTo(drag.anchor, sample);
    if (A.view === 'spec') selectBand(drag.y, y);
  }
  updateUI();
}

function selectTo(fixed: number, sample: number): void {
  setSel(fixed, sample);
  A.edge = sample < fixed ? 'a' : 'b';
}

/** The frequencies between two heights, counted in the lane of the channel where the drag began. */
function selectBand(from: number, to: number): void {
  A.fsel = null;
  A.fselFor = null;
  if (Math.abs(to - from) <= FLAT || !A.ch) return;
  const lane = byId('wave').clientHeight / A.ch.length;
  const top = Math.floor(Math.min(from / lane, A.ch.length - 1)) * lane;
  const hertz = [from, to].map((y) => freqAtFraction((y - top) / lane, A.sr)).sort((one, other) => one - other);
  A.fsel = { lo: hertz[0]!, hi: hertz[1]! };
  A.fselFor = A.sel;
}

function move(event: PointerEvent): void {
  const point = pointOf(event);
  if (event.pointerType === 'mouse') pointing.hoverX = point.x;
  if (pressed.has(event.pointerId)) pressed.set(event.pointerId, point.x);
  if (pinch) {
    movePinch(pinch);
    return;
  }
  if (!pointing.drag) {
    byId('wave').style.cursor = edgeNear(point.x, GRAB) ? 'ew-resize' : '';
    render();
    return;
  }
  last = point;
  follow(point);
  if (!scrolling) scrolling = requestAnimationFrame(scrollAlong);
}

/** Goes on for as long as a drag stays near a side. */
function scrollAlong(): void {
  scrolling = 0;
  const width = waveWidth();
  const { drag } = pointing;
  if (!drag || (drag.mode === 'new' && !drag.moved)) return;
  const way = last.x < EDGE ? -1 : last.x > width - EDGE ? 1 : 0;
  if (way === 0) return;
  A.viewStart += way * EDGE_STEP * width * A.spp;
  clampView();
  follow(last);
  scrolling = requestAnimationFrame(scrollAlong);
}

function release(event: PointerEvent): void {
  if (!pressed.delete(event.pointerId)) return;
  if (pressed.size < 2) pinch = null;
  const { drag } = pointing;
  pointing.drag = null;
  if (drag?.mode === 'new' && !drag.moved) {
    A.sel = null;
    A.cursor = drag.anchor;
    updateUI();
    restartIfPlaying();
  }
  placeSpectralBar();
  render();
}

/** The view under a turning wheel. */
function turnWheel(event: WheelEvent): void {
  if (!A.ch) return;
  event.preventDefault();
  movedView();
  if (event.ctrlKey || event.metaKey) {
    zoomAt(Math.exp(0.012 * zoomTurn(event)), pointOf(event).x);
    return;
  }
  A.viewStart += scrollTurn(event) * A.spp;
  clampView();
  render();
}

/** Ends a drag where it is, without it counting as a click. */
export function dropDrag(): void {
  pointing.drag = null;
}

export function installWavePointer(): void {
  const wave = byId('wave');
  listen(wave, 'pointerdown', press);
  listen(wave, 'pointermove', move);
  for (const type of ['pointerup', 'pointercancel', 'lostpointercapture'] as const) listen(wave, type, release);
  listen(wave, 'pointerleave', () => {
    pointing.hoverX = null;
    render();
  });
  listen(wave, 'dblclick', (event) => {
    if (!A.ch || A.len === 0) return;
    setSel(...markerSpan(sampleAt(pointOf(event).x)));
    updateUI();
  });
  listen(wave, 'wheel', turnWheel, { passive: false });
}
