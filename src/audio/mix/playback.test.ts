/*
 * Checks that stopping the mix completes only when the recording's own promise does, even after
 * the sound has ended; audio context and graph are stubs.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { renderMixRows } from './operations';
import { silenceMix, startMix, stopMix } from './playback';

vi.mock('../dsp', () => ({
  getAudioContext: () => ({ currentTime: 0 }),
  masterOutput: () => null,
  sharedAudioContext: () => null,
}));
vi.mock('./graph', () => ({ buildMixGraph: () => ({ t0: 0, feed: () => false, stop() {} }) }));

afterEach(() => vi.unstubAllGlobals());

test('whoever stops the mix while a recording is still on its way into it waits for its track', async () => {
  // Frames never run, so mixFrame, which has no provider here, isn't called.
  vi.stubGlobal('requestAnimationFrame', () => 0);
  renderMixRows.provide(() => {});
  let arrive = () => {};
  const arrived = new Promise<void>((resolve) => {
    arrive = resolve;
  });
  const finish = () => {
    silenceMix();
    return arrived;
  };
  startMix(0, { lead: 0, finish });
  // This clears the playback, but startMix's finish stays registered, so stopMix still awaits it.
  void finish();
  const opened = vi.fn();
  const opening = stopMix().then(opened);
  // A timer fires after all pending microtasks: a stopMix that didn't wait would have called
  // opened by then.
  await new Promise((resolve) => setTimeout(resolve));
  expect(opened).not.toHaveBeenCalled();
  arrive();
  await opening;
});
