/** Puts a part of a file onto the timeline at the playhead. */
import { showToast } from '../../../../shell';
import {
  deleteItems,
  edit,
  followClips,
  freeLane,
  type ItemRef,
  itemLength,
  type MediaRecord,
  newClip,
  nextItemId,
  normItem,
  splitItem,
  UNDO_ACTION,
  VX,
  v1At,
  v1Starts,
  vSeek,
  vSelect,
} from '../../../core';

export type SourceMode = 'insert' | 'over' | 'top' | 'append';

/** So near an end, a clip isn't cut. */
const NEAR = 0.05;
const SAME = 0.001;

function addSound(media: MediaRecord, from: number, to: number, mode: SourceMode): ItemRef {
  const end = Math.max(0, ...VX.audio.map((sound) => sound.start + itemLength('audio', sound)));
  const start = mode === 'append' ? end : VX.time;
  const lane = freeLane('audio', start, start + to - from);
  const sound = normItem({ id: nextItemId(), mediaId: media.id, start, in: from, out: to, lane }, 'audio');
  VX.audio.push(sound);
  return { kind: 'audio', id: sound.id };
}

function addOnTop(media: MediaRecord, from: number, to: number): ItemRef {
  const clip = newClip(media, 'ovl');
  const range = media.kind === 'image' ? { in: 0, out: to - from } : { in: from, out: to };
  Object.assign(clip, range, { start: VX.time });
  Object.assign(clip.xf, { x: 0, y: 0, scale: 1 });
  clip.lane = freeLane('ovl', VX.time, VX.time + to - from);
  VX.ovl.push(clip);
  return { kind: 'ovl', id: clip.id };
}

/**
 * Cuts the main track at a time and answers the place of what begins there. So near a clip's end that it can't be cut,
 * it is that of the nearest cut, or the next one.
 */
function cutAt(time: number, orElse: 'nearest' | 'next'): number {
  const starts = v1Starts();
  const at = starts.findLastIndex((start) => start <= time + SAME);
  const clip = VX.v1[at];
  if (!clip) return 0;
  const into = time - starts[at]!;
  if (into <= SAME) return at;
  const second = splitItem('v1', clip, time);
  if (second) return VX.v1.indexOf(second);
  return orElse === 'next' || into >= itemLength('v1', clip) / 2 ? at + 1 : at;
}

const isRampedAt = (time: number): boolean => {
  const { a } = v1At(time);
  return Boolean(a?.c.ramp && a.local > NEAR && a.local < itemLength('v1', a.c) - NEAR);
};

/** None when the clip there can't be cut. */
function addToMainTrack(media: MediaRecord, from: number, to: number, mode: SourceMode): ItemRef | null {
  const { time } = VX;
  const length = to - from;
  const cuts = { insert: [time], over: [time, time + length], append: [], top: [] }[mode];
  if (cuts.some(isRampedAt)) return null;
  const clip = newClip(media, 'v1');
  Object.assign(clip, media.kind === 'image' ? { in: 0, out: length } : { in: from, out: to });
  let at = VX.v1.length;
  if (mode === 'insert') at = cutAt(time, 'next');
  if (mode === 'over') {
    at = cutAt(time, 'nearest');
    const start = v1Starts()[at];
    const covered = start === undefined ? [] : VX.v1.slice(at, cutAt(start + length, 'nearest'));
    deleteItems(covered.map(({ id }) => ({ kind: 'v1', id })));
  }
  // In place of others, a clip leaves everything else where it is.
  const follow = followClips(mode === 'over' ? { layers: 'ofPicture', sounds: 'stay' } : {});
  VX.v1.splice(at, 0, clip);
  follow();
  return { kind: 'v1', id: clip.id };
}

const TOLD = {
  insert: 'Inserted at the playhead.',
  over: 'Overwritten at the playhead.',
  append: 'Added to the end.',
} as const;

/** `from` and `to` are seconds of the file. */
export function sourceEdit(media: MediaRecord, from: number, to: number, mode: SourceMode): void {
  let ref: ItemRef | null = null;
  const isDone = edit(() => {
    if (media.kind === 'audio') ref = addSound(media, from, to, mode);
    else if (mode === 'top') ref = addOnTop(media, from, to);
    else ref = addToMainTrack(media, from, to, mode);
    if (!ref) return false;
    vSelect(ref);
    return true;
  });
  if (!isDone) showToast('Remove the speed ramp of the clip there first.');
  else if (media.kind === 'audio') showToast('Added to the sound tracks.');
  else if (mode !== 'top') {
    const at = VX.v1.findIndex(({ id }) => id === ref?.id);
    vSeek((v1Starts()[at] ?? 0) + to - from);
    showToast(TOLD[mode], '', UNDO_ACTION);
  }
}
