/** What the clips of the main track say, word by word, and what goes when words go. */
import type { TimedWord } from '../../../../audio/dsp';
import {
  type CutPlan,
  canBeCut,
  itemDur,
  type MainClip,
  timeOfSource,
  type VideoDocument,
  VX,
  v1Starts,
} from '../../../core';

/** A word as it is heard on the timeline. */
export interface TranscriptEntry extends TimedWord {
  /** Its clip, and that clip's place on the main track. */
  c: MainClip;
  ci: number;
  /** Timeline seconds. */
  T0: number;
  T1: number;
}

/** What a cut may leave of a word whose neighbours touch it, in seconds of the timeline: that isn't heard as one. */
const REST = 0.035;

export const wordsOf = (
  { mediaId }: Pick<MainClip, 'mediaId'>,
  { trans }: VideoDocument = VX,
): readonly TimedWord[] | undefined => trans[String(mediaId)];

export function trEntries(project: VideoDocument = VX): TranscriptEntry[] {
  const starts = v1Starts(project);
  return project.v1.flatMap((c, ci) => {
    const heard = (wordsOf(c, project) ?? []).filter(({ s, e }) => {
      const part = Math.min(e, c.out) - Math.max(s, c.in);
      return part > (part < e - s ? REST * c.speed : 0);
    });
    const entries = heard.map((word): TranscriptEntry => {
      const ends = [Math.max(word.s, c.in), Math.min(word.e, c.out)];
      const [T0, T1] = ends.map((t) => starts[ci] + timeOfSource(c, t)).sort((a, b) => a - b);
      return { ...word, c, ci, T0, T1 };
    });
    return c.rev ? entries.reverse() : entries;
  });
}

/** A pause of so many seconds before or after the words stays. */
const KEPT_PAUSE = 1.2;
const SHORTEST_CUT = 0.03;

/** The parts of clips in which these entries are said. Clips that can't be cut are left out. */
export function wordCutPlan(
  indices: readonly number[],
  entries: readonly TranscriptEntry[] = trEntries(),
): CutPlan[] {
  const chosen = new Set(indices);
  const starts = v1Starts();
  const plans = new Map<MainClip, CutPlan & { r: [number, number][] }>();
  for (const [i, first] of entries.entries()) {
    const { c, ci } = first;
    const before = entries[i - 1]?.c === c ? entries[i - 1] : undefined;
    if (!chosen.has(i) || (before && chosen.has(i - 1)) || !canBeCut(c)) continue;
    let end = i;
    while (chosen.has(end + 1) && entries[end + 1]?.c === c) end++;
    const last = entries[end];
    const next = entries[end + 1]?.c === c ? entries[end + 1] : undefined;
    const runsOn = next && next.s - last.e < KEPT_PAUSE;
    const from = Math.max(0, first.T0 - 0.02, before ? before.T1 + 0.02 : 0) - starts[ci];
    const to = (runsOn ? next.T0 - 0.03 : last.T1 + 0.06) - starts[ci];
    const length = itemDur(c);
    const range: [number, number] = [Math.max(0, from), Math.min(length, to)];
    // Without any of its words a clip is only the breath around them.
    if (!before && !next) {
      if (range[0] < KEPT_PAUSE) range[0] = 0;
      if (length - range[1] < KEPT_PAUSE) range[1] = length;
    }
    if (range[1] - range[0] <= SHORTEST_CUT) continue;
    const plan = plans.get(c) ?? { it: c, start: starts[ci], r: [] };
    plan.r.push(range);
    plans.set(c, plan);
  }
  return [...plans.values()];
}
