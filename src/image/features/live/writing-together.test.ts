/** A judge of random edits: three people write into one text and one table, and arrange layers, on lines that break off. */
import fc from 'fast-check';
import { expect, test } from 'vitest';
import { SharedRoom } from '../../../../server/shared-room';
import { judgeEdits } from '../../../base/test-kit';
import { cursorIn, type DesignDocument, type SharedDesign } from '../../core';
import { IMC } from './collab';
import { noteLeft, originToKeep, takeOrigin } from './left-off';
import { readShared } from './messages';
import { type Origin, SharedCopy } from './shared-copy';
import { type Doc, type Layer, type Net, Person, START, shared } from './test-kit';

const box = { name: '', x: 0, y: 0, w: 9, h: 9 };
const [firstPage] = START.pages;
const EMPTY: Doc = {
  ...START,
  pages: [
    {
      ...firstPage!,
      layers: [
        { id: 'text', type: 'text', ...box, text: 'party today' },
        { id: 'table', type: 'table', ...box, csv: 'Tea,,,\nMilk,,,' },
        { id: 'photo', type: 'image', ...box, adj: {} },
      ],
    },
  ],
};

/** Each word begins with a letter that no other one has. */
const CAPITALS = ['ABCD', 'IJKL', 'QRST'];
const LETTERS = 'oday';
const LONGEST_WORD = 1 + LETTERS.length;

class Writer extends Person {
  readonly words: string[] = [];
  /** What the person has filled in last, by the names of the rows. */
  readonly cells = new Map<string, string>();
  /** What the person has added, or set a slider to. */
  readonly shapes = new Map<string, Layer>();
  slider: number | undefined;
  raised = ['text', 'table', 'photo'];
  ground = firstPage!.bg;
  private count = 0;
  hasTakenBack = false;
  /** What is still to be typed of the last word: in front of others, the space comes last. */
  private rest = '';
  private cursor = 0;
  /** The design as the page has it in its store, or as it was kept at the last moment. */
  private kept = '';
  isKept = true;

  constructor(
    net: Net,
    private readonly number: number,
    start: Origin,
  ) {
    super(net, number, start);
    this.keep();
  }

  get layers(): Layer[] {
    return this.doc.pages[0]!.layers;
  }

  layer(id: string): Layer {
    return this.layers.find((layer) => layer.id === id)!;
  }

  get text(): string {
    return String(this.layer('text')['text']);
  }

  get rows(): string[][] {
    const csv = String(this.layer('table')['csv']);
    return csv.split('\n').map((row) => row.split(','));
  }

  protected override read(doc: Doc, known: SharedDesign): SharedDesign {
    return readShared(doc, known);
  }

  protected override show(design: SharedDesign): void {
    const before = this.text;
    this.isKept = false;
    super.show(design);
    this.cursor = cursorIn(this.text, before, this.cursor);
  }

  type(letters: number): void {
    for (const letter of this.rest.slice(0, letters)) {
      this.layer('text')['text'] = this.text.slice(0, this.cursor) + letter + this.text.slice(this.cursor);
      this.cursor++;
      if (letter !== ' ') this.words.push((/[A-Z]/.test(letter) ? '' : this.words.pop()!) + letter);
    }
    this.rest = this.rest.slice(letters);
  }

  write(much: number): void {
    this.type(1 + (much % 2));
  }

  /** Ends the last word, and begins one in front of another or behind it. */
  begin(place: number): void {
    this.type(LONGEST_WORD + 1);
    const capital = CAPITALS[this.number]![this.words.length];
    if (!capital) return;
    const word = capital + LETTERS.slice(place % LETTERS.length);
    const others = [...this.text.matchAll(/\S+/g)];
    const { index, 0: other } = others[(place >> 1) % others.length]!;
    const isBehind = place % 2 === 0;
    this.cursor = isBehind ? index + other.length : index;
    this.rest = isBehind ? ` ${word}` : `${word} `;
  }

  /** Takes back the last word, with the space behind it. */
  takeBack(): void {
    this.type(LONGEST_WORD + 1);
    const word = this.words.pop();
    if (!word) return;
    this.hasTakenBack = true;
    this.cursor = this.text.indexOf(word);
    const end = this.cursor + word.length;
    const rest = this.text.slice(end).replace(/^ /, '');
    this.layer('text')['text'] = this.text.slice(0, this.cursor) + rest;
  }

  /** Adds a row, or fills in a cell of the person's own column. */
  fillIn(place: number): void {
    const { rows } = this;
    const value = `${this.number}${this.cells.size}${place}`;
    const isNew = place % 4 === 0;
    if (isNew) rows.push([`Row ${value}`, '', '', '']);
    const row = isNew ? rows.at(-1)! : rows[place % rows.length]!;
    row[1 + this.number] = value;
    this.cells.set(row[0]!, value);
    this.layer('table')['csv'] = rows.map((cells) => cells.join()).join('\n');
  }

  /** Adds a shape, changes the last one, or takes it away. */
  draw(place: number): void {
    const last = [...this.shapes.keys()].at(-1);
    const id = last && place % 3 > 0 ? last : `${this.number}-${this.count++}`;
    const shape = { id, type: 'shape', ...box, corners: [place, { r: this.count }] };
    const at = this.layers.findIndex((layer) => layer.id === id);
    const isGone = at >= 0 && place % 3 === 2;
    this.layers.splice(
      at < 0 ? place % (this.layers.length + 1) : at,
      at < 0 ? 0 : 1,
      ...(isGone ? [] : [shape]),
    );
    if (isGone) this.shapes.delete(id);
    else this.shapes.set(id, structuredClone(shape));
  }

  /** Of the layers that were there first. Only one person puts them on top of each other. */
  get order(): string[] {
    return this.layers.flatMap(({ id, type }) => (type === 'shape' ? [] : id));
  }

  raise(place: number): void {
    if (this.number > 0) return;
    this.layers.push(...this.layers.splice(place % this.layers.length, 1));
    this.raised = this.order;
  }

  /** Only one person colours the page. */
  colour(place: number): void {
    if (this.number > 0) return;
    this.ground = `#${100 + place}`;
    this.doc.pages[0]!.bg = this.ground;
  }

  slide(to: number): void {
    const photo = this.layer('photo');
    photo['adj'] = { ...(photo['adj'] as object), [`by${this.number}`]: to };
    this.slider = to;
  }

  private get document(): DesignDocument {
    const [page] = this.doc.pages;
    return { ...this.doc, ...page, cur: 0, room: 'room' } as unknown as DesignDocument;
  }

  keep(): void {
    Object.assign(IMC, { code: 'room', copy: this.copy });
    this.kept = JSON.stringify({ doc: this.doc, live: originToKeep(this.document) });
    this.isKept = true;
  }

  /** The edit that was to be sent next when the design was kept. */
  get nextKept(): string {
    return (JSON.parse(this.kept) as { live: { next: string } }).live.next;
  }

  /** What the store lacks is kept at the last moment, and then sent. */
  close(): void {
    if (!this.isKept) this.keep();
    this.tick();
  }

  open(): void {
    this.isIn = false;
    this.isBusy = false;
    const { doc, live } = JSON.parse(this.kept) as { doc: Doc; live: unknown };
    this.doc = doc;
    noteLeft(live);
    const origin = takeOrigin(this.document);
    this.copy = new SharedCopy(shared(doc, origin?.design), origin);
    this.goOn();
  }

  /** Whoever was within a word goes on with it. */
  goOn(): void {
    if (/[A-Z]/.test(this.rest)) this.rest = '';
    const last = this.words.at(-1);
    if (last) this.cursor = this.text.indexOf(last[0]!) + last.length;
  }
}

/** What a chain is about: with all at once, two people would seldom meet. */
const WRITING = ['write', 'write', 'write', 'begin', 'write', 'write', 'begin', 'takeBack'] as const;
const WORK = [WRITING, WRITING, ['fillIn'], ['draw', 'raise', 'slide', 'colour']] as const;

const STEPS = {
  edit: (line, i, much, work) => {
    const kinds = WORK[work]!;
    line.people[i]![kinds[much % kinds.length]!](Math.floor(much / kinds.length));
    line.people[i]!.isKept = false;
  },
  tick: (line, i) => line.people[i]!.tick(),
  send: (line, i) => line.send(i),
  hear: (line, i) => line.hear(i),
  keep: (line, i) => line.people[i]!.keep(),
  drag: (line, i) => {
    line.people[i]!.isBusy = !line.people[i]!.isBusy;
  },
  cut: (line, i, much) => line.cut(i, much % 3),
  connect: (line, i) => line.connect(i),
  reload: (line, i, much) => line.reload(i, much % 3),
  crash: (line, i) => line.crash(i),
} satisfies Record<string, (line: Line, i: number, much: number, work: number) => void>;

/** Messages arrive late, in order, until the line breaks. */
class Line {
  private readonly net: Net = { room: new SharedRoom(), up: [[], [], []], down: [[], [], []] };
  readonly people: readonly Writer[];
  /** Whom the room knows to be there. They hear of it a little later. */
  private readonly there = new Set<number>();

  constructor() {
    const start = { id: 'start', design: shared(EMPTY), clashes: [] };
    this.net.room.edit({ t: 'doc', doc: start.design, id: 'start', on: null, clashes: [] });
    this.people = this.net.up.map((_, i) => new Writer(this.net, i, start));
    for (const i of this.people.keys()) this.connect(i);
  }

  connect(i: number): void {
    if (this.there.has(i)) return;
    this.there.add(i);
    this.net.down[i]!.push(JSON.stringify(this.net.room.hello()));
  }

  /** The next message gets to the room. */
  send(i: number): void {
    const { room, up, down } = this.net;
    const text = up[i]!.shift();
    if (text === undefined) return;
    const told = room.edit(JSON.parse(text) as Parameters<SharedRoom['edit']>[0]);
    down[i]!.push(JSON.stringify(told?.toSender ?? room.hello()));
    if (told) for (const other of this.there) if (other !== i) down[other]!.push(JSON.stringify(told.toAll));
  }

  hear(i: number): void {
    const text = this.net.down[i]!.shift();
    if (text !== undefined) this.people[i]!.hear(text);
  }

  /** Some of what was on its way arrives, but no answer does. */
  cut(i: number, arriving: number): void {
    this.people[i]!.isIn = false;
    for (let n = 0; n < arriving; n++) this.send(i);
    this.there.delete(i);
    this.net.up[i] = [];
    this.net.down[i] = [];
  }

  reload(i: number, arriving: number): void {
    this.people[i]!.close();
    this.cut(i, arriving);
    this.people[i]!.open();
  }

  /** The page ends without a last moment, after all that it has done since it was kept has arrived. */
  crash(i: number): void {
    const person = this.people[i]!;
    person.tick();
    const arrived = this.net.room.room.past.flatMap(({ id, has = [] }) => [id, ...has]);
    if (!person.isIn || person.copy.isWaiting || !arrived.includes(person.nextKept)) return;
    this.cut(i, 0);
    person.open();
    this.connect(i);
    this.hear(i);
    person.goOn();
  }

  /** Everybody is there, until nobody has anything to say. */
  settle(): void {
    for (const person of this.people) person.isBusy = false;
    for (let round = 0; round < 10; round++) {
      for (const [i, person] of this.people.entries()) {
        this.connect(i);
        person.tick();
        while (this.net.down[i]!.length > 0) this.hear(i);
        while (this.net.up[i]!.length > 0) this.send(i);
      }
    }
  }
}

function expectAllOnce([one, ...others]: readonly Writer[]): void {
  for (const { doc } of others) expect(doc).toEqual(one!.doc);
  const people = [one!, ...others];
  const { text, rows } = one!;
  const words = ['party', 'today', ...people.flatMap((person) => person.words)];
  // Where two cursors stand at one place, there may be no space between the words.
  expect(words.filter((word) => !text.includes(word))).toEqual([]);
  expect(text.replaceAll(' ', '')).toHaveLength(words.join('').length);
  const shapes = people.flatMap((person) => [...person.shapes.values()]);
  const byId = (layers: readonly Layer[]) => layers.toSorted((a, b) => (a.id < b.id ? -1 : 1));
  expect(byId(one!.layers.filter(({ type }) => type === 'shape'))).toEqual(byId(shapes));
  expect(one!.layer('photo')['adj']).toEqual({
    by0: one!.slider,
    by1: others[0]!.slider,
    by2: others[1]!.slider,
  });
  expect(one!.order).toEqual(one!.raised);
  expect(one!.doc.pages[0]!.bg).toBe(one!.ground);
  // Nobody hears of lost work where there is none. A space may be lost beside a word that was taken back.
  if (!people.some(({ hasTakenBack }) => hasTakenBack)) expect(people.flatMap(({ lost }) => lost)).toEqual([]);
  for (const [i, { cells }] of people.entries()) {
    const found = [...cells.keys()].map((name) =>
      rows.filter((row) => row[0] === name).map((row) => row[1 + i]),
    );
    expect(found).toEqual([...cells.values()].map((value) => [value]));
  }
}

test('of what several people write at once, everybody finds everything once, whatever lines and pages do', () => {
  const kinds = Object.keys(STEPS) as (keyof typeof STEPS)[];
  const step = fc.tuple(fc.constantFrom('edit', 'edit', 'edit', ...kinds), fc.nat(2), fc.nat(99));
  const chains = fc.array(step, { maxLength: 80, size: 'max' });
  const judge = fc.property(fc.nat(WORK.length - 1), chains, (work, steps) => {
    const line = new Line();
    for (const [what, who, much] of steps) STEPS[what](line, who, much, work);
    line.settle();
    for (const person of line.people) person.type(LONGEST_WORD + 1);
    line.settle();
    expectAllOnce(line.people);
    // Coming back changes nothing.
    for (const i of line.people.keys()) line.reload(i, 2);
    line.settle();
    expectAllOnce(line.people);
  });
  return judgeEdits(judge, 500);
});
