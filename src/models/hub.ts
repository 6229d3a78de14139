/** The library that gets whole pipelines (speech, translation, pictures) from a hub of models, in workers only. */
import { once } from '../shell';
import { MODEL_HUB } from './places';
import type { ModelDevices } from './runtime';

/** The library, told where its files are. Threads whose models never run on a graphics card say so. */
export const modelHub = once(async (devices: ModelDevices = 'best') => {
  const [library, { openRuntime }] = await Promise.all([
    import('@huggingface/transformers'),
    import('./runtime'),
  ]);
  const ort = await openRuntime(devices);
  const { env } = library;
  env.remoteHost = MODEL_HUB;
  env.allowLocalModels = false;
  // The runtime's own files come with the program.
  env.useWasmCache = false;
  Object.assign(env.backends.onnx.wasm ?? {}, ort.env.wasm);
  return library;
});

const MEGABYTE = 1_048_576;
const megabytes = (bytes: number) => Math.round(bytes / MEGABYTE);

type HubState = { status: string; file?: string; loaded?: number; total?: number };

/** For the library's `progress_callback`: all files of one model together, as a share and in words. */
export function downloadProgress(
  model: string,
  tell: (fraction: number, text: string) => void,
): (state: HubState) => void {
  const files = new Map<string, { loaded: number; total: number }>();
  return ({ status, file = '', loaded = 0, total = 0 }) => {
    if (status !== 'progress') return;
    files.set(file, { loaded, total });
    const all = { loaded: 0, total: 0 };
    for (const one of files.values()) {
      all.loaded += one.loaded;
      all.total += one.total;
    }
    const text = `Downloading the ${model}… ${megabytes(all.loaded)} of ${megabytes(all.total)} MB`;
    tell(all.total > 0 ? all.loaded / all.total : 0, text);
  };
}
