/** A model of its files, in a worker. */
import { fetchModel, forgetModel } from './fetch-model';

export type ModelRuntime = typeof import('onnxruntime-web/webgpu');

/**
 * Fetches the files and makes a model of them. Name the largest first: the progress is that of its download. Files of
 * which no model can be made are forgotten, since they may be damaged.
 */
export async function loadModel<T>(
  addresses: readonly [string, ...string[]],
  make: (ort: ModelRuntime, ...files: Uint8Array<ArrayBuffer>[]) => Promise<T>,
  progress?: (fraction: number) => void,
  signal?: AbortSignal,
): Promise<T> {
  const [ort, ...files] = await Promise.all([
    import('./runtime').then(({ openRuntime }) => openRuntime('best')),
    ...addresses.map((address, i) => fetchModel(address, i === 0 ? progress : undefined, signal)),
  ]);
  try {
    return await make(ort, ...files);
  } catch (error) {
    await forgetModel(...addresses);
    throw error;
  }
}
