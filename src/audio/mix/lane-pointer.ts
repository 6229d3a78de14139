/** The pointer and the keys on a lane: moving and trimming its clip, drawing its volume line, setting the cursor. */
import { capturePointer, clamp, formatTime, showContextMenu } from '../../shell';
import { heardChange, removeTrack } from './commands';
import { type ClipPlace, moveClip, movePoint, trimClip } from './lane-drag';
import { volumeLineSpan } from './lane-drawing';
import { drawMix } from './operations';
import { playFrom } from './playback';
import { clipEnd, type MixTrack, mixRate } from './state';
import { mixSampleToX, mixXToSample } from './timeline';
import { trackMenu } from './track-menu';
import { formatDb } from './track-text';
import { ENV_MIN_DB, envelopeDbAt, envelopeDbToY, envelopeYToDb } from './volume-line';

type Mode = 'in' | 'out' | 'move' | 'seek' | 'env';

interface MixDrag {
  /** None while only the cursor is being set. */
  track: MixTrack | null;
  lane: HTMLCanvasElement;
  mode: Mode;
  x: number;
  start: ClipPlace;
  /** The volume line as it was. */
  env: MixTrack['env'];
  /** Far enough from where it began to be no click. */
  moved: boolean;
  /** The point of the volume line that is held. */
  point: number;
}

const REACH = 7;
const TOUCH_REACH = 16;
const CLICK = 3;
const REMOVE_REACH = 10;
/** How far the arrow keys move a clip, in seconds; with Shift the larger one. */
const NUDGE = 0.1;
const BIG_NUDGE = 1;

let mixDrag: MixDrag | null = null;

export function isLaneDragged(): boolean {
  return mixDrag !== null;
}

/** The pointer in the lane, in CSS pixels. */
function placeIn(lane: Element, event: MouseEvent): { x: number; y: number } {
  const box = lane.getBoundingClientRect();
  return { x: clamp(event.clientX - box.left, 0, box.width), y: event.clientY - box.top };
}

/** The source position under `x`. */
function sourceAt(track: MixTrack, x: number): number {
  return clamp(Math.round(track.in + mixXToSample(x) - track.offset), track.in, track.out);
}

function levelAt(lane: HTMLElement, y: number): number {
  return envelopeYToDb(y, ...volumeLineSpan(lane.clientHeight));
}

/** The nearest point of the volume line within a distance on the screen; -1 when there is none. */
function pointNear(track: MixTrack, lane: HTMLElement, x: number, y: number, reach: number): number {
  let nearest = -1;
  let least = reach;
  (track.env ?? []).forEach(([position, level], index) => {
    const pointX = mixSampleToX(track.offset + position - track.in);
    const pointY = envelopeDbToY(level, ...volumeLineSpan(lane.clientHeight));
    const distance = Math.hypot(pointX - x, pointY - y);
    if (distance > least) return;
    least = distance;
    nearest = index;
  });
  return nearest;
}

function modeAt(track: MixTrack, x: number, reach: number): Mode {
  const left = mixSampleToX(track.offset);
  const right = mixSampleToX(clipEnd(track));
  if (x < left - reach || x > right + reach) return 'seek';
  if (Math.abs(x - left) <= reach) return 'in';
  return Math.abs(x - right) <= reach ? 'out' : 'move';
}

function isInside(track: MixTrack, x: number): boolean {
  return x > mixSampleToX(track.offset) && x < mixSampleToX(clipEnd(track));
}

/** Takes the point under the pointer, or puts a new one there. */
function holdPoint(track: MixTrack, lane: HTMLElement, x: number, y: number, reach: number): number {
  const near = pointNear(track, lane, x, y, reach);
  if (near >= 0) return near;
  const position = sourceAt(track, x);
  const level = track.env?.length ? envelopeDbAt(track, position) : levelAt(lane, y);
  const line = track.env ?? [];
  const at = line.findIndex(([other]) => other > position);
  const index = at < 0 ? line.length : at;
  track.env = line.toSpliced(index, 0, [position, level]);
  return index;
}

export function onLanePointerDown(event: PointerEvent, track: MixTrack): void {
  if (event.button !== 0) return;
  // A second finger: what the first one has changed was no wish.
  dropLaneDrag();
  const lane = event.currentTarget as HTMLCanvasElement;
  capturePointer(lane, event);
  const { x, y } = placeIn(lane, event);
  const reach = event.pointerType === 'touch' ? TOUCH_REACH : REACH;
  const drawsLine = track.envShow && isInside(track, x);
  const mode = drawsLine ? 'env' : modeAt(track, x, reach);
  const { offset, in: first, out, env } = track;
  mixDrag = {
    track: mode === 'seek' ? null : track,
    lane,
    mode,
    x,
    start: { offset, in: first, out },
    env,
    moved: drawsLine,
    point: drawsLine ? holdPoint(track, lane, x, y, reach + 2) : -1,
  };
  if (mode === 'move') lane.style.cursor = 'grabbing';
  drawMix();
}

export function onLanePointerMove(event: PointerEvent, hovered: MixTrack): void {
  const lane = event.currentTarget as HTMLCanvasElement;
  const { x, y } = placeIn(lane, event);
  if (!mixDrag) {
    const cursors = { in: 'ew-resize', out: 'ew-resize', move: 'grab', seek: 'text', env: 'pointer' };
    lane.style.cursor = cursors[hovered.envShow && isInside(hovered, x) ? 'env' : modeAt(hovered, x, REACH)];
    return;
  }
  const { track, mode, start } = mixDrag;
  if (!mixDrag.moved && Math.abs(x - mixDrag.x) <= CLICK) return;
  mixDrag.moved = true;
  if (!track) return;
  const shift = Math.round(mixXToSample(x) - mixXToSample(mixDrag.x));
  if (mode === 'env') dragPoint(track, lane, x, y);
  else if (mode === 'move') moveClip(track, start, shift);
  else if (mode !== 'seek') trimClip(track, mode, start, shift);
  drawMix();
}

function dragPoint(track: MixTrack, lane: HTMLElement, x: number, y: number): void {
  if (!mixDrag || !track.env) return;
  track.env = movePoint(track.env, mixDrag.point, [sourceAt(track, x), levelAt(lane, y)], track);
  const [position, level] = track.env[mixDrag.point]!;
  const time = formatTime((track.offset + position - track.in) / mixRate());
  lane.title = level <= ENV_MIN_DB ? `Silent at ${time}` : `${formatDb(level)} at ${time}`;
}

export function onLanePointerUp(event: PointerEvent): void {
  const drag = mixDrag;
  if (!drag) return;
  mixDrag = null;
  drag.lane.style.cursor = '';
  drag.lane.title = '';
  if (!drag.moved || !drag.track) playFrom(mixXToSample(placeIn(drag.lane, event).x));
  else heardChange();
}

/** A second finger came, or a menu: the clip goes back to where it was. */
export function dropLaneDrag(): void {
  if (!mixDrag) return;
  const { track, start, env } = mixDrag;
  if (track) Object.assign(track, start, { env });
  mixDrag = null;
}

/** A finger scrolls after all. */
export function onLanePointerCancel(): void {
  dropLaneDrag();
  drawMix();
}

export function onLaneDoubleClick(event: MouseEvent, track: MixTrack): void {
  if (!track.envShow || !track.env) return;
  const lane = event.currentTarget as HTMLCanvasElement;
  const { x, y } = placeIn(lane, event);
  const near = pointNear(track, lane, x, y, REMOVE_REACH);
  if (near < 0) return;
  const rest = track.env.toSpliced(near, 1);
  track.env = rest.length > 0 ? rest : null;
  heardChange();
}

/** The menu under the track's dots, where a finger rests or the right button is pressed. */
export function onLaneMenu(event: MouseEvent, track: MixTrack): void {
  event.preventDefault();
  dropLaneDrag();
  showContextMenu(trackMenu(track), event.clientX, event.clientY);
}

/** On the lane that has the focus, the arrow keys move the clip and Delete takes the track away. */
export function onLaneKey(event: KeyboardEvent, track: MixTrack): void {
  if (event.key === 'Delete' || event.key === 'Backspace') {
    event.preventDefault();
    removeTrack(track);
    return;
  }
  const direction = { ArrowLeft: -1, ArrowRight: 1 }[event.key];
  if (!direction || event.ctrlKey || event.metaKey || event.altKey) return;
  event.preventDefault();
  const seconds = direction * (event.shiftKey ? BIG_NUDGE : NUDGE);
  track.offset = Math.max(0, track.offset + Math.round(seconds * mixRate()));
  heardChange();
}
