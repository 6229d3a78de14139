/**
 * The one persistent store for data too large or too structured for settings. Large arrays and files in a value
 * are written once and found again by identity: whoever changes one puts a new one in its place.
 */
import { Failure, failureCode, once, waitMs, yieldToEventLoop } from '../../base';
import { operation } from '../operation';
import { showStorageProblem } from '../storage-notice';
import { jobWorker } from '../worker-jobs';
import {
  dropLostParts,
  type PartedRecord,
  type Place,
  partKey,
  partsAt,
  partsExcept,
  partsOf,
  prepareDatabase,
  transact,
  typeOf,
} from './database';
import { storeJobs } from './jobs';
import { type Apart, type Bulk, sizeOf, takeApart } from './parts';
import { type ArrayTrace, allNew, type Layout, layoutOf, type Piece } from './pieces';

/** Copying this much takes the page a few milliseconds at worst. */
const SLICE = 4 * 1024 * 1024;
const LARGEST_PART = 32 * 1024 * 1024;
/** No message takes a longer array: the page must read it itself. */
const MOST_SENT = 2 ** 31 - 1;

const worker = jobWorker<typeof storeJobs>(
  () => new Worker(new URL('./store-worker.ts', import.meta.url), { type: 'module' }),
);
/** Set when there is no worker to be had: its file may have left the site while this page stayed open. */
let workerless = false;

async function orWithoutWorker<T>(work: () => Promise<T>): Promise<T> {
  // Several calls may fail with the worker at once, and each is tried again.
  const isLastTry = workerless;
  try {
    return await work();
  } catch (error) {
    if (isLastTry || failureCode(error) !== 'worker') throw error;
    workerless = true;
    return work();
  }
}

/** Every blob that the thread has made takes the browser's room for files until the thread forgets it, or ends. */
function freeRoom(): void {
  if (worker.pending === 0) worker.end();
}

/** Before the browser is called full: what the page has let go of is given back only after a while. */
const PAUSES_MS = [0, 1000, 3000];

/** Stores the first bytes of a buffer as a part; answers the buffer, to be filled again. */
async function putPart(at: IDBValidKey, buffer: ArrayBuffer, size: number): Promise<ArrayBuffer> {
  let input = { at, buffer, size };
  for (const pause of PAUSES_MS) {
    if (pause > 0) await waitMs(pause);
    const done = await (workerless
      ? storeJobs.putPart(input)
      : worker.run('putPart', input, { transfer: [input.buffer] }));
    if (done.fits) return done.buffer;
    freeRoom();
    input = { ...input, buffer: done.buffer };
  }
  throw new Failure('quota');
}

/**
 * Stores what is new in an array before the record that will name it, in parts so short that they take little memory. Each
 * is told before it is written.
 */
async function putArray(
  key: string,
  array: ArrayBuffer | ArrayBufferView,
  layout: Layout,
  tell: (id: string) => void,
): Promise<Place> {
  const bytes = ArrayBuffer.isView(array)
    ? new Uint8Array(array.buffer, array.byteOffset, array.byteLength)
    : new Uint8Array(array);
  const pieces: Piece[] = [];
  let buffer = new ArrayBuffer(Math.min(bytes.length, LARGEST_PART));
  let put = 0;
  let end = 0;
  for (const piece of layout) {
    let at = end;
    end += piece[2] - piece[1];
    if (piece[0] !== null) {
      pieces.push(piece);
      continue;
    }
    for (; at < end; at += LARGEST_PART) {
      const part = bytes.subarray(at, Math.min(end, at + LARGEST_PART));
      for (let from = 0; from < part.length; from += SLICE) {
        new Uint8Array(buffer).set(part.subarray(from, from + SLICE), from);
        await yieldToEventLoop();
      }
      const id = newPartId();
      tell(id);
      buffer = await putPart(partKey(key, id), buffer, part.length);
      pieces.push([id, 0, part.length]);
      // Another part of the browser holds its bytes until then.
      if (++put % 8 === 0) freeRoom();
    }
  }
  return put === 1 && pieces.length === 1 ? pieces[0]![0] : pieces;
}

/** Stand for arrays and files, whose memory must not be held. */
const traces = new WeakMap<Bulk, ArrayTrace>();

function traceOf(data: Bulk): ArrayTrace {
  const trace = traces.get(data) ?? {};
  traces.set(data, trace);
  return trace;
}

/** Key to the parts that rest under it, by identity. */
const resting = new Map<string, WeakMap<ArrayTrace, Place>>();
let channel: BroadcastChannel | null = null;

/** Every page tells the others when parts of a record are gone, which they may remember. */
function otherPages(): BroadcastChannel {
  if (!channel) {
    channel = new BroadcastChannel('velmoran-store');
    channel.onmessage = ({ data }: MessageEvent<string>) => resting.delete(data);
  }
  return channel;
}

/** The parts that a page has written and read again are known by both identities. */
function rememberRead(key: string, parts: readonly (readonly [Bulk, Place])[]): void {
  const known = resting.get(key);
  if (!known) remember(key, parts);
  else for (const [data, id] of parts) known.set(traceOf(data), id);
}

function remember(key: string, parts: readonly (readonly [Bulk, Place])[]): void {
  if (parts.length === 0) {
    resting.delete(key);
  } else {
    otherPages();
    resting.set(key, new WeakMap(parts.map(([data, id]) => [traceOf(data), id])));
  }
}

let lastPart = 0;
const newPartId = () => `${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 8)}-${++lastPart}`;

/** Parts may lie about that a page left behind; they are looked for once, when much room is needed. */
const tidied = once(dropLostParts);

async function write(key: string, { rest, parts }: Apart): Promise<void> {
  const known = resting.get(key);
  const ahead: string[] = [];
  const files: [id: string, file: Blob][] = [];
  const placed = new Map<string, PartedRecord['parts'][number]>();
  const stored: [Bulk, Place][] = [];
  const storedPieces = (trace: ArrayTrace) => {
    const place = known?.get(trace);
    return typeof place === 'string' ? undefined : place;
  };
  try {
    for (const { data, at } of parts) {
      let id = known?.get(traceOf(data));
      if (!id && data instanceof Blob) {
        id = newPartId();
        files.push([id, data]);
      } else if (!id) {
        if (sizeOf(data) > LARGEST_PART) await tidied().catch(() => {});
        const layout = layoutOf(traceOf(data), storedPieces) ?? allNew(sizeOf(data));
        id = await putArray(key, data as Exclude<Bulk, Blob>, layout, (part) => ahead.push(part));
      }
      stored.push([data, id]);
      // What was written and what was read of it may both be there, and are the same part.
      const places = [...(placed.get(String(id))?.at ?? []), ...at];
      placed.set(String(id), { id, type: typeOf(data), size: sizeOf(data), at: places });
    }
    const named = [...placed.values()];
    const all = partsAt(named.map(({ id }) => id));
    const record: PartedRecord = { velmoranParts: 1, rest, parts: named };
    const fresh = new Set(files.map(([id]) => id));
    const find = (objects: IDBObjectStore) => objects.getAllKeys(partsOf(key));
    const idsIn = ([found]: unknown[]) => new Set((found as [string, string][]).map(([, id]) => id));
    const isWhole = (found: ReadonlySet<string>) => all.every((id) => fresh.has(id) || found.has(id));
    // What takes long gives other pages the time to delete parts.
    if (ahead.length === 0 || isWhole(idsIn(await transact('readonly', (objects) => [find(objects)])))) {
      // One transaction: a failed write leaves the old record whole.
      const answers = await transact('readwrite', (objects) => [
        find(objects),
        ...partsExcept(key, all).map((range) => objects.delete(range)),
        ...files.map(([id, file]) => objects.put([file], partKey(key, id))),
        objects.put(parts.length > 0 ? record : rest, key),
      ]);
      if (ahead.length > 0) freeRoom();
      const found = idsIn(answers);
      if ([...found].some((id) => !all.includes(id))) otherPages().postMessage(key);
      remember(key, stored);
      if (isWhole(found)) return;
    }
  } catch (error) {
    transact('readwrite', (objects) => ahead.map((id) => objects.delete(partKey(key, id)))).catch(() => {});
    throw error;
  }
  // Another page wrote the record in the same moment.
  resting.delete(key);
  await write(key, { rest, parts });
}

/** The last call of each key that is still at work: calls of one key run one after the other. */
const turns = new Map<string, Promise<unknown>>();

function inTurn<T>(key: string, work: () => Promise<T>): Promise<T> {
  const before = turns.get(key);
  // Without a call before it, the work begins at once: the page may be closing.
  const turn = before ? before.then(work, work) : work();
  const ended = () => {
    if (turns.get(key) === turn) turns.delete(key);
  };
  turns.set(key, turn);
  turn.then(ended, ended);
  return turn;
}

/** Writes that wait for their turn; a newer value for the same key takes their place. */
const waiting = new Map<string, { value: Apart; written: Promise<void> }>();

function writeInTurn(key: string, value: Apart): Promise<void> {
  const replaced = waiting.get(key);
  if (replaced) {
    replaced.value = value;
    return replaced.written;
  }
  if (!turns.has(key)) return inTurn(key, () => orWithoutWorker(() => write(key, value)));
  const entry = { value, written: Promise.resolve() };
  waiting.set(key, entry);
  entry.written = inTurn(key, () => {
    if (waiting.get(key) === entry) waiting.delete(key);
    return orWithoutWorker(() => write(key, entry.value));
  });
  return entry.written;
}

export const Store = {
  ok: true,

  /**
   * Tells that an array is a copy of another one, in which the items [a, b) were replaced by `n`. Where that one is stored,
   * only these are written.
   */
  noteEdit(made: Float32Array, of: Float32Array, a: number, b: number, n: number): void {
    const size = made.BYTES_PER_ELEMENT;
    traces.set(made, { edit: { of: traceOf(of), from: a * size, to: b * size, put: n * size } });
  },

  /** The stored value; `undefined` when the key is absent. Whoever reads it checks its shape. */
  get(key: string): Promise<unknown> {
    // The worker reads. What was read will be changed and written, perhaps only when the page closes.
    prepareDatabase();
    waiting.delete(key);
    return inTurn(key, () =>
      orWithoutWorker(async () => {
        const sent = workerless ? null : await worker.run('read', { key, longest: MOST_SENT });
        const { value, parts } = sent ?? (await storeJobs.read({ key, longest: Infinity }))!;
        rememberRead(
          key,
          parts.map(({ way, id }) => [way.reduce((at, step) => (at as never)[step], value) as Bulk, id]),
        );
        return value;
      }),
    );
  },

  /**
   * Completes once the value, as it is now, is committed. A failure is passed on, and shown to the user unless nothing
   * is lost by it.
   */
  async put(key: string, value: unknown, { quiet = false } = {}): Promise<string> {
    try {
      const { rest, parts } = takeApart(value);
      await writeInTurn(key, { rest: structuredClone(rest), parts });
      return key;
    } catch (error) {
      if (!quiet) showStorageProblem(error);
      throw error;
    }
  },

  del: operation('Store.del', (key: string): Promise<void> => {
    waiting.delete(key);
    return inTurn(key, async () => {
      await transact('readwrite', (objects) => [
        objects.delete(key),
        ...partsExcept(key, []).map((range) => objects.delete(range)),
      ]);
      resting.delete(key);
      otherPages().postMessage(key);
    });
  }),
};
