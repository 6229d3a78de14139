/** The sound of a track's clip with its fades, its volume line and the ducking worked in, piece by piece. */
import { clamp } from '../../shell';
import { DUCK_RATE } from './ducking';
import type { MixTrack } from './state';
import { envelopeGainAt } from './volume-line';

/** Points of the gain curve in a second; between them it runs straight. */
const CURVE_RATE = 100;
/** Every clip fades at least this long at both edges, so that a cut in a wave never clicks. */
const EDGE_FADE = 0.01;

export type ClipGain = (point: number) => number;

/**
 * The gain at each point of a clip's curve. The points lie evenly over the clip, so that it sounds the same from
 * wherever it is played.
 */
export function clipCurve(
  track: Pick<MixTrack, 'in' | 'out' | 'offset' | 'fin' | 'fout' | 'voice' | 'env'>,
  sr: number,
  duck: Float32Array | null,
): { gain: ClipGain; spacing: number } {
  const samples = track.out - track.in;
  const length = samples / sr;
  const spacing = samples / Math.max(1, Math.ceil(length * CURVE_RATE));
  const fadeIn = Math.max(EDGE_FADE, track.fin);
  const fadeOut = Math.max(EDGE_FADE, track.fout);
  const ducked = track.voice ? null : duck;
  const gain = (point: number) => {
    const position = point * spacing;
    const seconds = position / sr;
    let value = clamp(Math.min(seconds / fadeIn, (length - seconds) / fadeOut), 0, 1);
    if (ducked) {
      const frame = Math.floor((track.offset / sr + seconds) * DUCK_RATE);
      value *= ducked[Math.min(frame, ducked.length - 1)] ?? 1;
    }
    if (track.env) value *= envelopeGainAt(track, track.in + position);
    return value;
  };
  return { gain, spacing };
}

/** Writes `count` samples of a channel from `start` of the clip into `target`, with the curve worked in. */
export function shapeClip(
  channel: Float32Array,
  clip: { in: number; start: number; count: number },
  { gain, spacing }: { gain: ClipGain; spacing: number },
  target: Float32Array,
): void {
  const source = clip.in + clip.start;
  const end = clip.start + clip.count;
  let point = Math.floor(clip.start / spacing);
  let left = gain(point);
  for (let from = clip.start; from < end; point++) {
    const right = gain(point + 1);
    const to = Math.min(end, Math.max(from + 1, Math.ceil((point + 1) * spacing)));
    const at = from - clip.start;
    if (left === 1 && right === 1) {
      target.set(channel.subarray(source + at, source + at + to - from), at);
    } else {
      const slope = (right - left) / spacing;
      const base = left - slope * point * spacing;
      for (let i = from; i < to; i++) {
        target[i - clip.start] = channel[clip.in + i]! * (base + slope * i);
      }
    }
    from = to;
    left = right;
  }
}
