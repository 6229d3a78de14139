/** How soon an editor is ready on a page that also gets accounts, community, chat and visits, beside one without them. */
import { cpSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { startSite } from '../server/server';
import { median } from '../src/base';
import { inEditor } from './kit/page';
import type { Bench } from './run';

const ROUNDS = 40;
const MOST = 1.03;

/** In the page: when the editor was there, counted from the start of the visit. */
async function readyAt(): Promise<number> {
  const page = window as never as { __velmoranAudio?: { arrive?(view: string): Promise<void> } };
  while (!page.__velmoranAudio?.arrive) await new Promise((done) => setTimeout(done));
  await page.__velmoranAudio.arrive('audio');
  return performance.now();
}

async function run(): Promise<void> {
  const folder = mkdtempSync(join(tmpdir(), 'page-scripts-'));
  const without = join(folder, 'site');
  cpSync('dist/site', without, { recursive: true });
  const start = join(without, 'index.html');
  const html = readFileSync(start, 'utf8');
  const bare = html.replace(/<meta name="later-scripts"[^>]*>/, '');
  if (bare === html) throw new Error('The page names no scripts to leave out.');
  writeFileSync(start, bare);
  const sites = [
    await startSite({ site: resolve('dist/site'), data: join(folder, 'all'), port: 0 }),
    await startSite({ site: without, data: join(folder, 'none'), port: 0 }),
  ];
  const ratios: number[] = [];
  await inEditor(async (shown) => {
    for (let round = -2; round < ROUNDS; round++) {
      const times = [0, 0];
      // Each goes first as often as the other.
      for (const which of round % 2 === 0 ? [0, 1] : [1, 0]) {
        const page = await shown.context().newPage();
        await page.addInitScript('globalThis.__name = (given) => given');
        await page.goto(`${sites[which]!.address}/#audio`, { waitUntil: 'commit' });
        times[which] = await page.evaluate(readyAt);
        await page.close();
      }
      // The first visits fill the browser's cache.
      if (round >= 0) ratios.push(times[0]! / times[1]!);
    }
  });
  for (const site of sites) await site.end();
  rmSync(folder, { recursive: true });
  console.log(`  the editor is ready after ${median(ratios).toFixed(3)} times as long (at most ${MOST})`);
}

export default { name: 'An editor with all scripts of the page', run } satisfies Bench;
