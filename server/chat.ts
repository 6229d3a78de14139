/** The chat's rooms, at "/api/chat/<room>". Anybody may read and write there, by a name of their choice. */
import { join } from 'node:path';
import { ChatRoom } from './chat-room';
import { linesWritten } from './lines';
import { report } from './log';
import { newId } from './records';
import { refusal, type Service } from './service';
import { isSecure } from './settings';

/**
 * Each name ends the room's address and also names its file, so a changed spelling points to
 * another file.
 */
const ROOMS = ['general', 'video', 'audio', 'design', 'help', 'nl', 'de', 'es', 'fr', 'pt', 'it'];
const CLEANED_EVERY_MS = 3_600_000;

interface Chat {
  readonly rooms: ReadonlyMap<string, ChatRoom>;
  readonly timer: ReturnType<typeof setInterval>;
}
/** By their folders. */
const open = new Map<string, Chat>();

/** Tells browsers apart that share an address, and knows one again that has lost its connection. */
const COOKIE = 'velmoran-chat';

export const chat: Service = {
  path: '/api/chat',
  limit: 8000,
  answer: () => new Response(null, { status: 426 }),
  async start({ folder, accounts }) {
    const rooms = await Promise.all(
      ROOMS.map(async (id) => [id, await ChatRoom.in(join(folder, `${id}.jsonl`), accounts)] as const),
    );
    const clean = () => {
      // Each room catches its own failure, so one that rejects is reported and the others still
      // get cleaned.
      for (const [, room] of rooms) room.forgetOld().catch(report);
    };
    // Without unref() this hourly timer would keep the process alive by itself.
    open.set(folder, { rooms: new Map(rooms), timer: setInterval(clean, CLEANED_EVERY_MS).unref() });
  },
  connect(request, { folder, visitor }) {
    // "/api/chat/help" splits into "", "api", "chat" and "help", so the room is at index 3.
    const room = open.get(folder)?.rooms.get(new URL(request.url).pathname.split('/')[3] ?? '');
    if (!room) return refusal('room', 404);
    // Matches the whole cookie name and exactly 32 hex digits. Anything else counts as no cookie,
    // and the browser gets a new id.
    const known = new RegExp(`(?:^|; ?)${COOKIE}=([a-f\\d]{32})(?:;|$)`).exec(
      request.headers.get('Cookie') ?? '',
    );
    const browser = known?.[1] ?? newId();
    // The caller gets one function that enters the socket, with the cookie to set as a property on
    // it.
    return Object.assign((socket: Parameters<ChatRoom['enter']>[0]) => room.enter(socket, browser, visitor), {
      cookie: `${COOKIE}=${browser}; Path=/api/chat; HttpOnly; SameSite=Strict${isSecure() ? '; Secure' : ''}`,
    });
  },
  async end({ folder }) {
    clearInterval(open.get(folder)?.timer);
    open.delete(folder);
    await linesWritten();
  },
};
