/** Deleting, and what moves up after it. */
import { formatTime, showToast } from '../../../shell';
import { isPictureKind, itemLength, itemsOf, linkedSounds, refKey } from '../items';
import { vPause } from '../operations';
import { vSeek } from '../playhead';
import { edit, UNDO_ACTION } from '../project/undo';
import { selAll } from '../selection';
import type { ItemRef, OverlayClip, SoundItem, TextItem, TimelineClip } from '../types';
import { VX } from '../vx';
import type { Along } from './along';
import { followClips } from './follow-clips';
import { vSyncLinks } from './links';

type Laned = OverlayClip | TextItem | SoundItem;
type LanedKind = 'ovl' | 'text' | 'audio';

const SAME = 0.001;

/** What was deleted from a lane of its own, where it lay. */
interface Gap {
  kind: LanedKind;
  lane: number;
  from: number;
  to: number;
}

/** Removes items and the sounds linked to them. The main track closes up; other gaps only if asked to. Takes no undo step. */
export function deleteItems(
  refs: readonly ItemRef[],
  along: Along = { layers: 'ofPicture', sounds: 'stay' },
  closesGaps = false,
): void {
  vSyncLinks();
  const gone = new Set(refs.map(refKey));
  const gaps: Gap[] = [];
  for (const { kind, id } of refs) {
    if (kind === 'tr') continue;
    const item = itemsOf(kind).find((other) => other.id === id);
    if (!item) continue;
    if (isPictureKind(kind)) {
      for (const sound of linkedSounds(item as TimelineClip)) gone.add(refKey({ kind: 'audio', id: sound.id }));
    }
    if (kind === 'v1') continue;
    const { lane, start } = item as Laned;
    gaps.push({ kind, lane, from: start, to: start + itemLength(kind, item) });
  }
  const follow = followClips(along);
  for (const kind of ['v1', 'ovl', 'text', 'audio'] as const) {
    const items = itemsOf(kind);
    const left = items.filter((item) => !gone.has(refKey({ kind, id: item.id })));
    items.splice(0, items.length, ...(left as never[]));
  }
  const after = follow();
  if (!closesGaps) return;
  // From the last one on, so that the others still lie where they did.
  for (const gap of gaps.sort((a, b) => b.from - a.from)) moveUpLane(gap, after);
}

/** What went with the main track's own time has closed already: only the rest of a gap is left to close. */
function moveUpLane({ kind, lane, from, to }: Gap, after: (t: number) => number): void {
  const [start, end] = [after(from), after(to)];
  const others = (itemsOf(kind) as Laned[]).filter(
    (item) => item.lane === lane && !('link' in item && item.link !== undefined),
  );
  // What had to give way to it has gone back there.
  const isFilled = others.some(
    (item) => item.start < end - SAME && item.start + itemLength(kind, item) > start + SAME,
  );
  if (isFilled) return;
  for (const item of others) if (item.start >= end - SAME) item.start -= end - start;
}

export function vDeleteSel(close = false): void {
  const selected = selAll();
  if (selected.length === 0) return;
  vPause();
  // Whoever takes out all clips brings others for the same titles, music and voices.
  const isEmptied = VX.v1.every(({ id }) => selected.some((ref) => ref.kind === 'v1' && ref.id === id));
  edit(() => {
    deleteItems(selected, isEmptied && !close ? { layers: 'ofPicture' } : {}, close);
    VX.sel = null;
    VX.msel = [];
  });
  vSeek(VX.time);
  const count = selected.length;
  const told = count > 1 ? `Deleted ${count} items` : close ? 'Deleted and closed the gap' : 'Deleted';
  showToast(told, '', UNDO_ACTION);
}

/** Moves what follows the empty stretch at this time on a lane up to it. */
export function vCloseGap(kind: 'ovl' | 'text' | 'audio', lane: number, t: number): void {
  const items = (itemsOf(kind) as Laned[]).filter(
    (item) => item.lane === lane && !('link' in item && item.link !== undefined),
  );
  const endOf = (item: Laned) => item.start + itemLength(kind, item);
  const covered = items.some((item) => item.start < t - SAME && endOf(item) > t + SAME);
  const ends = items.map(endOf).filter((end) => end <= t + SAME);
  const later = items.filter((item) => item.start >= t - SAME);
  const gap = Math.min(...later.map((item) => item.start)) - Math.max(0, ...ends);
  if (covered || later.length === 0 || gap < 0.01) {
    showToast('No gap to close here.');
    return;
  }
  edit(() => {
    for (const item of later) item.start -= gap;
  });
  showToast(`Closed a ${formatTime(gap, 1)} gap`);
}
