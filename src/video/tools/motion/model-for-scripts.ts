import { hasGpu, loadModel } from '../../../models';
import { Failure, once } from '../../../shell';

const models = new Map<string, () => Promise<object>>();

/** For page scripts: a model that runs on the graphics card, one to a key. Fails with "nogpu" without one. */
export function aiModel(key: string, address: string, progress?: (fraction: number) => void): Promise<object> {
  const open = once(async () => {
    if (!(await hasGpu())) throw new Failure('nogpu');
    return loadModel(
      [address],
      ({ InferenceSession }, file) => InferenceSession.create(file, { executionProviders: ['webgpu'] }),
      progress,
    );
  });
  const model = models.get(key) ?? open;
  models.set(key, model);
  return model();
}
