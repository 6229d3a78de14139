/**
 * The one persistent store for data too large or too structured for settings. Large arrays and files in a value
 * are written once and found again by identity: whoever changes one puts a new one in its place.
 */
import { Failure, failureCode, isReadable, waitMs, yieldToEventLoop } from '../../base';
import { operation } from '../operation';
import { showStorageProblem } from '../storage-notice';
import { jobWorker } from '../worker-jobs';
import { type PartedRecord, partKey, partsExcept, prepareDatabase, transact, typeOf } from './database';
import { storeJobs } from './jobs';
import { type Apart, type Bulk, sizeOf, takeApart } from './parts';

/** Copying this much takes the page a few milliseconds at worst. */
const PIECE = 1024 * 1024;
/** Buffers on their way to the worker and back; each is filled many times, since fresh memory is slow. */
const BUFFERS = 4;
const LARGEST_BLOB = 32 * 1024 * 1024;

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

async function blobOf(buffer: ArrayBuffer, size: number) {
  if (!workerless) return worker.run('blob', { buffer, size }, { transfer: [buffer] });
  await yieldToEventLoop();
  return storeJobs.blob({ buffer, size });
}

/** Every blob that the thread has made takes the browser's room for files until the thread forgets it, or ends. */
function freeRoom(): void {
  if (worker.pending === 0) worker.end();
}

/** Before the browser is called full: what the page has let go of is given back only after a while. */
const PAUSES_MS = [0, 1000, 3000];

/** The bytes of an array as blobs. */
async function toBlobs(array: ArrayBuffer | ArrayBufferView): Promise<Blob[]> {
  for (const pause of PAUSES_MS) {
    if (pause > 0) await waitMs(pause);
    const blobs = await copyToBlobs(array);
    // Stored, those without room would look like any others until somebody needs them.
    if ((await Promise.all(blobs.map(isReadable))).every(Boolean)) return blobs;
    freeRoom();
  }
  throw new Failure('quota');
}

/** Made piece by piece. */
async function copyToBlobs(array: ArrayBuffer | ArrayBufferView): Promise<Blob[]> {
  const bytes = ArrayBuffer.isView(array)
    ? new Uint8Array(array.buffer, array.byteOffset, array.byteLength)
    : new Uint8Array(array);
  const pieces: Blob[] = new Array(Math.ceil(bytes.length / PIECE));
  let next = 0;
  const carry = async () => {
    let buffer = new ArrayBuffer(PIECE);
    while (next < pieces.length) {
      const at = next++;
      const piece = bytes.subarray(at * PIECE, (at + 1) * PIECE);
      new Uint8Array(buffer).set(piece);
      const made = await blobOf(buffer, piece.length);
      pieces[at] = made.blob;
      buffer = made.buffer;
    }
  };
  await Promise.all(Array.from({ length: Math.min(BUFFERS, pieces.length) }, carry));
  const perBlob = LARGEST_BLOB / PIECE;
  return Array.from(
    { length: Math.ceil(pieces.length / perBlob) },
    (_, i) => new Blob(pieces.slice(i * perBlob, (i + 1) * perBlob)),
  );
}

/** Key to the parts that rest under it, by identity. */
const resting = new Map<string, WeakMap<Bulk, string>>();
let channel: BroadcastChannel | null = null;

/** Every page tells the others when it has written a record, since the parts that they remember of it are gone. */
function otherPages(): BroadcastChannel {
  if (!channel) {
    channel = new BroadcastChannel('velmoran-store');
    channel.onmessage = ({ data }: MessageEvent<string>) => resting.delete(data);
  }
  return channel;
}

/** The parts that a page has written and read again are known by both identities. */
function rememberRead(key: string, parts: readonly (readonly [Bulk, string])[]): void {
  const known = resting.get(key);
  if (!known) remember(key, parts);
  else for (const [data, id] of parts) known.set(data, id);
}

function remember(key: string, parts: readonly (readonly [Bulk, string])[]): void {
  if (parts.length === 0) {
    resting.delete(key);
  } else {
    otherPages();
    resting.set(key, new WeakMap(parts));
  }
}

let lastPart = 0;
const newPartId = () => `${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 8)}-${++lastPart}`;

async function write(key: string, { rest, parts }: Apart): Promise<void> {
  const known = resting.get(key);
  const ids = parts.map(({ data }) => known?.get(data) ?? newPartId());
  const fresh: [id: string, blobs: Blob[]][] = [];
  const placed = new Map<string, PartedRecord['parts'][number]>();
  for (const [i, { data, at }] of parts.entries()) {
    const id = ids[i]!;
    // What was written and what was read of it may both be there, and are the same part.
    const places = [...(placed.get(id)?.at ?? []), ...at];
    placed.set(id, { id, type: typeOf(data), size: sizeOf(data), at: places });
    if (!known?.has(data)) fresh.push([id, data instanceof Blob ? [data] : await toBlobs(data)]);
  }
  const all = [...placed.keys()];
  const record: PartedRecord = { velmoranParts: 1, rest, parts: [...placed.values()] };
  // One transaction: a failed write leaves the old record whole.
  const found = await transact('readwrite', (objects) => [
    ...all.map((id) => objects.getKey(partKey(key, id))),
    ...partsExcept(key, all).map((range) => objects.delete(range)),
    ...fresh.map(([id, blobs]) => objects.put(blobs, partKey(key, id))),
    objects.put(parts.length > 0 ? record : rest, key),
  ]);
  if (fresh.length > 0) freeRoom();
  otherPages().postMessage(key);
  remember(
    key,
    parts.map(({ data }, i) => [data, ids[i]!]),
  );
  const isFresh = new Set(fresh.map(([id]) => id));
  if (all.some((id, i) => !isFresh.has(id) && found[i] === undefined)) {
    // Another page wrote the record in the same moment.
    resting.delete(key);
    await write(key, { rest, parts });
  }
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

  /** The stored value; `undefined` when the key is absent. Whoever reads it checks its shape. */
  get(key: string): Promise<unknown> {
    // The worker reads. What was read will be changed and written, perhaps only when the page closes.
    prepareDatabase();
    waiting.delete(key);
    return inTurn(key, () =>
      orWithoutWorker(async () => {
        const { value, parts } = await (workerless ? storeJobs.read(key) : worker.run('read', key));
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
