/** How fast the free music is made, style by style, and whether the page stops meanwhile. */
import { pageModule } from '../e2e/kit/page-module';
import { inEditor } from './kit/page';
import type { Bench } from './run';

const AT_LEAST = 8;
const STOPS_AT_MOST_MS = 50;
/** What else the machine does only ever adds. */
const RUNS = 3;

const run = () =>
  inEditor(async (page) => {
    const studio = await pageModule<typeof import('./parts/made-music')>(page, 'bench/parts/made-music.ts');
    let slowest = Number.POSITIVE_INFINITY;
    let longest = 0;
    for (const style of await studio.evaluate(({ styles }) => styles())) {
      let times = 0;
      let stopped = Number.POSITIVE_INFINITY;
      for (let i = 0; i < RUNS; i++) {
        const [faster, stop] = await studio.evaluate(({ make }, key) => make(key), style);
        times = Math.max(times, faster);
        stopped = Math.min(stopped, stop);
      }
      console.log(
        `  ${style}: ${times.toFixed(0)} times faster than it plays; stops of ${stopped.toFixed(0)} ms`,
      );
      slowest = Math.min(slowest, times);
      longest = Math.max(longest, stopped);
    }
    console.log(`  slowest: ${(slowest / AT_LEAST).toFixed(1)} of what it should be at least`);
    console.log(`  longest stop: ${(longest / STOPS_AT_MOST_MS).toFixed(1)} of what it may be`);
  });

export default { name: 'Making the free music', run } satisfies Bench;
