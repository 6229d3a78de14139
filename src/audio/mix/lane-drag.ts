/** What dragging does to a clip. Every move is worked out from where the drag began, so nothing drifts. */
import { clamp } from '../../shell';
import { clipEnd, clipLength, type MixTrack, MX, mixRate } from './state';
import type { VolumePoint } from './volume-line';

/** A clip can't be trimmed shorter than this, in seconds. */
const SHORTEST = 0.05;
/** In CSS pixels. */
const SNAP = 8;

export type ClipPlace = Pick<MixTrack, 'offset' | 'in' | 'out'>;

/** Lets a start or an end stick to the beginning, the cursor and the edges of the other clips. */
function snapped(track: MixTrack, offset: number): number {
  const length = clipLength(track);
  const others = MX.tracks.filter((other) => other !== track);
  const edges = [0, MX.cursor, ...others.flatMap((other) => [other.offset, clipEnd(other)])];
  for (const edge of edges) {
    if (Math.abs(offset - edge) <= SNAP * MX.spp) return edge;
    if (Math.abs(offset + length - edge) <= SNAP * MX.spp) return edge - length;
  }
  return offset;
}

/** Moves the clip as a whole; it never starts before the timeline does. */
export function moveClip(track: MixTrack, start: ClipPlace, shift: number): void {
  track.offset = Math.max(0, snapped(track, Math.max(0, start.offset + shift)));
}

/** Moves an edge over the sound, which stays where it is on the timeline. */
export function trimClip(track: MixTrack, edge: 'in' | 'out', start: ClipPlace, shift: number): void {
  const shortest = Math.min(Math.round(SHORTEST * mixRate()), start.out - start.in);
  if (edge === 'out') {
    track.out = clamp(start.out + shift, start.in + shortest, track.len);
    return;
  }
  const first = Math.max(0, start.in - start.offset);
  track.in = clamp(start.in + shift, first, start.out - shortest);
  track.offset = start.offset + track.in - start.in;
}

/** Puts a point of the volume line between its neighbours; gives the new line. */
export function movePoint(
  line: readonly VolumePoint[],
  index: number,
  [position, level]: VolumePoint,
  { in: start, out: end }: Pick<MixTrack, 'in' | 'out'>,
): readonly VolumePoint[] {
  const low = index > 0 ? line[index - 1]![0] + 1 : start;
  const high = index < line.length - 1 ? line[index + 1]![0] - 1 : end;
  return line.with(index, [clamp(position, low, Math.max(low, high)), level]);
}
