/** Dragging files from the bin onto the timeline. */
import { byId, type Close, listen, queryAll } from '../../../shell';
import { editMainTrack } from '../edit/follow-clips';
import { newClip } from '../items';
import { vSelect } from '../selection';
import { itemDur, v1Starts } from '../time';
import type { MediaRecord } from '../types';
import { nextItemId, normItem, VX } from '../vx';
import { lanesInWindow, SCROLL_ZONE, scrollStep } from './edge-scroll';
import type { Lane } from './lanes';
import { pointerX, rowAt } from './place';
import { snapTime } from './snap';

const GHOST_BESIDE = 10;
/** Pixels before a press on a file becomes a drag. */
const SLACK = 4;

/** Sounds go onto sound lanes, pictures onto those of clips. */
function takes({ kind }: Lane, media: MediaRecord): boolean {
  return kind !== 'text' && (kind === 'audio') === (media.kind === 'audio');
}

/** Puts a file on a lane at a time; answers `false` where it doesn't go. Takes no undo step. */
export function dropMedia(media: MediaRecord, on: Lane, t: number): boolean {
  const { kind, lane } = on;
  if (!takes(on, media) || kind === 'text') return false;
  if (kind === 'audio') {
    const range = { mediaId: media.id, start: t, in: 0, out: media.duration };
    const sound = normItem({ ...range, id: nextItemId(), lane }, 'audio');
    VX.audio.push(sound);
    vSelect({ kind, id: sound.id });
    return true;
  }
  if (kind === 'ovl') {
    const clip = Object.assign(newClip(media, 'ovl'), { start: t, lane });
    VX.ovl.push(clip);
    vSelect({ kind, id: clip.id });
    return true;
  }
  const starts = v1Starts();
  const before = VX.v1.findIndex((clip, i) => starts[i] + itemDur(clip) / 2 > t);
  const clip = newClip(media, 'v1');
  VX.v1.splice(before < 0 ? VX.v1.length : before, 0, clip);
  vSelect({ kind, id: clip.id });
  return true;
}

/** The lane under the pointer, unless something else lies over it or it is scrolled out of view. */
function laneUnder(event: PointerEvent): Lane | null {
  const under = document.elementFromPoint(event.clientX, event.clientY);
  return under?.closest('#vInner') ? rowAt(event) : null;
}

/** How far the pointer is into the zones at the edges, as long as it is over the lanes: it comes from outside. */
function pastZone({ clientX, clientY }: PointerEvent): { x: number; y: number } {
  const { left, right, top, bottom } = lanesInWindow();
  if (clientX < left || clientX > right || clientY < top || clientY > bottom) return { x: 0, y: 0 };
  const past = (at: number, low: number, high: number) =>
    Math.min(0, at - low - SCROLL_ZONE) + Math.max(0, at - high + SCROLL_ZONE);
  return { x: past(clientX, left, right), y: past(clientY, top, bottom) };
}

/** Lights up the lane that would take the file. */
function showTarget(media: MediaRecord, lane: Lane | null): void {
  const chosen = lane && takes(lane, media) ? `[data-kind="${lane.kind}"][data-lane="${lane.lane}"]` : null;
  for (const row of queryAll('#vInner .vrow')) {
    row.toggleAttribute('data-drop', chosen !== null && row.matches(chosen));
  }
}

function pressFile(pressed: PointerEvent): void {
  const target = pressed.target as Element;
  const entry = target.closest<HTMLElement>('.vmedia');
  const media = [...VX.media.values()].find(({ id }) => String(id) === entry?.dataset['mid']);
  // Fingers scroll the bin; its buttons are always shown to them.
  if (pressed.button !== 0 || pressed.pointerType === 'touch') return;
  if (!media || media.missing) return;
  // The buttons cover much of a file: it is dragged by them, too.
  pressed.preventDefault();

  const ghost = document.createElement('div');
  ghost.className = 'vghost';
  ghost.textContent = media.name;
  let moved = false;
  let last = pressed;
  /** The next step of scrolling, while there is one. */
  let step = 0;
  const stop: Close[] = [() => cancelAnimationFrame(step)];
  const scrollAtEdge = () => {
    step = 0;
    const { x, y } = pastZone(last);
    if (x === 0 && y === 0) return;
    if (scrollStep(x, y)) showTarget(media, laneUnder(last));
    step = requestAnimationFrame(scrollAtEdge);
  };
  const end = () => {
    ghost.remove();
    showTarget(media, null);
    for (const close of stop) close();
  };
  const move = (event: PointerEvent) => {
    moved ||= Math.hypot(event.clientX - pressed.clientX, event.clientY - pressed.clientY) > SLACK;
    if (!moved) return;
    ghost.style.left = `${event.clientX + GHOST_BESIDE}px`;
    ghost.style.top = `${event.clientY + GHOST_BESIDE}px`;
    if (!ghost.isConnected) document.body.append(ghost);
    showTarget(media, laneUnder(event));
    last = event;
    if (step === 0) scrollAtEdge();
  };
  stop.push(
    listen(window, 'pointermove', move),
    listen(window, 'pointercancel', end),
    listen(
      window,
      'keydown',
      (event) => {
        if (event.key !== 'Escape') return;
        event.stopImmediatePropagation();
        end();
      },
      { capture: true },
    ),
    listen(window, 'pointerup', (event) => {
      end();
      const lane = moved ? laneUnder(event) : null;
      if (!lane) return;
      const t = Math.max(0, snapTime(pointerX(event) / VX.pps, null, event.altKey));
      editMainTrack(() => dropMedia(media, lane, t));
    }),
  );
}

export function initBinInput(): void {
  listen(byId('vBin'), 'pointerdown', pressFile);
}
