/** The line over clips and sounds that is dragged to change their volume, with points where it changes on the way. */
import { html, svg, type TemplateResult } from 'lit-html';
import { byId, clamp, dbToGain, gainToDb } from '../../../shell';
import { itemLength, linkedSounds, mediaOf } from '../items';
import { renderInspector, renderTimeline, type TimelineGesture } from '../operations';
import { applySnapshot, edit, endGesture, takeSnapshot } from '../project/undo';
import { isSelected } from '../selection';
import { volumeDbAt } from '../time';
import type { ItemKind, SoundItem, TimelineClip, VolumePoint } from '../types';
import { VX } from '../vx';

const VOL_MIN_DB = -40;
const VOL_MAX_DB = 6;
const RANGE = VOL_MAX_DB - VOL_MIN_DB;
/** Pixels that the line keeps from the top and the bottom of its box. */
const EDGE = 5;
const APART = 0.01;

const baseDb = (volume = 1) => (volume > 0 ? gainToDb(volume) : -100);

function yOf(db: number, height: number): number {
  return EDGE + (1 - (clamp(db, VOL_MIN_DB, VOL_MAX_DB) - VOL_MIN_DB) / RANGE) * (height - 2 * EDGE);
}

function dbOf(y: number, height: number): number {
  return clamp(VOL_MIN_DB + (1 - (y - EDGE) / (height - 2 * EDGE)) * RANGE, VOL_MIN_DB, VOL_MAX_DB);
}

function hasLine(kind: ItemKind, item: TimelineClip | SoundItem): boolean {
  if (kind === 'audio') return true;
  const clip = item as TimelineClip;
  const media = mediaOf(clip);
  return (
    isSelected(kind, clip.id) &&
    media?.kind === 'video' &&
    media.hasAudio &&
    !clip.mute &&
    linkedSounds(clip).length === 0
  );
}

/** The volume line over an item's box of this size; `offset` is the item's time at the left edge. */
export function volumeLineSvg(
  kind: ItemKind,
  item: TimelineClip | SoundItem,
  width: number,
  height: number,
  offset = 0,
): TemplateResult | null {
  if (!hasLine(kind, item)) return null;
  const base = baseDb(item.volume);
  const points = (item.vk ?? []).map(({ t, v }) => [(t - offset) * VX.pps, yOf(v + base, height)] as const);
  const first = points[0]?.[1] ?? yOf(base, height);
  const last = points.at(-1)?.[1] ?? first;
  const path = [[0, first], ...points, [width, last]].map(
    ([x = 0, y = 0]) => `${x.toFixed(1)},${y.toFixed(1)}`,
  );
  const line = `M${path.join('L')}`;
  const remove = (at: number) => (event: Event) => {
    event.stopPropagation();
    removePoint(item, at);
  };
  return html`<svg class="vvol" aria-hidden="true" data-offset=${offset}>
    <path class="hit" d=${line}></path><path d=${line}></path>
    ${points.map(([x, y], i) => svg`<circle class="vvp" data-k=${i} cx=${x.toFixed(1)} cy=${y.toFixed(1)} r="4" @dblclick=${remove(i)}></circle>`)}
  </svg>`;
}

function removePoint(item: TimelineClip | SoundItem, at: number): void {
  edit(() => {
    const left = (item.vk ?? []).filter((_, i) => i !== at);
    if (left.length > 0) item.vk = left;
    else delete item.vk;
  });
}

export function removeVolumePoints(item: TimelineClip | SoundItem): void {
  edit(() => {
    delete item.vk;
  });
}

function tell(event: PointerEvent, db: number, signed = true): void {
  const tip = byId('vVolTip');
  tip.hidden = false;
  tip.textContent = `${signed && db > 0 ? '+' : ''}${db.toFixed(1)} dB`;
  tip.style.left = `${event.clientX + 12}px`;
  tip.style.top = `${event.clientY - 28}px`;
}

/** Moves one point; the others stay in order around it. */
function pointDrag(
  item: TimelineClip | SoundItem,
  point: VolumePoint,
  length: number,
  box: { time(event: PointerEvent): number; db(event: PointerEvent): number },
) {
  const points = item.vk ?? [];
  const at = points.indexOf(point);
  // A silent sound has no level to count from: the point would be a hundred decibels too loud once there is one again.
  const base = item.volume > 0 ? baseDb(item.volume) : 0;
  const low = at > 0 ? (points[at - 1]?.t ?? 0) + APART : 0;
  const high = at < points.length - 1 ? (points[at + 1]?.t ?? length) - APART : length;
  return (event: PointerEvent) => {
    const level = box.db(event);
    point.t = clamp(box.time(event), low, high);
    point.v = Math.round((level - base) * 10) / 10;
    tell(event, point.v + base);
  };
}

/** Moves the whole line: all its points, or the item's volume when it has none. */
function lineDrag(item: TimelineClip | SoundItem, pressed: PointerEvent, height: number) {
  // From where the line is seen, or a silent sound could never be heard again.
  const start = Math.max(VOL_MIN_DB, baseDb(item.volume));
  const points = item.vk?.map((point) => ({ ...point }));
  return (event: PointerEvent) => {
    const pixels = pressed.clientY - event.clientY;
    const delta = (pixels / (height - 2 * EDGE)) * RANGE * (event.shiftKey ? 0.15 : 0.5);
    if (points) {
      item.vk = points.map(({ t, v }) => ({ t, v: clamp(v + delta, -46, VOL_MAX_DB) }));
      tell(event, delta);
    } else {
      item.volume = clamp(dbToGain(start + delta), 0, 2);
      tell(event, baseDb(item.volume));
    }
  };
}

/** Takes a press on the volume line or one of its points; none when the press was elsewhere. */
export function volumeDragStart(
  event: PointerEvent,
  kind: ItemKind,
  item: TimelineClip | SoundItem,
): TimelineGesture | null {
  const target = event.target instanceof Element ? event.target.closest('.vvp,.hit') : null;
  const line = target?.closest<SVGSVGElement>('.vvol');
  if (!target || !line) return null;
  const before = takeSnapshot();
  const { left, top, height } = line.getBoundingClientRect();
  const offset = Number(line.dataset['offset']) || 0;
  const box = {
    time: (at: PointerEvent) => (at.clientX - left) / VX.pps + offset,
    db: (at: PointerEvent) => dbOf(at.clientY - top, height),
  };
  const length = itemLength(kind, item as SoundItem);
  let point = target.matches('.vvp') ? item.vk?.[Number((target as SVGElement).dataset['k'])] : undefined;
  if (!point && (event.ctrlKey || event.metaKey)) {
    const t = clamp(box.time(event), 0, length);
    point = { t, v: volumeDbAt(item.vk, t) };
    item.vk = [...(item.vk ?? []), point].sort((a, b) => a.t - b.t);
    renderTimeline();
  }
  const move = point ? pointDrag(item, point, length, box) : lineDrag(item, event, height);
  const close = () => {
    byId('vVolTip').hidden = true;
  };
  return {
    move(now) {
      move(now);
      renderTimeline();
    },
    end() {
      close();
      endGesture(before);
      renderInspector();
    },
    cancel() {
      close();
      applySnapshot(before);
      renderTimeline();
    },
  };
}
