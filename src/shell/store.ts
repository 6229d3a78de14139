/** The one persistent store for data too large or too structured for settings. */
import { Failure } from './failure';
import { operation } from './operation';

const DATABASE = 'velmoran';
const OBJECTS = 's';

/** Told once for each failed write, so that the user hears of a full or blocked storage. */
export const showStorageProblem = operation('showStorageProblem', (_error: unknown): void => {});

let opening: Promise<IDBDatabase> | null = null;

function open(): Promise<IDBDatabase> {
  opening ??= new Promise((resolve, reject) => {
    const request = indexedDB.open(DATABASE, 1);
    request.onupgradeneeded = () => request.result.createObjectStore(OBJECTS);
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error ?? new Failure('store'));
  });
  return opening;
}

async function run<T>(mode: IDBTransactionMode, make: (objects: IDBObjectStore) => IDBRequest<T>): Promise<T> {
  const database = await open();
  return new Promise((resolve, reject) => {
    const transaction = database.transaction(OBJECTS, mode);
    const request = make(transaction.objectStore(OBJECTS));
    transaction.oncomplete = () => resolve(request.result);
    transaction.onabort = transaction.onerror = () => reject(transaction.error ?? new Failure('store'));
  });
}

export const Store = {
  ok: true,
  /** The stored value; `undefined` when the key is absent. Whoever reads it checks its shape. */
  get(key: string): Promise<unknown> {
    return run('readonly', (objects) => objects.get(key));
  },
  /** Completes once the value is committed. A failure is shown to the user and passed on. */
  async put(key: string, value: unknown): Promise<string> {
    try {
      await run('readwrite', (objects) => objects.put(value, key));
      return key;
    } catch (error) {
      showStorageProblem(error);
      throw error;
    }
  },
  async del(key: string): Promise<void> {
    await run('readwrite', (objects) => objects.delete(key));
  },
};
