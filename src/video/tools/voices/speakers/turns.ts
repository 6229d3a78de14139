/** Which stretches of speech belong to the same person, told by how their voices sound. */

export interface SpeakerTurn {
  /** Seconds. */
  s: number;
  e: number;
  /** From 0, in the order in which they first speak. */
  spk: number;
}

/** A stretch with one voice; `group` names the voice within its chunk, since each chunk was listened to by itself. */
export interface VoicedSegment {
  s: number;
  e: number;
  chunk: number;
  group: string;
}

/** Voices less alike than this are two people's. */
const ALIKE = 0.42;
/** Seconds between two turns of the same person that make them one. */
const GAP = 0.6;

function similarity(a: Float32Array, b: Float32Array): number {
  let both = 0;
  let first = 0;
  let second = 0;
  for (let i = 0; i < a.length; i++) {
    both += a[i]! * b[i]!;
    first += a[i]! * a[i]!;
    second += b[i]! * b[i]!;
  }
  return both / (Math.sqrt(first * second) || 1);
}

interface Cluster {
  groups: string[];
  chunks: Set<number>;
  sum: Float32Array;
  /** How much it is like each cluster that stands before it; none for those that it can't join. */
  alike: Float32Array;
}

const NEVER = -2;

function compare(cluster: Cluster, other: Cluster | null): number {
  if (!other || [...cluster.chunks].some((chunk) => other.chunks.has(chunk))) return NEVER;
  return similarity(cluster.sum, other.sum);
}

/**
 * Joins the voices that are most alike first. Two voices of one chunk were told apart by ear and are never joined.
 * Answers a number for each group.
 */
export function clusterVoices(
  voices: ReadonlyMap<string, { chunk: number; sum: Float32Array }>,
): Map<string, number> {
  const clusters: (Cluster | null)[] = [];
  for (const [group, { chunk, sum }] of voices) {
    const cluster: Cluster = {
      groups: [group],
      chunks: new Set([chunk]),
      sum: sum.slice(),
      alike: new Float32Array(clusters.length),
    };
    for (const [i, other] of clusters.entries()) cluster.alike[i] = compare(cluster, other);
    clusters.push(cluster);
  }
  while (true) {
    let best = ALIKE;
    let pair: [number, number] | null = null;
    for (const [i, cluster] of clusters.entries()) {
      if (!cluster) continue;
      const { alike } = cluster;
      for (let k = 0; k < i; k++) {
        if (alike[k]! > best) {
          best = alike[k]!;
          pair = [k, i];
        }
      }
    }
    if (!pair) break;
    const [into, gone] = pair;
    const kept = clusters[into]!;
    const joined = clusters[gone]!;
    kept.groups.push(...joined.groups);
    for (const chunk of joined.chunks) kept.chunks.add(chunk);
    for (const [i, value] of joined.sum.entries()) kept.sum[i] = kept.sum[i]! + value;
    clusters[gone] = null;
    for (const [i, other] of clusters.entries()) {
      if (i < into) kept.alike[i] = compare(kept, other);
      else if (other && i > into) other.alike[into] = compare(kept, other);
      if (other && i > gone) other.alike[gone] = NEVER;
    }
  }
  return new Map(clusters.flatMap((cluster, i) => (cluster?.groups ?? []).map((group) => [group, i] as const)));
}

/** What was too short to be told by its sound goes with the nearest voice of its chunk. */
export function speakerTurns(
  segments: readonly VoicedSegment[],
  clusters: ReadonlyMap<string, number>,
): SpeakerTurn[] {
  const known = segments.filter(({ group }) => clusters.has(group));
  const nearest = ({ s, chunk }: VoicedSegment) =>
    known
      .filter((other) => other.chunk === chunk)
      .reduce<VoicedSegment | null>(
        (best, other) => (best && Math.abs(best.s - s) <= Math.abs(other.s - s) ? best : other),
        null,
      );
  const numbers = new Map<number, number>();
  const turns: SpeakerTurn[] = [];
  for (const segment of segments.toSorted((a, b) => a.s - b.s)) {
    const cluster = clusters.get(segment.group) ?? clusters.get(nearest(segment)?.group ?? '');
    if (cluster === undefined) continue;
    if (!numbers.has(cluster)) numbers.set(cluster, numbers.size);
    const spk = numbers.get(cluster)!;
    const last = turns.at(-1);
    if (last?.spk === spk && segment.s - last.e < GAP) last.e = Math.max(last.e, segment.e);
    else turns.push({ s: segment.s, e: segment.e, spk });
  }
  return turns;
}
