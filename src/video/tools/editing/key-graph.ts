/** How an animated value runs, with points to drag and an easing into each. */
import { html, type TemplateResult } from 'lit-html';
import { ref } from 'lit-html/directives/ref.js';
import { capturePointer, clamp, selectRow, showToast, THEME } from '../../../shell';
import {
  dragStep,
  EASINGS,
  edit,
  type Inspected,
  inspected,
  type Keyframe,
  type KeyframeProp,
  kfValue,
  redrawSoon,
  renderInspector,
  type TextItem,
  type TimelineClip,
} from '../../core';

type Animated = TimelineClip | TextItem;

/**
 * A property without a label here is listed under its own key.
 */
const LABELS: Partial<Record<KeyframeProp, string>> = {
  x: 'Position X',
  y: 'Position Y',
  scale: 'Size',
  rot: 'Rotation',
  opacity: 'Opacity',
  mx: 'Mask X',
  my: 'Mask Y',
};

const WIDTH = 560;
const HEIGHT = 200;
const MARGIN = 16;
const SAMPLES = 240;
/**
 * Counted in pixels of the screen, not of the drawing: on a canvas shown 280 wide, 18 become 36
 * units of the 560.
 */
const REACH_PX = 18;
/** Neighbours keep so much time between them. */
const APART = 0.02;

/** What shows, kept from item to item. */
const view = { prop: null as KeyframeProp | null, pick: 1 };

/**
 * One key alone doesn't animate. At least two are asked for, so there is always a key 1 to pick.
 */
const animatedProps = (item: Animated) =>
  (Object.keys(item.kf ?? {}) as KeyframeProp[]).filter((prop) => (item.kf[prop]?.length ?? 0) > 1);

/**
 * Falls back to the item's first animated value when the remembered one isn't animated here, and
 * leaves `view` as it is. The pick starts at 1 because an easing belongs to the key it leads into,
 * and nothing leads into the first. A remembered pick of 4 becomes 2 on an item with three keys.
 */
function shownKeys(item: Animated): { prop: KeyframeProp; keys: Keyframe[]; pick: number } | null {
  const props = animatedProps(item);
  const prop = view.prop && props.includes(view.prop) ? view.prop : props[0];
  const keys = prop && item.kf[prop];
  return keys ? { prop, keys, pick: clamp(view.pick, 1, keys.length - 1) } : null;
}

interface Scale {
  from: number;
  to: number;
  low: number;
  high: number;
}

/** A quarter of the span is free above and below, where points may be dragged to. */
export function scaleOf(keys: readonly Keyframe[]): Scale {
  const values = keys.map(({ v }) => v);
  let [low, high] = [Math.min(...values), Math.max(...values)];
  // A flat run would make the height zero and `place` divide by it. With all values at 1 this
  // gives 0 to 2, and -0.5 to 2.5 with the free quarters.
  if (high - low < 1e-6) [low, high] = [low - 1, high + 1];
  const free = (high - low) / 4;
  // Takes the first and last key as the ends, so the keys have to be in order of time.
  return { from: keys[0]!.t, to: keys.at(-1)!.t, low: low - free, high: high + free };
}

/**
 * Canvas rows count downwards, so `low` lands at 184 and `high` at 16. Halfway between the first
 * and last key, x is 280.
 */
const place = ({ from, to, low, high }: Scale, t: number, value: number) =>
  [
    MARGIN + ((t - from) / (to - from || 1)) * (WIDTH - 2 * MARGIN),
    HEIGHT - MARGIN - ((value - low) / (high - low)) * (HEIGHT - 2 * MARGIN),
  ] as const;

/**
 * A drag passes the scale it began with; otherwise the graph would be fitted anew to the moving
 * point at each step.
 */
function drawKeyGraph(canvas: HTMLCanvasElement, item: Animated, scale?: Scale): void {
  const shown = shownKeys(item);
  if (!shown) return;
  const { prop, keys, pick } = shown;
  const fixed = scale ?? scaleOf(keys);
  const pen = canvas.getContext('2d')!;
  pen.clearRect(0, 0, WIDTH, HEIGHT);
  pen.strokeStyle = THEME.line2;
  pen.lineWidth = 1;
  for (let i = 0; i < 5; i++) {
    // The half puts a line one unit wide onto a single row of pixels instead of blurring it over
    // two.
    const y = Math.round(MARGIN + (i * (HEIGHT - 2 * MARGIN)) / 4) + 0.5;
    pen.beginPath();
    pen.moveTo(MARGIN, y);
    pen.lineTo(WIDTH - MARGIN, y);
    pen.stroke();
  }
  pen.strokeStyle = THEME.brass;
  pen.lineWidth = 2;
  pen.beginPath();
  // The curve is sampled through kfValue, so that it shows the easings too. The first lineTo on an
  // empty path only sets its start.
  for (let k = 0; k <= SAMPLES; k++) {
    const t = fixed.from + ((fixed.to - fixed.from) * k) / SAMPLES;
    pen.lineTo(...place(fixed, t, kfValue(item, prop, t, keys[0]!.v)));
  }
  pen.stroke();
  for (const [i, key] of keys.entries()) {
    pen.fillStyle = i === pick ? THEME.brass : THEME.fg;
    pen.beginPath();
    pen.arc(...place(fixed, key.t, key.v), 6, 0, 2 * Math.PI);
    pen.fill();
  }
}

/** Moves a key; the outer ones keep their times. */
export function moveKey(keys: readonly Keyframe[], i: number, t: number, value: number): void {
  const key = keys[i]!;
  key.v = Math.round(value * 1000) / 1000;
  const [before, after] = [keys[i - 1], keys[i + 1]];
  // Between neighbours at 1 and 2 seconds, a key stays within 1.02 and 1.98, so the order of the
  // keys never changes.
  if (before && after) key.t = clamp(t, before.t + APART, after.t - APART);
}

const inspectedItem = () => inspected().item as Animated | null;

/**
 * Picks the nearest point within reach and drags it. A press further away does nothing.
 */
function press(event: PointerEvent): void {
  const canvas = event.currentTarget as HTMLCanvasElement;
  const item = inspectedItem();
  const shown = item && shownKeys(item);
  if (!shown) return;
  // Kept for the whole drag, so that the point stays under the pointer.
  const scale = scaleOf(shown.keys);
  const at = ({ clientX, clientY }: PointerEvent) => {
    const { left, top, width, height } = canvas.getBoundingClientRect();
    return [((clientX - left) * WIDTH) / width, ((clientY - top) * HEIGHT) / height] as const;
  };
  const [px, py] = at(event);
  const reach = (REACH_PX * WIDTH) / canvas.clientWidth;
  const distances = shown.keys.map(({ t, v }) => {
    const [x, y] = place(scale, t, v);
    return Math.hypot(x - px, y - py);
  });
  const nearest = distances.indexOf(Math.min(...distances));
  if (distances[nearest]! > reach) return;
  event.preventDefault();
  // Pressing the first point picks the easing into the second, yet the drag still moves the first,
  // as it goes by `nearest`.
  view.pick = Math.max(1, nearest);
  capturePointer(canvas, event);
  dragStep(event, (moved) => {
    // Undo and redo put other records in the item's place.
    const now = inspectedItem();
    const keys = now && shownKeys(now)?.keys;
    if (!now || !keys?.[nearest]) return;
    const [x, y] = at(moved);
    // This and the next line undo what `place` does.
    const t = scale.from + ((x - MARGIN) / (WIDTH - 2 * MARGIN)) * (scale.to - scale.from);
    const value = scale.low + ((HEIGHT - MARGIN - y) / (HEIGHT - 2 * MARGIN)) * (scale.high - scale.low);
    moveKey(keys, nearest, t, value);
    drawKeyGraph(canvas, now, scale);
    redrawSoon();
  });
}

/** Arrows move the picked point; with Alt they pick another. */
function pressKey(event: KeyboardEvent): void {
  const item = inspectedItem();
  const shown = item && shownKeys(item);
  // Other keys come out as no movement and return before preventDefault, so Tab, for one, still
  // works.
  const [dx, dy] = { ArrowLeft: [-1, 0], ArrowRight: [1, 0], ArrowUp: [0, 1], ArrowDown: [0, -1] }[
    event.key
  ] ?? [0, 0];
  if (!shown || (!dx && !dy)) return;
  event.preventDefault();
  event.stopPropagation();
  if (event.altKey) {
    view.pick = clamp(shown.pick + dx, 1, shown.keys.length - 1);
    renderInspector();
    return;
  }
  // One press moves the value by a fiftieth of the height shown: with keys from 0 to 100 the scale
  // is -25 to 125, and a step is 3. Sideways it is a thirtieth of a second.
  const { low, high } = scaleOf(shown.keys);
  edit(() => {
    const { t, v } = shown.keys[shown.pick]!;
    moveKey(shown.keys, shown.pick, t + dx / 30, v + (dy * (high - low)) / 50);
  });
}

function chooseEasing(value: string): void {
  edit(() => {
    const shown = shownKeys(inspectedItem()!);
    const key = shown?.keys[shown.pick];
    if (!key) return false;
    key.e = value;
    delete key.part;
    return true;
  });
}

/**
 * The first key is left out, since no easing leads into it. A picked key without an easing counts
 * as 'smooth', just as the panel shows it.
 */
function useOnAll(): void {
  edit(() => {
    const shown = shownKeys(inspectedItem()!);
    for (const key of shown?.keys.slice(1) ?? []) {
      key.e = shown?.keys[shown.pick]?.e ?? 'smooth';
      delete key.part;
    }
  });
  showToast('Easing used on every keyframe.');
}

export const hasKeyGraph = ({ item }: Inspected) => item !== null && animatedProps(item as Animated).length > 0;

export function keyGraphPanel({ item }: Inspected): TemplateResult {
  const animated = item as Animated;
  const shown = shownKeys(animated);
  if (!shown) return html``;
  const { prop, keys, pick } = shown;
  // A new function on each render, so lit calls it again each time and the graph is redrawn. It is
  // also called without a canvas when that goes, hence the test.
  const draw = (canvas?: Element) => canvas && drawKeyGraph(canvas as HTMLCanvasElement, animated);
  const values = animatedProps(animated).map((key) => [key, LABELS[key] ?? key] as const);
  const easings = EASINGS.rows().map(({ id, label }) => [id, label] as const);
  return html`<div id="kfg">
    ${selectRow('kfgP', 'Animated value', values, prop, (value) => {
      view.prop = value as KeyframeProp;
      view.pick = 1;
      renderInspector();
    })}
    <canvas id="kfgC" width=${WIDTH} height=${HEIGHT} tabindex="0" aria-label="Keyframe graph: drag a point to change its time or value"
      ${ref(draw)} @pointerdown=${press} @keydown=${pressKey}></canvas>
    ${selectRow('kfgE', `Into keyframe ${pick + 1}`, easings, keys[pick]?.e ?? 'smooth', chooseEasing)}
    <button class="btn" id="kfgAll" title="Use this easing for every keyframe of this value" @click=${useOnAll}>Use on all</button>
  </div>`;
}
