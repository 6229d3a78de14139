/** Who else is in the room, and where their pointers are: read and drawn only as often as somebody sees it. */
import * as v from 'valibot';
import { IM, refreshHeader } from '../../core';
import { Cursor, collabIdentity, differFrom, Greeting, IMC, type Peer, peersHere, sendCollab } from './collab';
import { drawPeople } from './people';

const DRAW_MS = 15;
/** Whoever drags looks at what is dragged. */
const DRAW_IN_DRAG_MS = 120;
const GREETING_MS = 12_000;

let greetedAt = 0;

export function sendHi(): void {
  greetedAt = Date.now();
  sendCollab({ t: 'hi', ...collabIdentity() });
}

/** Those who have gone are forgotten, and the others told that somebody is here. */
export function watchPeers(): void {
  const here = new Set(peersHere());
  for (const [id, peer] of IMC.peers) {
    if (here.has(peer)) continue;
    IMC.peers.delete(id);
    refreshHeader();
  }
  if (Date.now() - greetedAt > GREETING_MS) sendHi();
}

function meet(peer: Omit<Peer, 'seen'>): void {
  const before = IMC.peers.get(peer.id);
  IMC.peers.set(peer.id, { ...before, ...peer, seen: Date.now() });
  if (before?.name === peer.name && before.color === peer.color) return;
  // Only strangers are greeted, or two would greet each other forever.
  if (!before) {
    differFrom(peer);
    sendHi();
  }
  refreshHeader();
}

/** Somebody has come, or has another name now. */
export function takeGreeting(message: unknown): void {
  meet(v.parse(Greeting, message));
  drawPeopleSoon();
}

let isDrawDue = false;

/** Several people's pointers move between two frames. */
function drawPeopleSoon(): void {
  if (isDrawDue) return;
  isDrawDue = true;
  const draw = () => {
    readPointers();
    isDrawDue = false;
    drawPeople();
  };
  setTimeout(draw, IM.drag ? DRAW_IN_DRAG_MS : DRAW_MS);
}

/** How the messages begin that only count once they are drawn: one person's pointer, or those of several. */
const POINTERS = /^\{"t":"curs?"/;
/** Pages in the background draw seldom. */
const MOST_UNREAD = 100;
const unread: string[] = [];

interface Pointer {
  readonly id: string;
}

/** Of each person only the newest counts. */
function readPointers(): void {
  const newest = new Map<string, Pointer>();
  for (const text of unread.splice(0)) {
    attempt(() => {
      const message = JSON.parse(text) as Pointer & { readonly all?: readonly Pointer[] };
      for (const pointer of message.all ?? [message]) newest.set(pointer.id, pointer);
    });
  }
  for (const pointer of newest.values()) attempt(() => meet(v.parse(Cursor, pointer)));
}

/** What somebody else's page has sent must not stop this one. */
export function attempt(read: () => void): void {
  try {
    read();
  } catch (error) {
    console.warn('A message about the shared design could not be read.', error);
  }
}

/** Whether that is about a pointer. It is kept until it is drawn. */
export function takePointer(text: string): boolean {
  if (!POINTERS.test(text)) return false;
  unread.push(text);
  if (unread.length >= MOST_UNREAD) readPointers();
  drawPeopleSoon();
  return true;
}

export function forgetPeers(): void {
  unread.length = 0;
  IMC.peers.clear();
}
