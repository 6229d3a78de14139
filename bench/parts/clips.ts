/** Runs in the page: picking clips from made words and levels. */
import { pickClips } from '../../src/autovideo/clips/scoring';
import type { ClipAnalysis } from '../../src/autovideo/clips/types';

const HOUR = 3600;

/** Somebody who talks without end. */
function talk(dur: number): ClipAnalysis {
  const t = Array.from({ length: dur / 2 }, (_, i) => 2 * i);
  const wave = t.map((at) => Math.abs(Math.sin(at)));
  const S = { t, diff: wave, motion: wave, motX: wave, motM: wave, skinX: wave, skinM: wave, cuts: [] };
  const words = Array.from({ length: 2 * dur }, (_, i) => ({
    w: i % 9 === 8 ? 'how?' : 'we',
    s: i / 2,
    e: i / 2 + 0.4,
  }));
  const db = Float32Array.from({ length: 10 * dur }, (_, i) =>
    i % 5 === 4 ? -60 : -25 + 5 * Math.sin(i / 70),
  );
  const cuts = t.filter((at) => at % 14 === 0);
  return { dur, rate: 10, w: 16, h: 9, db, S, cuts, words, speechTried: true, timing: {} };
}

/** How many times as long as one hour it takes to score three. */
export function threeHoursToOne(): number {
  const time = (hours: number) => {
    const runs = Array.from({ length: 5 }, () => {
      const an = talk(hours * HOUR);
      const began = performance.now();
      pickClips(an, { len: 'auto', n: 'auto' });
      return performance.now() - began;
    });
    return Math.min(...runs);
  };
  time(1);
  return time(3) / time(1);
}
