/** Cutting items in two. */
import { clamp, showToast } from '../../../shell';
import {
  findItem,
  ITEM_KINDS,
  isPictureKind,
  itemLength,
  itemStart,
  itemsOf,
  linkedSounds,
  vFind,
} from '../items';
import { edit } from '../project/undo';
import { vSelect } from '../selection';
import { itemDur, transitionOverlap, v1At, v1Starts } from '../time';
import type {
  AnyItem,
  ItemKind,
  ItemOf,
  MainClip,
  OverlayClip,
  SoundItem,
  TextItem,
  TimelineClip,
} from '../types';
import { nextItemId, VX } from '../vx';
import { type EdgeSide, SourceEdge } from './edge';
import { followClips } from './follow-clips';
import { become, pieceOf, textPiece } from './pieces';

/** Nothing gets shorter than this by a cut. */
const LEAST = 0.05;
/** A cut so close to a transition is one at its end: the part between them would be hidden by it. */
const BESIDE = LEAST / 2;

const hasRamp = (item: AnyItem) => 'ramp' in item && Boolean(item.ramp);

/** Why an item stays whole at a time that lies inside it. */
const RAMPED = 'Remove the speed ramp to split this clip.';

const isInside = (kind: ItemKind, item: AnyItem, t: number) => {
  const local = t - itemStart(kind, item);
  return local >= LEAST && local <= itemLength(kind, item) - LEAST;
};

/**
 * Cuts an item in two at a timeline time and answers the second part; none when it can't be cut there, or has a speed ramp.
 * Takes no undo step.
 */
export function splitItem<K extends ItemKind>(kind: K, item: ItemOf[K], t: number): ItemOf[K] | null {
  const incoming = kind === 'v1' ? cutTransition(item as MainClip, t) : null;
  if (incoming) return incoming as ItemOf[K];
  if (!isInside(kind, item, t) || hasRamp(item)) return null;
  const local = t - itemStart(kind, item);
  const length = itemLength(kind, item);

  if (kind === 'text') {
    const text = item as TextItem;
    const second = { ...textPiece(text, local, length), id: nextItemId() };
    become(text, textPiece(text, 0, local));
    VX.texts.push(second);
    return second as ItemOf[K];
  }
  const timed = item as TimelineClip | SoundItem;
  const second = { ...pieceOf(timed, local, length), id: nextItemId() };
  const first = pieceOf(timed, 0, local);
  const at = VX.v1.indexOf(timed as MainClip);
  const [into, outOf] = [transitionOverlap(at - 1), transitionOverlap(at)];
  if (isPictureKind(kind)) divideSounds(timed as TimelineClip, second as TimelineClip, local);
  become(timed, first);
  if (kind === 'v1') {
    const clip = timed as MainClip;
    clip.tr = { type: 'none', dur: clip.tr.dur };
    VX.v1.splice(at + 1, 0, second as MainClip);
    makeRoom(clip, 'l', into);
    makeRoom(second as MainClip, 'r', outOf);
  } else {
    (second as OverlayClip | SoundItem).start = t;
    itemsOf(kind).push(second as ItemOf[K]);
  }
  return second as ItemOf[K];
}

/**
 * In a transition that leads into the clip or out of it, one clip ends at the cut and the other one begins there. All that
 * follows stays where it is. Answers the clip that begins; none when there is no transition.
 */
function cutTransition(clip: MainClip, t: number): MainClip | null {
  const starts = v1Starts();
  const at = VX.v1.indexOf(clip);
  for (const i of [at - 1, at]) {
    const [before, after] = [VX.v1[i], VX.v1[i + 1]];
    const overlap = transitionOverlap(i);
    if (!before || !after || overlap === 0) continue;
    const into = clamp(t - starts[i + 1]!, 0, overlap);
    if (Math.abs(t - starts[i + 1]! - into) > BESIDE) continue;
    const [earlier, later] = [transitionOverlap(i - 1), transitionOverlap(i + 1)];
    // A speed ramp lies over as much as is left of its clip, so that other pictures show at most times.
    const follow = followClips({ layers: 'ofPicture', sounds: 'stay' });
    new SourceEdge(before, 'r').grow(into - overlap, LEAST);
    new SourceEdge(after, 'l').grow(-into, LEAST);
    before.tr = { type: 'none', dur: before.tr.dur };
    makeRoom(before, 'l', earlier);
    makeRoom(after, 'r', later);
    follow();
    return after;
  }
  return null;
}

/**
 * A transition takes half of a clip at most. A part that is too short for the one it has gives up what the transition
 * hid of it, so that it gets shorter and all that follows stays where it is.
 */
function makeRoom(part: MainClip, side: EdgeSide, overlap: number): void {
  const missing = 2 * overlap - itemDur(part);
  if (missing > 0 && itemDur(part) - missing > LEAST) new SourceEdge(part, side).grow(-missing, LEAST);
}

/**
 * The clip's own sound, on a lane of its own, is cut where the picture is. One that isn't in step, as older versions left
 * it when the picture's speed was changed, is heard on as it was; played backwards, neither part begins where the source
 * did to hold it.
 */
function divideSounds(clip: TimelineClip, second: TimelineClip, local: number): void {
  if (clip.rev) for (const sound of linkedSounds(clip)) delete sound.link;
  if (clip.rev) return;
  const { speed } = clip;
  const cut = clip.in + local * speed;
  for (const sound of linkedSounds(clip)) {
    if ((sound.speed ?? 1) !== speed || sound.out <= cut + LEAST * speed) continue;
    if (sound.in >= cut) {
      sound.link = second.id;
      continue;
    }
    const at = (cut - sound.in) / speed;
    const rest = pieceOf(sound, at, itemDur(sound));
    VX.audio.push({ ...rest, id: nextItemId(), link: second.id, start: sound.start + at });
    become(sound, pieceOf(sound, 0, at));
  }
}

function splitEverything(): void {
  const done = edit(() => {
    let count = 0;
    for (const kind of ITEM_KINDS) {
      // Sounds that were cut with their clip already end here, so they aren't cut again.
      for (const item of [...itemsOf(kind)]) if (splitItem(kind, item, VX.time)) count++;
    }
    return count > 0;
  });
  const isKept = ITEM_KINDS.some((kind) =>
    itemsOf(kind).some((item) => hasRamp(item) && isInside(kind, item, VX.time)),
  );
  if (isKept) showToast(done ? 'Clips with a speed ramp stayed whole.' : RAMPED);
  else if (!done) showToast('Nothing to split at the playhead.');
}

/** Cuts the selected item at the playhead, or else the main-track clip there; with `all`, every item. */
export function vSplit(all = false): void {
  if (all) {
    splitEverything();
    return;
  }
  const cut = (kind: ItemKind, id: number) =>
    edit(() => {
      const item = findItem(kind, id);
      const second = item && splitItem(kind, item, VX.time);
      if (!second) return false;
      vSelect({ kind, id: second.id });
    });
  const selected = VX.sel;
  if (selected && selected.kind !== 'tr' && vFind(selected) && cut(selected.kind, selected.id)) return;
  const under = v1At(VX.time).a;
  if (!under || cut('v1', under.c.id)) return;
  const isKept = hasRamp(under.c) && isInside('v1', under.c, VX.time);
  showToast(isKept ? RAMPED : 'Move the playhead inside a clip to split it.');
}
