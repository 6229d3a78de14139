import { expect, test, vi } from 'vitest';
import { dfnDenoise } from './denoise';

// Without a model, the blocks come back as they are: what is left is how they are put together.
vi.mock('../../../models', () => ({ loadModel: async () => ({}), DFN_MODEL_BASE: '' }));
vi.mock('./deep-filter', () => ({ DFN_RATE: 48_000, deepFilter: async (x: Float32Array) => x.slice() }));
vi.mock('./worker', async () => {
  const { modelJobs } = await import('./jobs');
  const run = (name: 'loadDenoiser' | 'denoise', input: never) =>
    modelJobs[name](input, { progress: () => {}, signal: new AbortController().signal });
  return { models: { run } };
});

test.each([60, 60.3, 61.2])('%s s are as loud at every moment as they were', async (seconds) => {
  const given = new Float32Array(seconds * 48_000).fill(0.5);
  const [clean] = await dfnDenoise([given], 48_000);
  let off = 0;
  for (let i = 0; i < given.length; i++) off = Math.max(off, Math.abs(clean![i]! - 0.5));
  expect(off).toBeLessThan(1e-4);
});
