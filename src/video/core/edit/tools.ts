/** The trimming tools: they change a cut or a clip's source without changing the rest of the edit. */
import { html, render } from 'lit-html';
import { byId, clamp, icon, showToast } from '../../../shell';
import { isPictureKind, itemLength, itemStart, linkedSounds, sourceLength } from '../items';
import type { TimelineGesture } from '../operations';
import { vSeek } from '../playhead';
import { itemDur } from '../time';
import { changeOnMove } from '../timeline/change';
import { pointerX } from '../timeline/place';
import type { AnyItem, ItemKind, MainClip, SoundItem, TimelineClip, TimelineTool } from '../types';
import { VX } from '../vx';
import { SourceEdge } from './edge';
import { isStill } from './pieces';

const TOOLS: readonly { id: TimelineTool; icon: string; title: string }[] = [
  { id: 'select', icon: 'tsel', title: 'Select and move (V)' },
  { id: 'roll', icon: 'troll', title: 'Roll: move a cut between two clips (R)' },
  { id: 'slip', icon: 'tslip', title: 'Slip: change which part of a clip plays (Y)' },
  { id: 'slide', icon: 'tslide', title: 'Slide: move a clip between its neighbours (U)' },
];

/** Pixels before a press becomes a drag. */
const SLACK = 2;
const SHORTEST = 0.1;
const SHORTEST_PHOTO = 0.3;

export function vSetTool(tool: TimelineTool): void {
  VX.tool = tool;
  byId('vInner').dataset['tool'] = tool;
  drawTools();
}

export function drawTools(): void {
  render(
    TOOLS.map(
      ({ id, icon: name, title }) =>
        html`<button title=${title} aria-label=${title} aria-pressed=${VX.tool === id} @click=${() => vSetTool(id)}>${icon(name)}</button>`,
    ),
    byId('vTools'),
  );
}

/** Applies a drag by the timeline seconds that the pointer has travelled; `alone` leaves linked sounds as they are. */
type ToolChange = (seconds: number, alone: boolean) => void;

/** Moves the cut after `left` and before `right`, or two cuts with a clip between them. */
function moveCut(left: MainClip, right: MainClip): ToolChange {
  const before = new SourceEdge(left, 'r');
  const after = new SourceEdge(right, 'l');
  const shortest = isStill(right) ? SHORTEST_PHOTO : SHORTEST;
  const [first, second] = [before.room(SHORTEST), after.room(shortest)];
  return (seconds, alone) => {
    const moved = clamp(
      seconds,
      -Math.min(first.shorter, second.longer),
      Math.min(first.longer, second.shorter),
    );
    before.grow(moved, SHORTEST, alone);
    after.grow(-moved, shortest, alone);
    vSeek(itemStart('v1', VX.v1[VX.v1.indexOf(left) + 1] ?? right));
  };
}

/** Shows another part of a clip's source in the same place. */
function slip(kind: ItemKind, clip: TimelineClip | SoundItem): ToolChange {
  const { in: from, out } = clip;
  const speed = ('speed' in clip && clip.speed) || 1;
  // Dragged to the right, the picture's earlier moments come in; backwards, the later ones.
  const way = 'rev' in clip && clip.rev ? 1 : -1;
  const sounds = isPictureKind(kind)
    ? linkedSounds(clip as TimelineClip).map((sound) => ({ sound, from: sound.in, out: sound.out }))
    : [];
  return (seconds) => {
    clip.in = clamp(from + way * seconds * speed, 0, Math.max(0, sourceLength(clip) - (out - from)));
    clip.out = clip.in + out - from;
    for (const linked of sounds) {
      const change = Math.max(clip.in - from, -linked.from);
      linked.sound.in = linked.from + change;
      linked.sound.out = Math.min(linked.out + change, sourceLength(linked.sound));
    }
    const start = itemStart(kind, clip as AnyItem);
    vSeek(clamp(VX.time, start, start + itemLength(kind, clip as AnyItem) - 0.001));
  };
}

/** What a press with the current tool changes. */
function changeFor(kind: ItemKind, item: AnyItem, x: number): ToolChange | null {
  if (VX.tool === 'slip') {
    if (kind === 'text' || ('link' in item && item.link !== undefined)) return null;
    const clip = item as TimelineClip | SoundItem;
    return isStill(clip) ? null : slip(kind, clip);
  }
  if (kind !== 'v1') return null;
  const clip = item as MainClip;
  const at = VX.v1.indexOf(clip);
  if (VX.tool === 'roll') {
    const middle = (itemStart('v1', clip) + itemDur(clip) / 2) * VX.pps;
    const [left, right] = x < middle ? [VX.v1[at - 1], clip] : [clip, VX.v1[at + 1]];
    return left && right ? moveCut(left, right) : null;
  }
  const [before, after] = [VX.v1[at - 1], VX.v1[at + 1]];
  if (before && after) return moveCut(before, after);
  showToast('Slide needs a clip on each side.');
  return null;
}

/** Takes a press on an item with the roll, slip or slide tool; none when the press is for the select tool. */
export function toolDragStart(kind: ItemKind, item: AnyItem, event: PointerEvent): TimelineGesture | null {
  if (VX.tool === 'select') return null;
  const change = changeFor(kind, item, pointerX(event));
  const along = { layers: 'ofPicture', sounds: 'stay' } as const;
  return change && changeOnMove(event, SLACK, { move: (seconds, now) => change(seconds, now.altKey), along });
}
