/** The socket to a room, which comes back by itself. */
import { listen } from '../../base';
import { type ChatFrame, readFrame } from './frames';

const PING_MS = 25_000;
const FIRST_WAIT_MS = 1000;
const LONGEST_WAIT_MS = 15_000;

export class Connection {
  private socket: WebSocket | null = null;
  private room = '';
  private tries = 0;
  private pings = 0;
  private retry = 0;
  /** Whether anything has come since the last ping. */
  private isAlive = true;

  constructor(
    private readonly received: (frame: ChatFrame) => void,
    private readonly lost: () => void,
  ) {
    // The socket itself would notice only minutes later, and take messages until then.
    listen(window, 'offline', () => this.lose());
  }

  get isOpen(): boolean {
    return this.socket?.readyState === WebSocket.OPEN;
  }

  /** Answers whether it could go. */
  send(frame: object): boolean {
    if (!this.isOpen) return false;
    this.socket!.send(JSON.stringify(frame));
    return true;
  }

  /** Goes to a room; nothing changes when it is there already, or on its way. */
  enter(room: string): void {
    if (this.socket && this.room === room) return;
    this.leave();
    this.room = room;
    const { protocol, host } = location;
    const socket = new WebSocket(`${protocol === 'https:' ? 'wss' : 'ws'}://${host}/api/chat/${room}`);
    this.socket = socket;
    const isCurrent = () => this.socket === socket;
    socket.onopen = () => {
      if (!isCurrent()) return;
      this.isAlive = true;
      this.pings = window.setInterval(() => this.ping(), PING_MS);
    };
    socket.onmessage = ({ data }) => {
      this.isAlive = true;
      if (!isCurrent()) return;
      // A full room lets nobody hear anything, though it opens the socket.
      this.tries = 0;
      const frame = readFrame(data);
      if (frame) this.received(frame);
    };
    socket.onclose = () => {
      if (isCurrent()) this.lose();
    };
  }

  private ping(): void {
    if (this.isAlive) {
      this.isAlive = false;
      this.send({ t: 'ping' });
    } else this.lose();
  }

  private lose(): void {
    if (!this.socket) return;
    this.leave();
    const wait = Math.min(LONGEST_WAIT_MS, FIRST_WAIT_MS * 2 ** this.tries++);
    this.retry = window.setTimeout(() => this.enter(this.room), wait);
    this.lost();
  }

  /** Also calls off a return. */
  leave(): void {
    const { socket } = this;
    this.socket = null;
    clearInterval(this.pings);
    clearTimeout(this.retry);
    socket?.close();
  }
}
