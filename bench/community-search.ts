/** Searching all that people have shared, against the smallest answer that the same server gives. */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { startSite } from '../server/server';
import type { Bench } from './run';

const ITEMS = 10_000;
const ROUNDS = 1000;
const WORDS = [
  'lofi',
  'summer',
  'birthday',
  'poster',
  'piano',
  'night',
  'cat',
  'rain',
  'neon',
  'wedding',
  'loop',
];
/**
 * There are 11 words, and the factors 3, 5 and 7 used below share no divisor with that. Each field
 * therefore goes through the whole list, and the words of an item differ unless its number is a
 * multiple of 11.
 */
const word = (i: number) => WORDS[i % WORDS.length]!;

function fill(folder: string): void {
  for (let i = 0; i < ITEMS; i++) {
    // Padded to eight digits: number 42 becomes item00000042.
    const id = `item${String(i).padStart(8, '0')}`;
    const about = { kind: 'image', author: 'Marit', type: 'image/png', ending: 'png', token: '', note: '' };
    const words = {
      title: `${word(i)} ${word(i * 7)} ${i}`,
      desc: `Made on a rainy day. ${word(i * 3)}`.repeat(4),
    };
    // Since 7919 and 500 share no divisor, the uses take each value from 0 to 499 for twenty
    // items. Item 1 gets 419.
    const counts = {
      at: i,
      uses: (i * 7919) % 500,
      size: 1,
      parts: [],
      meta: {},
      reports: [],
      isHidden: false,
    };
    mkdirSync(join(folder, 'community/items', id), { recursive: true });
    writeFileSync(
      join(folder, 'community/items', id, 'item.json'),
      JSON.stringify({ id, ...about, ...words, ...counts, tags: [word(i * 5)] }),
    );
  }
}

async function run(): Promise<void> {
  const folder = mkdtempSync(join(tmpdir(), 'community-'));
  // The items are on disk before the server starts, so it finds the full collection whenever it
  // reads it.
  fill(folder);
  // Port 0 lets the system choose a free one; the address to ask comes from the site.
  const site = await startSite({ site: folder, data: folder, port: 0 });
  const times = new Map<string, number>();
  // The last one finds nothing, so that it looks at everything.
  const asked = ['item/none', 'list?q=lofi+rain', 'list?q=nothing+has+this'];
  // Reading the text makes the time last until the whole answer has arrived, not just its headers.
  const ask = async (path: string) => (await fetch(`${site.address}/api/community/${path}`)).text();
  // One round that does not count, so that work done only on the first request stays out.
  for (const path of asked) await ask(path);
  for (let i = 0; i < ROUNDS; i++) {
    // The three take turns, so a slow moment of the machine falls on all of them about equally.
    for (const path of asked) {
      const began = performance.now();
      await ask(path);
      times.set(path, (times.get(path) ?? 0) + performance.now() - began);
    }
  }
  // The server ends before its folder is removed.
  await site.end();
  rmSync(folder, { recursive: true });
  // In the order of the paths asked. These are sums over all rounds, but their ratios are those of
  // the averages: 400 ms against 1200 ms prints 3.00.
  const [least = 1, found = 0, missed = 0] = asked.map((path) => times.get(path) ?? 0);
  console.log(`  a search that finds something takes ${(found / least).toFixed(2)} times as long`);
  console.log(`  one that finds nothing ${(missed / least).toFixed(2)} times as long`);
}

export default { name: `Searching ${ITEMS} shared items`, run } satisfies Bench;
