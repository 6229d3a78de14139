/*
 * Registers plain emitters with fixed bufferedAmount values through watch, and checks whom a long
 * text given to send cuts off once all of them together pass the limit.
 */
import { EventEmitter } from 'node:events';
import { expect, test } from 'vitest';
import type { WebSocket } from 'ws';
import { send, watch } from './sockets';

class Page extends EventEmitter {
  isGone = false;
  constructor(readonly bufferedAmount: number) {
    super();
    watch(this as unknown as WebSocket);
  }
  send(): void {}
  terminate(): void {
    this.isGone = true;
    this.emit('close');
  }
}

test('pages that take nothing never fill the memory together: the slowest go first', () => {
  const pages = Array.from({ length: 30 }, (_, i) => new Page((i + 1) * 1_000_000));
  const [quick] = pages;
  const gone = () => pages.filter(({ isGone }) => isGone).length;
  send(quick as unknown as WebSocket, 'x'.repeat(200_000));
  expect(gone()).toBe(0);
  pages.push(...Array.from({ length: 10 }, () => new Page(31_000_000)));
  send(quick as unknown as WebSocket, 'x'.repeat(200_000));
  // The first thirty hold 465 million bytes, under the limit of 500; ten more make 775. Nine of 31
  // million must go to reach 496, and equals go in the order in which they came.
  expect(pages.map(({ isGone }) => isGone)).toEqual(pages.map((_, i) => i >= 30 && i < 39));
  // Stops the timers that watch has started, and empties the set that the sockets share.
  for (const page of pages) page.emit('close');
});
