// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest';
import { useEmptyProject } from '../test-kit';
import { normItem } from '../vx';
import { beginFrame, pooledVideo } from './pool';

useEmptyProject();

test('a player that was made ready for the next cut outlives those of the cuts before it', () => {
  // The clock stands still, so "next" stays due at 1000 ms and the others at 0.
  vi.useFakeTimers({ toFake: ['performance'] });
  const [next, ...seen] = Array.from({ length: 30 }, (_, i) => normItem({ id: i, in: 0, out: 0.25 }, 'v1'));
  const { el } = pooledVideo(next!, 1);
  for (const clip of seen) {
    // Makes all earlier players spare; beyond ten, those due first are dropped, which spares
    // "next".
    beginFrame();
    pooledVideo(clip);
  }
  expect(pooledVideo(next!).el).toBe(el);
});
