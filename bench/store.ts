/** How long the page stops while a long clip is stored, against storing it from the page as it is. */
import type { Store as ShellStore } from '../src/shell';
import { inEditor, type openPlainStore as OpenPlainStore } from './kit/page';
import type { Bench } from './run';

declare const __velmoran: { Store: typeof ShellStore };
declare const openPlainStore: typeof OpenPlainStore;

/** Ten minutes of stereo sound at 44.1 kHz. */
const SAMPLES = 26_460_000;

const run = () =>
  inEditor(async (page) => {
    const [ours, plain, again, read] = await page.evaluate(async (samples) => {
      const record = { ch: [0, 1].map(() => new Float32Array(samples).fill(0.5)), sr: 44_100 };
      /** The longest time in which the page answered nobody, and the whole time, in ms. */
      const measure = async (work: () => Promise<unknown>) => {
        let longest = 0;
        let last = performance.now();
        const look = () => {
          longest = Math.max(longest, performance.now() - last);
          last = performance.now();
        };
        const timer = setInterval(look, 1);
        const began = last;
        await work();
        const whole = performance.now() - began;
        look();
        clearInterval(timer);
        return { longest, whole };
      };
      const store = await openPlainStore();
      return [
        await measure(() => __velmoran.Store.put('clip', record)),
        await measure(() => store(record)),
        await measure(() => __velmoran.Store.put('clip', { ...record, sr: 48_000 })),
        await measure(() => __velmoran.Store.get('clip')),
      ];
    }, SAMPLES);
    if (!ours || !plain || !again || !read) return;
    const ms = (time: number) => `${time.toFixed(0)} ms`;
    console.log(
      `  longest stop of the page: ${ms(ours.longest)}, stored plainly ${ms(plain.longest)}: ${(plain.longest / ours.longest).toFixed(0)} times shorter`,
    );
    console.log(
      `  until it is stored: ${ms(ours.whole)}, plainly ${ms(plain.whole)}; again with the same samples: ${ms(again.whole)}`,
    );
    console.log(`  read back in ${ms(read.whole)}, longest stop ${ms(read.longest)}`);
  });

export default { name: 'Storing ten minutes of stereo sound', run } satisfies Bench;
