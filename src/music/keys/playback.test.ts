/*
 * Checks that stopping and starting again leaves a single drawing loop. Clock, output and audio
 * context are replaced by stubs, and animation frames wait in a map until the test runs them by
 * hand.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { ksDrawGrid } from './operations';
import { ksStop, ksTogglePlay } from './playback';

vi.mock('../clock', () => ({ startSequence: () => ({ began: 0, stop: () => {} }) }));
vi.mock('../live-output', () => ({ liveOutput: () => ({}) }));
vi.mock(import('../../audio/dsp'), async (original) => ({
  ...(await original()),
  getAudioContext: () => ({ currentTime: 0 }) as AudioContext,
}));
vi.mock(import('../../shell'), async (original) => ({ ...(await original()), currentView: () => 'keys' }));

afterEach(() => vi.unstubAllGlobals());

test('the song is drawn once a frame, however often it was begun anew', async () => {
  const frames = new Map<number, () => void>();
  let last = 0;
  // The map that set returns is truthy, so the new frame's number is the result, as in a browser.
  vi.stubGlobal('requestAnimationFrame', (run: () => void) => frames.set(++last, run) && last);
  vi.stubGlobal('cancelAnimationFrame', (frame: number) => frames.delete(frame));
  vi.stubGlobal(
    'GainNode',
    class {
      gain = { setTargetAtTime: () => {} };
      connect = () => {};
    },
  );
  const draw = vi.fn();
  ksDrawGrid.provide(draw);
  await ksTogglePlay();
  for (let i = 0; i < 5; i++) {
    ksStop();
    await ksTogglePlay();
  }
  draw.mockClear();
  // The copy matters: a frame may ask for the next one, which would join the map and keep the loop
  // going.
  for (const run of [...frames.values()]) run();
  expect(draw).toHaveBeenCalledTimes(1);
  ksStop();
});
