/*
 * Fills the editors with work, runs the page's own self-test, and checks its report and that the
 * work is still there. The browser's store is read as plain data before and after the run. The
 * first reading has to wait until the store has come to rest, or work still being saved would look
 * like damage. Limits inside the page are lengthened just for the run itself, so a slow machine
 * doesn't add failures to the two that are expected.
 */
import type { Page } from '@playwright/test';
import { expect, media, test } from './kit';

declare const __velmoranAudio: {
  setAudio(ch: Float32Array[], sr: number, name: string): void;
};

type Records = Record<string, unknown>;

/** All projects in the browser's store, by their key; what rests in files counts by its size. */
async function projects(page: Page): Promise<Records> {
  // The reading happens in the page and comes back as text. Blobs and byte arrays are replaced by
  // their type and size, and a state kept as JSON is parsed, so that it can be compared field by
  // field.
  const text = await page.evaluate(async () => {
    const result = <T>(request: IDBRequest<T>) =>
      new Promise<T>((resolve, reject) => {
        request.onsuccess = () => resolve(request.result);
        request.onerror = () => reject(request.error);
      });
    const database = await result(indexedDB.open('velmoran'));
    const records = database.transaction('s').objectStore('s');
    // Both requests are made at once, while the transaction is still open. Both answers come in
    // the order of the keys, so the same index belongs to the same record.
    const [keys, values] = await Promise.all([result(records.getAllKeys()), result(records.getAll())]);
    database.close();
    const plain = (name: string, value: unknown) => {
      if (value instanceof Blob) return `${value.type} ${value.size}`;
      if (ArrayBuffer.isView(value)) return `${value.constructor.name} ${value.byteLength}`;
      return name === 'state' ? JSON.parse(String(value)) : value;
    };
    return JSON.stringify(Object.fromEntries(keys.map((key, i) => [String(key), values[i]])), plain);
  });
  // Lets through keys such as pj:mix:index and drops others such as meta, which may change without
  // a project being touched.
  const isProject = ([key]: [string, unknown]) => /^(pj:\w+|vproj|iproj):/.test(key);
  return Object.fromEntries(Object.entries(JSON.parse(text) as Records).filter(isProject));
}

const lists = (records: Records) => Object.keys(records).filter((key) => key.endsWith(':index'));

/** The projects once all that was made is in the store: nothing has changed there for longer than anything waits. */
async function savedProjects(page: Page): Promise<Records> {
  // Starting from nothing, the first attempt can't pass. It takes two equal readings, four seconds
  // apart, with five lists in the store.
  let saved: Records = {};
  await expect(async () => {
    const before = JSON.stringify(saved);
    saved = await projects(page);
    expect(lists(saved)).toHaveLength(5);
    expect(JSON.stringify(saved)).toBe(before);
  }).toPass({ intervals: [4000] });
  return saved;
}

/** The limits are for a machine that has nothing else to do: a slow one must not fail by them. */
function stretchLimits(): void {
  // The original has to be kept, since the replacement calls it; calling setTimeout by name there
  // would make it call itself.
  const begin = globalThis.setTimeout;
  // Waits of 8 s and longer, and those of exactly 200 or 250 ms, become ten times as long: 8000
  // turns into 80 000, while 100 stays 100.
  const isLimit = (ms: number) => ms >= 8000 || ms === 250 || ms === 200;
  const stretched = (run: TimerHandler, ms = 0, ...given: unknown[]) =>
    begin(run, isLimit(ms) ? ms * 10 : ms, ...given);
  globalThis.setTimeout = stretched as typeof setTimeout;
}

test('the self-test tells how each editor does, and leaves all work as it was', async ({ editor, page }) => {
  // Half an hour for the whole test, so that the 25 minutes allowed for the self-test's last
  // message fit in.
  test.setTimeout(1_800_000);
  await editor.openClip(media('mine.mp4', '-f lavfi -i testsrc=s=320x180:d=1 -pix_fmt yuv420p'));
  await editor.arrive('audio');
  await page.evaluate(() => __velmoranAudio.setAudio([new Float32Array(9000).fill(0.1)], 44_100, 'Mine'));
  await editor.arrive('image');
  await editor.useTemplate('Sale post');
  await editor.arrive('beats');
  await page.locator('#bmPreset').selectOption('Disco');
  await editor.arrive('keys');
  await page.click('#ksStyleB');
  await page.getByRole('button', { name: 'House' }).click();
  await expect(page.locator('.kspart.on')).toHaveText('Melody');
  const before = await savedProjects(page);

  // Added just now, it takes effect with the next page load and leaves the preparation above at
  // normal speed. The function is sent as text, so it may use nothing from outside itself.
  await page.addInitScript(stretchLimits);
  await page.goto('/?selftest');
  const panel = page.locator('#selftest');
  const status = panel.getByRole('status');
  await expect(status).toHaveText(/ · results sent$/, { timeout: 1_500_000 });
  const lines = await panel.getByRole('listitem').allTextContents();
  const failed = lines.filter((line) => line.startsWith('✘'));
  // What this browser can't do: pictures in HEVC, and files in AAC.
  expect(failed).toEqual([
    expect.stringMatching(/^✘ Opening common file types — .*iphone\.mov NO · rot90\.mp4 360×640 \(\d+ ms\)$/),
    expect.stringMatching(/^✘ Audio exports .*mp3-192:ok m4a-256:FAILED This browser cannot make M4A files/),
  ]);
  // The two lines checked next are found by their position, so the order of the self-test's steps
  // matters here.
  expect(lines.length).toBeGreaterThanOrEqual(17);
  expect(lines[7]).toMatch(/^✔ iPhone video .*360×640 hvc1\S+ → 480×854, upright/);
  expect(lines[12]).toMatch(/^✔ .* split into 2, exported/);
  await expect(status).toHaveText(/^done in \d+ s · 2 problems · results sent$/);

  // Saved anew they may hold more: what this version adds by itself.
  const after = await projects(page);
  // A record may have gained fields but must keep the old ones with their values. The key is given
  // as the message, so a failure names the project.
  for (const [key, record] of Object.entries(before)) {
    if (!key.endsWith(':index')) expect(after[key], key).toMatchObject(record as Records);
  }
  const named = (records: Records, key: string) => (records[key] as { name: string }[]).map(({ name }) => name);
  // The lists are compared by name alone, and further entries are allowed.
  for (const key of lists(before))
    expect(named(after, key)).toEqual(expect.arrayContaining(named(before, key)));
});
