/**
 * The designs under one code on the site's server. Requests fail with "full", "gone" when it hasn't what was asked for,
 * or else "network".
 */
import * as v from 'valibot';
import { Failure, SERVICES } from '../../../shell';
import { type BitmapId, type DesignDocument, plainId, readDesign } from '../../core';

/** What it keeps of a design, beside the files. */
export interface DesignSyncPayload {
  readonly doc: DesignDocument;
  readonly meta: { readonly name: string; readonly w: number; readonly h: number; readonly thumb: string };
  /** The files that belong to it. */
  readonly bm: readonly BitmapId[];
  /** Milliseconds since 1970. */
  readonly updated: number;
}

const someSize = v.fallback(v.pipe(v.number(), v.finite()), 0);
const time = v.pipe(v.number(), v.finite());
const about = {
  name: v.fallback(v.pipe(v.string(), v.maxLength(300)), ''),
  w: someSize,
  h: someSize,
  thumb: v.fallback(v.pipe(v.string(), v.startsWith('data:image/')), ''),
};
/** The store has the list of designs under "index". */
const designId = v.pipe(plainId, v.notValue('index'));
const Item = v.object({ id: designId, ...about, updated: time });

/** A design as the list of a space tells of it. */
export type SyncItem = v.InferOutput<typeof Item>;

const Payload = v.looseObject({
  doc: v.pipe(v.unknown(), v.transform(readDesign)),
  meta: v.object(about),
  bm: v.fallback(v.array(plainId), []),
  updated: time,
});
const List = v.object({ items: v.optional(v.array(v.unknown()), []) });
const Need = v.object({ need: v.optional(v.array(plainId), []) });

const FAILURES: Partial<Record<number, string>> = { 404: 'gone', 507: 'full' };

export interface SyncSpace {
  list(signal?: AbortSignal): Promise<SyncItem[]>;
  get(design: string, signal?: AbortSignal): Promise<DesignSyncPayload>;
  /** Answers which of its files are missing there. */
  put(design: string, payload: DesignSyncPayload): Promise<BitmapId[]>;
  remove(design: string): Promise<void>;
  getFile(design: string, file: BitmapId, signal?: AbortSignal): Promise<Blob>;
  putFile(design: string, file: BitmapId, blob: Blob): Promise<void>;
}

export function syncSpace(code: string): SyncSpace {
  const ask = async (path: string, init: RequestInit = {}): Promise<Response> => {
    const address = `${SERVICES}/api/sync/${encodeURIComponent(code)}/${path}`;
    const response = await fetch(address, { cache: 'no-store', ...init });
    if (!response.ok) throw new Failure(FAILURES[response.status] ?? 'network');
    return response;
  };
  const send = (path: string, body: BodyInit, type: string) =>
    ask(path, { method: 'PUT', body, headers: { 'Content-Type': type } });
  return {
    async list(signal) {
      const { items } = v.parse(List, await (await ask('list', { signal })).json());
      return items.flatMap((raw) => {
        const item = v.safeParse(Item, raw);
        return item.success ? [item.output] : [];
      });
    },
    async get(design, signal) {
      return v.parse(Payload, await (await ask(`p/${design}`, { signal })).json());
    },
    async put(design, payload) {
      const answer = await send(`p/${design}`, JSON.stringify(payload), 'application/json');
      return v.parse(Need, await answer.json()).need;
    },
    async remove(design) {
      await ask(`p/${design}`, { method: 'DELETE' });
    },
    async getFile(design, file, signal) {
      return (await ask(`b/${design}/${file}`, { signal })).blob();
    },
    async putFile(design, file, blob) {
      await send(`b/${design}/${file}`, blob, blob.type || 'image/png');
    },
  };
}
