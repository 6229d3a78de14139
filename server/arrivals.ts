/**
 * Files on their way in. Room on the disk is taken as their bytes come: what is only announced, and may never come,
 * keeps nobody else out.
 */
import { createWriteStream } from 'node:fs';
import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import type { ReadableStream as NodeStream } from 'node:stream/web';
import { report } from './log';
import { newId } from './records';
import type { Space } from './space';

class NoRoom extends Error {}
export class TooLong extends Error {}

/** Set while somebody who has found no room gives back their own: others wait for that, or all would have to go at once. */
let leaving: Promise<void> | null = null;

export interface Arrival {
  /** Goes when whoever uses it is done, unless it was moved. */
  readonly file: string;
  readonly size: number;
  /** How many bytes more lie on the disk for good. */
  kept: number;
}

/** Writes what a request brings into a file. Answers what is made of that; `null` when there is no room. */
export async function arrived<Result>(
  request: Request,
  { folder, space, most = Number.POSITIVE_INFINITY }: { folder: string; space: Space; most?: number },
  use: (arrival: Arrival) => Promise<Result>,
): Promise<Result | null> {
  if (!space.has(Number(request.headers.get('Content-Length')))) return null;
  const arrival = { file: join(folder, `${newId()}.new`), size: 0, kept: 0 };
  let leave = () => {};
  let isOver = false;
  const counted = async function* (pieces: AsyncIterable<Buffer>) {
    for await (const piece of pieces) {
      if (arrival.size + piece.length > most) throw new TooLong();
      while (!space.take(piece.length)) {
        if (!leaving) {
          leaving = new Promise((resolve) => {
            leave = () => {
              leaving = null;
              resolve();
            };
          });
          throw new NoRoom();
        }
        await leaving;
        // Broken off meanwhile: nobody would give back what it took now, nor end what it made others wait for.
        if (isOver) return;
      }
      arrival.size += piece.length;
      yield piece;
    }
  };
  const body = request.body ? Readable.fromWeb(request.body as NodeStream) : Readable.from([]);
  const written = createWriteStream(arrival.file, { flush: true });
  const closed = new Promise<void>((resolve) => written.once('close', resolve));
  try {
    await pipeline(body, counted, written);
    return await use(arrival);
  } catch (error) {
    if (error instanceof NoRoom) return null;
    throw error;
  } finally {
    isOver = true;
    // Until then it may still come to be.
    await closed;
    await rm(arrival.file, { force: true }).catch(report);
    space.giveBack(arrival.size - arrival.kept);
    leave();
  }
}
