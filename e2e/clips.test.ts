/*
 * Drives the clip maker with a generated film of 40 seconds whose speech is known word by word,
 * and checks the clips that are found, drawn, exported and stored. `talk` makes the film and
 * `WORDS` is its transcript, which `open` hands out in place of the transcription service; so a
 * test calls `open` first and `choose` after it. Results are read from the page, from its global
 * objects and from the exported files. What survives a reload, an undo, a cancelled video or a
 * second tab is also read from the browser's store, where `clips:index` lists the works and
 * `clips:<id>` holds each one.
 */
import type { Page } from '@playwright/test';
import { type Editor, expect, media, person, pictures, probe, test, viewReady, zipNames } from './kit';

/**
 * `s` and `e` are the start and end in seconds of the film. A clip drawn by hand has a score of 0.
 */
interface Clip {
  id: number;
  s: number;
  e: number;
  score: number;
  title: string;
}
/**
 * Types for objects that the page itself makes global. They exist in the browser only, so they can
 * be used just inside functions given to `page.evaluate`.
 */
declare const __velmoran: {
  Store: {
    get(key: string): Promise<unknown>;
    put(key: string, value: unknown): Promise<unknown>;
    del(key: string): Promise<void>;
  };
  CK: { src: string | null; clips: Clip[]; sel: number | null; media: { url: string } };
  VX: {
    pname: string;
    aspect: string;
    v1: { in: number; out: number }[];
    texts: { text: string }[];
    media: Map<unknown, { file: File }>;
  };
};

const SECONDS = 40;
/**
 * Half of `SECONDS`, so the walk fits exactly twice and starts again at the left edge at 20 s.
 */
const CUT = 20;

/** Somebody speaks for 2.4 of every 3 seconds and walks to the right, twice, since the shot changes in the middle. */
function talk(): string {
  const [r, g, b] = person('X-60', 'Y-75', 42);
  // From the cut on, a faint strip lightens the top of the wall, so the background differs between
  // the two shots and not just the place of the walker.
  const wall = `color=0x969696:s=360x180:r=10:d=${SECONDS},drawbox=0:0:360:22:white@0.2:fill:enable='gte(t,${CUT})'`;
  // 0.1 s at 10 frames a second is a single frame, which is then looped without end. The slow
  // per-pixel `geq` thus runs once, and it is `-t` that ends the film.
  const walker = `color=gray:s=120x180:r=10:d=0.1,format=gbrp,geq=r='${r}':g='${g}':b='${b}',loop=-1:1`;
  // `eval=frame` works the volume out anew for each frame; by default it would be fixed at the
  // start and there would be no pauses. The tone drops to a thousandth for the last 0.6 s of each
  // 3.
  const voice = `sine=300:duration=${SECONDS},volume='if(lt(mod(t,3),2.4),1,0.001)':eval=frame`;
  // The walker is 120 wide and moves from x = 5 towards 235, so at t = 10 it is at 120 and near
  // the cut its right edge is at almost 355, still inside the 360 of the picture.
  return media(
    'My talk.mp4',
    `-f lavfi -i ${wall} -f lavfi -i ${walker} -f lavfi -i ${voice} ` +
      `-filter_complex [0][1]overlay=x='5+230*mod(t,${CUT})/${CUT}':y=24:shortest=0 -t ${SECONDS} -pix_fmt yuv420p -c:v libx264 -g 20 -c:a aac`,
  );
}

const SENTENCES = ['Why does it rain here?', 'We never saw the sea.', 'Then the old boat came.'];
/** One sentence every 3 seconds, each word 0.4 or 0.48 s long. */
const WORDS = Array.from({ length: Math.floor(SECONDS / 3) }, (_, i) => {
  const words = SENTENCES[i % SENTENCES.length]!.split(' ');
  const length = 2.4 / words.length;
  // For i = 1 and k = 2 the word is "saw": 2.4 / 5 = 0.48 s long, from 3 + 0.96 = 3.96 to 4.44.
  // The 13 sentences begin at 0, 3, 6 and so on to 36, in step with the tone in `talk`.
  return words.map((w, k) => ({ w, s: 3 * i + k * length, e: 3 * i + (k + 1) * length }));
}).flat();

/**
 * Prepares the page and goes to the clip maker. The setting and the route have to be there before
 * the view loads. The init script runs again on each reload, and the route belongs to the context,
 * so another tab in it gets the same transcript.
 */
async function open(editor: Editor, page: Page): Promise<void> {
  await page.addInitScript(() => localStorage.setItem('velmoran.asr', '"cloud"'));
  await page
    .context()
    .route('**/api/ai/transcribe', (route) =>
      route.fulfill({ json: { text: '', segs: [{ s: 0, e: SECONDS, t: '', w: WORDS }] } }),
    );
  await editor.open('clips');
}

/**
 * Works while no film is open, since that is when this button is shown; later the tests go through
 * "Change video".
 */
const choose = (editor: Editor, page: Page) =>
  editor.pick(() => page.getByRole('button', { name: 'Open a video' }).click(), talk());
const cards = (page: Page) => page.locator('.ckcard');
/** What the browser keeps: each work by the title of its first clip. */
const works = (page: Page) =>
  page.evaluate(async () => {
    // Before the first save there is no index, which counts as no works.
    const list = ((await __velmoran.Store.get('clips:index')) ?? []) as { id: string }[];
    const records = await Promise.all(list.map(({ id }) => __velmoran.Store.get(`clips:${id}`)));
    // A record goes before its entry.
    return records.map((record) => (record as { clips: Clip[] } | undefined)?.clips[0]?.title);
  });
/**
 * Hands over a copy, so a list kept in a test doesn't change with the page.
 */
const clips = (page: Page) => page.evaluate(() => __velmoran.CK.clips);

test('a long video becomes clips that begin and end with a sentence and show who speaks', async ({
  editor,
  page,
}) => {
  await open(editor, page);
  await choose(editor, page);
  // Clips can be read only after the search is over, and this message marks its end.
  await expect(editor.toast()).toHaveText(/^Found \d clips?$/);
  await page.locator('#ck_len').selectOption('short');
  // Any bright letters in the picture would be counted with the eyes that are measured below.
  await page.locator('#ck_caps').selectOption('none');
  const found = await clips(page);
  expect(found.length).toBeGreaterThan(0);
  expect(found[0]).toMatchObject({ score: 96, title: 'Why does it rain here?' });
  for (const { s, e } of found) {
    // An edge may touch a word but not lie inside it by more than 0.01 s, which leaves room for
    // rounding. For a word from 3.96 to 4.44, an edge at 4.44 passes and one at 4.2 fails.
    for (const edge of [s, e])
      expect(WORDS.some((word) => edge > word.s + 0.01 && edge < word.e - 0.01)).toBe(false);
  }

  // One that goes on over the cut, typed by its times.
  await page.getByLabel('Start', { exact: true }).fill('15.5');
  // Enter makes the typed time count before the next field is filled. 15.5 to 24.5 is 9 s with the
  // cut at 20 inside, so the crop has to follow the walker's jump back to the left.
  await page.getByLabel('Start', { exact: true }).press('Enter');
  await page.getByLabel('End', { exact: true }).fill('24.5');
  await page.getByLabel('End', { exact: true }).press('Enter');
  await page.locator('#ckTitle').fill('Rain: the reason...');
  const file = await editor.saved(() => page.locator('#ckExp1').click());
  // In the file name the colon turns into a dot, and the dots at the end go.
  expect(file).toMatch(/Rain\. the reason\.mp4$/);
  const { streams, format } = probe(file);
  expect(streams[0]).toMatchObject({ codec_name: 'h264', width: 1080, height: 1920 });
  // With 0 digits the duration may be off by less than half a second.
  expect(Number(format.duration)).toBeCloseTo(9, 0);
  // The eyes are the only white in the picture.
  const [width, height] = [90, 160];
  const all = pictures(file, width, height);
  // Each picture takes 3 × 90 × 160 = 43,200 bytes, so the division gives the number of frames.
  // One in ten is looked at, a third of a second apart at 30 frames a second.
  for (let frame = 0; frame < all.length / (3 * width * height); frame += 10) {
    const columns: number[] = [];
    for (let i = 0; i < width * height; i++) {
      const at = 3 * (frame * width * height + i);
      // The darkest of the three channels has to be over 215, which leaves out bright but coloured
      // pixels. The remainder of `i` by the width is the pixel's column.
      if (Math.min(all[at]!, all[at + 1]!, all[at + 2]!) > 215) columns.push(i % width);
    }
    // The mean column as a share of the width, 0 at the left and 1 at the right. A frame without
    // any white gives 0 / 0, which is NaN and fails both comparisons, so a lost face can't pass
    // unnoticed.
    const middle = columns.reduce((sum, x) => sum + x, 0) / columns.length / width;
    expect(middle, `after ${frame / 30} s`).toBeGreaterThan(0.2);
    expect(middle, `after ${frame / 30} s`).toBeLessThan(0.8);
  }
});

test('clips are drawn on the bar, come back after a reload, leave together, and go on as a project', async ({
  editor,
  page,
}) => {
  await open(editor, page);
  await choose(editor, page);
  await cards(page).first().waitFor();
  // What was found covers most of the bar.
  for (const _ of await clips(page)) await page.keyboard.press('Delete');
  await expect(page.locator('#ckCount')).toHaveText('No clips yet');
  await page.locator('#ck_caps').selectOption('lines');
  const bar = (await page.locator('#ckBar').boundingBox())!;
  // Turns seconds into a point on the bar, halfway up: 20 s is the middle, 30 s three quarters
  // along.
  const place = (t: number) => [bar.x + (t / SECONDS) * bar.width, bar.y + bar.height / 2] as const;
  await page.mouse.move(...place(30.1));
  await page.mouse.down();
  // The pointer moves in small steps between press and release, so that the page sees a drag and
  // not a click.
  await page.mouse.move(...place(31), { steps: 3 });
  await page.mouse.move(...place(32.3), { steps: 3 });
  await page.mouse.up();
  // Both ends went to the sentence between 30 and 32.4 s.
  const drawn = (await clips(page)).at(-1)!;
  expect(drawn).toMatchObject({ title: 'My clip 1', score: 0 });
  expect([drawn.s, drawn.e]).toEqual([expect.closeTo(30, 3), expect.closeTo(32.4, 3)]);
  // A second clip, whose deletion is then undone. Two clips are needed for the reload, the export
  // and the switch between them below.
  await page.getByRole('button', { name: 'New clip' }).click();
  await page.getByLabel('End', { exact: true }).fill('36');
  await page.getByLabel('End', { exact: true }).press('Enter');
  await page.getByRole('button', { name: 'Delete this clip' }).click();
  await expect(cards(page)).toHaveCount(1);
  await page.getByRole('button', { name: 'Undo' }).click();
  await expect(cards(page)).toHaveCount(2);
  // The first save has to be over by now. What follows is left unsaved on purpose and only the
  // reload can bring it into the store.
  await expect.poll(() => works(page)).toHaveLength(1);
  // What is done right before the page closes counts, too.
  for (const card of [0, 1]) await cards(page).nth(card).getByRole('checkbox').check();
  const kept = await clips(page);

  await editor.reload();
  await expect(cards(page)).toHaveCount(2);
  expect((await clips(page)).map(({ id, s, e }) => [id, s, e])).toEqual(kept.map(({ id, s, e }) => [id, s, e]));
  // A finger on the other clip that goes on to scroll the page has chosen nothing.
  const [clientX, clientY] = place(31);
  for (const type of ['pointerdown', 'pointercancel']) {
    // The events are sent by hand because Playwright's mouse never cancels a pointer. The press
    // shows the first clip at once, and the cancel has to bring the second one back.
    await page.dispatchEvent('#ckBar', type, { clientX, clientY, button: 0, pointerId: 1 });
    const pressed = type === 'pointerdown' ? 'My clip 1' : 'My clip 2';
    await expect(page.locator('.ckcard.cur')).toContainText(pressed);
    await expect(page.locator('#ckTitle')).toHaveValue(pressed);
  }
  const archive = await editor.saved(() => page.getByRole('button', { name: 'Export 2 clips' }).click());
  expect(archive).toMatch(/My talk clips\.zip$/);
  // The number in front keeps the files in the order of the cards.
  expect(zipNames(archive)).toEqual(['01 My clip 1.mp4', '02 My clip 2.mp4']);

  await cards(page).getByRole('button', { name: 'My clip 1' }).click();
  await page.getByRole('button', { name: 'Edit in timeline' }).click();
  await expect(page.locator('#vProjName')).toHaveText('My clip 1');
  const project = await page.evaluate(() => {
    const { aspect, v1, texts, media } = __velmoran.VX;
    return {
      aspect,
      v1: v1.map((clip) => [clip.in, clip.out]),
      texts: texts.map(({ text }) => text),
      media: [...media.keys()],
    };
  });
  // The clip starts at 30 s, which is sentence number 10 counted from 0, and 10 % 3 = 1 picks the
  // second of `SENTENCES`. With captions set to lines it arrives as one text.
  expect(project).toMatchObject({
    aspect: '9:16',
    v1: [[drawn.s, drawn.e]],
    texts: ['We never saw the sea.'],
  });
  // Closed in the clip maker, the film stays with the project.
  expect(project.media).not.toContain(await page.evaluate(() => __velmoran.CK.src));
  await page.locator('#view-video').getByRole('button', { name: 'Clips', exact: true }).click();
  await page.getByRole('button', { name: 'Close video' }).click();
  await expect(page.getByRole('heading', { name: 'Find the best moments' })).toBeVisible();
  // Reading a few bytes is the real test: a `File` can still be listed when its content is gone,
  // and then the read fails.
  expect(
    await page.evaluate(() =>
      [...__velmoran.VX.media.values()][0]!.file
        .slice(0, 9)
        .arrayBuffer()
        .then(({ byteLength }) => byteLength),
    ),
  ).toBe(9);
  await expect(page.getByText('Or use a video from your project')).toBeVisible();
  // Undo has to bring back both the film and its clips.
  await page.getByRole('button', { name: 'Undo' }).click();
  await expect(cards(page)).toHaveCount(2);
});

test('who stops a video half way loses neither what was found out nor the clips of the one before', async ({
  editor,
  page,
}) => {
  await open(editor, page);
  const text = { name: 'notes.txt', mimeType: 'text/plain', buffer: Buffer.from('no film') };
  // A file that isn't a film gets a message, and the button is still there for the real one.
  await editor.pick(() => page.getByRole('button', { name: 'Open a video' }).click(), text);
  await expect(editor.toast()).toHaveText("Couldn't open that video. Use MP4, MOV or WebM.");
  // The speech is never read to the end.
  await page.route('**/api/ai/transcribe', () => new Promise(() => {}));
  // Waits until the speech is being read, since by then the picture and the sound have been gone
  // through and their results can be used. Cancelling earlier would test something else.
  const cancel = async () => {
    await page.locator('#vpTxt', { hasText: 'speech' }).waitFor();
    await page.getByRole('button', { name: 'Cancel' }).click();
    await expect(editor.toast()).toHaveText('Stopped.');
  };
  await choose(editor, page);
  await cancel();
  await expect(page.getByRole('button', { name: 'Open a video' })).toBeVisible();
  // What was seen and heard until then is still good for clips.
  await page.getByRole('button', { name: 'Find clips without speech' }).click();
  await expect(cards(page).first()).toContainText('Highlight at');
  const note = page.locator('.cklist .note');
  await expect(note).toHaveText(/^Captions need the speech read first\.\s+Read speech$/);
  // Why it can't be read stays where one presses again.
  await page.route('**/api/ai/transcribe', (route) => route.fulfill({ json: { text: '', segs: [] } }));
  await page.getByRole('button', { name: 'Read speech' }).click();
  await expect(note).toContainText('No speech was found.');
  // Speech has to hang again, so that the second film can be cancelled at the same step.
  await page.route('**/api/ai/transcribe', () => new Promise(() => {}));

  const kept = await clips(page);
  await editor.pick(() => page.getByRole('button', { name: 'Change video' }).click(), talk());
  await cancel();
  // The film before is back with the very same clips, which the ids show; clips that were searched
  // for anew could look alike.
  expect((await clips(page)).map(({ id }) => id)).toEqual(kept.map(({ id }) => id));
  await expect(cards(page)).toHaveCount(kept.length);

  // Taken back later, it leaves nothing behind in the browser.
  await page.getByRole('button', { name: 'Find clips without speech' }).click();
  await expect.poll(() => works(page)).toHaveLength(2);
  await page.getByRole('button', { name: 'Undo' }).click();
  await expect.poll(() => works(page)).toHaveLength(1);
  expect((await clips(page)).map(({ id }) => id)).toEqual(kept.map(({ id }) => id));
});

test('clips outlive a film that is moved, other tabs and a store without room', async ({
  context,
  editor,
  page,
}) => {
  await open(editor, page);
  const address = () => page.evaluate(() => __velmoran.CK.media.url);
  // Runs inside the page and wraps `URL.createObjectURL` to learn the address given to the first
  // `File`. Plain blobs pass through unnoticed, and later files change nothing, since a promise
  // settles only once.
  const addressOfFirstFile = () =>
    new Promise<string>((resolve) => {
      const make = URL.createObjectURL;
      URL.createObjectURL = (data) => {
        const made = make(data);
        if (data instanceof File) resolve(made);
        return made;
      };
    });
  // Not awaited here: the promise settles only when a film is chosen, so waiting now would block
  // the test for good.
  const first = page.evaluate(addressOfFirstFile);
  await choose(editor, page);
  const chosen = await first;
  await cards(page).first().waitFor();
  await page.locator('#ckTitle').fill('Rain');
  await expect.poll(() => works(page)).toHaveLength(1);
  // From the store's copy: people may move their file now.
  await expect.poll(address).not.toBe(chosen);
  expect(await editor.saved(() => page.locator('#ckExp1').click())).toMatch(/Rain\.mp4$/);

  // Older versions kept one record for all.
  await page.evaluate(async () => {
    const [{ id }] = (await __velmoran.Store.get('clips:index')) as [{ id: string }];
    // Rebuilds the old layout from the new one. The record is copied to the single key before its
    // source is deleted, and without the index the page has only the old record to start from.
    await __velmoran.Store.put('clips', await __velmoran.Store.get(`clips:${id}`));
    await __velmoran.Store.del(`clips:${id}`);
    await __velmoran.Store.del('clips:index');
  });
  await editor.reload();
  await expect(page.locator('#ckTitle')).toHaveValue('Rain');

  // A tab of the same context shares the store with the first one.
  const other = await context.newPage();
  await other.goto(page.url());
  await viewReady(other);
  await expect(other.locator('#ckTitle')).toHaveValue('Rain');
  // Listening has to begin before the click, or the chooser could open unheard. The `editor`
  // helper belongs to the first tab, so this is done by hand.
  const [chooser] = await Promise.all([
    other.waitForEvent('filechooser'),
    other.getByRole('button', { name: 'Change video' }).click(),
  ]);
  await chooser.setFiles(talk());
  await expect(other.locator('#toastMsg')).toHaveText(/^Found \d clips?$/);
  await other.locator('#ckTitle').fill('Sea');
  // With the message goes the way back to the video before, which the first tab still shows.
  await other.locator('.brand').click();
  // The work touched last comes first, and the first tab's film is still kept.
  await expect.poll(() => works(other)).toEqual(['Sea', 'Rain']);
  await editor.reload();
  await expect(page.locator('#ckTitle')).toHaveValue('Rain');
  // The other clips are looked for once these are there.
  const goOn = page.getByRole('menuitem', { name: 'Go on with “My talk”' });
  // The menu may open before the other works have been read, and `isVisible` doesn't wait, so the
  // menu is opened again until the entry is there.
  await expect(async () => {
    await page.getByRole('button', { name: 'Change video' }).click();
    expect(await goOn.isVisible()).toBe(true);
  }).toPass();
  await goOn.click();
  await expect(page.locator('#ckTitle')).toHaveValue('Sea');

  await page.evaluate(() => {
    // From here on each save fails the way a full store does. `QuotaExceededError` is the name
    // browsers give that error, and the new title below sets off a save.
    __velmoran.Store.put = () => Promise.reject(new DOMException('full', 'QuotaExceededError'));
  });
  await page.locator('#ckTitle').fill('Sun');
  await expect(editor.toast()).toContainText("Your browser's storage is full");
  await editor.staysOpen();
});
