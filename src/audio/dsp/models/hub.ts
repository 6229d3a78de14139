/** The library that gets models from a hub, in workers only. */
import { env } from '@huggingface/transformers';
import { MODEL_HUB } from './places';
import { ort } from './runtime';

export function prepareHub(): void {
  env.remoteHost = MODEL_HUB;
  env.allowLocalModels = false;
  // The runtime's own files come with the program.
  env.useWasmCache = false;
  Object.assign(env.backends.onnx.wasm ?? {}, ort.env.wasm);
}
