/** How fast the free music is made, style by style, and whether the page stops meanwhile. */
import type { Page } from '@playwright/test';
import { inEditor } from './kit/page';
import type { Bench } from './run';

declare const __lib: {
  MUSIC: readonly { k: string; file?: string }[];
  render(kind: 'music', key: string): Promise<{ ch: Float32Array[]; sr: number }>;
};

const STYLES = 31;
const AT_LEAST = 8;
const STOPS_AT_MOST_MS = 50;
/** What else the machine does only ever adds. */
const RUNS = 3;

/** How many times faster than it plays a style's piece is made, and for how many ms the page stopped at most. */
const make = (page: Page, style: string) =>
  page.evaluate(async (key): Promise<[times: number, stopped: number]> => {
    const { port1, port2 } = new MessageChannel();
    let stopped = 0;
    let turn = performance.now();
    port1.onmessage = () => {
      const now = performance.now();
      stopped = Math.max(stopped, now - turn);
      turn = now;
      port2.postMessage(null);
    };
    port2.postMessage(null);
    const began = performance.now();
    const { ch, sr } = await __lib.render('music', key);
    const took = performance.now() - began;
    port1.close();
    return [(1000 * ch[0]!.length) / sr / took, stopped];
  }, style);

const tell = (style: string, [times, stopped]: [number, number]) =>
  console.log(`  ${style}: ${times.toFixed(0)} times faster than it plays; stops of ${stopped.toFixed(0)} ms`);

const run = () =>
  inEditor(async (page) => {
    const best = new Map<string, [times: number, stopped: number]>();
    for (let i = 0; i < RUNS; i++) {
      // A page keeps what it has made.
      await page.goto('about:blank');
      await page.goto('/#video');
      const made = await page.evaluate(() => __lib.MUSIC.flatMap(({ k, file }) => (file ? [] : k)));
      for (const style of made.slice(0, STYLES)) {
        const now = await make(page, style);
        const [times, stopped] = best.get(style) ?? now;
        best.set(style, [Math.max(times, now[0]), Math.min(stopped, now[1])]);
        if (i === RUNS - 1) tell(style, best.get(style)!);
      }
    }
    const slowest = Math.min(...[...best.values()].map(([times]) => times));
    const longest = Math.max(...[...best.values()].map(([, stopped]) => stopped));
    console.log(`  slowest: ${(slowest / AT_LEAST).toFixed(1)} of what it should be at least`);
    console.log(`  longest stop: ${(longest / STOPS_AT_MOST_MS).toFixed(1)} of what it may be`);
  });

export default { name: 'Making the free music', run } satisfies Bench;
