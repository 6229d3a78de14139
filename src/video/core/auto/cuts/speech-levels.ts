/** Where somebody speaks in a sound, told by its level alone. */
import type { Channels } from '../../../../audio/dsp';

/** Nothing that is so quiet tells how loud the room is. */
export const SILENT_DB = -95;
/** Fewer levels than this say nothing. */
const FEWEST = 10;

/** The level of each frame in decibels, looking at every other sample. */
export function frameLevels(ch: Channels, sr: number, fps: number): Float32Array {
  const size = sr / fps;
  const count = Math.floor((ch[0]?.length ?? 0) / size);
  return Float32Array.from({ length: count }, (_, frame) => {
    const end = Math.floor((frame + 1) * size);
    let sum = 0;
    let read = 0;
    for (const channel of ch) {
      for (let i = Math.floor(frame * size); i < end; i += 2, read++) sum += channel[i]! * channel[i]!;
    }
    return 10 * Math.log10(sum / Math.max(1, read) + 1e-10);
  });
}

export interface SpeechThreshold {
  /** Frames below this are pauses. */
  thr: number;
  /** How far speech stands above the room, in decibels; little means that there is no telling them apart. */
  range: number;
}

export function speechThreshold(levels: Float32Array): SpeechThreshold {
  const heard = levels.filter((level) => level > SILENT_DB).sort();
  if (heard.length < FEWEST) return { thr: 0, range: 0 };
  const quiet = heard[Math.floor(heard.length * 0.1)]!;
  const loud = heard[Math.floor(heard.length * 0.9)]!;
  return { thr: Math.max(-55, Math.min(quiet + 9, loud - 12)), range: loud - quiet };
}

export type PauseRange = [start: number, end: number];

/** With less `range`, speech and pauses can't be told apart. */
export const LEAST_SPEECH_RANGE = 8;
/** Shorter cuts aren't worth the jump. */
const SHORTEST_CUT = 0.05;
/** Shorter sounds are no speech: what noise reduction leaves of the noise chirps for a moment here and there. */
const SHORTEST_SOUND = 0.035;

/**
 * The pauses of at least that length, each with some room left beside the words; those at the very start and end go
 * whole. `end` is where the sound ends, in seconds.
 */
export function quietRanges(
  levels: Float32Array,
  fps: number,
  end: number,
  minPause: number,
  pad: number,
): PauseRange[] {
  const { thr, range } = speechThreshold(levels);
  if (range < LEAST_SPEECH_RANGE) return [];
  const ranges: PauseRange[] = [];
  /** Where what is quiet there, or loud, has ended. */
  const endOf = (start: number) => {
    const isQuiet = levels[start]! < thr;
    let end = start + 1;
    while (end < levels.length && levels[end]! < thr === isQuiet) end++;
    return end;
  };
  for (let first = 0; first < levels.length; first++) {
    if (levels[first]! >= thr) continue;
    let after = endOf(first);
    while (after < levels.length) {
      const sound = endOf(after);
      if ((sound - after) / fps > SHORTEST_SOUND) break;
      after = sound < levels.length ? endOf(sound) : sound;
    }
    if ((after - first) / fps >= minPause) {
      const from = first === 0 ? 0 : first / fps + pad;
      const to = after === levels.length ? end : after / fps - pad;
      if (to - from > SHORTEST_CUT) ranges.push([from, to]);
    }
    first = after;
  }
  return ranges;
}
