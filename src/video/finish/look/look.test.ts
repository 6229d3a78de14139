// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { CurvePlane, grabPoint, movePoint } from './curve-plane';
import { withPreset } from './effects';
import { bakeLogLut, LOG_CURVES } from './log-footage';
import { rampKey } from './speed';
import { wheelPlace } from './wheels';

it('presets of effects take the place of others, but not of what was set by hand', () => {
  const vhs = withPreset({ blur: 0.3, pulse: 0.2 }, { vhs: 0.7, grain: 0.25 });
  const glitch = withPreset(vhs, { glitch: 0.7 });
  // The first preset brought vhs and grain, so the second sets both to 0, while blur and pulse
  // were there beforehand and stay.
  expect(glitch).toMatchObject({ vhs: 0, grain: 0, glitch: 0.7, blur: 0.3, pulse: 0.2 });
  // With null no preset follows, so glitch goes to 0 and blur is still 0.3.
  expect(withPreset(glitch, null)).toMatchObject({ glitch: 0, blur: 0.3 });
});

it('a ramp is named by its speeds', () => {
  // A preset is recognised only by an exact match: 0.35 in the middle instead of 0.3 already
  // counts as custom, and no ramp at all gives the empty key.
  expect([undefined, { a: 1, b: 0.3, c: 1 }, { a: 1, b: 0.35, c: 1 }].map(rampKey)).toEqual([
    '',
    'slowmid',
    'custom',
  ]);
});

it('points of a curve keep their order, and its ends their sides', () => {
  const line = [
    [0, 0],
    [0.5, 0.5],
    [1, 1],
  ] as const;
  // Asked for 0.999, the middle point stops at 0.99, that is 0.01 before its neighbour at 1; its
  // height is taken as given.
  expect(movePoint(line, 1, [0.999, 0.2])[1]).toEqual([0.99, 0.2]);
  // An end dropped at 0.03 snaps back to 0, but one dropped at 0.2 stays there.
  expect(movePoint(line, 0, [0.03, 0.1])[0]).toEqual([0, 0.1]);
  expect(movePoint(line, 0, [0.2, 0])[0]).toEqual([0.2, 0]);
  // Twice as wide as high.
  const plane = new CurvePlane(200, 100, 0);
  // Reach is measured on the plane, not in shares of it: 0.04 of 200 is 8 and, in the next case,
  // 0.09 of 100 is 9, both within 10.
  expect(grabPoint(line, [0.54, 0.5], 10, plane)).toMatchObject({ index: 1, points: { length: 3 } });
  expect(grabPoint(line, [0.5, 0.59], 10, plane)).toMatchObject({ index: 1, points: { length: 3 } });
  // The middle point is 40 across and 10 up from here, out of reach, so a new point goes in at
  // index 1.
  expect(grabPoint(line, [0.3, 0.6], 10, plane)).toMatchObject({ index: 1, points: { length: 4 } });
});

it('a wheel is held at its rim', () => {
  expect(wheelPlace(0.5, 0.5)).toEqual({ x: 0, y: 0 });
  // Half the canvas times 2.4 is 1.2, which is brought back to the rim at 1.
  expect(wheelPlace(1, 0.5)).toEqual({ x: 1, y: 0 });
  expect(wheelPlace(0.5, 0.75)).toEqual({ x: 0, y: -0.6 });
});

it('log footage gets its black, its grey and its white back', () => {
  // What each camera records for black and for a grey card, as its maker says.
  const recorded = {
    slog3: [0.0929, 0.4105],
    vlog: [0.125, 0.4233],
    logc3: [0.0928, 0.391],
    flog: [0.0929, 0.4596],
  };
  for (const [key, [black, grey]] of Object.entries(recorded)) {
    const toLight = LOG_CURVES[key]![1];
    expect(toLight(black!), key).toBeCloseTo(0, 2);
    // Two digits allow a difference of less than 0.005; 0.18 is the share of light that a grey
    // card reflects.
    expect(toLight(grey!), key).toBeCloseTo(0.18, 2);
  }
  const { data, n } = bakeLogLut('slog3');
  expect([...data.slice(0, 4)]).toEqual([0, 0, 0, 255]);
  // The table has n ** 3 entries of four bytes, so this is the first byte of the last one, the
  // brightest.
  expect(data[4 * (n ** 3 - 1)]).toBeGreaterThan(230);
});
