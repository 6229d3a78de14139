/** The handles over the picture, and choosing by a press on it. */
import {
  byId,
  type Close,
  capturePointer,
  clamp,
  hexColour,
  holdKeys,
  listen,
  listenToPinch,
  radians,
  showToast,
} from '../../../shell';
import { followFrame } from '../edit/follow-frame';
import { typeInText } from '../edit/type-in-text';
import { findPictureClip, mediaOf } from '../items';
import { compose, type DrawnBox, previewDocument, renderInspector, renderTimeline, vDraw } from '../operations';
import { applySnapshot, beforeEachStep, edit, endGesture, takeSnapshot } from '../project/undo';
import { fitBox, textFrame } from '../render';
import { layoutText } from '../render/text-layout';
import { type GizmoTarget, gizmoTarget, vSelect, vSetSel } from '../selection';
import { itemDur, setAnimatedProp, v1At, xfAt } from '../time';
import type { ItemRef, TextItem, TextTransform, TimelineClip } from '../types';
import { trackSwitch, VX } from '../vx';
import { withShownFrames } from './frames';

/** Pixels and degrees within which a drag lands on the centre, or upright. */
const CENTRE_PULL = 6;
const UPRIGHT_PULL = 4;
const SCALES = [0.05, 8] as const;
/** Pixels before a press becomes a drag. */
const SLACK = 2;
/** Room that the turn handle needs outside the box. */
const HANDLE_ROOM = 34;

/** Where an item stands in the picture, in screen pixels. */
export function gizmoBox({ it, kind, local }: GizmoTarget): DrawnBox | null {
  const stage = byId('vGz');
  const [width, height] = [stage.clientWidth, stage.clientHeight];
  if (kind === 'text') {
    const surface = byId<HTMLCanvasElement>('vPrev').getContext('2d');
    if (!surface) return null;
    const [w, h] = textFrame(width, height);
    surface.save();
    const { cx, cy, fs, total, wmax, xf } = layoutText(surface, w, h, it as TextItem, local);
    surface.restore();
    const size = width / w;
    const pad = 0.2 * fs;
    return {
      cx: cx * size,
      cy: cy * size,
      w: (wmax * xf.scale + 2 * pad) * size,
      h: (total * xf.scale + pad) * size,
      rot: xf.rot,
    };
  }
  const clip = it as TimelineClip;
  const media = mediaOf(clip);
  if (!media?.width) return null;
  const mode = clip.fit === 'fill' ? 'fill' : 'fit';
  return fitBox(width, height, media.width, media.height, clip.turn ?? 0, mode, xfAt(clip, local));
}

export function showGizmo(): void {
  const frame = byId('vGzBox');
  const target = VX.playing ? null : gizmoTarget();
  const box = target && gizmoBox(target);
  frame.hidden = !box;
  if (!box) return;
  const { cx, cy, w, h, rot } = box;
  Object.assign(frame.style, {
    width: `${w}px`,
    height: `${h}px`,
    transform: `translate(${cx - w / 2}px,${cy - h / 2}px) rotate(${rot}deg)`,
  });
  const stage = byId('vPrevWrap').getBoundingClientRect();
  const layer = byId('vGz').getBoundingClientRect();
  const reach = (Math.abs(w * Math.sin(radians(rot))) + Math.abs(h * Math.cos(radians(rot)))) / 2;
  const above = layer.top + cy - reach - stage.top;
  const below = stage.bottom - (layer.top + cy + reach);
  frame.classList.toggle('rb', above < HANDLE_ROOM && below >= HANDLE_ROOM);
  frame.classList.toggle('ri', above < HANDLE_ROOM && below < HANDLE_ROOM);
}

interface Drag {
  role: 'move' | 's' | 'rot' | 'pinch';
  target: GizmoTarget;
  box: DrawnBox;
  start: TextTransform;
  px: number;
  py: number;
  /** A press that goes nowhere chooses what lies there, also under the handles of something large. */
  moved: boolean;
  before: string;
  /** What is hidden in the picture goes along. */
  follow(): void;
  pointerId: number;
  freeKeys: Close;
}

let drag: Drag | null = null;

/** The pointer's place in the picture, in screen pixels. */
function pointerAt(event: PointerEvent): { x: number; y: number } {
  const { left, top } = byId('vGz').getBoundingClientRect();
  return { x: event.clientX - left, y: event.clientY - top };
}

function begin(event: PointerEvent): void {
  // A second finger would pull it away from the first.
  if (drag) {
    event.stopPropagation();
    return;
  }
  const target = gizmoTarget();
  const box = target && gizmoBox(target);
  // The press that picks a key colour is for the picture below.
  if (!target || !box || event.button !== 0 || VX.pick) return;
  event.stopPropagation();
  event.preventDefault();
  const handle = event.target instanceof HTMLElement ? event.target.dataset['h'] : undefined;
  const role = handle === 's' || handle === 'rot' ? handle : 'move';
  const start = xfAt(target.it as TimelineClip | TextItem, target.local);
  const { x, y } = pointerAt(event);
  const { pointerId } = event;
  const freeKeys = holdKeys(() => end(true));
  drag = {
    role,
    target,
    box,
    start,
    px: x,
    py: y,
    moved: false,
    before: takeSnapshot(),
    follow: followFrame(),
    pointerId,
    freeKeys,
  };
  capturePointer(byId('vGzBox'), event);
}

function set(prop: keyof TextTransform, value: number): void {
  if (drag) setAnimatedProp(drag.target.it as TimelineClip | TextItem, prop, value, drag.target.local);
}

function move(event: PointerEvent): void {
  if (!drag || event.pointerId !== drag.pointerId || drag.role === 'pinch') return;
  const { role, box, start, px, py } = drag;
  const { x, y } = pointerAt(event);
  drag.moved ||= Math.hypot(x - px, y - py) > SLACK;
  if (!drag.moved) return;
  const stage = byId('vGz');
  if (role === 'move') {
    const place = (value: number, size: number, guide: string) => {
      const centred = !event.altKey && Math.abs(value * size) < CENTRE_PULL;
      byId(guide).hidden = !centred;
      return centred ? 0 : value;
    };
    set('x', place(start.x + (x - px) / stage.clientWidth, stage.clientWidth, 'vGuideV'));
    set('y', place(start.y + (y - py) / stage.clientHeight, stage.clientHeight, 'vGuideH'));
  } else if (role === 'rot') {
    const angle = (ax: number, ay: number) => Math.atan2(ay - box.cy, ax - box.cx);
    const turned = start.rot + ((angle(x, y) - angle(px, py)) * 180) / Math.PI;
    const rot = ((((turned + 180) % 360) + 360) % 360) - 180;
    const upright = [-180, -90, 0, 90, 180].find((right) => Math.abs(rot - right) < UPRIGHT_PULL);
    set('rot', event.altKey || upright === undefined ? Math.round(rot * 10) / 10 : upright);
  } else {
    const far = (ax: number, ay: number) => Math.hypot(ax - box.cx, ay - box.cy);
    set('scale', clamp((start.scale * far(x, y)) / Math.max(4, far(px, py)), ...SCALES));
  }
  vDraw();
  renderInspector(true, true);
}

/** A second finger has come: both make it larger or smaller, where it was. */
function pinch(factor: number): void {
  if (!drag) return;
  const { target, start } = drag;
  if (drag.role !== 'pinch') {
    Object.assign(drag, { role: 'pinch', moved: true });
    set('x', start.x);
    set('y', start.y);
    for (const guide of ['vGuideV', 'vGuideH']) byId(guide).hidden = true;
  }
  const { scale } = xfAt(target.it as TimelineClip | TextItem, target.local);
  set('scale', clamp(scale * factor, ...SCALES));
  vDraw();
  renderInspector(true, true);
}

function end(cancelled: boolean): void {
  if (!drag) return;
  const { before, follow, freeKeys, moved, role, px, py } = drag;
  drag = null;
  freeKeys();
  if (!moved) {
    const under = underPoint(px, py);
    // Handles reach out of the box, where there may be nothing.
    if (!cancelled && (under || role === 'move')) vSelect(under);
    return;
  }
  if (cancelled) applySnapshot(before);
  else {
    follow();
    endGesture(before);
  }
  for (const guide of ['vGuideV', 'vGuideH']) byId(guide).hidden = true;
  vDraw();
  renderTimeline();
  renderInspector();
}

/**
 * Takes the colour under the pointer as a clip's key colour. The key is looked for in the clip as it was filmed, so neither
 * grades nor what was keyed before may be in it.
 */
function pickColour(event: PointerEvent, { id }: TimelineClip): void {
  VX.pick = null;
  byId('vPrev').style.cursor = '';
  const { x, y } = pointerAt(event);
  withShownFrames((frames) => {
    // Undo may have put another object in its place, or taken it away.
    const clip = findPictureClip(id)?.item;
    if (!clip) return;
    const { width, height, clientWidth } = byId<HTMLCanvasElement>('vPrev');
    const unkeyed = <C extends TimelineClip>(one: C): C =>
      one.id === id ? { ...one, key: { ...one.key, on: false } } : one;
    const { v1, ovl, ...shown } = previewDocument();
    const project = { ...shown, noGrade: true, v1: v1.map(unkeyed), ovl: ovl.map(unkeyed) };
    const surface = new OffscreenCanvas(width, height).getContext('2d')!;
    compose(surface, width, height, VX.time, frames, project);
    const [column, row] = [x, y].map((at) => Math.floor((at * width) / clientWidth)) as [number, number];
    const [r, g, b] = surface.getImageData(column, row, 1, 1).data;
    edit(() => {
      const color = hexColour(r!, g!, b!);
      clip.key = { ...clip.key, on: true, color };
    });
    showToast('Key colour picked');
  });
}

function contains({ cx, cy, w, h, rot }: DrawnBox, x: number, y: number): boolean {
  const [dx, dy] = [x - cx, y - cy];
  const [cos, sin] = [Math.cos(radians(-rot)), Math.sin(radians(-rot))];
  return Math.abs(dx * cos - dy * sin) <= w / 2 && Math.abs(dx * sin + dy * cos) <= h / 2;
}

/** What is seen at a point of the picture: the topmost item there. */
function underPoint(x: number, y: number): ItemRef | null {
  const t = VX.time;
  const { a, b } = v1At(t);
  const main = b ?? a;
  const candidates: (GizmoTarget & { depth: number })[] = [
    ...VX.texts
      .filter((it) => it.start <= t && t <= it.start + it.dur)
      .map((it) => ({ it, kind: 'text' as const, local: t - it.start, depth: 300 + it.lane })),
    ...VX.ovl
      .filter((it) => !it.adj && it.start <= t && t < it.start + itemDur(it))
      .map((it) => ({ it, kind: 'ovl' as const, local: t - it.start, depth: 100 + it.lane })),
    ...(main ? [{ it: main.c, kind: 'v1' as const, local: main.local, depth: 0 }] : []),
  ];
  const isShown = ({ it, kind }: GizmoTarget) =>
    !VX.tracks[trackSwitch('hide', kind, 'lane' in it ? it.lane : undefined)];
  const hit = candidates
    .filter(isShown)
    .sort((one, other) => other.depth - one.depth)
    .find((candidate) => {
      const box = gizmoBox(candidate);
      return box && contains(box, x, y);
    });
  return hit ? { kind: hit.kind, id: hit.it.id } : null;
}

/** What could be moved when the first finger came down, which may have chosen something else. */
let chosen: readonly ItemRef[] = [];

/** Two fingers are for what was chosen before, also when they are put down round it. */
function awaitSecondFinger(event: PointerEvent): void {
  if (event.isPrimary) chosen = VX.sel && !VX.playing && gizmoTarget() ? [...VX.msel, VX.sel] : [];
  else if (!drag && chosen.length > 0) {
    vSetSel(chosen);
    begin(event);
  }
}

export function listenToPicture(): void {
  const frame = byId('vGzBox');
  listen(byId('vGz'), 'pointerdown', awaitSecondFinger, { capture: true });
  const finish = (cancelled: boolean) => (event: PointerEvent) => {
    if (event.pointerId === drag?.pointerId) end(cancelled);
  };
  listen(frame, 'pointerdown', begin);
  listen(frame, 'pointermove', move);
  listen(frame, 'pointerup', finish(false));
  listen(frame, 'pointercancel', finish(true));
  // Where its release isn't heard, keys would stay held.
  listen(frame, 'lostpointercapture', finish(false));
  // An edit that finishes meanwhile takes it out of the hand; a mere press is forgotten.
  beforeEachStep(() => end(!drag?.moved));
  listen(byId('vGz'), 'pointerdown', (event) => {
    if (event.button !== 0 || VX.playing || drag) return;
    if (VX.pick) {
      pickColour(event, VX.pick);
      return;
    }
    const { x, y } = pointerAt(event);
    vSelect(underPoint(x, y));
  });
  listenToPinch(byId('vGz'), pinch);
  listen(byId('vGz'), 'dblclick', () => {
    if (gizmoTarget()?.kind === 'text') typeInText('follows');
  });
}
