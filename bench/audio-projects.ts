/** What another name costs for a clip of 400 megabytes. */
import { inEditor } from './kit/page';
import type { Bench } from './run';

declare const __velmoran: { Store: { get(key: string): Promise<unknown> } };
declare const __velmoranAudio: { setAudio(ch: Float32Array[], sr: number, name: string): void };

/**
 * Decimal megabytes, so the 400 of the title are exact; run passes the number into the page, since
 * code evaluated there cannot see this module.
 */
const BYTES = 400_000_000;

const run = () =>
  inEditor(async (page) => {
    await page.goto('/#audio');
    const { first, again, grown } = await page.evaluate(async (bytes) => {
      const used = async () => (await navigator.storage.estimate()).usage ?? 0;
      /** Until the list of projects has the name, in ms. */
      const listed = async (name: string) => {
        const began = performance.now();
        // The index is read anew about every 20 ms, so a result can be late by that much. The loop
        // ends only when the name has appeared.
        for (;;) {
          const entries = (await __velmoran.Store.get('pj:audio:index')) as { name: string }[] | undefined;
          if (entries?.some((entry) => entry.name === name)) return performance.now() - began;
          await new Promise((done) => setTimeout(done, 20));
        }
      };
      // A sample takes 4 bytes and there are two channels: 400,000,000 / 8 = 50,000,000 samples
      // each, about 19 minutes at 44,100 Hz.
      const channel = () => new Float32Array(bytes / 8).fill(0.5);
      __velmoranAudio.setAudio([channel(), channel()], 44_100, 'Long talk');
      const first = await listed('Long talk');
      // Read once the first save is listed, so that the sound itself does not count as growth.
      const before = await used();
      const field = document.getElementById('fileName') as HTMLInputElement;
      field.value = 'Renamed';
      // Setting a value from script fires no event, so the change has to be announced by hand.
      field.dispatchEvent(new Event('change'));
      // The properties are evaluated in order: the usage is read again only after the new name is
      // listed.
      return { first, again: await listed('Renamed'), grown: (await used()) - before };
    }, BYTES);
    const seconds = (ms: number) => `${(ms / 1000).toFixed(1)} s`;
    console.log(
      `  renamed: ${(grown / 1000).toFixed(0)} kB written, 1/${Math.round(BYTES / Math.max(1, grown))} of the sound, after ${seconds(again)}`,
    );
    console.log(`  the first time, with the sound: ${seconds(first)}, of which 1.5 s wait for quiet`);
  });

export default { name: 'Renaming a clip of 400 MB', run } satisfies Bench;
