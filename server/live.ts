/** The door to the rooms in which several people edit one design. */
import { join } from 'node:path';
import type { Worker } from 'node:worker_threads';
import type { WebSocket } from 'ws';
import type { NoPlace, Takes } from './live-rooms';
import type { FromRooms, ToRooms } from './live-thread';
import { report, warn } from './log';
import { sizeOf } from './records';
import type { Service, ServiceContext } from './service';
import { send, slowDown, watch } from './sockets';
import { startThread } from './thread';
import { HOUR_MS, limitRate } from './visitors';

const CODE = /^[a-z0-9]{20,40}$/;
const LARGEST = 16_000_000;
/** The codes that tell a page to come back: later, or at once. */
const IS_FULL = 1013;
const BEGINS_ANEW = 1012;
/** Characters. Whoever sends such a message is heard again once it has been read, or they would pile up. */
const LARGE = 100_000;

/** New rooms: a class may have one for each pupil. */
const mayBegin = limitRate(300, HOUR_MS);

class Door {
  private readonly people = new Map<number, { socket: WebSocket; code: string }>();
  private last = 0;
  private thread: Worker | null = null;
  private ended = () => {};
  private ending: Promise<void> | undefined;

  constructor(
    private readonly folder: string,
    private readonly disk: ServiceContext['space'],
  ) {}

  async isKnown(code: string): Promise<boolean> {
    const isOpen = [...this.people.values()].some((person) => person.code === code);
    return isOpen || (await sizeOf(join(this.folder, `${code}.json`))) > 0;
  }

  enter(socket: WebSocket, code: string, takes: Takes): void {
    const person = ++this.last;
    this.people.set(person, { socket, code });
    slowDown(socket);
    watch(socket);
    this.tell({ t: 'enter', person, code, ...takes });
    socket.on('message', (data) => {
      const text = String(data);
      const isLarge = text.length > LARGE;
      if (isLarge) socket.pause();
      this.tell({ t: 'say', person, text, isLarge, mayKeep: this.disk.has(text.length) });
    });
    socket.on('close', () => {
      this.people.delete(person);
      if (this.thread) this.tell({ t: 'leave', person });
    });
  }

  /** Completes when everything that was confirmed is on the disk. */
  end(): Promise<void> {
    this.ending ??= this.settle();
    return this.ending;
  }

  private async settle(): Promise<void> {
    const { thread } = this;
    if (!thread) return;
    const isSettled = new Promise<void>((resolve) => {
      this.ended = resolve;
    });
    this.tell({ t: 'end' });
    await isSettled;
    this.thread = null;
    await thread.terminate();
  }

  private tell(message: ToRooms): void {
    this.thread ??= this.start();
    this.thread.postMessage(message);
  }

  private start(): Worker {
    const hear = (message: FromRooms) => this.hear(message);
    const thread = startThread(new URL('./live-thread.ts', import.meta.url), hear, this.folder);
    thread.on('error', (error: NodeJS.ErrnoException) => {
      if (error.code === 'ERR_WORKER_OUT_OF_MEMORY') {
        warn(
          'Designs that people edit together took all memory. They were opened anew, and pages send what was lost.',
        );
      } else report(error);
      this.thread = null;
      this.ended();
      for (const { socket } of this.people.values()) socket.close(BEGINS_ANEW);
    });
    return thread;
  }

  private hear(message: FromRooms): void {
    switch (message.t) {
      case 'send':
        for (const person of message.people) {
          const socket = this.people.get(person)?.socket;
          if (socket) send(socket, message.text);
        }
        return;
      case 'close':
        refuse(this.people.get(message.person)?.socket, message.why);
        return;
      case 'heard':
        this.people.get(message.person)?.socket.resume();
        return;
      case 'grown':
        this.disk.giveBack(-message.bytes);
        return;
      case 'ended':
        this.ended();
    }
  }
}

/** Only a socket that was open can tell its page why it closes. */
const refuse = (socket: WebSocket | undefined, why: NoPlace) => socket?.close(IS_FULL, why);

/** By their folders. */
const doors = new Map<string, Door>();

export const live: Service = {
  path: '/api/live',
  limit: LARGEST,
  answer: () => new Response(null, { status: 426 }),
  async start({ folder, space }) {
    doors.set(folder, new Door(folder, space));
  },
  async connect(request, { folder, visitor }) {
    const { pathname, searchParams } = new URL(request.url);
    const code = pathname.split('/')[3] ?? '';
    const door = doors.get(folder);
    if (!door || !CODE.test(code)) return new Response(null, { status: 400 });
    const takes = { packed: searchParams.has('packed'), gathered: searchParams.has('gathered') };
    const mayEnter = (await door.isKnown(code)) || mayBegin(visitor);
    return (socket) => (mayEnter ? door.enter(socket, code, takes) : refuse(socket, 'rooms'));
  },
  async end({ folder }) {
    await doors.get(folder)?.end();
    doors.delete(folder);
  },
};
