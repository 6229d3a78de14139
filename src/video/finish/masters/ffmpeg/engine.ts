/** FFmpeg, for what browsers can't read or write. Each command gets a thread and an engine of its own. */
import program from '@ffmpeg/core/wasm?url';
import core from '@ffmpeg/core?url';
import { Failure, jobWorker, once } from '../../../../shell';
import { diskFile } from '../../../core';
import type { Command, EngineJobs } from './engine-worker';
import type { Pipe } from './pipe';

/** The engine's program, compiled: 30 MB that come once. */
const loadFfmpeg = once(async (): Promise<WebAssembly.Module> => {
  try {
    return await WebAssembly.compileStreaming(fetch(program));
  } catch (error) {
    throw new Failure('network', { cause: error });
  }
});

let isLoaded = false;

/** Gets the engine for a job that shows its progress: it tells why that takes a while. */
export async function prepareFfmpeg(tell: (fraction: number, status: string) => void): Promise<void> {
  if (!isLoaded) tell(0.02, 'Getting the pro converter ready (about 30 MB, only the first time)…');
  await loadFfmpeg();
  isLoaded = true;
}

export interface FfmpegOptions {
  /** By the names that the arguments call them. */
  inputs: Command['inputs'];
  /** Where the file goes that the arguments name; into the browser's own storage when `to` is absent. */
  output?: { name: string; type: string; to?: Pipe; use?: 'export' | 'media' };
  /** How long the result will be, where it isn't as long as what is read. */
  seconds?: number;
  onProgress?(fraction: number): void;
  signal?: AbortSignal;
}

export interface Ran {
  code: number;
  log: string;
  file: Blob | null;
  /** For a file that was only made on the way to another. */
  discard(): Promise<void>;
}

const LAST_LINES = 12;

/** The end of what a command said, for the console. */
export const lastWords = (log: string) => log.split('\n').slice(-LAST_LINES).join('\n');

/** Runs one command. A code other than 0 means that it failed: nothing is left of its file then. */
export async function runFfmpeg(args: readonly string[], options: FfmpegOptions): Promise<Ran> {
  const { inputs, output, seconds, onProgress, signal } = options;
  const module = await loadFfmpeg();
  const worker = jobWorker<EngineJobs>(
    () => new Worker(new URL('./engine-worker.ts', import.meta.url), { type: 'module' }),
  );
  const disk = output && !output.to ? await diskFile(output.use ?? 'export') : null;
  const to = output && { name: output.name, to: output.to ?? disk?.handle ?? null };
  let kept = false;
  const discard = async () => disk?.remove();
  try {
    const command = {
      core: new URL(core, location.href).href,
      module,
      args: ['-hide_banner', ...args],
      inputs,
      output: to,
      seconds,
    };
    const { code, log, made } = await worker.run('run', command, { onProgress, signal });
    if (code !== 0 || !output || output.to) return { code, log, file: null, discard };
    kept = true;
    const whole = made ?? (await disk!.handle.getFile());
    return { code, log, file: new Blob([whole], { type: output.type }), discard };
  } finally {
    worker.end();
    // Whoever has cancelled doesn't wait for it.
    if (!kept) void disk?.remove();
  }
}
