/*
 * Uses fake timers and a stubbed context whose own clock stays at 0 to check when the shared
 * context counts time by itself.
 */
import { afterEach, expect, test, vi } from 'vitest';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('without a sound device the clock goes all the same, until there is one', async () => {
  vi.useFakeTimers();
  class SilentContext extends EventTarget {
    state = 'suspended';
    get currentTime() {
      return 0;
    }
    resume = () => new Promise(() => {});
  }
  vi.stubGlobal('AudioContext', SilentContext);
  vi.stubGlobal('navigator', { userActivation: { hasBeenActive: true } });
  const { getAudioContext } = await import('./output');
  const context = getAudioContext();
  vi.advanceTimersByTime(1000);
  expect(context.currentTime).toBe(0);
  vi.advanceTimersByTime(2500);
  // The wait ends after 1500 of the 3500 ms, which leaves 2 s.
  expect(context.currentTime).toBeCloseTo(2);
  context.dispatchEvent(new Event('statechange'));
  // The class's own getter is uncovered again.
  expect(context.currentTime).toBe(0);
});
