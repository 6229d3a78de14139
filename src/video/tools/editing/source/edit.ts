/** Puts a part of a file onto the timeline at the playhead. */
import { showToast } from '../../../../shell';
import {
  deleteItems,
  edit,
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

/** Cuts the clip that plays at a time of the main track, unless that is at one of its ends. */
function cutAt(time: number): void {
  const starts = v1Starts();
  const at = VX.v1.findLastIndex((_, i) => starts[i]! <= time);
  const clip = VX.v1[at];
  if (!clip) return;
  const into = time - starts[at]!;
  if (into > NEAR && into < itemLength('v1', clip) - NEAR) splitItem('v1', clip, time);
}

/** The place of the first clip that starts then or later. */
function placeAt(time: number): number {
  const at = v1Starts().findIndex((start) => start >= time - SAME);
  return at < 0 ? VX.v1.length : at;
}

function addToMainTrack(media: MediaRecord, from: number, to: number, mode: SourceMode): ItemRef {
  const clip = newClip(media, 'v1');
  const length = to - from;
  Object.assign(clip, media.kind === 'image' ? { in: 0, out: length } : { in: from, out: to });
  let at = VX.v1.length;
  if (mode !== 'append' && at > 0) {
    const { time } = VX;
    cutAt(time);
    at = placeAt(time);
    if (mode === 'over') {
      cutAt(time + length);
      const covered = VX.v1.slice(at, placeAt(time + length));
      deleteItems(covered.map(({ id }) => ({ kind: 'v1', id })));
    }
  }
  VX.v1.splice(at, 0, clip);
  return { kind: 'v1', id: clip.id };
}

const TOLD = {
  insert: 'Inserted at the playhead.',
  over: 'Overwritten at the playhead.',
  append: 'Added to the end.',
} as const;

/** `from` and `to` are seconds of the file. */
export function sourceEdit(media: MediaRecord, from: number, to: number, mode: SourceMode): void {
  let ref: ItemRef | undefined;
  edit(() => {
    if (media.kind === 'audio') ref = addSound(media, from, to, mode);
    else if (mode === 'top') ref = addOnTop(media, from, to);
    else ref = addToMainTrack(media, from, to, mode);
    vSelect(ref);
  });
  if (media.kind === 'audio') showToast('Added to the sound tracks.');
  else if (mode !== 'top') {
    const at = VX.v1.findIndex(({ id }) => id === ref?.id);
    vSeek((v1Starts()[at] ?? 0) + to - from);
    showToast(TOLD[mode], '', UNDO_ACTION);
  }
}
