/**
 * Blocks of bytes between the page and a worker that is in the middle of a long call: it waits for them, or for room,
 * without a turn of its event loop. An empty block ends the row.
 */

export interface Pipe {
  /** Blocks written, blocks taken, then the length of what lies in each. */
  readonly counts: Int32Array<SharedArrayBuffer>;
  readonly blocks: readonly Uint8Array<SharedArrayBuffer>[];
}

const WRITTEN = 0;
const TAKEN = 1;
const LENGTHS = 2;

export function openPipe(bytes: number, blocks: number): Pipe {
  return {
    counts: new Int32Array(new SharedArrayBuffer(4 * (LENGTHS + blocks))),
    blocks: Array.from({ length: blocks }, () => new Uint8Array(new SharedArrayBuffer(bytes))),
  };
}

/** Newer than the types that the program is checked with. */
type WaitAsync = (counts: Int32Array, at: number, value: number) => { value: Promise<string> | string };
const waitAsync = () => (Atomics as unknown as { waitAsync?: WaitAsync }).waitAsync;

/** Needs a page that is isolated from others. */
export function canPipe(): boolean {
  return globalThis.crossOriginIsolated === true && waitAsync() !== undefined;
}

const free = ({ counts, blocks }: Pipe) =>
  blocks.length - (Atomics.load(counts, WRITTEN) - Atomics.load(counts, TAKEN));

function send({ counts, blocks }: Pipe, length: number): void {
  counts[LENGTHS + (counts[WRITTEN]! % blocks.length)] = length;
  Atomics.add(counts, WRITTEN, 1);
  Atomics.notify(counts, WRITTEN);
}

function take({ counts }: Pipe): void {
  Atomics.add(counts, TAKEN, 1);
  Atomics.notify(counts, TAKEN);
}

const current = ({ counts, blocks }: Pipe, at: number) => {
  const place = counts[at]! % blocks.length;
  return blocks[place]!;
};

/** What lies in the oldest block that wasn't taken. */
function oldest(pipe: Pipe): Uint8Array<SharedArrayBuffer> {
  const { counts, blocks } = pipe;
  return current(pipe, TAKEN).subarray(0, counts[LENGTHS + (counts[TAKEN]! % blocks.length)]);
}

// ---------------------------------------------------------------- The page's end

/** Gives the next free block to `fill`, which answers how much it has put there. */
export async function writeBlock(
  pipe: Pipe,
  fill: (block: Uint8Array<SharedArrayBuffer>) => number,
): Promise<void> {
  while (free(pipe) === 0) {
    const taken = Atomics.load(pipe.counts, TAKEN);
    if (free(pipe) === 0) await waitAsync()!(pipe.counts, TAKEN, taken).value;
  }
  send(pipe, fill(current(pipe, WRITTEN)));
}

export const endPipe = (pipe: Pipe) => writeBlock(pipe, () => 0);

/** The next block, which stays until `takeBlock`; none at the end. */
export async function readBlock(pipe: Pipe): Promise<Uint8Array<SharedArrayBuffer> | null> {
  for (;;) {
    const written = Atomics.load(pipe.counts, WRITTEN);
    if (written !== Atomics.load(pipe.counts, TAKEN)) break;
    await waitAsync()!(pipe.counts, WRITTEN, written).value;
  }
  const block = oldest(pipe);
  return block.length > 0 ? block : null;
}

export const takeBlock = take;

// ---------------------------------------------------------------- The worker's end

/** Reads on from where the last call ended; 0 bytes at the end. */
export function pipeReader(pipe: Pipe): (into: Uint8Array) => number {
  let at = 0;
  return (into) => {
    const taken = Atomics.load(pipe.counts, TAKEN);
    while (Atomics.load(pipe.counts, WRITTEN) === taken) Atomics.wait(pipe.counts, WRITTEN, taken);
    const block = oldest(pipe);
    const part = block.subarray(at, at + into.length);
    into.set(part);
    at += part.length;
    if (at === block.length && at > 0) {
      take(pipe);
      at = 0;
    }
    return part.length;
  };
}

export interface PipeWriter {
  write(bytes: Uint8Array): void;
  /** Hands over what is left, and says that it was the last. */
  end(): void;
}

/** Fills whole blocks. */
export function pipeWriter(pipe: Pipe): PipeWriter {
  let at = 0;
  const waitForRoom = () => {
    while (free(pipe) === 0) {
      const taken = Atomics.load(pipe.counts, TAKEN);
      if (free(pipe) === 0) Atomics.wait(pipe.counts, TAKEN, taken);
    }
  };
  const handOver = () => {
    waitForRoom();
    send(pipe, at);
    at = 0;
  };
  return {
    write(bytes) {
      for (let from = 0; from < bytes.length; ) {
        waitForRoom();
        const block = current(pipe, WRITTEN);
        const part = bytes.subarray(from, from + block.length - at);
        block.set(part, at);
        at += part.length;
        from += part.length;
        if (at === block.length) handOver();
      }
    },
    end() {
      if (at > 0) handOver();
      handOver();
    },
  };
}
