/** Copies of the audio editor's clip: which version of it they are, for as long as the page is open. */
import { beginsLater, type ClipVersion, partAfter, wayBetween } from '../../audio/editor';
import type { SentSound } from './types';

type Clip = Pick<SentSound, 'sr' | 'version'>;

/** Seconds. Less is what a cut leaves at its edges. */
const SHORTEST = 0.05;

const versions = new WeakMap<object, ClipVersion>();

/** The copy is a media record of the video, or the channels of a track. */
export function noteVersion(copy: object, version: ClipVersion | undefined): void {
  if (version) versions.set(copy, version);
}

/** In seconds. */
export interface FoundPart {
  in: number;
  out: number;
  /** What was cut off its start. */
  lost: number;
}

/** Finds a part of the copy in the clip as it is now: nothing when it was cut out there. */
export type PartFinder = (from: number, to: number) => FoundPart | null;

/** None where it can't be known. */
export function partFinder(copy: object, { sr, version }: Clip): PartFinder | null {
  const before = versions.get(copy);
  const way = before && version && wayBetween(before, version);
  const back = way && wayBetween(version, before);
  if (!back) return null;
  return (from, to) => {
    const a = Math.round(from * sr);
    const part = partAfter(way, { a, b: Math.round(to * sr) });
    if (!part || part.b - part.a < SHORTEST * sr) return null;
    const lost = Math.max(0, (back(part.a) ?? a) - a);
    return { in: part.a / sr, out: part.b / sr, lost: lost / sr };
  };
}

/** By how many seconds the clip begins later than the copy did; `null` where it can't be known. */
export function laterThan(copy: object, { ch, sr, version }: Clip & Pick<SentSound, 'ch'>): number | null {
  const before = versions.get(copy);
  if (!before || !version || !wayBetween(before, version)) return null;
  return beginsLater(before, version, ch[0]?.length ?? 0) / sr;
}
