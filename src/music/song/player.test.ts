/*
 * Follows what the player does while a looped part is still being made. The fake `playPart` notes
 * the settings it was called with and then waits until the test calls `isReady`, so a test can
 * change or stop something in between. Each entry in `made` goes from "waits" to "sounds" to
 * "ended", and the tests compare these states in the order the parts were asked for.
 */
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { drawSong } from './operations';
import { setSpeed, setVocals, sgPause, sgTogglePlay } from './player';
import { tryVocals } from './processed';
import { SG } from './state';
import { playPart } from './voices';

vi.mock('./processed', () => ({ sgProcessed: async () => ({ ch: [], r: 1 }), tryVocals: vi.fn() }));
vi.mock('./voices', () => ({ playPart: vi.fn() }));
vi.mock(import('../../audio/dsp'), async (original) => ({
  ...(await original()),
  getAudioContext: () => ({ currentTime: 0 }) as AudioContext,
}));

/** What has been made of the looped part. */
let made: { speed: number; vocals: string; state: 'waits' | 'sounds' | 'ended'; isReady(): void }[];

/** As long as a busy machine needs. */
const WAITS = { timeout: 60_000 };

const madeOf = (count: number) => vi.waitFor(() => expect(made).toHaveLength(count), WAITS);
const heard = (...states: string[]) =>
  vi.waitFor(() => expect(made.map(({ state }) => state)).toEqual(states), WAITS);

beforeAll(() => drawSong.provide(() => {}));
beforeEach(() => {
  made = [];
  // Never calls back, so the player draws once for each start instead of on every frame.
  vi.stubGlobal('requestAnimationFrame', () => 0);
  vi.stubGlobal('cancelAnimationFrame', () => {});
  vi.mocked(playPart).mockImplementation(async () => {
    const part: (typeof made)[number] = {
      speed: SG.speed,
      vocals: SG.vocals,
      state: 'waits',
      isReady: () => {},
    };
    made.push(part);
    await new Promise<void>((resolve) => {
      part.isReady = resolve;
    });
    part.state = 'sounds';
    const stop = () => {
      part.state = 'ended';
    };
    // Refusing the new speed, as here, makes the player plan a fresh part 200 ms later.
    return { at: () => 0, setSpeed: () => false, stop };
  });
  // A loop with both ends leads to `playPart`, the only voice the mock offers.
  Object.assign(SG, { ch: [new Float32Array(10)], sr: 1, len: 10, A: 1, B: 5, loop: true, speed: 0.75 });
  sgTogglePlay();
});
// Pausing also outdates parts that still wait, so none of them takes over in the next test.
afterEach(() => {
  sgPause();
  vi.unstubAllGlobals();
});

test('a part has the speed that was chosen while it was made ready', async () => {
  await madeOf(1);
  setSpeed(0.5);
  made[0]!.isReady();
  await madeOf(2);
  made[1]!.isReady();
  // The first part sounds until the second is ready, and only then is it stopped.
  await heard('ended', 'sounds');
  expect(made[1]!.speed).toBe(0.5);
});

test('a part that is still made ready when somebody stops it or leaves never sounds', async () => {
  await madeOf(1);
  sgTogglePlay();
  made[0]!.isReady();
  await heard('ended');
  expect(SG.playing).toBe(false);
});

test('the singing is back when it can’t be had alone', async () => {
  await madeOf(1);
  made[0]!.isReady();
  await heard('sounds');
  // Differs from the "normal" that the fake sets below; without a difference nothing would be
  // played anew.
  SG.vocals = 'remove';
  vi.mocked(tryVocals).mockImplementation(async () => {
    SG.vocals = 'normal';
  });
  await setVocals('only');
  await madeOf(2);
  expect(made[1]!.vocals).toBe('normal');
});
