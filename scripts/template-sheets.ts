/** Contact sheets of the designs that people can begin with, to see thousands of them at a glance. */
import { mkdirSync, writeFileSync } from 'node:fs';
import type { Browser, JSHandle } from '@playwright/test';
import { pageModule } from '../e2e/kit/page-module';

/**
 * Only the type comes in here; the module itself runs inside the page, where `pageModule` loads
 * it.
 */
type Parts = typeof import('../e2e/parts/designs');

const PAGES = [
  [1500, 500],
  [1280, 720],
  [1080, 1080],
  [1080, 1920],
] as const;
const TOPICS = 2;
/** What people see before they have searched for anything, and for each of the words. */
const FIRST = 540;
const FOR_EACH = 60;
const WORDS = [
  ...['birthday', 'sale', 'menu', 'wedding', 'christmas', 'party', 'coffee', 'fitness', 'travel', 'quote'],
  ...['real estate', 'hiring', 'music', 'school', 'beauty', 'food', 'business', 'kids', 'event', 'thank you'],
];
const ON_A_SHEET = 70;

export async function drawTemplateSheets(browser: Browser, address: string, folder: string): Promise<void> {
  mkdirSync(folder, { recursive: true });
  const page = await browser.newPage({ baseURL: address });
  const parts: JSHandle<Parts> = await pageModule<Parts>(page, 'e2e/parts/designs.ts');
  const save = (name: string, picture: string) =>
    writeFileSync(`${folder}/${name}.png`, Buffer.from(picture.split(',')[1]!, 'base64'));

  // The designs stay in the page and only a handle comes back; of the whole list, just its length
  // crosses over.
  const made = await parts.evaluateHandle(({ everyLayout }, [pages, topics]) => everyLayout(pages, topics), [
    PAGES,
    TOPICS,
  ] as const);
  const count = await made.evaluate(({ length }) => length);
  // The count is first rounded up to a multiple of 4 × 2 = 8: 2410 becomes 2416, a third of which
  // is 805.33. `slice` drops the fraction, and as neighbouring sheets share the same bound, no
  // design is left out or drawn twice.
  const third = (PAGES.length * TOPICS * Math.ceil(count / (PAGES.length * TOPICS))) / 3;
  for (let i = 0; i < 3; i++) {
    const picture = await parts.evaluate(
      ({ sheet }, { designs, from, to }) => sheet(designs.slice(from, to), 8, 180),
      { designs: made, from: i * third, to: (i + 1) * third },
    );
    save(`layouts-${i + 1}`, picture);
  }

  const search = async (name: string, words: string, from: number, most: number) => {
    // `searched` takes the most before the start, the other way round than `search` does.
    const picture = await parts.evaluate(
      async ({ searched, sheet }, asked) => sheet(await searched(...asked)),
      [words, most, from] as const,
    );
    save(name, picture);
  };
  // Eight sheets: seven of 70, beginning at 0 to 420, and one from 490 with the 50 that remain.
  for (let from = 0; from < FIRST; from += ON_A_SHEET) {
    await search(`first-${1 + from / ON_A_SHEET}`, '', from, Math.min(ON_A_SHEET, FIRST - from));
  }
  for (const words of WORDS) await search(`search-${words.replace(' ', '-')}`, words, 0, FOR_EACH);

  for (const measure of ['contrast', 'letters', 'empty'] as const) {
    save(
      `worst-${measure}`,
      await parts.evaluate(({ worst }, [by, most]) => worst(by, most), [measure, FOR_EACH] as const),
    );
  }
  await page.close();
}
