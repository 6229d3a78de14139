/** Copies of the audio editor's clip: which version of it they are, for as long as the page is open. */
import { beginsLater, type ClipVersion, partAfter, wayBetween } from '../../audio/editor';
import type { ClipPart } from '../../audio/mix';
import type { SentSound } from './types';

type Clip = Pick<SentSound, 'ch' | 'sr' | 'version'>;

/** Seconds. Less is what a cut leaves at its edges. */
const SHORTEST = 0.05;

const versions = new WeakMap<object, ClipVersion>();

/** The copy is a media record of the video. */
export function noteVersion(copy: object, version: ClipVersion | undefined): void {
  if (version) versions.set(copy, version);
}

const secondsOf = ({ ch, sr }: Clip) => (ch[0]?.length ?? 0) / sr;

function openedAs(version: ClipVersion): ClipVersion {
  let opened = version;
  while (opened.from) opened = opened.from.version;
  return opened;
}

const origins = new WeakMap<ClipVersion, number>();
let originCount = 0;

/** One name for a sample of the clip, whatever is cut out before it: where it lay when it came, with the clip or later. */
export function nameOfSample(version: ClipVersion, sample: number): string {
  let at = sample;
  let now = version;
  while (now.from) {
    const before = now.from.ways.back(at);
    if (before === null) {
      if (!origins.has(now)) origins.set(now, ++originCount);
      return `${at}+${origins.get(now)}`;
    }
    at = before;
    now = now.from.version;
  }
  return String(at);
}

/** By how many seconds the clip begins later than that version; less than nothing where it has its beginning back. */
function startMoved(before: ClipVersion, { ch, sr, version = {} }: Clip): number {
  const later = beginsLater(before, version, ch[0]?.length ?? 0) / sr;
  const isNew = wayBetween(version, openedAs(version))?.(0) === null;
  return isNew ? Math.max(0, later) : later;
}

/** In seconds. */
export interface FoundPart {
  in: number;
  out: number;
  /** What was cut off its start. */
  lost: number;
  /** What had been cut off the clip before it, and is there again. */
  regained: number;
}

/** Finds a part of the copy in the clip as it is now: nothing when it was cut out there. */
export type PartFinder = (from: number, to: number) => FoundPart | null;

/** None where it can't be known. */
export function partFinder(copy: object, clip: Clip): PartFinder | null {
  const { sr, version } = clip;
  const before = versions.get(copy);
  const way = before && version && wayBetween(before, version);
  const back = way && wayBetween(version, before);
  if (!back) return null;
  const moved = startMoved(before, clip);
  return (from, to) => {
    const a = Math.round(from * sr);
    const part = partAfter(way, { a, b: Math.round(to * sr) });
    if (!part || part.b - part.a < SHORTEST * sr) return null;
    const place = { in: part.a / sr, out: part.b / sr };
    // What stands at the beginning now may be new.
    if (from < SHORTEST) return { ...place, lost: Math.max(0, moved), regained: Math.max(0, -moved) };
    return { ...place, lost: ((back(part.a) ?? a) - a) / sr, regained: 0 };
  };
}

/**
 * For a sound that belongs to a picture: by how many seconds it begins later than before, when it had that length, and
 * whether all of it is still in time. Before, it was the copy, or else the clip as it was opened.
 */
export function afterCuts(clip: Clip, length: number, copy?: object): { later: number; isInTime: boolean } {
  const { version = {} } = clip;
  const known = copy && versions.get(copy);
  const before = known && wayBetween(known, version) ? known : openedAs(version);
  const later = startMoved(before, clip);
  const isInTime = Math.abs(later + secondsOf(clip) - length) < SHORTEST;
  // A copy of an earlier visit is known by its length.
  if (copy && clip.version && isInTime) versions.set(copy, before);
  return { later, isInTime };
}

/** Samples that tell one sound from another. */
const MARKS = 500;

/** The versions that clips had, by how they sound: a copy that was stored knows its own by that. */
const heard = new Map<string, Set<ClipVersion>>();

/** In samples. */
const lengths = new WeakMap<ClipVersion, number>();

/** What a copy of the clip as it is now has to remember. */
export function noteSound({ ch: [samples], version }: Pick<Clip, 'ch' | 'version'>): string {
  const length = samples?.length ?? 0;
  let sum = 0;
  for (let mark = 0; mark < MARKS; mark++) {
    const sample = samples?.[Math.floor((mark * length) / MARKS)] ?? 0;
    sum = (Math.imul(sum, 31) + Math.round(sample * 2 ** 24)) | 0;
  }
  const sign = `${length}:${sum}`;
  if (version) {
    heard.set(sign, (heard.get(sign) ?? new Set()).add(version));
    lengths.set(version, length);
  }
  return sign;
}

type Place = (sample: number) => number | null;

/** From a copy to the clip as it is now, in samples of the copy. */
export interface ClipChanges {
  on: Place;
  back: Place;
  /** By how many the clip begins later. */
  later: number;
}

/**
 * What has happened to a clip since a track of the mix got it. One of an earlier visit is taken for the clip as that was
 * opened now, if it has the same length. `rate` is the mix's. `null` where it can't be known.
 */
export function changesSince({ sign, a, b }: ClipPart, clip: Clip, rate: number): ClipChanges | null {
  const { ch, sr, version } = clip;
  if (!version) return null;
  const first = openedAs(version);
  const isAsLong = Math.round(((lengths.get(first) ?? 0) * rate) / sr) === b - a;
  const known = [...(heard.get(sign) ?? [])].find((one) => wayBetween(one, version));
  const before = known ?? (isAsLong ? first : null);
  if (!before) return null;
  const scaled = (place: Place | null) => (sample: number) => {
    const to = place?.(Math.round((sample * sr) / rate)) ?? null;
    return to === null ? null : Math.round((to * rate) / sr);
  };
  const later = beginsLater(before, version, ch[0]?.length ?? 0);
  return {
    on: scaled(wayBetween(before, version)),
    back: scaled(wayBetween(version, before)),
    later: Math.round((later * rate) / sr),
  };
}
