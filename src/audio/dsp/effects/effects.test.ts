import { expect, test } from 'vitest';
import { dbToGain } from '../../../shell';
import { peakOf } from '../basics/channels';
import { measureLufs } from '../basics/loudness';
import type { Channels } from '../types';
import { FX } from './catalogue';
import { passageWork } from './sums/table';
import type { EffectJob, EffectValues } from './types';

const RATE = 8000;

function sound(seconds: number, at: (t: number) => number): Float32Array {
  return Float32Array.from({ length: seconds * RATE }, (_, i) => at(i / RATE));
}

const tone = sound(1, (t) => 0.5 * Math.sin(2 * Math.PI * 440 * t));

/** What an effect answers at its first settings, changed where the test says so. */
async function run(id: keyof typeof FX, ch: Channels, values: EffectValues = {}) {
  const effect = FX[id];
  const settings = Object.fromEntries((effect?.params ?? []).map((param) => [param.id, param.value]));
  const job: EffectJob = {};
  const before = ch.map((channel) => channel.slice());
  const out = await effect?.run?.(ch, RATE, { ...settings, ...values }, undefined, job);
  expect(ch.every((channel, c) => channel.every((value, i) => value === before[c]![i]))).toBe(true);
  return { out: out ?? null, msg: job.msg };
}

test.each([
  ['widen', [tone], 'This clip is mono, so there is nothing to widen'],
  ['mono', [tone], 'The clip is already mono'],
  ['loud', [new Float32Array(RATE)], 'This part is silent'],
  ['silence', [tone], 'No pauses found at this level'],
  ['declick', [tone], 'No clicks found'],
] as const)('%s says when there is nothing to do', async (id, ch, msg) => {
  expect(await run(id, ch)).toEqual({ out: null, msg });
});

test('the limiter holds every peak without a step in the level', async () => {
  const quiet = 0.2;
  const level = sound(1, (t) => (t > 0.5 && t < 0.5005 ? 1 : quiet));
  const { out } = await run('limit', [level, level, level.map((value) => value / 4)], { gain: 6, ceil: -1 });
  const [left, right, centre] = out!;
  expect(peakOf(out!)).toBeLessThanOrEqual(dbToGain(-1) + 1e-6);
  expect(left).toEqual(right);
  // All speakers get quieter together.
  expect(centre).toEqual(left!.map((value) => value / 4));
  // The even parts show the gain itself.
  const steps = Array.from({ length: RATE / 2 - 1 }, (_, i) => Math.abs(left![i + 1]! - left![i]!));
  expect(Math.max(...steps)).toBeLessThan(quiet * dbToGain(6) * 0.15);
  expect(left![RATE - 1]).toBeCloseTo(quiet * dbToGain(6), 3);
});

test('clicks are written anew and all else stays bit for bit', async () => {
  const clean = sound(2, (t) => {
    const syllable = Math.max(0, Math.sin(2 * Math.PI * 2 * t));
    let voice = 0;
    for (let k = 1; k < 20; k++) voice += Math.sin(2 * Math.PI * 140 * k * t + k * k) / k;
    return 0.2 * syllable * voice;
  });
  const clicked = clean.slice();
  const places = [3000, 5555, 9001, 12_345];
  for (const place of places) {
    clicked[place] = clicked[place]! + 0.4;
    clicked[place + 1] = clicked[place + 1]! - 0.3;
  }
  const { out, msg } = await run('declick', [clicked]);
  expect(msg).toBe('Removed 4 clicks');
  const repaired = out![0]!;
  const changed = Array.from(repaired.keys()).filter((i) => repaired[i] !== clicked[i]);
  expect(changed.every((i) => places.some((place) => Math.abs(i - place) < 24))).toBe(true);
  for (const place of places) expect(Math.abs(repaired[place]! - clean[place]!)).toBeLessThan(0.02);
  expect((await run('declick', [clean])).out).toBeNull();
});

test('pitch keeps the length, speed and tempo change it', async () => {
  const lengths = await Promise.all([
    run('pitch', [tone], { st: 7 }),
    run('pitch', [tone], { st: 0 }),
    run('speed', [tone], { pct: 200 }),
    run('tempo', [tone], { pct: -50 }),
  ]);
  expect(lengths.map(({ out }) => out![0]!.length)).toEqual([RATE, RATE, RATE / 2, RATE * 2]);
});

test('the phaser’s copy meets the sound in phase in its middle, and against it beside that', async () => {
  const loudness = async (frequency: number) => {
    const { out } = await run('phaser', [sound(1, (t) => 0.5 * Math.sin(2 * Math.PI * frequency * t))], {
      depth: 0,
    });
    return peakOf([out![0]!.subarray(RATE / 2)]) / 0.5;
  };
  expect(await loudness(1000)).toBeCloseTo(1.8, 1);
  expect(await loudness(1200)).toBeLessThan(0.5);
});

test('the parts of a long sound fit together', async () => {
  const length = 300_000;
  const long = sound(
    length / RATE,
    (t) => 0.8 * Math.sin(900 * t) * Math.sin(0.7 * t) ** 2 + 0.1 * Math.sin(9000 * t),
  );
  const settings: Partial<Record<keyof typeof passageWork, EffectValues>> = {
    limit: { gain: 9, ceil: -3 },
    fadein: { curve: 'smooth' },
    flanger: { depth: 80, rate: 0.3, fb: 90 },
    phaser: { depth: 100, rate: 0.7 },
    tremolo: { depth: 100, rate: 3.5 },
    drive: { drive: 40, tone: 900, mix: 70 },
    crush: { bits: 6, rate: 3000 },
    phone: { kind: 'radio' },
  };
  for (const [name, values] of Object.entries(settings) as [keyof typeof settings, EffectValues][]) {
    const whole = long.slice();
    passageWork[name]({ ch: [whole], sr: RATE, values, start: 0, length });
    const { out } = await run(name as keyof typeof FX, [long], values);
    const furthest = whole.reduce((most, value, i) => Math.max(most, Math.abs(value - out![0]![i]!)), 0);
    expect(furthest, name).toBeLessThan(1e-4);
  }
});

const RAMP = [0.125, 0.25, 0.375, 0.5];

test.each([
  // The shortest delay is one sample; half of each repeat goes round again.
  ['echo', { delay: 0.01, fb: 50, mix: 100 }, [RAMP], [[0.125, 0.375, 0.6875, 1.03125]]],
  // At its own rate only the values get coarse.
  ['crush', { bits: 2, rate: RATE }, [RAMP], [[0, 0.5, 0.5, 0.5]]],
  [
    'normalize',
    { peak: 0 },
    [RAMP, [0, 0, 0, 0.25]],
    [
      [0.25, 0.5, 0.75, 1],
      [0, 0, 0, 0.5],
    ],
  ],
  [
    'normalize',
    { peak: 0, indep: true },
    [RAMP, [0, 0, 0, 0.25]],
    [
      [0.25, 0.5, 0.75, 1],
      [0, 0, 0, 1],
    ],
  ],
  ['normalize', {}, [[0, 0]], [[0, 0]]],
  ['reverse', {}, [RAMP], [[0.5, 0.375, 0.25, 0.125]]],
  ['widen', { w: 0 }, [[1], [0], [0.5]], [[0.5], [0.5], [0.5]]],
  ['mono', {}, [[1], [0]], [[0.5]]],
] as const)('%s %j', async (id, values, given, wanted) => {
  const { out } = await run(
    id,
    given.map((channel) => Float32Array.from(channel)),
    values,
  );
  expect(out!.map((channel) => [...channel])).toEqual(wanted);
});

test('a loudness that its peaks don’t allow isn’t said to be reached', async () => {
  const clicks = sound(4, (t) => ((t * RATE) % 800 < 1 ? 0.5 : 0));
  const { out, msg } = await run('loud', [clicks], { target: '-14' });
  const reached = measureLufs(out!, RATE);
  expect(reached).toBeLessThan(-20);
  expect(msg).toBe(`Loudness set to ${reached.toFixed(1)} LUFS, as loud as its peaks allow`);
});
