/**
 * Undo steps of long clips, whose samples wait in the store instead of in memory. They never outlive their page:
 * a later start deletes what a closed one has left.
 */
import * as v from 'valibot';
import { Failure, readSetting, Store, writeSetting } from '../../shell';
import { isAsDecoded, noteDecoded, SampleCopier } from '../dsp';
import { A, type AudioUndoEntry, type ParkedChannels } from './state';

const CHUNK_SAMPLES = 8_388_608;
const CLEAN_UP_AFTER_MS = 4000;
const IDS = 'velmoran.undoIds';

/** The id, the chunks of each channel, and the page that the step belongs to. */
const ParkedIds = v.array(
  v.union([
    v.strictTuple([v.string(), v.array(v.number()), v.string()]),
    v.strictTuple([v.string(), v.array(v.number())]),
  ]),
);
type ParkedId = v.InferOutput<typeof ParkedIds>[number];

/** A lock of this name is held as long as the page lives, so that other pages know it does. */
const PAGE = `velmoran-undo-${Date.now().toString(36)}${Math.random().toString(36).slice(2, 8)}`;

let lastNumber = 0;

const listed = () => readSetting(IDS, ParkedIds, []);
const chunkKeys = ([id, counts]: readonly [string, readonly number[], ...unknown[]]): string[] =>
  counts.flatMap((count, channel) => Array.from({ length: count }, (_, chunk) => `${id}:${channel}:${chunk}`));

function deleteChunks(keys: readonly string[]): void {
  for (const key of keys) Store.del(key).catch(() => {});
}

/** Moves the step's samples into the store. A failed write leaves them in memory. */
export async function parkUndoEntry(entry: AudioUndoEntry): Promise<void> {
  const { ch } = entry;
  if (!ch || entry.idb || entry.parking) return;
  entry.parking = true;
  const id = `undo:${Date.now().toString(36)}${++lastNumber}`;
  const parts: [chunks: number, length: number][] = [];
  const written: string[] = [];
  // Listed first, so that a page closed half-way leaves nothing behind.
  const counts = ch.map((samples) => Math.ceil(samples.length / CHUNK_SAMPLES));
  writeSetting(IDS, [...listed(), [id, counts, PAGE]]);
  try {
    for (const [channel, samples] of ch.entries()) {
      for (let chunk = 0; chunk < counts[channel]!; chunk++) {
        if (entry.abort) throw new Failure('cancel');
        const key = `${id}:${channel}:${chunk}`;
        const from = chunk * CHUNK_SAMPLES;
        await Store.put(key, samples.subarray(from, from + CHUNK_SAMPLES), { quiet: true });
        written.push(key);
      }
      parts.push([counts[channel]!, samples.length]);
    }
    if (entry.abort) throw new Failure('cancel');
    entry.idb = { id, n: ch.length, parts, isAsDecoded: isAsDecoded(ch) };
    entry.ch = null;
  } catch {
    deleteChunks(written);
    unlist(id);
  } finally {
    entry.parking = false;
  }
}

function unlist(id: string): void {
  writeSetting(
    IDS,
    listed().filter(([known]) => known !== id),
  );
}

/** Deletes what the step has in the store, and stops a move into it. */
export function freeUndoEntry(entry: AudioUndoEntry): void {
  entry.abort = true;
  const parked = entry.idb;
  if (!parked) return;
  entry.idb = undefined;
  deleteChunks(chunkKeys([parked.id, parked.parts.map(([chunks]) => chunks)]));
  unlist(parked.id);
}

/** Drops every step of the clip, with what it has in the store. */
export function freeHistory(): void {
  for (const entry of [...A.undo, ...A.redo]) freeUndoEntry(entry);
  A.undo = [];
  A.redo = [];
}

/** The step's samples, read back from the store. */
export async function loadUndoChannels(entry: AudioUndoEntry): Promise<Float32Array[]> {
  const parked: ParkedChannels | undefined = entry.idb;
  if (!parked) throw new Failure('missing');
  const copier = new SampleCopier();
  const channels: Float32Array[] = [];
  for (const [channel, [chunks, length]] of parked.parts.entries()) {
    const samples = new Float32Array(length);
    for (let chunk = 0; chunk < chunks; chunk++) {
      const stored = await Store.get(`${parked.id}:${channel}:${chunk}`);
      const from = chunk * CHUNK_SAMPLES;
      if (!(stored instanceof Float32Array) || stored.length !== Math.min(CHUNK_SAMPLES, length - from)) {
        throw new Failure('missing');
      }
      await copier.copy(samples, from, stored);
    }
    channels.push(samples);
  }
  if (parked.isAsDecoded) noteDecoded(channels);
  return channels;
}

/** Deletes the chunks of pages that are closed. */
export async function cleanUp(): Promise<void> {
  if (listed().length === 0) return;
  const locks = await navigator.locks?.query();
  const open = new Set([PAGE, ...(locks?.held ?? []).map(({ name }) => name)]);
  const ids = listed();
  const isOpen = ([, , page]: ParkedId) => page !== undefined && open.has(page);
  writeSetting(IDS, ids.filter(isOpen));
  deleteChunks(ids.filter((id) => !isOpen(id)).flatMap(chunkKeys));
}

export function installParkedHistory(): void {
  // Held until the page is gone: the promise never settles.
  navigator.locks?.request(PAGE, () => new Promise(() => {})).catch(() => {});
  setTimeout(() => void cleanUp().catch(() => {}), CLEAN_UP_AFTER_MS);
}
