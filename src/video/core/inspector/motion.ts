/** Where an item stands and how it moves: its fields, keyframes, turns and slow zooms. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { icon } from '../../../shell';
import { editInFrame } from '../edit/follow-frame';
import { itemStart, mediaOf } from '../items';
import { vSeek } from '../playhead';
import { keyframeAt, kfValue, setKf, xfAt } from '../time';
import type { ClipTransform, KeyframeProp, TextItem, TextTransform, TimelineClip } from '../types';
import { fmtDegrees, fmtPercent, fmtSigned, sliderField } from './fields';
import { inspected, lengthOf, playheadIn } from './inspected';

type Moving = TimelineClip | TextItem;

/** The sliders that keyframes can move, and that follow the playhead. */
export const MOVED: readonly {
  prop: keyof TextTransform;
  label: string;
  min: number;
  max: number;
  step: number;
  text(value: number): string;
}[] = [
  { prop: 'x', label: 'Position X', min: -1, max: 1, step: 0.005, text: fmtSigned },
  { prop: 'y', label: 'Position Y', min: -1, max: 1, step: 0.005, text: fmtSigned },
  { prop: 'scale', label: 'Size', min: 0.05, max: 4, step: 0.01, text: fmtPercent },
  { prop: 'rot', label: 'Rotation', min: -180, max: 180, step: 0.5, text: fmtDegrees },
  { prop: 'opacity', label: 'Opacity', min: 0, max: 1, step: 0.01, text: fmtPercent },
];

/** A time counted from the start of an item, clear of the keyframe that the playhead stands on. */
const BESIDE = 0.001;
/** A first keyframe later than this gets one at the start, so that the item stands still until then. */
const STILL_FROM = 0.05;
const SLOW_ZOOM = 1.18;

/** The Position and animation block, as it stands at a time counted from the item's start. */
export function transformFields(item: Moving, local = inspected().local): TemplateResult {
  const xf = xfAt(item, local);
  const clip = item as TimelineClip;
  const hasPicture = mediaOf(clip) !== undefined;
  return html`${MOVED.map(({ prop, label, min, max, step, text }) =>
    sliderField(`xf.${prop}`, label, min, max, step, xf[prop], text(xf[prop]), prop, item, local),
  )}
    <div class="btnrow fill">
      <button class="btn step" title="Previous keyframe" aria-label="Previous keyframe"
        ?disabled=${nextKeyframe(-1) === undefined} @click=${() => toKeyframe(-1)}>${icon('chevl')}</button>
      <button class="btn step" title="Next keyframe" aria-label="Next keyframe"
        ?disabled=${nextKeyframe(1) === undefined} @click=${() => toKeyframe(1)}>${icon('chevr')}</button>
      <button class="btn" ?disabled=${!isMoving(item)} @click=${clearKeyframes}>Clear keyframes</button>
    </div>
    ${
      hasPicture
        ? html`<div class="btnrow fill">
            <button class="btn" @click=${() => zoomSlowly(1, SLOW_ZOOM)}>Zoom in slowly</button>
            <button class="btn" @click=${() => zoomSlowly(SLOW_ZOOM, 1)}>Zoom out slowly</button>
          </div>
          <div class="btnrow fill">
            <button class="btn" title="Turn the picture 90° to the left" @click=${() => turn(270)}>${icon('turnl')}90°</button>
            <button class="btn" title="Turn the picture 90° to the right" @click=${() => turn(90)}>${icon('turnr')}90°</button>
            <button class="btn ${clip.flipH ? 'on' : ''}" title="Mirror left to right" aria-label="Mirror left to right"
              aria-pressed=${String(Boolean(clip.flipH))} @click=${() => flip('flipH')}>${icon('flipx')}</button>
            <button class="btn ${clip.flipV ? 'on' : ''}" title="Flip upside down" aria-label="Flip upside down"
              aria-pressed=${String(Boolean(clip.flipV))} @click=${() => flip('flipV')}>${icon('flipy')}</button>
          </div>`
        : nothing
    }`;
}

const isMoving = ({ kf }: Moving) => Object.values(kf ?? {}).some((keys) => keys && keys.length > 0);

function editItem(change: (item: Moving, local: number) => unknown): void {
  const { item, local } = inspected();
  if (item) editInFrame(() => change(item as Moving, local));
}

/** The base value of what a keyframe moves: of the transform, or of a mask's centre. */
function baseValue(item: Moving, prop: KeyframeProp): number {
  const mask = (item as TimelineClip).mask;
  if (prop === 'mx') return mask?.x ?? 0;
  if (prop === 'my') return mask?.y ?? 0;
  return item.xf[prop];
}

/** Sets a keyframe at the playhead, or removes the one that stands there. */
export function toggleKeyframe(prop: KeyframeProp): void {
  editItem((item, local) => {
    // From now on it moves as its keyframes are set, one by one.
    delete (item as TimelineClip).motion;
    const keys = item.kf?.[prop] ?? [];
    const at = keyframeAt(keys, local);
    if (at >= 0) {
      keys.splice(at, 1);
      if (keys.length === 0) delete item.kf[prop];
      return;
    }
    const value = kfValue(item, prop, local, baseValue(item, prop));
    if (keys.length === 0 && local > STILL_FROM) setKf(item, prop, 0, value);
    setKf(item, prop, local, value);
  });
}

/** The timeline time of the keyframe before or after the playhead. */
function nextKeyframe(direction: 1 | -1): number | undefined {
  const { ref, item } = inspected();
  if (!ref || !item || ref.kind === 'tr') return undefined;
  const now = playheadIn(ref, item);
  const ahead = Object.values((item as Moving).kf ?? {})
    .flatMap((keys) => keys.map(({ t }) => (t - now) * direction))
    .filter((distance) => distance > BESIDE);
  return ahead.length > 0 ? itemStart(ref.kind, item) + now + Math.min(...ahead) * direction : undefined;
}

function toKeyframe(direction: 1 | -1): void {
  const t = nextKeyframe(direction);
  if (t !== undefined) vSeek(t, true);
}

/** The item, and its mask, stay where they are now. */
function clearKeyframes(): void {
  editItem((item, local) => {
    const { crop: _, ...place } = xfAt(item, local);
    const { mask } = item as TimelineClip;
    if (mask) {
      mask.x = kfValue(item, 'mx', local, mask.x);
      mask.y = kfValue(item, 'my', local, mask.y);
    }
    Object.assign(item.xf as ClipTransform, place);
    item.kf = {};
    delete (item as TimelineClip).motion;
  });
}

function turn(degrees: number): void {
  editItem((item) => {
    const clip = item as TimelineClip;
    clip.turn = ((clip.turn ?? 0) + degrees) % 360;
    if (clip.turn === 0) delete clip.turn;
  });
}

function flip(way: 'flipH' | 'flipV'): void {
  editItem((item) => {
    const clip = item as TimelineClip;
    if (clip[way]) delete clip[way];
    else clip[way] = true;
  });
}

function zoomSlowly(from: number, to: number): void {
  const { ref, item: shown } = inspected();
  const length = ref && shown ? lengthOf(ref, shown) : 0;
  editItem((item) => {
    const size = item.xf.scale || 1;
    item.kf ??= {};
    item.kf.scale = [
      { t: 0, v: from * size, e: 'linear' },
      { t: length, v: to * size, e: 'linear' },
    ];
  });
}
