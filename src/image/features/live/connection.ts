/** The open design and its room: what is edited here goes there, and what others do comes back. */
import * as v from 'valibot';
import { listen, SERVICES, showToast } from '../../../shell';
import {
  beforeOthersEdit,
  type DesignDocument,
  IM,
  imDraw,
  isDesignHeld,
  movedPart,
  openDesign,
  packedDesign,
  refreshHeader,
  refreshPanels,
  renderRightPanel,
  scheduleDesignSave,
  selectedLayers,
  sharedPart,
  unpackedDesign,
} from '../../core';
import {
  Comment,
  Cursor,
  collabIdentity,
  type DesignComment,
  differFrom,
  Greeting,
  IMC,
  isLive,
  namePages,
  type Peer,
  peersHere,
  sendCollab,
} from './collab';
import { takeOrigin } from './left-off';
import { keepLost, noteLost } from './lost-work';
import { Clashes, documentOf, readShared, showShared } from './messages';
import { drawPeople } from './people';
import {
  fetchRoomBitmaps,
  isBeingPainted,
  missedFor,
  publishDesign,
  unsentFiles,
  uploadBitmaps,
} from './room-files';
import { SharedCopy } from './shared-copy';

const TICK_MS = 100;
const PUBLISH_MS = 4000;
const PANELS_MS = 300;
const DRAW_MS = 15;
/** Whoever drags looks at what is dragged. */
const DRAW_IN_DRAG_MS = 120;
const GREETING_MS = 12_000;
/** Pictures are sent before the edit that shows them, and fetched before it is shown: but not at any price. */
const PATIENCE_MS = 3000;
/** A connection that is silent for so long has gone, whatever the browser thinks. */
const SILENCE_MS = 10_000;
const LONGEST_PAUSE_S = 30;
/** How the server closes a connection for which it has no place yet. */
const ROOM_FULL = 1013;
const NO_PLACE = 'Too many people are editing this design right now. Yours is shared once there is room.';

/** Something may have been edited since the last look. */
let isTouched = true;
let sentAt = 0;
let greetedAt = 0;
let heldSince: number | null = null;
let publishTimer: ReturnType<typeof setTimeout> | undefined;
let panelTimer: ReturnType<typeof setTimeout> | undefined;
let retryTimer: ReturnType<typeof setTimeout> | undefined;

export function touchDesign(): void {
  isTouched = true;
}

export function sendHi(): void {
  greetedAt = Date.now();
  sendCollab({ t: 'hi', ...collabIdentity() });
}

/** A comment that the room hasn't heard of goes there as soon as there is a connection. */
export function sendComment(comment: DesignComment): void {
  IMC.unsent.set(comment.id, comment);
  if (isLive()) sendCollab({ t: 'comment', c: comment });
}

/** They count as sent once the room has told of them: a connection may have broken without anybody's knowledge. */
function sendUnsent(): void {
  for (const c of IMC.unsent.values()) sendCollab({ t: 'comment', c });
}

function look(): void {
  const { copy } = IMC;
  if (!isTouched || !IM.doc || !copy || IM.doc.room !== IMC.code) return;
  isTouched = IM.drag !== null;
  // While somebody drags, the selected layers are all that changes, or nearly so. The rest is seen to at the end.
  const moved = IM.drag && movedPart(IM.doc, copy.shown, selectedLayers());
  if (!moved) namePages();
  copy.look(moved ?? sharedPart(IM.doc, copy.shown));
}

function applyRemoteDoc(copy: SharedCopy, doc: DesignDocument): void {
  const missing = fetchRoomBitmaps(copy.latest);
  if (missing.some((id) => missedFor(id) < PATIENCE_MS)) return;
  beforeOthersEdit();
  showShared(doc, copy.catchUp(), copy.takeMixed());
  imDraw();
  scheduleDesignSave();
  clearTimeout(panelTimer);
  panelTimer = setTimeout(() => {
    // Whatever is held refreshes them at its end.
    if (IM.doc && !isDesignHeld()) refreshPanels();
  }, PANELS_MS);
}

function sendEdit(copy: SharedCopy, room: string): void {
  if (!copy.hasNews) return;
  const files = unsentFiles(copy.latest);
  if (files.some(isBeingPainted)) return;
  if (files.length > 0) {
    uploadBitmaps(room, copy.latest);
    heldSince ??= Date.now();
    if (Date.now() - heldSince < PATIENCE_MS) return;
  }
  heldSince = null;
  const edit = copy.next(crypto.randomUUID().slice(0, 13));
  if (!edit) return;
  const { design, ...about } = edit;
  const { head } = copy;
  const content = head ? { edit: packedDesign(design, head.design) } : { doc: documentOf(design) };
  sendCollab({ t: 'doc', from: collabIdentity().id, ...about, ...content });
  sentAt = Date.now();
  clearTimeout(publishTimer);
  publishTimer = setTimeout(() => void publishDesign(room).catch(() => {}), PUBLISH_MS);
}

function watchPeers(): void {
  const here = new Set(peersHere());
  for (const [id, peer] of IMC.peers) {
    if (here.has(peer)) continue;
    IMC.peers.delete(id);
    refreshHeader();
  }
  if (Date.now() - greetedAt > GREETING_MS) sendHi();
}

/** Takes in what was edited here, and shows what others have done. */
function meetDesign(): void {
  const { copy } = IMC;
  if (!IM.doc || !copy || IM.doc.room !== IMC.code) return;
  look();
  if (copy.latest !== copy.shown && !isDesignHeld()) applyRemoteDoc(copy, IM.doc);
}

/** The regular look at both sides. */
export function docTick(): void {
  const { code, copy } = IMC;
  if (!code || !copy) return;
  if (openDesign()?.room !== code) {
    leaveRoom();
    refreshHeader();
    return;
  }
  meetDesign();
  if (!isLive()) return;
  sendEdit(copy, code);
  watchPeers();
  if (copy.isWaiting && Date.now() - sentAt > SILENCE_MS) reconnect();
}

const Hello = v.object({
  comments: v.fallback(v.array(v.unknown()), []),
  past: v.fallback(v.array(v.object({ id: v.string(), clashes: Clashes })), []),
  doc: v.optional(v.looseObject({})),
});
const Edit = v.object({ id: v.string(), clashes: Clashes, edit: v.optional(v.looseObject({})) });

function welcome(message: unknown, copy: SharedCopy): void {
  const { comments, past, doc } = v.parse(Hello, message);
  const isNew = IMC.joining && copy.origin?.id === '';
  const work = copy.join(doc ? readShared(doc, copy.latest) : null, past);
  if (work && !isNew) {
    noteLost(work);
    keepLost();
    if (IMC.joining) {
      showToast('Others went on with this design meanwhile. How it was here is in the version history.');
    }
  }
  const theirs = comments.flatMap((raw) => {
    const read = v.safeParse(Comment, raw);
    return read.success && !IMC.unsent.has(read.output.id) ? [read.output] : [];
  });
  IMC.comments = [...theirs, ...[...IMC.unsent.values()].filter(({ del }) => !del)];
  // Pictures may have been on their way still when the design was stored here.
  fetchRoomBitmaps(copy.latest);
  IMC.joining = false;
  IMC.retry = 0;
  sendHi();
  sendUnsent();
  refreshHeader();
  // The pins of comments stand on the page.
  imDraw();
  if (IM.commentMode) renderRightPanel();
}

/** Strokes of two people in one picture can't be put together, and whoever looks misses some of them. */
const PAINTED = /\/(src|mask)\b/;

function takeEdit(message: unknown, copy: SharedCopy): void {
  const { id, clashes, edit } = v.parse(Edit, message);
  const known = copy.head?.design ?? copy.latest;
  const work = copy.receive(id, edit ? readShared(unpackedDesign(edit, known), known) : null, clashes);
  noteLost(work);
  if (work && PAINTED.test(work.fields)) {
    showToast('Two people changed the same picture at once. The other one is in the version history.');
  }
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

function takeComment(raw: unknown): void {
  const comment = v.parse(Comment, raw);
  const own = IMC.unsent.get(comment.id);
  if (own) {
    if (Boolean(own.del) === Boolean(comment.del)) IMC.unsent.delete(comment.id);
    return;
  }
  IMC.comments = IMC.comments.filter(({ id }) => id !== comment.id);
  if (!comment.del) IMC.comments.push(comment);
  if (IM.commentMode) renderRightPanel();
}

function handleCollabMessage(message: { t?: unknown; c?: unknown }): void {
  const { copy } = IMC;
  if (!copy) return;
  switch (message.t) {
    case 'hello':
      look();
      welcome(message, copy);
      meetDesign();
      return;
    case 'doc':
      // Whoever drags is looked at regularly anyway, and sees later what others do.
      if (!IM.drag) look();
      takeEdit(message, copy);
      if (!IM.drag) meetDesign();
      return;
    case 'hi':
      meet(v.parse(Greeting, message));
      drawPeopleSoon();
      return;
    case 'comment':
      takeComment(message.c);
      imDraw();
  }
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
function attempt(read: () => void): void {
  try {
    read();
  } catch (error) {
    console.warn('A message about the shared design could not be read.', error);
  }
}

function hear(text: string): void {
  if (!POINTERS.test(text)) {
    attempt(() => handleCollabMessage(JSON.parse(text) as object));
    return;
  }
  unread.push(text);
  if (unread.length >= MOST_UNREAD) readPointers();
  drawPeopleSoon();
}

function addressOf(code: string): string {
  const address = new URL(`${SERVICES}/api/live/${code}?packed&gathered`, location.href);
  address.protocol = address.protocol.replace('http', 'ws');
  address.hash = '';
  return address.href;
}

function openSocket(): void {
  clearTimeout(retryTimer);
  const { code } = IMC;
  if (!code || IMC.ws) return;
  const socket = new WebSocket(addressOf(code));
  IMC.ws = socket;
  listen(socket, 'message', (event) => {
    if (IMC.ws === socket) hear(String((event as MessageEvent).data));
  });
  listen(socket, 'close', (event) => {
    if (IMC.ws !== socket) return;
    // Said once, not at every attempt.
    if ((event as CloseEvent).code === ROOM_FULL && IMC.retry === 0) showToast(NO_PLACE, 'warn');
    reconnect();
  });
}

/** The connection has gone: there is another attempt after 1, 2, 4 … 30 seconds. */
function reconnect(): void {
  const { ws } = IMC;
  IMC.ws = null;
  IMC.joining = true;
  ws?.close();
  clearTimeout(retryTimer);
  retryTimer = setTimeout(openSocket, 1000 * Math.min(LONGEST_PAUSE_S, 2 ** IMC.retry++));
  refreshHeader();
}

/** Connects the open design with its room. Once it has, nothing more happens. */
export function imConnect(code: string): void {
  const doc = openDesign();
  if (!doc || IMC.code === code) return;
  disconnectCollab();
  namePages();
  const origin = takeOrigin(doc);
  Object.assign(IMC, {
    code,
    copy: new SharedCopy(sharedPart(doc, origin?.design), origin),
    joining: true,
    retry: 0,
    timer: setInterval(docTick, TICK_MS),
  });
  openSocket();
}

export function disconnectCollab(): void {
  keepLost();
  clearInterval(IMC.timer);
  clearTimeout(retryTimer);
  clearTimeout(publishTimer);
  const { ws } = IMC;
  Object.assign(IMC, { ws: null, code: null, copy: null, joining: false });
  ws?.close();
  unread.length = 0;
  IMC.peers.clear();
  IMC.sent.clear();
  IMC.refused.clear();
  heldSince = null;
  if (IM.doc) imDraw();
}

/** Another design has taken the place of the shared one. */
export function leaveRoom(): void {
  disconnectCollab();
  IMC.comments = [];
  IMC.unsent.clear();
  IM.commentMode = false;
  IM.openComment = null;
}

/** Whoever comes back doesn't wait for the next attempt. */
export function watchNetwork(): void {
  const hurry = () => {
    if (IMC.code && !IMC.ws) openSocket();
  };
  listen(window, 'online', hurry);
  // Sockets notice it much later.
  listen(window, 'offline', () => {
    if (IMC.ws) reconnect();
  });
  listen(document, 'visibilitychange', () => {
    if (document.hidden) {
      docTick();
      // The page may not come back.
      keepLost();
    } else hurry();
  });
}
