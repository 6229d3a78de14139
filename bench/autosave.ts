/** What saving a video project costs after a change, with a gigabyte of media in it. */
import type { VX as Project } from '../src/video/core';
import { inEditor, type openPlainStore as OpenPlainStore } from './kit/page';
import type { Bench } from './run';

declare const __velmoran: { VX: typeof Project; projSaveNow(): Promise<boolean | undefined> };
declare const __velmoranAI: { vImport(files: File[]): Promise<void> };
declare const openPlainStore: typeof OpenPlainStore;

/**
 * 2 to the 30th, 1,073,741,824 bytes, which still fits the unsigned 32 bits of a box's length.
 */
const GIGABYTE = 1 << 30;

const run = () =>
  inEditor(async (page) => {
    await page.goto('/#video');
    const { again, first, grown, plain } = await page.evaluate(async (size) => {
      const video = await (await fetch('/demo/bunny.mp4')).blob();
      // Players skip such a box, however long it is.
      const header = new DataView(new ArrayBuffer(8));
      // A DataView writes big-endian unless told otherwise, which is the order MP4 wants. The
      // length counts these 8 bytes of header too.
      header.setUint32(0, size);
      for (const [i, letter] of [...'free'].entries()) header.setUint8(4 + i, letter.charCodeAt(0));
      const piece = new Uint8Array(size / 16);
      // Header and padding make exactly one gigabyte: 8 bytes, 15 pieces of 64 MiB, and a last one
      // that is 8 bytes shorter. Since one array serves for all 16, the page needs 64 MiB for them
      // and not the whole sum.
      const padding = [header.buffer, ...Array<Uint8Array<ArrayBuffer>>(15).fill(piece), piece.subarray(8)];
      const large = new File([video, ...padding], 'large.mp4', { type: 'video/mp4' });

      const time = async (work: () => Promise<unknown>) => {
        const began = performance.now();
        await work();
        return performance.now() - began;
      };
      const used = async () => (await navigator.storage.estimate()).usage ?? 0;
      const store = await openPlainStore();

      await __velmoranAI.vImport([large]);
      const first = await time(() => __velmoran.projSaveNow());
      // From here on the usage should grow by what the second save adds, so the first one with the
      // media must be done.
      const before = await used();
      // Gives the second save a change to write that leaves the media as they are.
      __velmoran.VX.pname = 'Another name';
      const again = await time(() => __velmoran.projSaveNow());
      // The order matters: the growth is taken before the plain record is stored, or the gigabyte
      // in that record would count as part of the save.
      return { first, again, grown: (await used()) - before, plain: await time(() => store({ file: large })) };
    }, GIGABYTE);
    const ms = (value: number) => `${value.toFixed(0)} ms`;
    console.log(
      `  after a change ${ms(again)}, and ${(grown / 1000).toFixed(0)} kB more; a plain record with the file in it takes ${ms(plain)}: ${(plain / again).toFixed(0)} times faster`,
    );
    console.log(`  the first time, with the media: ${ms(first)}`);
  });

export default { name: 'Saving a video project with a gigabyte of media', run } satisfies Bench;
