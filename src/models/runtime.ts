/** The runtime of all models, in workers only: a run blocks its thread. */
import glue from 'onnxruntime-web/ort-wasm-simd-threaded.asyncify.mjs?url';
import kernels from 'onnxruntime-web/ort-wasm-simd-threaded.asyncify.wasm?url';
import * as onnx from 'onnxruntime-web/webgpu';

const MOST_THREADS = 4;

/** Its own files come with the program. */
function prepared(): typeof onnx {
  const own = (path: string) => new URL(path, location.origin).href;
  const { env } = onnx;
  env.wasm.wasmPaths = { mjs: own(glue), wasm: own(kernels) };
  env.wasm.numThreads = self.crossOriginIsolated
    ? Math.min(MOST_THREADS, navigator.hardwareConcurrency || 2)
    : 1;
  env.logLevel = 'error';
  return onnx;
}

export const ort = prepared();
