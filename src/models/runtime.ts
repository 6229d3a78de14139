/** The runtime of all models, in workers only: a run blocks its thread. */
import cardGlue from 'onnxruntime-web/ort-wasm-simd-threaded.asyncify.mjs?url';
import cardKernels from 'onnxruntime-web/ort-wasm-simd-threaded.asyncify.wasm?url';
import glue from 'onnxruntime-web/ort-wasm-simd-threaded.mjs?url';
import kernels from 'onnxruntime-web/ort-wasm-simd-threaded.wasm?url';
import * as onnx from 'onnxruntime-web/webgpu';
import { once } from '../shell';
import { hasGpu } from './gpu';

const MOST_THREADS = 4;

/** Where a thread's models run: only on the graphics card, there if there is one, or never there. */
export type ModelDevices = 'webgpu' | 'best' | 'wasm';

/**
 * Its own files come with the program. Those for graphics cards are twice as large, and the browser takes up to two
 * gigabytes for a while to make them fast. What the first model of a thread asks for holds for all of them.
 */
export const openRuntime = once(async (devices: ModelDevices): Promise<typeof onnx> => {
  const own = (path: string) => new URL(path, location.origin).href;
  const { env } = onnx;
  const onCard = devices === 'webgpu' || (devices === 'best' && (await hasGpu()));
  env.wasm.wasmPaths = onCard
    ? { mjs: own(cardGlue), wasm: own(cardKernels) }
    : { mjs: own(glue), wasm: own(kernels) };
  env.wasm.numThreads = self.crossOriginIsolated
    ? Math.min(MOST_THREADS, navigator.hardwareConcurrency || 2)
    : 1;
  env.logLevel = 'error';
  return onnx;
});
