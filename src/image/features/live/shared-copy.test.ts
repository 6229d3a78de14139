/*
 * Lets simulated people edit one design through a `SharedRoom`, and checks that they end up with
 * the same design and that no work vanishes unnoticed. Messages lie as JSON text in queues:
 * `up[i]` leads from a person to the room, `down[i]` back. Each test moves them by hand and so
 * decides what is late, lost or cut off. Edits are made right in a person's `doc`; `tick` sends
 * them on and `hear` takes in what the room has told. The first two tests draw their steps from a
 * seeded generator, so a failing run can be repeated by its number.
 */
import { expect, test } from 'vitest';
import { SharedRoom } from '../../../../server/shared-room';
import { type Net, Person, START, shared } from './test-kit';

/** The same row of numbers for the same start. */
function chance(seed: number): (below: number) => number {
  let state = seed * 2654435761 + 1;
  return (below) => {
    // `>>> 0` wraps the sum into 0 to 2^32 - 1. A negative state would give negative picks; this
    // way a state of 2^31 with `below` 12 gives 6.
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return Math.floor((state / 2 ** 32) * below);
  };
}

/** Edits that nobody has taken back knowingly, by the value that they have set. */
class Edits {
  /**
   * Values that still have to turn up somewhere at the end.
   */
  private readonly open = new Set<string>();
  /** Who has set each field, and the field of each value. */
  private readonly writers = new Map<string, Set<Person>>();
  private readonly fields = new Map<string, string>();
  private readonly deleted = new Set<string>();
  private count = 0;

  /**
   * Of twelve kinds, 0 adds a layer, 1 deletes one, 2 moves one to the end and the other nine set
   * a field. Only the person's own document changes here.
   */
  change(random: (below: number) => number, person: Person): void {
    const { doc } = person;
    const page = doc.pages[random(doc.pages.length)]!;
    // Nobody touches these layers, so the test can check at the end that they are as they were. If
    // no other layer is left, `layer` is undefined and a new one is added.
    const layers = page.layers.filter(({ id }) => !id.endsWith('still'));
    const layer = layers[random(layers.length)];
    // The full stop ends the number: `missingIn` looks for parts of a text, and "edit 1" would
    // also be found in "edit 12.".
    const value = `edit ${this.count++}.`;
    const kind = random(12);
    const set = (id: string, field: string) => {
      const key = `${id} ${field}`;
      this.fields.set(value, key);
      this.writers.set(key, (this.writers.get(key) ?? new Set()).add(person));
    };
    if (kind === 0 || !layer) {
      page.layers.push({ id: `new${this.count}`, type: 'text', text: value });
      set(`new${this.count}`, 'text');
    } else if (kind === 1) {
      // Whoever deletes a layer gives up the values seen in it. One that somebody else has set
      // there, unseen as yet, stays open.
      for (const old of Object.values(layer)) this.open.delete(String(old));
      this.deleted.add(layer.id);
      page.layers.splice(page.layers.indexOf(layer), 1);
      return;
    } else if (kind === 2) {
      page.layers.push(...page.layers.splice(page.layers.indexOf(layer), 1));
      return;
    } else {
      const field = ['text', 'color', 'font', 'x'][kind % 4]!;
      // Replacing a value that is in view is done knowingly, so the old one needn't survive.
      this.open.delete(String(layer[field]));
      layer[field] = value;
      set(layer.id, field);
    }
    this.open.add(value);
  }

  missingIn(text: string): string[] {
    return [...this.open].filter((value) => !text.includes(value));
  }

  /** Those that nobody else has touched, where nothing but the design itself will do. */
  undisputedMissingIn(text: string): string[] {
    // A key such as "new3 text" begins with the layer's id. Values in deleted layers, or in fields
    // that two people have ever set, may rightly have given way in the design.
    return this.missingIn(text).filter((value) => {
      const key = this.fields.get(value) ?? '';
      return !this.deleted.has(key.split(' ')[0]!) && (this.writers.get(key)?.size ?? 0) < 2;
    });
  }
}

test('edits of several people all arrive, whatever the network does', () => {
  for (let seed = 1; seed <= 200; seed++) {
    const random = chance(seed);
    const first = new SharedRoom();
    const net: Net = { room: first, up: [[], [], [], []], down: [[], [], [], []] };
    const deliver = (person: number) => {
      const text = net.up[person]!.shift();
      if (text === undefined) return;
      const told = net.room.edit(JSON.parse(text) as Parameters<SharedRoom['edit']>[0]);
      // An edit for which the room has no answer gets its greeting instead, and the others hear
      // nothing.
      net.down[person]!.push(JSON.stringify(told?.toSender ?? net.room.hello()));
      if (told)
        for (const [i, way] of net.down.entries())
          if (i !== person && people[i]!.isIn) way.push(JSON.stringify(told.toAll));
    };
    const start = { id: 'start', design: shared(START), clashes: [] };
    // The room begins with the same version id as every person, so that first edits build on one
    // it knows.
    first.edit({ t: 'doc', doc: start.design, id: 'start', on: null, clashes: [] });
    const people = net.up.map((_, i) => new Person(net, i, start));
    const cut = (i: number) => {
      people[i]!.isIn = false;
      // Of what was on its way, some arrives.
      for (let n = random(3); n > 0; n--) deliver(i);
      net.up[i] = [];
      // This comes after the deliveries, so their answers are lost too: the person can't know
      // which edits have arrived.
      net.down[i] = [];
    };
    const connect = (i: number) => {
      if (people[i]!.isIn || net.down[i]!.length > 0) return;
      net.down[i]!.push(JSON.stringify(net.room.hello()));
      people[i]!.isIn = true;
      people[i]!.hear(net.down[i]!.shift()!);
    };
    const edits = new Edits();
    let saved = '';
    // What it has lost comes back from the pages, if only into the version history. But who has seen what is forgotten.
    const isServerShaky = seed % 2 === 0;
    for (let step = 0; step < 300; step++) {
      // A restart at step 21 goes back to the state before step 16. The first step saves as well,
      // so there is always something to start from.
      if (step % 8 === 0) saved = JSON.stringify(net.room.room);
      const i = random(people.length);
      const person = people[i]!;
      const kind = random(60);
      if (kind < 15) edits.change(random, person);
      else if (kind < 25) person.tick();
      else if (kind < 38) deliver(i);
      else if (kind < 50) {
        const text = net.down[i]!.shift();
        if (text !== undefined) person.hear(text);
      } else if (kind < 52) person.isBusy = !person.isBusy;
      else if (kind < 53) cut(i);
      else if (kind === 53 && !isServerShaky) {
        person.tick();
        cut(i);
        person.reload();
      } else if (kind === 54 && isServerShaky) {
        // It starts again, with what it has stored.
        for (const other of people.keys()) cut(other);
        // The cuts come before this, so what they still deliver reaches the old room and is lost
        // with it.
        net.room = new SharedRoom(JSON.parse(saved) as SharedRoom['room']);
      } else connect(i);
    }
    for (const person of people) person.isBusy = false;
    // What people hear in one round may give them something to send in the next, so it takes
    // several until all is quiet.
    for (let round = 0; round < 30; round++) {
      for (const [i, person] of people.entries()) {
        connect(i);
        person.tick();
        while (net.up[i]!.length > 0) deliver(i);
      }
      for (const [i, person] of people.entries()) for (const text of net.down[i]!.splice(0)) person.hear(text);
    }
    const [one, ...others] = people.map(({ doc }) => doc);
    for (const other of others) expect(other, `run ${seed}`).toEqual(one);
    const everywhere = JSON.stringify([one, people.map(({ lost }) => lost)]);
    // Without restarts, undisputed values must be in the design itself, and all others there or in
    // somebody's lost work. After restarts only the undisputed ones are asked for, in either
    // place.
    const missing = isServerShaky
      ? edits.undisputedMissingIn(everywhere)
      : [...edits.undisputedMissingIn(JSON.stringify(one)), ...edits.missingIn(everywhere)];
    expect(missing, `run ${seed}`).toEqual([]);
    for (const [i, { layers }] of one!.pages.entries())
      expect(layers.find(({ id }) => id.endsWith('still'))).toEqual(START.pages[i]!.layers[3]);
  }
});

test('of what two people type into one text at the same time, every letter stays', () => {
  const first = structuredClone(START);
  first.pages[0]!.layers[0]!['text'] = 'Summer party on Friday';
  const start = { id: 'start', design: shared(first), clashes: [] };
  for (let seed = 1; seed <= 40; seed++) {
    const random = chance(seed);
    const room = new SharedRoom();
    room.edit({ t: 'doc', doc: start.design, id: 'start', on: null, clashes: [] });
    const net: Net = { room, up: [[], []], down: [[], []] };
    const people = [new Person(net, 0, start), new Person(net, 1, start)] as const;
    const typed = (words: string, from: number) => [...words].map((letter, i) => [letter, from + i] as const);
    // One writes on both sides of the other, or also at the same place.
    const isApart = seed % 2 === 0;
    // The text has 22 letters. "Our " makes it 26, so " evening" goes on at its end. The other
    // person writes after "Summer party" at 12, or at the end, 22, where " evening" goes too.
    const letters = [[...typed('Our ', 0), ...typed(' evening', 26)], typed(' at the lake', isApart ? 12 : 22)];
    const textOf = ({ doc }: Person) => doc.pages[0]!.layers[0]!;
    const pass = (i: 0 | 1) => {
      const sent = net.up[i]!.shift();
      if (!sent) return;
      const told = room.edit(JSON.parse(sent) as Parameters<SharedRoom['edit']>[0])!;
      net.down[i]!.push(JSON.stringify(told.toSender));
      net.down[1 - i]!.push(JSON.stringify(told.toAll));
    };
    for (const person of people) Object.assign(person, { isBusy: true, isIn: true });
    for (let step = 0; step < 800; step++) {
      const i = random(2) as 0 | 1;
      const kind = random(4);
      // Until then both are busy, as the fixed places in `letters` only fit a text without the
      // other's letters. The remaining steps let the two texts come together.
      if (step > 600) people[i].isBusy = false;
      if (kind === 0) {
        // Once all letters are typed, an empty one is put in, which changes nothing.
        const [letter, at] = letters[i]!.shift() ?? ['', 0];
        const layer = textOf(people[i]);
        const text = String(layer['text']);
        layer['text'] = text.slice(0, at) + letter + text.slice(at);
      } else if (kind === 1) people[i].tick();
      else if (kind === 2) pass(i);
      else if (net.down[i]!.length > 0) people[i].hear(net.down[i]!.shift()!);
    }
    const [one, other] = people.map((person) => String(textOf(person)['text']));
    expect(one, `run ${seed}`).toBe(other);
    const all = 'Our Summer party at the lake on Friday evening';
    // At the same place either addition may come first, so only the letters are compared, without
    // spaces or order.
    const sorted = (text: string) => [...text.replaceAll(' ', '')].sort().join('');
    if (isApart) expect(one, `run ${seed}`).toBe(all);
    else expect(sorted(one!), `run ${seed}: ${one}`).toBe(sorted(all));
  }
});

test('a room that has lost its last versions gets them back from a page that was opened anew meanwhile', () => {
  const room = new SharedRoom();
  const start = { id: 'start', design: shared(START), clashes: [] };
  room.edit({ t: 'doc', doc: start.design, id: 'start', on: null, clashes: [] });
  // Taken before the renaming, so the room that is restored from it knows neither of the two
  // names.
  const stored = JSON.stringify(room.room);
  const net: Net = { room, up: [[]], down: [[]] };
  const ana = new Person(net, 0, start);
  const join = () => ana.hear(JSON.stringify(net.room.hello()));
  join();
  for (const name of ['Menu', 'Menu for Friday']) {
    ana.doc.name = name;
    ana.tick();
    ana.hear(JSON.stringify(room.edit(JSON.parse(net.up[0]!.shift()!))!.toSender));
  }
  ana.reload();
  net.room = new SharedRoom(JSON.parse(stored));
  join();
  expect([ana.doc.name, ana.lost]).toEqual(['Menu for Friday', []]);
  // There was no `tick` since the reload: hearing the greeting must itself have queued what the
  // room lacks.
  net.room.edit(JSON.parse(net.up[0]!.shift()!));
  expect(net.room.room.doc).toMatchObject({ name: 'Menu for Friday' });
});

test('somebody whose work was overwritten unseen hears of it, also when the edit had to be sent again', () => {
  const room = new SharedRoom();
  const start = { id: 'start', design: shared(START), clashes: [] };
  room.edit({ t: 'doc', doc: start.design, id: 'start', on: null, clashes: [] });
  const net: Net = { room, up: [[], []], down: [[], []] };
  const [ana, ben] = [new Person(net, 0, start), new Person(net, 1, start)];
  for (const person of [ana, ben]) person.hear(JSON.stringify(room.hello()));
  // Hands back the room's answer without delivering it, so the test chooses who hears what, and
  // when.
  const send = (i: number) => room.edit(JSON.parse(net.up[i]!.shift()!) as Parameters<SharedRoom['edit']>[0])!;
  // Ana doesn't see it yet.
  ana.isBusy = true;
  ben.doc.name = 'Menu';
  ben.tick();
  const { toAll, toSender } = send(1);
  ana.hear(JSON.stringify(toAll));
  ben.hear(JSON.stringify(toSender));
  ana.doc.name = 'Card';
  ana.tick();
  // Ana's "Card" is lost on its way. The greeting that follows must make her send it again, still
  // marked as written without having seen "Menu", or Ben wouldn't learn that his name was
  // replaced.
  net.up[0] = [];
  ana.hear(JSON.stringify(room.hello()));
  ben.hear(JSON.stringify(send(0).toAll));
  expect([ben.doc.name, ben.lost.map(({ name }) => name)]).toEqual(['Card', ['Menu']]);
});
