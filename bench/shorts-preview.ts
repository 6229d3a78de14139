/** What the preview of a short with ten rows leaves of each frame's time, while it plays. */
import { inEditor } from './kit/page';
import type { Bench } from './run';

const FRAMES = 300;
/** Of the 16.7 ms that a frame has. */
const MOST = 8;

/** In the page, before anything else: keeps how long the work of each frame takes. */
function watchFrames(): void {
  const ask = window.requestAnimationFrame.bind(window);
  const spent: number[] = [];
  window.requestAnimationFrame = (work) =>
    ask((time) => {
      const start = performance.now();
      work(time);
      spent.push(performance.now() - start);
    });
  Object.assign(window, { spent });
}

const run = () =>
  inEditor(async (page) => {
    await page.addInitScript(`(${watchFrames})()`);
    for (const format of ['top10', 'tier']) {
      await page.goto(`/?tool=viral&f=${format}`);
      await page.locator('#vvTitle').waitFor();
      await page.evaluate('__vv.mock()');
      await page.click('#vvFind');
      await page.locator('.vvr:not(:has(.busy))').waitFor();
      const spent = await page.evaluate(async (frames) => {
        const { spent } = window as unknown as { spent: number[] };
        spent.length = 0;
        while (spent.length < frames) await new Promise((done) => requestAnimationFrame(done));
        return spent.sort((a, b) => a - b);
      }, FRAMES);
      const [usual, slow] = [0.5, 0.95].map((part) => spent[Math.floor(part * spent.length)]!.toFixed(1));
      console.log(`  ${format}: ${usual} ms of script a frame, ${slow} ms in the slow ones (at most ${MOST})`);
    }
  });

export default { name: "The shorts maker's preview", run } satisfies Bench;
