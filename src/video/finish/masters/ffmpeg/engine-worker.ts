/**
 * Runs one FFmpeg command. Its files lie outside the engine, whose memory holds little: it reads from the user's disk and
 * writes into the browser's own storage, or takes and gives pictures one by one.
 */
import { serveJobs, transfer } from '../../../../shell';
import { type Pipe, pipeReader, pipeWriter } from './pipe';

export interface Command {
  /** Address of the engine's script. */
  core: string;
  module: WebAssembly.Module;
  args: readonly string[];
  inputs: Readonly<Record<string, Blob | Pipe>>;
  output?: { name: string; to: FileSystemFileHandle | Pipe | null };
  /** How long the result will be, where it isn't as long as what is read. */
  seconds?: number;
}

export interface Outcome {
  /** 0 when it went well. */
  code: number;
  log: string;
  /** What it wrote, where there was no other place for it. */
  made: Uint8Array<ArrayBuffer> | null;
}

// ---------------------------------------------------------------- What the engine's script offers

interface Attributes {
  size: number;
  mode: number;
}
interface EngineFile {
  node_ops: {
    getattr(node: EngineFile): Attributes;
    setattr(node: EngineFile, change: Partial<Attributes>): void;
  };
  stream_ops: object;
}
interface Engine {
  FS: {
    writeFile(name: string, data: Uint8Array): void;
    readFile(name: string): Uint8Array<ArrayBuffer>;
    lookupPath(name: string): { node: EngineFile };
  };
  exec(...args: string[]): number;
  setLogger(log: (line: { message: string }) => void): void;
  /** `time` is the result's length so far, in microseconds. */
  setProgress(tell: (state: { progress: number; time: number }) => void): void;
}
interface EngineSettings {
  instantiateWasm(
    imports: WebAssembly.Imports,
    receive: (instance: WebAssembly.Instance) => void,
  ): WebAssembly.Exports;
}
type MakeEngine = (settings: EngineSettings) => Promise<Engine>;

async function startEngine({ core, module }: Command): Promise<Engine> {
  const script = (await import(/* @vite-ignore */ core)) as { default: MakeEngine };
  return script.default({
    instantiateWasm(imports, receive) {
      void WebAssembly.instantiate(module, imports).then(receive);
      return {};
    },
  });
}

// ---------------------------------------------------------------- Its files

/** What only workers have. */
declare const FileReaderSync: new () => { readAsArrayBuffer(blob: Blob): ArrayBuffer };
interface DiskAccess {
  read(into: Uint8Array, options: { at: number }): number;
  write(bytes: Uint8Array, options: { at: number }): number;
  truncate(size: number): void;
  getSize(): number;
  close(): void;
}
type WorkerFileHandle = FileSystemFileHandle & { createSyncAccessHandle(): Promise<DiskAccess> };

interface Place {
  size(): number;
  read?(into: Uint8Array, at: number): number;
  write?(bytes: Uint8Array, at: number): void;
  resize?(size: number): void;
  /** Comes once, from the first byte to the last. */
  flows?: boolean;
}

const FLOWS = 0o010000;

/** Puts a file into the engine that lies elsewhere. */
function lay(engine: Engine, name: string, place: Place): void {
  engine.FS.writeFile(name, new Uint8Array());
  const { node } = engine.FS.lookupPath(name);
  const { getattr } = node.node_ops;
  node.node_ops = {
    ...node.node_ops,
    getattr(self) {
      const facts = getattr(self);
      return { ...facts, size: place.size(), mode: place.flows ? FLOWS | (facts.mode & 0o777) : facts.mode };
    },
    setattr(_, { size }) {
      if (size !== undefined) place.resize?.(size);
    },
  };
  type Stream = { position: number };
  node.stream_ops = {
    llseek: ({ position }: Stream, offset: number, from: 0 | 1 | 2) =>
      offset + [0, position, place.size()][from],
    read: (_: Stream, heap: Int8Array, offset: number, length: number, at: number) =>
      place.read?.(new Uint8Array(heap.buffer, offset, length), at) ?? 0,
    write(_: Stream, heap: Int8Array, offset: number, length: number, at: number) {
      place.write?.(new Uint8Array(heap.buffer, offset, length), at);
      return length;
    },
  };
}

/** The engine asks for 32 KB at a time, which would each be a way to the disk. */
const WINDOW = 4 * 1024 * 1024;

function fromBlob(file: Blob): Place {
  const reader = new FileReaderSync();
  let start = 0;
  let held = new Uint8Array();
  return {
    size: () => file.size,
    read(into, at) {
      if (at < start || at >= start + held.length) {
        start = at;
        held = new Uint8Array(reader.readAsArrayBuffer(file.slice(at, at + WINDOW)));
      }
      const part = held.subarray(at - start, at - start + into.length);
      into.set(part);
      return part.length;
    },
  };
}

function toDisk(handle: DiskAccess): Place {
  return {
    size: () => handle.getSize(),
    read: (into, at) => handle.read(into, { at }),
    write(bytes, at) {
      if (handle.write(bytes, { at }) < bytes.length) throw new Error('quota');
    },
    resize: (size) => handle.truncate(size),
  };
}

const isPipe = (place: Blob | Pipe | FileSystemFileHandle): place is Pipe => 'counts' in place;

async function run(command: Command, tell: (fraction: number) => void): Promise<Outcome> {
  const { args, inputs, output, seconds } = command;
  const engine = await startEngine(command);
  const lines: string[] = [];
  engine.setLogger(({ message }) => lines.push(message));
  engine.setProgress(({ progress, time }) => {
    const done = seconds ? time / 1e6 / seconds : progress;
    if (done >= 0 && done <= 1) tell(done);
  });
  for (const [name, input] of Object.entries(inputs)) {
    const place = isPipe(input) ? { size: () => 0, read: pipeReader(input), flows: true } : fromBlob(input);
    lay(engine, name, place);
  }
  let finish = () => {};
  if (output?.to && isPipe(output.to)) {
    const { write, end } = pipeWriter(output.to);
    lay(engine, output.name, { size: () => 0, write, flows: true });
    finish = end;
  } else if (output?.to) {
    const handle = await (output.to as WorkerFileHandle).createSyncAccessHandle();
    lay(engine, output.name, toDisk(handle));
    finish = () => handle.close();
  }
  let code: number;
  try {
    code = engine.exec(...args);
  } finally {
    finish();
  }
  const made = output?.to === null && code === 0 ? engine.FS.readFile(output.name) : null;
  return { code, log: lines.join('\n'), made };
}

export type EngineJobs = { run(command: Command): Promise<Outcome> };

serveJobs({
  async run(command: Command, { progress }) {
    const outcome = await run(command, progress);
    return outcome.made ? transfer(outcome, [outcome.made.buffer]) : outcome;
  },
});
