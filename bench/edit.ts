/**
 * Edits of ten minutes of stereo sound: how long the page stops answering, against the same edit done in one go,
 * which is what the browser's own copying and playing cost.
 */
import { inEditor } from './kit/page';
import type { Bench } from './run';

declare const __velmoran: {
  A: { ch: Float32Array[]; undo: { length: number } };
  setSel(a: number, b: number): void;
  updateUI(): void;
  undo(): Promise<void>;
  togglePlay(): void;
  stopPlayback(): void;
};
declare const __velmoranAudio: { setAudio(ch: Float32Array[], sr: number, name: string): void };

const RATE = 44_100;
const SAMPLES = 600 * RATE;
/** Longer stops are felt. */
const LIMIT_MS = 50;

const run = () =>
  inEditor(async (page) => {
    await page.goto('/#audio');
    const found = await page.evaluate(
      async ([rate, samples]) => {
        const { A } = __velmoran;
        const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
        /** The longest time in which the page answered nobody, from the press until all that follows it is done. */
        const longestStop = async (work: () => unknown, follows: number) => {
          let longest = 0;
          let last = performance.now();
          const look = () => {
            longest = Math.max(longest, performance.now() - last);
            last = performance.now();
          };
          const timer = setInterval(look, 1);
          await work();
          await pause(follows);
          clearInterval(timer);
          return longest;
        };
        const press = async (key: string) => {
          const steps = A.undo.length;
          document.body.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
          while (A.undo.length === steps) await pause(1);
        };

        const noise = Float32Array.from({ length: samples! }, () => Math.random() - 0.5);
        __velmoranAudio.setAudio([noise, noise.slice()], rate!, 'Ten minutes');
        // The first sound of all sets up the browser's output, which opening a file does, too.
        __velmoran.togglePlay();
        await pause(5000);
        __velmoran.stopPlayback();
        __velmoran.setSel(rate!, 2 * rate!);
        __velmoran.updateUI();
        const context = new AudioContext();
        const { ch } = A;
        return {
          // Long enough for the backup that comes after each edit.
          Delete: await longestStop(() => press('Delete'), 4000),
          Undo: await longestStop(() => __velmoran.undo(), 4000),
          'Play after an edit': await longestStop(() => __velmoran.togglePlay(), 1000),
          'the browser, cutting in one go': await longestStop(() => {
            __velmoran.stopPlayback();
            for (const samples of ch) {
              const cut = new Float32Array(samples.length - rate!);
              cut.set(samples.subarray(0, rate!));
              cut.set(samples.subarray(2 * rate!), rate!);
            }
          }, 10),
          'the browser, taking the clip to play it': await longestStop(() => {
            const buffer = context.createBuffer(2, samples!, rate!);
            for (const [index, samples] of ch.entries()) {
              buffer.copyToChannel(samples as Float32Array<ArrayBuffer>, index);
            }
          }, 10),
        };
      },
      [RATE, SAMPLES],
    );
    for (const [name, longest] of Object.entries(found)) {
      console.log(`  ${name}: ${longest.toFixed(0)} ms, ${(longest / LIMIT_MS).toFixed(1)} of the limit`);
    }
  });

export default {
  name: 'Editing ten minutes of stereo sound: the longest stop of the page',
  run,
} satisfies Bench;
