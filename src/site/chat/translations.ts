/** Which messages are translated, and which wait for it. */
import { waitMs } from '../../base';
import { localTr, SAME } from './local-translator';

/** So many at most are translated without being asked for one by one. */
const MOST_QUEUED = 30;
const BEFORE_MS = 30;
const BETWEEN_MS = 250;

interface Place {
  readonly target: string;
  /** A message's text, as long as it is there. */
  textOf(id: string): string | undefined;
  /** Asks the server; false without a connection. */
  ask(id: string): boolean;
  changed(): void;
  failed(why: 'trBudget' | 'trOff' | 'slow'): void;
}

export class Translations {
  private readonly done = new Map<string, string>();
  private readonly waiting = new Set<string>();
  /** Those whose original is shown. */
  private readonly originals = new Set<string>();
  private queue: string[] = [];
  private isPumping = false;
  /** Told once for all that are translated by themselves. */
  private hasToldOff = false;

  constructor(
    private readonly place: Place,
    public isAuto: boolean,
  ) {}

  stateOf(id: string): { text?: string; isSame: boolean; isWaiting: boolean; showsOriginal: boolean } {
    const text = this.done.get(id);
    const isSame = text === SAME;
    return {
      text: isSame ? undefined : text,
      isSame,
      isWaiting: this.waiting.has(id),
      showsOriginal: this.originals.has(id),
    };
  }

  toggle(id: string): void {
    if (!this.originals.delete(id)) this.originals.add(id);
    this.place.changed();
  }

  async translate(id: string): Promise<void> {
    const { place } = this;
    const text = place.textOf(id);
    if (this.done.has(id)) {
      this.originals.delete(id);
      place.changed();
      return;
    }
    if (text === undefined || this.waiting.has(id)) return;
    this.waiting.add(id);
    place.changed();
    const local = await localTr(text, place.target);
    if (local !== null) this.showTr(id, local);
    else if (!place.ask(id)) this.forget(id);
  }

  private forget(id: string): void {
    this.waiting.delete(id);
    this.place.changed();
  }

  /** Without a connection, no answers come. */
  forgetAll(): void {
    this.waiting.clear();
    this.place.changed();
  }

  showTr(id: string, text: string): void {
    this.done.set(id, text);
    this.forget(id);
  }

  fail(id: string, error: string): void {
    this.forget(id);
    if (error === 'budget') {
      this.place.failed('trBudget');
      this.setAuto(false);
    } else if (error === 'slow') {
      if (!this.isAuto) this.place.failed('slow');
    } else if (!this.isAuto || !this.hasToldOff) {
      this.hasToldOff = true;
      this.place.failed('trOff');
    }
  }

  /** `others` are the messages of other people, in their order. */
  setAuto(isOn: boolean, others: readonly string[] = []): void {
    this.isAuto = isOn;
    this.hasToldOff = false;
    this.queue = [];
    if (isOn) {
      this.originals.clear();
      this.queueTr(others);
    } else for (const id of this.done.keys()) this.originals.add(id);
    this.place.changed();
  }

  queueTr(ids: readonly string[]): void {
    if (!this.isAuto) return;
    const fresh = ids.filter((id) => !this.done.has(id));
    this.queue = [...this.queue, ...fresh].slice(-MOST_QUEUED);
    if (!this.isPumping) void this.pump();
  }

  private async pump(): Promise<void> {
    this.isPumping = true;
    await waitMs(BEFORE_MS);
    for (let id = this.queue.shift(); id; id = this.queue.shift()) {
      await this.translate(id);
      await waitMs(BETWEEN_MS);
    }
    this.isPumping = false;
  }
}
