/** Talks to Chromium's remote control over a pair of pipes, which no other program can reach. */
import type { Readable, Writable } from 'node:stream';

// biome-ignore lint/suspicious/noExplicitAny: the protocol's own types are a package of their own
export type Params = Record<string, any>;

/**
 * With an `id` it answers a call from `send`; without one it is an event named by `method`.
 */
interface Message {
  id?: number;
  sessionId?: string;
  method?: string;
  params?: Params;
  result?: Params;
  error?: { message: string };
}

type Listener = (params: Params, sessionId: string) => void;

export class RemoteControl {
  private lastId = 0;
  private readonly waiting = new Map<number, { resolve(result: Params): void; reject(error: Error): void }>();
  private readonly listeners = new Map<string, Listener[]>();

  constructor(
    private readonly out: Writable,
    back: Readable,
  ) {
    // Messages end with a zero byte and may arrive in any pieces.
    let pieces: Buffer[] = [];
    // A chunk may hold several messages or part of one: `{"id":1}\0{"id"` delivers the first and
    // keeps the rest until `:2}\0` comes. Decoding waits for the whole message, so a character
    // split between chunks survives.
    back.on('data', (data: Buffer) => {
      let from = 0;
      for (let end = data.indexOf(0); end >= 0; end = data.indexOf(0, from)) {
        pieces.push(data.subarray(from, end));
        this.receive(JSON.parse(Buffer.concat(pieces).toString('utf8')) as Message);
        pieces = [];
        from = end + 1;
      }
      pieces.push(data.subarray(from));
    });
    // No answer can come any more, so callers still waiting get an error instead of hanging.
    back.on('close', () => {
      for (const { reject } of this.waiting.values()) reject(new Error('The browser has closed.'));
      this.waiting.clear();
    });
    // A stream error without a listener would be thrown and end the program.
    out.on('error', () => {});
  }

  send(method: string, params: Params = {}, sessionId?: string): Promise<Params> {
    const id = ++this.lastId;
    return new Promise((resolve, reject) => {
      this.waiting.set(id, { resolve, reject });
      // JSON escapes control characters, so the zero byte can't occur inside a message.
      this.out.write(`${JSON.stringify({ id, method, params, ...(sessionId ? { sessionId } : {}) })}\0`);
    });
  }

  on(method: string, listener: Listener): void {
    // Builds a new list, so a listener added while an event is being handed out first hears the
    // next one.
    this.listeners.set(method, [...(this.listeners.get(method) ?? []), listener]);
  }

  private receive({ id, method, params = {}, result = {}, error, sessionId = '' }: Message): void {
    if (id !== undefined) {
      const call = this.waiting.get(id);
      this.waiting.delete(id);
      if (error) call?.reject(new Error(error.message));
      else call?.resolve(result);
    } else if (method) {
      for (const listener of this.listeners.get(method) ?? []) listener(params, sessionId);
    }
  }
}
