/** What moves a picture by itself: shaking, steadying, the beat. */
import { firstPlace } from '../../../shell';
import { valuesOf } from '../project/series';
import { beatTimes } from '../time';
import type { TimelineClip, VideoDocument } from '../types';
import { VX } from '../vx';

/** An uneven wobble around 0, at most 1, without jumps. */
export function shakeNoise(t: number): number {
  return Math.sin(2.1 * t) * 0.5 + Math.sin(5.3 * t + 1.7) * 0.3 + Math.sin(11.7 * t + 0.4) * 0.2;
}

const STEADY_ZOOM = 1.06;

/** How far a steadied clip's picture is moved at a source time, in fractions of its box, and enlarged. */
export function stabOffsetAt(
  clip: Pick<TimelineClip, 'stab'>,
  sourceTime: number,
  project: VideoDocument = VX,
): { x: number; y: number; z: number } | null {
  const path = clip.stab;
  if (!path?.on) return null;
  const [dx, dy] = [valuesOf(path.dx, project), valuesOf(path.dy, project)];
  const count = dx.length;
  if (count === 0) return null;
  const position = Math.min(count - 1, Math.max(0, (sourceTime - path.t0) * path.fps));
  const at = Math.floor(position);
  const next = Math.min(count - 1, at + 1);
  const mix = (values: ArrayLike<number>) => {
    const from = values[at] ?? 0;
    return from + ((values[next] ?? 0) - from) * (position - at);
  };
  return { x: mix(dx), y: mix(dy), z: path.zoom ?? STEADY_ZOOM };
}

/** Without music, pictures pulse at 120 beats a minute. */
const BEAT_WITHOUT_MUSIC = 0.5;

let known: { key: string; beats: readonly number[] } = { key: '', beats: [] };

function beatsOf(project: VideoDocument): readonly number[] {
  const sounds = project.audio.filter((sound) => sound.beats);
  const key = sounds
    .map((sound) =>
      [sound.id, sound.start, sound.in, sound.out, sound.beats?.bpm, sound.beats?.beat0].join(':'),
    )
    .join('|');
  if (key !== known.key) {
    known = { key, beats: sounds.flatMap((sound) => beatTimes(sound, 1)).sort((a, b) => a - b) };
  }
  return known.beats;
}

/** The factor on a pulsing picture's size at a timeline time: a jump on each beat that falls back at once. */
export function beatPulse(amount: number, t = VX.time, project: VideoDocument = VX): number {
  const beats = beatsOf(project);
  let since = t % BEAT_WITHOUT_MUSIC;
  if (beats.length > 0) {
    const next = firstPlace(beats.length, (i) => beats[i]! > t);
    if (next === 0) return 1;
    since = t - beats[next - 1]!;
  }
  return 1 + amount * 0.09 * Math.exp(-10 * since);
}
