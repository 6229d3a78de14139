/*
 * Sends many uploads at once into a space too small for them and checks that it ends up empty, in
 * its count as in its folder.
 */
import { mkdtempSync, readdirSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { arrived } from './arrivals';
import { Space } from './space';

const PIECE = 1000;

/** An upload of so many pieces. One that is broken off ends before its last. */
function upload(pieces: number, isBroken = false): Request {
  let sent = 0;
  const body = new ReadableStream<Uint8Array>({
    async pull(line) {
      // Lets the other uploads go on between two pieces, so that they compete for the room.
      await new Promise((resolve) => setTimeout(resolve));
      if (isBroken && sent === pieces - 1) line.error(new Error('broken off'));
      else if (sent++ < pieces) line.enqueue(new Uint8Array(PIECE));
      else line.close();
    },
  });
  return new Request('http://site/', { method: 'POST', body, duplex: 'half' } as RequestInit);
}

test('uploads that are broken off where there is little room leave it to those that come later', async () => {
  vi.stubEnv('VELMORAN_DISK_BYTES', String(40 * PIECE));
  const folder = mkdtempSync(join(tmpdir(), 'velmoran-arrivals-'));
  const space = await Space.in(folder);
  const send = (request: Request) => arrived(request, { folder, space }, async ({ size }) => size);
  // Together these announce 476 pieces for a room of 40. Every second one is broken off, hence
  // `allSettled`.
  await Promise.allSettled(Array.from({ length: 80 }, (_, i) => send(upload(2 + (i % 9), i % 2 === 0))));
  // Fits only if the others have given back every byte.
  expect(await send(upload(40))).toBe(40 * PIECE);
  expect([space.used, readdirSync(folder)]).toEqual([0, []]);
});
