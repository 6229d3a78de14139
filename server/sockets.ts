/** What the sockets of pages have in common: none may hold up the others. */
import type { WebSocket } from 'ws';

/** Several times what a pointer that never rests sends in a second. */
const MOST_MESSAGES = 100;
/** Pages that have gone without a word are found out within twice that time. */
const PING_MS = 30_000;
/** Bytes on their way to one page: it can always take a whole design. */
const MOST_WAITING = 32_000_000;
/** To all of them together. */
const MOST_IN_ALL = 500_000_000;
/** Characters. What is shorter can't add up to much. */
const LARGE = 100_000;

const open = new Set<WebSocket>();

/** Reads one page only as fast as the others can follow; what it sends meanwhile waits on its side. */
export function slowDown(socket: WebSocket): void {
  let heard = 0;
  let second = 0;
  socket.on('message', () => {
    const now = Math.floor(Date.now() / 1000);
    heard = now === second ? heard + 1 : 1;
    second = now;
    if (heard !== MOST_MESSAGES) return;
    socket.pause();
    setTimeout(() => socket.resume(), 1000);
  });
}

/** Ends the connection of a page that doesn't answer any more. */
export function watch(socket: WebSocket): void {
  let isThere = true;
  socket.on('pong', () => {
    isThere = true;
  });
  open.add(socket);
  const timer = setInterval(() => {
    if (!isThere) socket.terminate();
    isThere = false;
    socket.ping();
  }, PING_MS);
  socket.on('close', () => {
    clearInterval(timer);
    open.delete(socket);
  });
}

/** A page that takes nothing is let go: it comes back by itself, and catches up. */
export function send(socket: WebSocket, text: string): void {
  if (socket.bufferedAmount > MOST_WAITING) socket.terminate();
  else socket.send(text);
  if (text.length > LARGE) letSlowestGo();
}

function letSlowestGo(): void {
  const waiting = [...open].map((socket) => ({ socket, bytes: socket.bufferedAmount }));
  let all = waiting.reduce((sum, { bytes }) => sum + bytes, 0);
  if (all <= MOST_IN_ALL) return;
  for (const { socket, bytes } of waiting.sort((a, b) => b.bytes - a.bytes)) {
    if (all <= MOST_IN_ALL) return;
    all -= bytes;
    open.delete(socket);
    socket.terminate();
  }
}
