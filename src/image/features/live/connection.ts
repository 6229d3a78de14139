/** The open design and its room: what is edited here goes there, and what others do comes back. */
import * as v from 'valibot';
import { listen, SERVICES, showToast } from '../../../shell';
import {
  IM,
  imDraw,
  isTooMuch,
  openDesign,
  refreshHeader,
  renderRightPanel,
  sharedPart,
  unpackedDesign,
} from '../../core';
import { Comment, type DesignComment, IMC, isLive, namePages, sendCollab } from './collab';
import { isAnswerLate, look, meetDesign, sendEdit, stopSending } from './edits';
import { takeOrigin } from './left-off';
import { keepLost, noteLost } from './lost-work';
import { Clashes, readShared } from './messages';
import { attempt, forgetPeers, sendHi, takeGreeting, takePointer, watchPeers } from './peers';
import { fetchRoomBitmaps } from './room-files';
import { SharedCopy } from './shared-copy';

const TICK_MS = 100;
const LONGEST_PAUSE_S = 30;
/** How the server closes a connection for which it has no place yet, and why. */
const NO_PLACE = 1013;
const WHY_NO_PLACE: ReadonlyMap<string, string> = new Map([
  ['rooms', 'The site has no room for another shared design right now. Yours is shared once there is.'],
  ['disk', 'The site’s disk is full. Your changes stay on this computer, and are shared once there is room.'],
]);
const TOO_MANY = 'Too many people are editing this design right now. Yours is shared once there is room.';

/** A connection that lasts so long was no failed attempt: the next one comes soon again. */
const STEADY_MS = 30_000;

let retryTimer: ReturnType<typeof setTimeout> | undefined;
let steadyTimer: ReturnType<typeof setTimeout> | undefined;

/** A comment that the room hasn't heard of goes there as soon as there is a connection. */
export function sendComment(comment: DesignComment): void {
  IMC.unsent.set(comment.id, comment);
  if (isLive()) sendCollab({ t: 'comment', c: comment });
}

/** They count as sent once the room has told of them: a connection may have broken without anybody's knowledge. */
function sendUnsent(): void {
  for (const c of IMC.unsent.values()) sendCollab({ t: 'comment', c });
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
  if (isAnswerLate(copy)) reconnect();
}

const Hello = v.object({
  comments: v.fallback(v.array(v.unknown()), []),
  past: v.fallback(
    v.array(v.object({ id: v.string(), clashes: Clashes, has: v.optional(v.array(v.string())) })),
    [],
  ),
  doc: v.optional(v.looseObject({})),
});
const Edit = v.object({ id: v.string(), clashes: Clashes, edit: v.optional(v.looseObject({})) });

/** Whatever others put into a design, the page stays alive. */
function leaveLarge(design: unknown): boolean {
  if (!isTooMuch(design)) return false;
  leaveRoom();
  showToast('This design has too many layers to edit it together.', 'warn');
  return true;
}

function welcome(message: unknown, copy: SharedCopy): void {
  const { comments, past, doc } = v.parse(Hello, message);
  if (leaveLarge(doc)) return;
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
  clearTimeout(steadyTimer);
  steadyTimer = setTimeout(() => {
    IMC.retry = 0;
  }, STEADY_MS);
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
  const design = edit ? unpackedDesign(edit, known) : null;
  if (leaveLarge(design)) return;
  const work = copy.receive(id, design && readShared(design, known), clashes);
  noteLost(work);
  if (work && PAINTED.test(work.fields)) {
    showToast('Two people changed the same picture at once. The other one is in the version history.');
  }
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
      takeGreeting(message);
      return;
    case 'comment':
      takeComment(message.c);
      imDraw();
  }
}

function hear(text: string): void {
  if (!takePointer(text)) attempt(() => handleCollabMessage(JSON.parse(text) as object));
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
    const { code: how, reason } = event as CloseEvent;
    if (how === NO_PLACE && IMC.retry === 0) showToast(WHY_NO_PLACE.get(reason) ?? TOO_MANY, 'warn');
    reconnect();
  });
}

/** The connection has gone: there is another attempt after 1, 2, 4 … 30 seconds. */
function reconnect(): void {
  const { ws } = IMC;
  IMC.ws = null;
  IMC.joining = true;
  ws?.close();
  clearTimeout(steadyTimer);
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
  clearTimeout(steadyTimer);
  clearTimeout(retryTimer);
  stopSending();
  const { ws } = IMC;
  Object.assign(IMC, { ws: null, code: null, copy: null, joining: false });
  ws?.close();
  forgetPeers();
  IMC.sent.clear();
  IMC.refused.clear();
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
