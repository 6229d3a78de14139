/** A part of an item as an item of its own, which looks, moves and sounds as that part did. */
import { firstPlace } from '../../../shell';
import { isImageClip, linkedSounds } from '../items';
import { cutAway } from '../render/text-motion';
import { shiftClipTimes } from '../tables';
import { itemDur, splitKeyframes, splitVolume } from '../time';
import type {
  Keyframe,
  Keyframes,
  LanedItem,
  SoundItem,
  TextItem,
  TimelineClip,
  VideoDocument,
} from '../types';
import { nextItemId, VX } from '../vx';

type Timed = TimelineClip | SoundItem;

/** Photos and adjustment layers have no source to run through: `out` is their length. */
export function isStill(clip: Timed, project: VideoDocument = VX): boolean {
  return clip.mediaId === undefined || ('fit' in clip && isImageClip(clip, project));
}

/** The keyframes between two times and the next one on each side. Paths have thousands, of which a cut needs few. */
function keysAround(keys: readonly Keyframe[], from: number, to: number): Keyframe[] {
  const first = firstPlace(keys.length, (i) => keys[i]!.t >= from);
  const behind = firstPlace(keys.length, (i) => keys[i]!.t > to);
  return keys.slice(Math.max(0, first - 1), behind + 1);
}

/** The movement between two times counted from an item's start. */
export function keyframesOf(item: { kf: Keyframes }, from: number, to: number): Keyframes {
  const kf = Object.fromEntries(
    Object.entries(item.kf).map(([prop, keys]) => [prop, keysAround(keys, from, to)]),
  );
  const [, rest] = from > 0 ? splitKeyframes({ kf }, from) : [{}, kf];
  return splitKeyframes({ kf: rest }, to - from)[0];
}

function volumeOf(item: Timed, from: number, to: number): Timed['vk'] {
  const rest = from > 0 ? splitVolume(item.vk, from)[1] : item.vk;
  return to - from < itemDur(item) - from - 1e-6 ? splitVolume(rest, to - from)[0] : rest;
}

/** A copy of a clip or sound between two times counted from its start; not for ramped clips. Keeps the id. */
export function pieceOf<T extends Timed>(item: T, from: number, to: number, project: VideoDocument = VX): T {
  const length = itemDur(item);
  const speed = ('speed' in item && item.speed) || 1;
  const piece = structuredClone(item);
  if (isStill(item, project)) {
    piece.in = 0;
    piece.out = (to - from) * speed;
  } else if ('rev' in item && item.rev) {
    piece.in = item.out - to * speed;
    piece.out = item.out - from * speed;
  } else {
    piece.in = item.in + from * speed;
    piece.out = item.in + to * speed;
  }
  const first = from < 1e-6;
  const last = to > length - 1e-6;
  if (!first) piece.fadeIn = 0;
  if (!last) piece.fadeOut = 0;
  if ('kf' in piece && !(first && last)) {
    piece.kf = keyframesOf(item as TimelineClip, from, to);
    shiftClipTimes(piece, from);
  }
  const vk = volumeOf(item, from, to);
  if (vk) piece.vk = vk;
  else delete piece.vk;
  return piece;
}

export type Range = readonly [from: number, to: number];

/** A rest that is shorter than a frame isn't kept. */
export const SHORTEST_PIECE = 0.04;

/** What is left of a clip between the ranges that go. */
export function keptRanges(length: number, ranges: readonly Range[]): Range[] {
  const kept: Range[] = [];
  let cursor = 0;
  for (const [from, to] of [...ranges].sort(([a], [b]) => a - b)) {
    if (from - cursor > SHORTEST_PIECE) kept.push([cursor, from]);
    cursor = Math.max(cursor, to);
  }
  if (length - cursor > SHORTEST_PIECE) kept.push([cursor, length]);
  return kept;
}

/**
 * Parts of a clip or sound as items of their own, which the caller puts in its place. Each has its part of the sounds that are
 * linked to the clip, which are divided at once.
 */
export function takeApart<C extends Timed>(clip: C, kept: readonly Range[], project: VideoDocument = VX): C[] {
  const sounds = linkedSounds(clip, project);
  const pieces = kept.map(([from, to], i) => ({
    ...pieceOf(clip, from, to, project),
    id: i === 0 ? clip.id : nextItemId(),
  }));
  project.audio = project.audio.filter((sound) => !sounds.includes(sound));
  for (const sound of sounds) {
    const speed = sound.speed ?? 1;
    for (const piece of pieces) {
      const from = Math.max(piece.in, sound.in);
      const to = Math.min(piece.out, sound.out);
      if (to - from < SHORTEST_PIECE) continue;
      const part = pieceOf(sound, (from - sound.in) / speed, (to - sound.in) / speed, project);
      project.audio.push({ ...part, id: nextItemId(), link: piece.id });
    }
  }
  return pieces;
}

/** The same for a text. It keeps all its spoken words, since they are counted to find the one that is said. */
export function textPiece(item: TextItem, from: number, to: number): TextItem {
  const piece = structuredClone(item);
  piece.start = item.start + from;
  piece.dur = to - from;
  piece.kf = keyframesOf(item, from, to);
  const { before, after } = cutAway(item);
  if (item.anim !== 'none') {
    piece.cut = { anim: item.anim, before: before + from, after: after + item.dur - to };
  }
  if (item.words) piece.words = item.words.map((word) => ({ ...word, s: word.s - from, e: word.e - from }));
  return piece;
}

/** The part of an item that lies between two times of the timeline; none when there is nothing of it. One with a ramp stays whole. */
export function partBetween<I extends LanedItem>(
  item: I,
  from: number,
  to: number,
  project: VideoDocument = VX,
): [] | [I] {
  const length = 'dur' in item ? item.dur : itemDur(item);
  if ('ramp' in item && item.ramp) return item.start >= from && item.start < to ? [structuredClone(item)] : [];
  const first = Math.max(0, from - item.start);
  const last = Math.min(length, to - item.start);
  if (last - first < SHORTEST_PIECE) return [];
  if ('dur' in item) return [textPiece(item, first, last) as I];
  return [{ ...(pieceOf(item, first, last, project) as I), start: item.start + first }];
}

/** Puts a piece in an item's place without losing who it is: others hold the object itself. */
export function become<T extends object>(item: T, piece: T): void {
  for (const key of Object.keys(item) as (keyof T)[]) if (!(key in piece)) delete item[key];
  Object.assign(item, piece);
}
