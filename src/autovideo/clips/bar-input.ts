/** Drawing, moving and trimming clips on the bars, by mouse, finger and keys. */
import { byId, capturePointer, clamp, drawView, holdKeys, listen } from '../../shell';
import { drawBars, nearStrip, type Strip, wholeStrip } from './bar-drawing';
import { previewTime, seekPreview } from './preview';
import { ckSaveSoon } from './saved';
import { speechSegments } from './segments';
import { ckRenderList, ckSelect, rebuildPreview } from './select';
import { CK, clipOf, selectedClip, sourceSeconds } from './state';
import type { ClipRecord } from './types';

/** How near to an edge a press takes it, and how near to speech an edge snaps. */
const REACH_PX = 8;
const FINGER_PX = 16;
/** Less than this isn't meant as a drag. */
const STILL_PX = 3;
const LEAST_MOVE = 0.15;
export const SHORTEST = 1;

type Edge = 's' | 'e';

/** Moves an edge as far as the clip stays long enough and inside the video. */
export function setEdge(clip: ClipRecord, edge: Edge, t: number): void {
  const all = sourceSeconds();
  clip[edge] = edge === 's' ? clamp(t, 0, clip.e - SHORTEST) : clamp(t, clip.s + SHORTEST, all);
  delete clip.thumb;
}

/** The nearest beginning or end of speech within reach. */
function snapped(t: number, reach: number): number {
  if (!CK.an) return t;
  let best = t;
  let least = reach;
  for (const { s, e } of speechSegments(CK.an)) {
    for (const edge of [s, e]) {
      if (Math.abs(edge - t) >= least) continue;
      least = Math.abs(edge - t);
      best = edge;
    }
  }
  return best;
}

interface Drag {
  /** Answers which clip it has changed. */
  move(t: number, event: PointerEvent): ClipRecord | null;
}

let dragging = false;

/** What changes while the pointer moves; the list's pictures wait. */
function showChange(clip: ClipRecord, keepNear = true): void {
  drawView('clips');
  drawBars({ keepNear });
  seekPreview(clamp(previewTime(), 0, clip.e - clip.s));
}

const changeFor = (strip: Strip, width: number) => {
  const perPixel = (strip.to - strip.from) / width;
  const place = (t: number, { altKey }: PointerEvent) => (altKey ? t : snapped(t, REACH_PX * perPixel));
  return { perPixel, place };
};

function edgeDrag(clip: ClipRecord, edge: Edge, place: (t: number, event: PointerEvent) => number): Drag {
  return {
    move(t, event) {
      setEdge(clip, edge, place(t, event));
      return clip;
    },
  };
}

function moveDrag(clip: ClipRecord, from: number): Drag {
  const { s, e } = clip;
  return {
    move(t) {
      const by = clamp(t - from, -s, sourceSeconds() - e);
      Object.assign(clip, { s: s + by, e: e + by });
      delete clip.thumb;
      return clip;
    },
  };
}

function newDrag(from: number, place: (t: number, event: PointerEvent) => number): Drag {
  let clip: ClipRecord | null = null;
  return {
    move(t, event) {
      const [a, b] = [place(from, event), place(clamp(t, 0, sourceSeconds()), event)];
      const [s, e] = a < b ? [a, b] : [b, a];
      if (e - s < SHORTEST) return clip;
      if (!clip) {
        clip = addOwnClip(s, e);
        CK.sel = clip.id;
        seekPreview(0);
      }
      return Object.assign(clip, { s, e });
    },
  };
}

/** A clip of the user's own; not yet selected. */
export function addOwnClip(s: number, e: number): ClipRecord {
  const own = CK.clips.filter(({ manual }) => manual).length;
  CK.clips.push({ id: CK.nextId++, s, e, score: 0, reasons: [], title: `My clip ${own + 1}`, manual: true });
  return CK.clips.at(-1)!;
}

function begin(strip: Strip, event: PointerEvent): void {
  const canvas = byId(strip.id);
  const { left, width } = canvas.getBoundingClientRect();
  if (event.button !== 0 || dragging || !CK.media || width === 0) return;
  const { perPixel, place } = changeFor(strip, width);
  const timeAt = ({ clientX }: PointerEvent) => strip.from + (clientX - left) * perPixel;
  const from = timeAt(event);
  const before = { clips: structuredClone(CK.clips), sel: CK.sel, nextId: CK.nextId };
  const time = previewTime();
  const drag = gestureAt(from, event, perPixel, place);
  let moved = false;
  dragging = true;
  capturePointer(canvas, event);
  const end = (cancelled: boolean) => {
    for (const stop of listening) stop();
    dragging = false;
    if (cancelled) Object.assign(CK, before);
    // The press alone may have selected another clip.
    if (cancelled || moved) {
      ckSelect(CK.sel, true);
      ckRenderList();
    }
    if (cancelled) seekPreview(time);
    if (moved) ckSaveSoon();
  };
  const listening = [
    listen(canvas, 'pointermove', (at) => {
      const t = timeAt(at);
      moved ||= Math.abs(at.clientX - event.clientX) >= STILL_PX && Math.abs(t - from) >= LEAST_MOVE;
      const changed = moved ? drag.move(t, at) : null;
      // The close-up follows what is done above it, but mustn't run away from a pointer on itself.
      if (changed) showChange(changed, strip.id === 'ckNear');
    }),
    listen(canvas, 'pointerup', () => end(false)),
    // A finger that goes up or down scrolls.
    listen(canvas, 'pointercancel', () => end(true)),
    holdKeys(() => end(true)),
  ];
}

function edgeAt(t: number, reach: number): Edge | null {
  const selected = selectedClip();
  if (!selected) return null;
  const [toStart, toEnd] = [Math.abs(t - selected.s), Math.abs(t - selected.e)];
  if (Math.min(toStart, toEnd) > reach) return null;
  return toStart < toEnd ? 's' : 'e';
}

function gestureAt(
  t: number,
  { pointerType }: PointerEvent,
  perPixel: number,
  place: (t: number, event: PointerEvent) => number,
): Drag {
  const edge = edgeAt(t, perPixel * (pointerType === 'touch' ? FINGER_PX : REACH_PX));
  const selected = selectedClip();
  if (selected && edge) return edgeDrag(selected, edge, place);
  const [pressed] = CK.clips.filter(({ s, e }) => t >= s && t <= e).sort((a, b) => a.e - a.s - (b.e - b.s));
  if (!pressed) return newDrag(t, place);
  if (pressed.id !== CK.sel) ckSelect(pressed.id);
  seekPreview(t - pressed.s);
  return moveDrag(pressed, t);
}

const KEY_STEP = 0.1;

/** The handles move by arrow keys, a second at a time with Shift. */
export function onHandleKey(event: KeyboardEvent): void {
  const edge = (event.target as HTMLElement).dataset['edge'] as Edge | undefined;
  const way = { ArrowLeft: -1, ArrowRight: 1, ArrowDown: -1, ArrowUp: 1 }[event.key];
  const clip = clipOf(CK.sel);
  if (!edge || !way || !clip) return;
  event.preventDefault();
  event.stopPropagation();
  setEdge(clip, edge, clip[edge] + way * (event.shiftKey ? 1 : KEY_STEP));
  edgesChanged(clip);
}

/** After an edge was typed or moved by keys. */
export function edgesChanged(clip: ClipRecord): void {
  rebuildPreview();
  showChange(clip);
  ckRenderList();
  ckSaveSoon();
}

const stripOf = ({ currentTarget }: Event) =>
  (currentTarget as HTMLElement).id === 'ckBar' ? wholeStrip() : nearStrip();

export const pressBar = (event: PointerEvent) => begin(stripOf(event), event);

/** Near the selected clip's edges the pointer says that they can be dragged. */
export function hoverBar(event: PointerEvent): void {
  if (dragging) return;
  const canvas = event.currentTarget as HTMLElement;
  const { left, width } = canvas.getBoundingClientRect();
  const { from, to } = stripOf(event);
  const perPixel = (to - from) / width;
  const edge = edgeAt(from + (event.clientX - left) * perPixel, REACH_PX * perPixel);
  canvas.style.cursor = edge ? 'ew-resize' : '';
}
