/** The window of a node, drawn over the picture with handles to move, size and turn it. */
import { html, nothing, render, svg, type TemplateResult } from 'lit-html';
import { byId, capturePointer, clamp, query, radians } from '../../../shell';
import {
  type Affine,
  clipTransform,
  dragStep,
  inspected,
  inverse,
  mediaOf,
  type NodeWindow,
  redrawSoon,
  renderInspector,
  through,
  VX,
} from '../../core';
import { arrowMove } from '../look/wheel-canvas';
import { setWindow, shiftWindow, trackedWindowAt } from '../nodes';
import { COLOUR_PAGE } from './state';
import { colourClip, gradeTarget } from './target';

const [LEAST, MOST] = [0.02, 1.5];
/** Screen pixels from the window's edge to the handle that turns it, and to that of a gradient from its line. */
const OUTSIDE = 26;
const GRADIENT = 40;
/** Half of a handle. */
const HANDLE = 8;
/** What arrow keys move, in parts of the picture, and turn, in degrees. */
const KEY_STEP = 0.005;
const KEY_TURN = 1;

type Point = readonly [x: number, y: number];
type Role = 'move' | 'width' | 'height' | 'turn';

interface Shown {
  place: number;
  win: NodeWindow;
  /** Where the window's centre is now, in parts of the picture. */
  centre: Point;
  /** From the picture, whose height counts as 1, to the layer's pixels. */
  way: Affine;
  /** The picture's width in heights. */
  aspect: number;
}

/** The window that can be moved now. */
function shownWindow(): Shown | null {
  const clip = COLOUR_PAGE.tab === 'win' && !VX.playing ? colourClip() : null;
  const media = clip && mediaOf(clip);
  const node = clip && gradeTarget(clip).node;
  if (!clip || !media?.height || !node || node.win.type === 'none') return null;
  const { local } = inspected();
  const { clientWidth, clientHeight } = byId('vGz');
  const whole = clipTransform(clip, local, clientWidth, clientHeight);
  if (!whole) return null;
  const aspect = media.width / media.height;
  const [a, b, c, d, e, f] = whole;
  return {
    place: gradeTarget(clip).place,
    win: node.win,
    centre: trackedWindowAt(node.win, local),
    way: [a / aspect, b / aspect, c, d, e, f],
    aspect,
  };
}

function turned([x, y]: Point, degrees: number): Point {
  const [cos, sin] = [Math.cos(radians(degrees)), Math.sin(radians(degrees))];
  return [x * cos - y * sin, x * sin + y * cos];
}

/** A window after the pointer has gone from one place of the picture to another, both in its heights. */
export function draggedWindow(
  role: Role,
  { win, centre: [cx, cy], aspect }: Pick<Shown, 'win' | 'centre' | 'aspect'>,
  from: Point,
  to: Point,
): NodeWindow {
  const [dx, dy] = [to[0] - from[0], to[1] - from[1]];
  const [across, down] = turned([dx, dy], -win.rot);
  if (role === 'move') return shiftWindow(win, dx / aspect, dy);
  if (role === 'width') return { ...win, w: clamp(win.w + across / aspect, LEAST, MOST) };
  if (role === 'height') return { ...win, h: clamp(win.h - down, LEAST, MOST) };
  const angle = ([x, y]: Point) => (Math.atan2(y - cy, x - cx * aspect) * 180) / Math.PI;
  const rot = Math.round(win.rot + angle(to) - angle(from));
  return { ...win, rot: ((((rot + 180) % 360) + 360) % 360) - 180 };
}

function apply({ place }: Shown, next: NodeWindow): void {
  // Undo may have put another object in its place.
  const clip = colourClip();
  if (!clip) return;
  setWindow(clip, place, () => next);
  renderInspector();
  redrawSoon();
}

function press(event: PointerEvent, role: Role): void {
  const shown = shownWindow();
  if (!shown || event.button !== 0) return;
  event.stopPropagation();
  event.preventDefault();
  (event.currentTarget as HTMLElement).focus?.();
  capturePointer(event.currentTarget as Element, event);
  const back = inverse(shown.way);
  const { left, top } = byId('vGz').getBoundingClientRect();
  const at = ({ clientX, clientY }: PointerEvent) => through(back, clientX - left, clientY - top);
  const from = at(event);
  dragStep(event, (moved) => apply(shown, draggedWindow(role, shown, from, at(moved))));
}

function pressKey(event: KeyboardEvent, role: Role): void {
  const shown = shownWindow();
  const by = shown && arrowMove(event, KEY_STEP);
  if (!by) return;
  event.stopPropagation();
  const { win } = shown;
  const more = by[0] + by[1];
  const next: Record<Role, () => NodeWindow> = {
    move: () => shiftWindow(win, by[0], -by[1]),
    width: () => ({ ...win, w: clamp(win.w + more, LEAST, MOST) }),
    height: () => ({ ...win, h: clamp(win.h + more, LEAST, MOST) }),
    turn: () => ({ ...win, rot: clamp(win.rot + (KEY_TURN * more) / KEY_STEP, -180, 180) }),
  };
  apply(shown, next[role]());
}

function outline({ win, centre: [cx, cy], way, aspect }: Shown): TemplateResult {
  const { h, rot, soft, type } = win;
  const w = win.w * aspect;
  const line = (y: number, cls: string) =>
    svg`<line class=${cls} x1=${-aspect / 2} x2=${aspect / 2} y1=${y} y2=${y} vector-effect="non-scaling-stroke"></line>`;
  const shape = (size: number, cls: string) =>
    type === 'circle'
      ? svg`<ellipse class=${cls} rx=${w * size} ry=${h * size} vector-effect="non-scaling-stroke"></ellipse>`
      : svg`<rect class=${cls} x=${-w * size} y=${-h * size} width=${2 * w * size} height=${2 * h * size} vector-effect="non-scaling-stroke"></rect>`;
  return html`<svg aria-hidden="true"><g transform="matrix(${way.join(' ')}) translate(${cx * aspect} ${cy}) rotate(${rot})">
    ${
      type === 'grad'
        ? [line(0, ''), line(-soft / 4, 'soft'), line(soft / 4, 'soft')]
        : svg`${shape(1 + 0.6 * soft, 'soft')}<g class="body" @pointerdown=${(event: PointerEvent) => press(event, 'move')}>${shape(1, '')}</g>`
    }
  </g></svg>`;
}

function isReachable([x, y]: Point): boolean {
  const [layer, stage] = ['vGz', 'vPrevWrap'].map((id) => byId(id).getBoundingClientRect()) as [
    DOMRect,
    DOMRect,
  ];
  const [left, top] = [layer.left + x, layer.top + y];
  return (
    left > stage.left + HANDLE &&
    left < stage.right - HANDLE &&
    top > stage.top + HANDLE &&
    top < stage.bottom - HANDLE
  );
}

function handles(shown: Shown): TemplateResult[] {
  const { win, centre, way, aspect } = shown;
  const isGradient = win.type === 'grad';
  const spot = (x: number, y: number): Point => {
    const [dx, dy] = turned([x, y], win.rot);
    return through(way, centre[0] * aspect + dx, centre[1] + dy);
  };
  const middle = spot(0, 0);
  const top = spot(0, isGradient ? -0.01 : -win.h);
  const length = Math.hypot(top[0] - middle[0], top[1] - middle[1]) || 1;
  const along = (distance: number): Point => [
    middle[0] + ((top[0] - middle[0]) * distance) / length,
    middle[1] + ((top[1] - middle[1]) * distance) / length,
  ];
  const far = (isGradient ? GRADIENT : length) + OUTSIDE;
  // At the stage's edge it would be cut off: then it stands on the other side, or within the window.
  const turn = [far, -far].map(along).find(isReachable) ?? along(-0.6 * far);
  const percent = (value: number) => Math.round(100 * value);
  const all: [Role, string, Point, number][] = [['move', 'Move the window', middle, percent(centre[0])]];
  if (!isGradient) {
    all.push(['width', 'Width of the window', spot(win.w * aspect, 0), percent(win.w)]);
    all.push(['height', 'Height of the window', top, percent(win.h)]);
  }
  all.push(['turn', 'Turn the window', turn, Math.round(win.rot)]);
  return all.map(
    ([role, label, [x, y], value]) =>
      html`<i class=${role} role="slider" tabindex="0" aria-label=${label} aria-valuenow=${value} style="left:${x}px;top:${y}px"
        @pointerdown=${(event: PointerEvent) => press(event, role)}
        @keydown=${(event: KeyboardEvent) => pressKey(event, role)}></i>`,
  );
}

/** Follows the picture; shows nothing where there is no window to move. */
export function drawWindowOverlay(isOpen = true): void {
  const shown = isOpen ? shownWindow() : null;
  let layer = query('#cpWindow');
  if (!layer && !shown) return;
  if (!layer) {
    layer = document.createElement('div');
    layer.id = 'cpWindow';
    byId('vGz').append(layer);
  }
  render(shown ? html`${outline(shown)}${handles(shown)}` : nothing, layer);
}
