/**
 * The rooms that people are in. A room tells each of them what the others do, and keeps the design and its comments;
 * pointers and greetings it only passes on. All rooms together have one limit for their memory.
 */
import { getHeapStatistics } from 'node:v8';
import * as v from 'valibot';
import { report, warn } from './log';
import { damaged, type Records } from './records';
import { parseJson } from './service';
import { type KeptRoom, RoomMessage, SharedRoom, WEIGHT_BYTES, weightOf } from './shared-room';

/** What a page understands. Older ones get whole designs, or each pointer by itself. */
export interface Takes {
  readonly packed: boolean;
  readonly gathered: boolean;
}

/** Why somebody has to leave: too many people in the room, too many rooms, or a full disk. */
export type NoPlace = 'people' | 'rooms' | 'disk';

/** The way to the people. Each is known by a number. */
export interface Outside {
  send(people: readonly number[], text: string): void;
  close(person: number, why: NoPlace): void;
  /** So many bytes more lie on the disk. */
  grown(bytes: number): void;
}

const MOST_PEOPLE = 50;
/** Characters of a message that is no edit. */
const LONGEST_WORD = 20_000;
/** So long pointers wait for those of others, since each message costs every page some time. */
const GATHERED_MS = 50;
const SAVED_AFTER_MS = 300;
/** On a full disk, say. */
const SAVED_AGAIN_AFTER_MS = 5000;

class OpenRoom extends SharedRoom {
  readonly people = new Map<number, Takes>();
  /** The newest of each page, on their way to those who take them together. */
  private readonly pointers = new Map<number, string>();
  private pointerTimer: ReturnType<typeof setTimeout> | undefined;
  private timer: ReturnType<typeof setTimeout> | undefined;
  private saving: Promise<void> = Promise.resolve();
  private isSaved = true;
  /** What can't be stored would be gone after the next start of the server. */
  private canStore = true;
  private stored: number;

  constructor(
    readonly code: string,
    private readonly kept: Records<KeptRoom>,
    private readonly outside: Outside,
    room: KeptRoom | null,
    /** Nobody is in it any more, and everything is on the disk. */
    private readonly isOver: () => void,
  ) {
    super(room ?? undefined);
    this.stored = room ? JSON.stringify(room).length : 0;
  }

  enter(person: number, takes: Takes): void {
    if (this.people.size >= MOST_PEOPLE) {
      this.outside.close(person, 'people');
      return;
    }
    this.people.set(person, takes);
    this.outside.send([person], JSON.stringify(this.hello()));
  }

  leave(person: number): void {
    this.people.delete(person);
    this.pointers.delete(person);
    if (this.people.size === 0) void this.save();
  }

  /** Answers whether the design has changed. */
  hear(from: number, text: string, mayKeep: boolean): boolean {
    const read = v.safeParse(RoomMessage, parseJson(text));
    if (!read.success || !this.people.has(from)) return false;
    const message = read.output;
    // Cursors and greetings aren't kept.
    if ((message.t === 'doc' || message.t === 'comment') && !(mayKeep && this.canStore)) {
      this.outside.close(from, 'disk');
      return false;
    }
    if (message.t === 'doc') {
      const told = this.edit(message, weightOf(text));
      this.outside.send([from], JSON.stringify(told?.toSender ?? this.hello()));
      if (!told) return false;
      const plain = this.others(from, ({ packed }) => !packed);
      this.outside.send(
        this.others(from, ({ packed }) => packed),
        JSON.stringify(told.toAll),
      );
      if (plain.length > 0) this.outside.send(plain, JSON.stringify(told.whole()));
    } else {
      if (text.length > LONGEST_WORD) return false;
      if (message.t === 'comment') {
        this.comment(message.c);
        // So its author knows that it has arrived.
        this.outside.send([from], text);
      }
      if (message.t === 'cur') this.point(from, text);
      else this.outside.send(this.others(from), text);
    }
    if (message.t === 'hi' || message.t === 'cur') return false;
    this.isSaved = false;
    this.timer ??= setTimeout(() => void this.save(), SAVED_AFTER_MS);
    return message.t === 'doc';
  }

  private others(from: number, wanted: (takes: Takes) => boolean = () => true): number[] {
    return [...this.people].flatMap(([person, takes]) => (person !== from && wanted(takes) ? person : []));
  }

  private point(from: number, text: string): void {
    this.outside.send(
      this.others(from, ({ gathered }) => !gathered),
      text,
    );
    this.pointers.set(from, text);
    this.pointerTimer ??= setTimeout(() => this.tellPointers(), GATHERED_MS);
  }

  private tellPointers(): void {
    this.pointerTimer = undefined;
    for (const [person, { gathered }] of this.people) {
      const others = [...this.pointers].flatMap(([from, text]) => (from === person ? [] : text));
      if (gathered && others.length > 0) this.outside.send([person], `{"t":"curs","all":[${others.join()}]}`);
    }
    this.pointers.clear();
  }

  /** Completes when everything that was confirmed is on the disk, or can't get there. */
  save(): Promise<void> {
    clearTimeout(this.timer);
    this.timer = undefined;
    this.saving = this.saving.then(() => this.store());
    return this.saving;
  }

  private async store(): Promise<void> {
    if (!this.isSaved) {
      this.isSaved = true;
      try {
        const text = await this.kept.put(this.code, this.room);
        this.storedWeight = weightOf(text);
        this.outside.grown(text.length - this.stored);
        this.stored = text.length;
        this.canStore = true;
      } catch (error) {
        report(error);
        this.isSaved = false;
        this.canStore = false;
        this.timer ??= setTimeout(() => void this.save(), SAVED_AGAIN_AFTER_MS);
      }
    }
    if (this.people.size === 0 && this.isSaved) this.isOver();
  }
}

/** A third of what there is: reading a message takes some, too. */
const mostWeight = () => getHeapStatistics().heap_size_limit / 3 / WEIGHT_BYTES;

export class Rooms {
  /** The one that was edited last comes last. */
  private readonly open = new Map<string, OpenRoom>();
  private readonly opening = new Map<string, Promise<void>>();
  /** Where each person is, or is about to be. */
  private readonly places = new Map<number, Promise<OpenRoom | null>>();

  constructor(
    private readonly kept: Records<KeptRoom>,
    private readonly outside: Outside,
    private readonly most = mostWeight(),
  ) {}

  enter(person: number, code: string, takes: Takes): void {
    const place = this.placeIn(code, person, takes);
    this.places.set(person, place);
    place.catch(() => this.outside.close(person, 'rooms'));
  }

  leave(person: number): void {
    const place = this.places.get(person);
    this.places.delete(person);
    place?.then((room) => room?.leave(person)).catch(() => {});
  }

  /** Completes when it has been heard. */
  async hear(person: number, text: string, mayKeep: boolean): Promise<void> {
    const room = await this.places.get(person)?.catch(() => null);
    try {
      if (!room?.hear(person, text, mayKeep)) return;
    } catch (error) {
      // What one page sends must not end the rooms for all. A packed edit is only known for what it is once unpacked.
      if (!(error instanceof v.ValiError)) report(error);
      return;
    }
    this.open.delete(room.code);
    this.open.set(room.code, room);
    this.makeRoom();
  }

  async settle(): Promise<void> {
    await Promise.allSettled(this.opening.values());
    await Promise.allSettled([...this.open.values()].map((room) => room.save()));
  }

  private async placeIn(code: string, person: number, takes: Takes): Promise<OpenRoom | null> {
    const opening = this.open.has(code) ? null : (this.opening.get(code) ?? this.load(code));
    if (opening) {
      this.opening.set(code, opening);
      await opening.finally(() => this.opening.delete(code));
    }
    // By now, those for whom it was opened may have left again.
    const room = this.open.get(code) ?? null;
    if (room) room.enter(person, takes);
    else this.outside.close(person, 'rooms');
    return room;
  }

  /** Leaves it out when there is no memory for another one. */
  private async load(code: string): Promise<void> {
    if (!this.makeRoom()) {
      warn('People edit so many designs together that there is no memory for more. New ones have to wait.');
      return;
    }
    const kept = await this.kept.get(code).catch((error: unknown) => {
      damaged(`live/${code}.json`);
      throw error;
    });
    this.open.set(code, new OpenRoom(code, this.kept, this.outside, kept, () => this.open.delete(code)));
  }

  /**
   * Gives up earlier versions until there is memory again, first where nobody has edited for longest. They only save
   * pages some work; the designs themselves stay. False when those alone take too much.
   */
  private makeRoom(): boolean {
    let weight = 0;
    for (const room of this.open.values()) weight += room.weight;
    for (const room of this.open.values()) {
      if (weight <= this.most) return true;
      weight -= room.weight;
      room.forgetOldest(1);
      weight += room.weight;
    }
    return weight <= this.most;
  }
}
