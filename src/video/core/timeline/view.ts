/** Draws the timeline: only what is in view, however long the project is. */
import { html, nothing, render, type TemplateResult } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import { byId } from '../../../shell';
import { vSyncLinks } from '../edit/links';
import { refKey } from '../items';
import { renderTimeline, showPlayhead } from '../operations';
import { vSelect } from '../selection';
import { TRANSITIONS } from '../tables';
import type { ItemRef } from '../types';
import { trackSwitch, VX } from '../vx';
import { type Box, boxesOf, markedKeys } from './boxes';
import { focusItem } from './focus';
import { laneHeads } from './heads';
import { held } from './held';
import { itemBox, type Redraw } from './item-view';
import { LANE_EDGE, type Lane, rulerEnd } from './lanes';
import { shownLanes, type ViewPart, viewPart } from './place';
import { ruler } from './ruler';

/** What is drawn begins and ends at multiples of this, so that scrolling a little changes nothing. */
const STEP = 512;
/** Where boxes are narrower than a button, the cuts between them show none to add a transition. */
const ROOM_FOR_CUT = 24;

function drawnPart({ left, width }: ViewPart): { from: number; to: number } {
  return {
    from: Math.max(0, Math.floor(left / STEP - 0.5) * STEP),
    to: Math.ceil((left + width) / STEP + 0.5) * STEP,
  };
}

/** The button between a clip and the next one, and how long their transition is. */
function cut({ item, from, to }: Box<'v1'>, next: Box<'v1'>, redraw: Redraw) {
  const { type } = item.tr;
  const ref = { kind: 'tr', id: item.id } as const;
  const on = type !== 'none';
  const selected = redraw.marked.has(refKey(ref));
  const room = Math.min(to - from, next.to - next.from) * VX.pps;
  if (!on && !selected && room < ROOM_FOR_CUT) return nothing;
  const title = on ? (TRANSITIONS.find(type)?.label ?? type) : 'Add a transition';
  // The pointer selects at the press; this is for the keyboard.
  const press = (event: MouseEvent) => event.detail === 0 && vSelect(ref);
  const half = next.offset * VX.pps;
  const [before, after] = [item, next.item].map(({ id }) => redraw.marked.has(refKey({ kind: 'v1', id })));
  return html`${
    on
      ? html`<i class="vtr" style=${`left:${(to * VX.pps - half).toFixed(1)}px;width:${(2 * half).toFixed(1)}px`}></i>`
      : nothing
  }<button class="vcut ${on ? 'on' : ''} ${selected ? 'cur' : ''}" data-tr=${item.id} data-edge=${
    before ? 'r' : after ? 'l' : nothing
  } title=${title} aria-label=${title} style=${`left:${(to * VX.pps).toFixed(1)}px`} @click=${press}>${on ? '⇄' : '+'}</button>`;
}

function cuts(boxes: readonly Box<'v1'>[], redraw: Redraw) {
  const seen = boxes.flatMap((box, i) => {
    const x = box.to * VX.pps;
    const next = boxes[i + 1];
    return next && x > redraw.from - STEP && x < redraw.to + STEP ? [{ box, next }] : [];
  });
  return repeat(
    seen,
    ({ box }) => box.item.id,
    ({ box, next }) => cut(box, next, redraw),
  );
}

function row(lane: Lane, redraw: Redraw): TemplateResult {
  const boxes = boxesOf(lane);
  const seen = boxes.filter(
    ({ item, from, to }) =>
      (to * VX.pps > redraw.from && from * VX.pps < redraw.to) || held.lifted?.id === item.id,
  );
  const main = lane.kind === 'v1';
  const off = VX.tracks[trackSwitch(lane.kind === 'audio' ? 'mute' : 'hide', lane.kind, lane.lane)];
  return html`<div class="vrow ${off ? 'off' : ''}" data-kind=${lane.kind} data-lane=${lane.lane} role="group" aria-label=${lane.label} style=${`height:${lane.h}px`}>${
    main && boxes.length === 0 ? html`<span class="hint">Drag videos and photos here</span>` : nothing
  }${repeat(
    seen,
    ({ item }) => item.id,
    (box) => itemBox(lane.kind, box, lane.h - 2 * LANE_EDGE, redraw),
  )}${main ? cuts(boxes as Box<'v1'>[], redraw) : nothing}${
    main && held.lifted
      ? html`<i class="vdrop" style=${`left:${(held.lifted.before * VX.pps).toFixed(1)}px`}></i>`
      : nothing
  }</div>`;
}

let drawn = { from: 0, to: 0 };

/** Wide enough for everything, so that the place to scroll to can be set before anything is drawn. */
export function fitContent(): void {
  const width = Math.max(held.width, Math.ceil(rulerEnd() * VX.pps));
  const { style } = byId('vInner');
  if (style.width !== `${width}px`) style.width = `${width}px`;
}

export function drawTimeline(): void {
  vSyncLinks();
  drawn = drawnPart(viewPart());
  fitContent();
  const redraw: Redraw = {
    ...drawn,
    marked: markedKeys(),
    detached: new Set(VX.audio.map(({ link }) => link)),
  };
  const lanes = shownLanes();
  render(laneHeads(lanes), byId('vHeads'));
  render(
    html`${ruler(redraw)}${repeat(
      lanes,
      ({ kind, lane }) => `${kind}${lane}`,
      (lane) => row(lane, redraw),
    )}<div id="vPh"></div><div id="vBox" hidden></div>`,
    byId('vInner'),
  );
  showPlayhead();
  followSelection();
}

let selected: ItemRef | null = null;

/** Who uses the keyboard goes on at the item that an edit has selected, the second half of what was cut say. */
function followSelection(): void {
  const { sel } = VX;
  const isNew = sel && !(selected && refKey(sel) === refKey(selected));
  selected = sel;
  if (isNew && document.activeElement?.matches('.vitem')) focusItem(sel);
}

/** Scrolled so far that something isn't drawn yet. */
export function drawScrolled(): void {
  const { from, to } = drawnPart(viewPart());
  if (from !== drawn.from || to !== drawn.to) renderTimeline();
}
