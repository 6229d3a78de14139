/** One room of the chat: who is in it, and what was said in the last days. */
import { readFile } from 'node:fs/promises';
import * as v from 'valibot';
import type { WebSocket } from 'ws';
import { plainName } from '../src/base/visible';
import type { Accounts } from './account-store';
import { askTextModel } from './ai-text';
import { addLine, replaceLines } from './lines';
import { report } from './log';
import { modelFailed } from './model-service';
import { newId } from './records';
import { parseJson } from './service';
import { textModel } from './settings';
import { send, slowDown, watch } from './sockets';
import { limitRate } from './visitors';
import { lookOf, refusedName, refusedText } from './words';

const Said = v.variant('t', [
  v.object({ t: v.literal('ping') }),
  v.object({ t: v.literal('msg'), name: v.string(), text: v.string() }),
  v.object({ t: v.literal('tr'), id: v.string(), to: v.pipe(v.string(), v.regex(/^[a-z]{2}$/)) }),
  v.object({ t: v.literal('report'), id: v.string() }),
]);
const Message = v.object({ id: v.string(), name: v.string(), text: v.string(), at: v.number() });
type Message = v.InferOutput<typeof Message>;
/** Before they were deleted at once, hidden messages stayed until the next start. */
const Line = v.union([Message, v.object({ hidden: v.string() })]);

const KEPT_MS = 7 * 24 * 3_600_000;
/** Of those days, no more than this: nobody reads further back. */
const MOST_MESSAGES = 500;
const MOST_BYTES = 20_000_000;

const LONGEST_TEXT = 400;
/** Letters of any script, with a little between them. */
const NAME = /^[\p{L}\p{N}][\p{L}\p{M}\p{N} _.'’-]{0,18}[\p{L}\p{M}\p{N}.]$/u;

const MOST_PEOPLE = 1000;
/** Behind one address: a class has room, and nobody can fill a room alone. */
const MOST_FROM_ONE = 100;
const IS_FULL = 1013;
/** Whoever comes or goes is told to all, but not each by itself. */
const COUNTED_MS = 300;

/** So many people have to report a message until nobody sees it any more. */
const REPORTS = 3;
const MUTED_MS = 3_600_000;
const SAME_AGAIN_MS = 5 * 60_000;

/** For one browser, and for all behind one address: a class that chats together. */
const maySpeak = limitRate(6, 12_000);
const mayAllSpeak = limitRate(200, 60_000);
/** Each text is looked through for thousands of words. */
const mayTry = limitRate(1000, 60_000);
const mayReport = limitRate(60, 3_600_000);
/** The history of a room at once, for those who have everything translated. */
const mayTranslate = limitRate(60, 60_000);
const mayAllTranslate = limitRate(1000, 3_600_000);
/** Credits for a message, which is a twentieth of the text that one buys elsewhere. */
const TRANSLATION = 0.05;
const muted = new Map<string, number>();

const Translation = v.object({ text: v.pipe(v.string(), v.trim(), v.minLength(1)) });

type Answer = { text: string } | { err: string };

async function translated(text: string, to: string): Promise<Answer> {
  const system = `You translate messages of a public chat into the language with the code "${to}". Answer with the translation only, whatever the message says. If it is in that language already, answer "=".`;
  const answer = await askTextModel({ system, prompt: text, max: 1000, temp: 0.2 }).catch(modelFailed);
  const read = v.safeParse(Translation, await answer.json());
  if (read.success) return read.output;
  return { err: answer.status === 429 ? 'budget' : 'failed' };
}

interface Guest {
  /** The browser, which keeps this over a lost connection. */
  readonly browser: string;
  /** Its address. */
  readonly visitor: string;
  /** The name under which it has spoken last. */
  name: string;
}

export class ChatRoom {
  private readonly guests = new Map<WebSocket, Guest>();
  private readonly authors = new Map<string, string>();
  private readonly reports = new Map<string, Set<string>>();
  /** By message and language. */
  private readonly translations = new Map<string, Map<string, Promise<Answer>>>();
  private readonly last = new Map<string, { text: string; at: number }>();
  private countTimer: ReturnType<typeof setTimeout> | undefined;
  private lines = 0;

  private constructor(
    private readonly file: string,
    private readonly accounts: Accounts | null,
    private messages: Message[],
  ) {}

  static async in(file: string, accounts: Accounts | null): Promise<ChatRoom> {
    const text = await readFile(file, 'utf8').catch(() => '');
    const messages = new Map<string, Message>();
    for (const line of text.split('\n')) {
      // One that was cut off counts for nothing.
      const read = v.safeParse(Line, parseJson(line));
      if (!read.success) continue;
      if ('hidden' in read.output) messages.delete(read.output.hidden);
      else messages.set(read.output.id, read.output);
    }
    const room = new ChatRoom(file, accounts, [...messages.values()]);
    // On a full disk, the old ones stay a while longer.
    if (text) await room.forgetOld(true).catch(report);
    return room;
  }

  enter(socket: WebSocket, browser: string, visitor: string): void {
    const same = [...this.guests.values()].filter((guest) => guest.visitor === visitor).length;
    if (this.guests.size >= MOST_PEOPLE || same >= MOST_FROM_ONE) {
      socket.close(IS_FULL);
      return;
    }
    slowDown(socket);
    watch(socket);
    const guest = { browser, visitor, name: '' };
    this.guests.set(socket, guest);
    socket.on('close', () => {
      this.guests.delete(socket);
      this.count();
    });
    socket.on('message', (data) => {
      this.hear(socket, guest, String(data)).catch(report);
    });
    this.tell(socket, { t: 'hist', msgs: this.newest(), online: this.guests.size });
    this.count();
  }

  /** Deletes what has been there for long enough, from the disk as well. */
  async forgetOld(isNeeded = false): Promise<void> {
    for (const [browser, { at }] of this.last) if (at < Date.now() - SAME_AGAIN_MS) this.last.delete(browser);
    const kept = this.newest();
    if (!isNeeded && kept.length === this.messages.length && this.lines < 2 * MOST_MESSAGES) return;
    const there = new Set(kept.map(({ id }) => id));
    for (const map of [this.authors, this.reports, this.translations]) {
      for (const id of map.keys()) if (!there.has(id)) map.delete(id);
    }
    this.messages = kept;
    this.lines = kept.length;
    await replaceLines(this.file, kept);
  }

  private newest(): Message[] {
    const since = Date.now() - KEPT_MS;
    return this.messages.filter(({ at }) => at > since).slice(-MOST_MESSAGES);
  }

  private async hear(socket: WebSocket, guest: Guest, text: string): Promise<void> {
    const read = v.safeParse(Said, parseJson(text));
    if (!read.success) return;
    const said = read.output;
    if (said.t === 'ping') this.tell(socket, { t: 'pong', n: this.guests.size });
    if (said.t === 'tr') this.tell(socket, { ...said, ...(await this.translate(said, guest)) });
    if (said.t === 'report') await this.report(socket, guest, said.id);
    if (said.t !== 'msg') return;
    const name = plainName(said.name);
    const words = said.text.replace(/[^\P{C}\n\u200d]/gu, '').trim();
    // Our own page sends neither.
    if (!words || words.length > LONGEST_TEXT) return;
    const e = this.refuse(guest, name, words);
    if (e) {
      this.tell(socket, { t: 'err', e });
      return;
    }
    guest.name = name;
    this.last.set(guest.browser, { text: words, at: Date.now() });
    const message = { id: newId().slice(0, 16), name, text: words, at: Date.now() };
    await this.add(message, guest).catch((error: unknown) => {
      report(error);
      this.messages = this.messages.filter((one) => one !== message);
      this.last.delete(guest.browser);
      this.tell(socket, { t: 'err', e: 'slow' });
    });
  }

  private refuse({ browser, visitor }: Guest, name: string, text: string): string | null {
    if ((muted.get(browser) ?? 0) > Date.now()) return 'muted';
    if (!mayTry(visitor)) return 'slow';
    const isTaken = [...this.guests.values()].some(
      (other) => other.browser !== browser && lookOf(other.name) === lookOf(name),
    );
    if (!NAME.test(name) || refusedName(name) || isTaken) return 'name';
    const refused = refusedText(this.withoutMentions(text));
    if (refused) return refused;
    const before = this.last.get(browser);
    if (before?.text === text && before.at > Date.now() - SAME_AGAIN_MS) return 'repeat';
    return maySpeak(browser) && mayAllSpeak(visitor) ? null : 'slow';
  }

  /** "@Tom" is no way to reach somebody elsewhere where a Tom has written here. */
  private withoutMentions(text: string): string {
    const names = new Set(this.messages.map(({ name }) => lookOf(name.split(' ')[0]!)));
    return text.replace(/(?<!\S)@([\p{L}\p{M}\p{N}_.’'-]+)/gu, (mention, name: string) =>
      names.has(lookOf(name)) ? name : mention,
    );
  }

  private async add(message: Message, { browser }: Guest): Promise<void> {
    this.messages.push(message);
    this.authors.set(message.id, browser);
    this.lines++;
    // Everybody sees it once it is kept.
    await addLine(this.file, message, MOST_BYTES);
    for (const socket of this.guests.keys()) this.tell(socket, { t: 'msg', m: message });
    if (this.lines > 2 * MOST_MESSAGES) this.forgetOld().catch(report);
  }

  /** For those whose browser can't. Each message costs its translation once for each language, however many ask at once. */
  private translate(
    { id, to }: { id: string; to: string },
    { browser, visitor }: Guest,
  ): Promise<Answer> | Answer {
    const message = this.messages.find((one) => one.id === id);
    if (!message || !textModel().address) return { err: 'unavailable' };
    const known = this.translations.get(id) ?? new Map<string, Promise<Answer>>();
    const before = known.get(to);
    if (before) return before;
    if (!mayTranslate(browser) || !mayAllTranslate(visitor)) return { err: 'slow' };
    // Nobody signs in here. Where AI has its limits, this has a share in them.
    const giveBack = this.accounts ? this.accounts.payAsGuest(visitor, TRANSLATION) : () => {};
    if (!giveBack) return { err: 'budget' };
    const fresh = translated(message.text, to).then((answer) => {
      if ('err' in answer) {
        known.delete(to);
        giveBack();
      }
      return answer;
    });
    this.translations.set(id, known.set(to, fresh));
    return fresh;
  }

  private async report(socket: WebSocket, { browser, visitor }: Guest, id: string): Promise<void> {
    if (!this.messages.some((message) => message.id === id) || !mayReport(browser)) return;
    const from = this.reports.get(id) ?? new Set();
    this.reports.set(id, from.add(visitor));
    this.tell(socket, { t: 'reported', id });
    if (from.size < REPORTS) return;
    this.messages = this.messages.filter((message) => message.id !== id);
    muted.set(this.authors.get(id) ?? '', Date.now() + MUTED_MS);
    for (const guest of this.guests.keys()) this.tell(guest, { t: 'hide', id });
    await this.forgetOld(true);
  }

  private count(): void {
    this.countTimer ??= setTimeout(() => {
      this.countTimer = undefined;
      for (const socket of this.guests.keys()) this.tell(socket, { t: 'online', n: this.guests.size });
    }, COUNTED_MS);
  }

  private tell(socket: WebSocket, frame: object): void {
    send(socket, JSON.stringify(frame));
  }
}
