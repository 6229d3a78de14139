/*
 * Known tones and noise go through three stages of vocal work: masking by a model, cleaning up
 * leftover music, and cutting gaps. The model is replaced by a simple function, so the expected
 * sound can be worked out by hand. The gap tests mostly build the activity array directly, while
 * the last one derives it from energies.
 */
import { describe, expect, it } from 'vitest';
import { level, mixed, noise, tone } from '../basics/test-tones';
import { cleanVocalLeftovers } from './vocal-clean-up';
import { detectVocalActivity, trimVocalGaps } from './vocal-gaps';
import { CHUNK, vocalsByMasks } from './vocal-masks';

const RATE = 44_100;

describe('vocals by masks', () => {
  it('turns and scales both channels, without seams between its runs', async () => {
    const left = tone(14, 440, RATE, 0.4);
    const right = mixed(tone(14, 660, RATE, 0.3), noise(14, RATE, 0.05));
    expect(left.length).toBeGreaterThan(CHUNK);
    // Real and imaginary parts alternate, so this mask is 0.5 + 0i: it halves each bin without
    // turning its phase. The 14 seconds need two runs, which overlap from sample 352,800 to
    // 484,659, and a bad crossfade there would show in the worst error.
    const half = async (spectra: Float32Array) => spectra.map((_, i) => (i % 2 === 0 ? 0.5 : 0));
    const vocals = await vocalsByMasks([left, right], half);
    for (const [c, channel] of [left, right].entries()) {
      let worst = 0;
      for (const [i, value] of channel.entries()) worst = Math.max(worst, Math.abs(vocals[c]![i]! - value / 2));
      expect(worst).toBeLessThan(1e-4);
    }
  });
});

describe('what is left of the music', () => {
  it('goes out of the vocals, most of all where nobody sings', () => {
    // Three seconds of music, with a voice in the middle one; the model lets a tenth of the music through.
    const music = noise(3, RATE, 0.3);
    const voice = tone(3, 500, RATE, 0.4).map((value, i) => (i >= RATE && i < 2 * RATE ? value : 0));
    const song = mixed(music, voice);
    const vocals = mixed(
      voice,
      music.map((value) => 0.1 * value),
    );
    const result = cleanVocalLeftovers([song, song], [vocals, vocals], null, RATE, 'strong');
    const [clean] = result.vocals;
    const change = (from: number, to: number) =>
      level(clean!, from * RATE, to * RATE) - level(vocals, from * RATE, to * RATE);
    // The measured stretch ends at 0.8 s because activity is widened by about 0.06 s before a
    // phrase, so the gain may open shortly before the voice enters at 1 s.
    expect(change(0.2, 0.8)).toBeLessThan(-30);
    expect(Math.abs(change(1.2, 1.8))).toBeLessThan(1);
    expect(result.act[Math.round(1.5 / result.hopS)]).toBe(1);
    expect(result.act[Math.round(0.5 / result.hopS)]).toBe(0);
  });
});

describe('parts where nobody sings', () => {
  const HOP = 0.01;
  /** Seconds of silence and singing by turns, silence first. */
  const activity = (...seconds: number[]) =>
    Uint8Array.from(seconds.flatMap((length, i) => Array<number>(Math.round(length / HOP)).fill(i % 2)));

  // A 2 s gap shortened to 0.45 s loses 1.55 s, and a 0.8 s gap reduced to 0.12 s loses 0.68 s. In
  // the fourth case the silent second at either end goes entirely, while the inner 0.3 s is below
  // the 0.35 s limit and stays.
  it.each([
    ['shorten', [0, 1, 0.8, 1], 0],
    ['shorten', [0, 1, 2, 1], 1.55],
    ['remove', [0, 1, 0.8, 1], 0.68],
    ['remove', [1, 1, 0.3, 1, 1], 2],
    ['keep', [0, 1, 2, 1], 0],
  ] as const)('%s in %j takes %d s', (mode, seconds, removed) => {
    const act = activity(...seconds);
    const x = new Float32Array(Math.round(act.length * HOP * 1000)).fill(1);
    const trimmed = trimVocalGaps([x], 1000, act, HOP, mode);
    expect(trimmed.removed / 1000).toBeCloseTo(removed, 2);
    expect(trimmed.ch[0]).toHaveLength(x.length - trimmed.removed);
  });

  it('drops blips, and keeps what surrounds each phrase', () => {
    const frames = 400;
    const vocals = new Float64Array(frames).fill(1e-9);
    vocals.fill(1, 100, 200);
    vocals.fill(1, 300, 302);
    const act = detectVocalActivity(vocals, new Float64Array(frames).fill(0.01), HOP);
    // The phrase covers frames 100 to 199. Six frames of lead-in give 94, and the fill stops
    // before 200 - 1 + 25 = 224, so 223 is the last. The two loud frames at 300 vanish in the
    // median over nine.
    expect([act.indexOf(1), act.lastIndexOf(1)]).toEqual([94, 223]);
  });
});
