/** Two people on two browsers, who have nothing in common but the site. */
import { readFileSync } from 'node:fs';
import type { Browser, Page } from '@playwright/test';
import { Editor, expect, findNoPhotos, media, test } from './kit';
import { runOpenSite } from './kit/site';

declare const __keys: {
  KS: { parts: { name: string; inst: string; notes: object[] }[] };
  replaceSong(song: object): unknown;
};
/**
 * `IM` is optional because the page can be asked before the image editor has set it up.
 */
declare const __velmoranImage: {
  IM?: { doc: { name: string; layers: { src?: string; mask?: string }[] } | null };
  IMB: Map<string, { w: number }>;
};

/**
 * A small song of one bass part whose notes climb: 5 notes have pitches 60 to 64 on steps 0 to 4,
 * each 1 long. The number of notes is what tells one person's song from the other's.
 */
const songWith = (name: string, notes: number) => ({
  ...{ bpm: 72, bars: 4, key: 0, scale: 'major', len: 2, cur: 0, nextId: 2, withBeat: false },
  parts: [
    { id: 1, name, inst: 'bass', notes: Array.from({ length: notes }, (_, s) => ({ p: 60 + s, s, l: 1 })) },
  ],
});
const parts = (page: Page) =>
  page.evaluate(() => __keys.KS.parts.map(({ inst, name, notes }) => [name, inst, notes.length]));
/**
 * Sums up the open design as its name and then, for each layer, the width of its picture and of
 * its mask: `['shore.photo', 800, undefined]` is one layer without a mask. Without an open design
 * the result is empty, so it can be polled while the editor loads.
 */
const design = (page: Page) =>
  page.evaluate(() => {
    const { IM, IMB } = __velmoranImage;
    return (
      IM?.doc && [
        IM.doc.name,
        ...IM.doc.layers.flatMap(({ mask = '', src = '' }) => [IMB.get(src)?.w, IMB.get(mask)?.w]),
      ]
    );
  });

const community = (page: Page) => page.getByRole('dialog', { name: 'Community' });

/**
 * Each visitor has a context and thus a storage of their own, and sends an address of their own in
 * the header, so the site can tell them apart though they all come from one machine. The `Editor`
 * is made by hand, since the test's own fixture serves one page only.
 */
async function visitor(browser: Browser, address: string, folder: string, from: string) {
  const headers = { 'X-Forwarded-For': from };
  const context = await browser.newContext({
    baseURL: address,
    extraHTTPHeaders: headers,
    reducedMotion: 'reduce',
  });
  // Set on the context before there is a page, so that it covers the first request too.
  await findNoPhotos(context);
  const page = await context.newPage();
  const editor = new Editor(page, folder);
  return { page, editor, open: (view: string) => editor.open(view, `?${view}`) };
}

/**
 * Shares the work that is open in the current editor and leaves the panel closed. On the way it
 * tries a title of one character, so each call also checks that a refusal keeps the form open for
 * a better title.
 */
async function share(page: Page, what: string, title: string): Promise<void> {
  // Both bars can be in the page at once, but just one of them is on show.
  await page.locator('.filebar [data-cmopen]:visible, .imbar [data-cmopen]:visible').first().click();
  const panel = community(page);
  await panel.getByRole('tab', { name: 'Share yours' }).click();
  await panel.getByRole('button', { name: what }).first().click();
  await panel.getByLabel('Title').fill('x');
  await panel.getByRole('button', { name: 'Share it' }).click();
  await expect(panel.getByRole('alert')).toHaveText('Give it a title of 2 characters or more.');
  await panel.getByLabel('Title').fill(title);
  // The box has to be ticked before sharing goes through.
  await panel.getByRole('checkbox').check();
  await panel.getByRole('button', { name: 'Share it' }).click();
  await expect(panel.getByRole('heading', { name: 'Thanks! It’s shared.' })).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(panel).toHaveCount(0);
}

/**
 * Finds an item by the first five letters in small type, "lulla" for "Lullaby for two", so the
 * search has to work on part of a title and without regard to case.
 */
async function use(page: Page, title: string, action: string): Promise<void> {
  await page.locator('[data-cmnav]').click();
  await community(page).getByRole('searchbox').fill(title.slice(0, 5).toLowerCase());
  // The button's name is the title, a comma and the kind, as in "Shore poster, design". The title
  // goes into the pattern as it is, so titles used here should be letters and spaces only.
  await community(page)
    .getByRole('button', { name: new RegExp(`^${title},`) })
    .click();
  await community(page).getByRole('button', { name: action }).click();
}

test('what one person shares opens in the editors of another, whose own work is kept', async ({
  browser,
}, info) => {
  const site = await runOpenSite(info.outputPath('data'));
  try {
    const ann = await visitor(browser, site.address, info.outputPath('ann'), '203.0.113.1');
    const ben = await visitor(browser, site.address, info.outputPath('ben'), '203.0.113.2');
    await ann.open('keys');
    // The song is passed as an argument because the function runs in the browser, where the test's
    // own variables don't exist.
    await ann.page.evaluate((song) => __keys.replaceSong(song), songWith('Lullaby', 5));
    await share(ann.page, 'This piano roll song', 'Lullaby for two');
    await ann.open('image');
    // A kind of picture that can't be shared as it is.
    const photo = media('shore.photo.bmp', '-f lavfi -i testsrc2=s=800x600 -frames:v 1');
    await ann.editor.pick(() => ann.page.locator('#imOpenB').click(), photo);
    // Only the last ending is taken off the file name, so "shore.photo.bmp" becomes "shore.photo".
    await expect.poll(() => design(ann.page)).toEqual(['shore.photo', 800, undefined]);
    // Adds a mask as wide as the picture, so that there is more than one image to carry over to
    // the other person.
    await ann.page.locator('[data-mk=add]').click();
    await expect.poll(() => design(ann.page)).toEqual(['shore.photo', 800, 800]);
    await share(ann.page, 'This design', 'Shore poster');

    await ben.open('keys');
    // Ben has work of his own open, which the shared song must not wipe out.
    await ben.page.evaluate((song) => __keys.replaceSong(song), songWith('Mine', 2));
    await use(ben.page, 'Lullaby for two', 'Open in the piano roll');
    await expect(ben.page.getByText('Song loaded with 1 part. Press play.')).toBeVisible();
    expect(await parts(ben.page)).toEqual([['Lullaby', 'bass', 5]]);
    await ben.page.locator('#view-keys').getByRole('button', { name: 'Projects' }).first().click();
    // Two cards: the song that came in and the one that was open before. The new one goes by the
    // title it was shared under, not by the name of its part.
    await expect(ben.page.locator('.modal .card')).toHaveCount(2);
    await expect(ben.page.locator('.modal .card').first()).toContainText('Lullaby for two');
    await ben.page.keyboard.press('Escape');

    await use(ben.page, 'Shore poster', 'Open in the image editor');
    await expect(ben.page.getByText('Opened as a new design. Change anything you like.')).toBeVisible();
    // Both widths are there, so the mask came along with the picture.
    expect(await design(ben.page)).toEqual(['Shore poster', 800, 800]);
    await ben.page.reload();
    // After the reload the design comes from Ben's own browser and has to be complete there.
    await expect.poll(() => design(ben.page)).toEqual(['Shore poster', 800, 800]);

    // On the site's page as well, where no editor is.
    await ben.page.goto('/community');
    await ben.page.getByRole('button', { name: 'Shore poster, design' }).click();
    // Opening the design in the editor above is what was counted.
    await expect(ben.page.getByText('used 1 time')).toBeVisible();
    await ben.page.getByRole('button', { name: 'Report a problem' }).click();
    await ben.page.getByRole('button', { name: 'Click again to confirm' }).click();
    await expect(ben.page.getByText('Thanks, we’ll take a look.')).toBeVisible();
    // Kept for later: the link is followed once its item has been deleted.
    const link = await ben.page.getByRole('link', { name: 'Use it in Velmoran' }).getAttribute('href');

    await ann.page.goto('/community');
    await ann.page.getByRole('tab', { name: 'My uploads' }).click();
    await expect(ann.page.getByText('Public')).toHaveCount(2);
    await ann.page.getByRole('button', { name: 'Delete Shore poster' }).click();
    // The first click only turns the button into a question; this second one deletes.
    await ann.page.getByRole('button', { name: 'Delete?' }).click();
    await expect(ann.page.getByRole('listitem')).toHaveCount(1);

    await ben.page.goto(link!);
    await expect(ben.page.getByText('That isn’t available any more.')).toBeVisible();
    // The request is taken out of the address, so a reload doesn't ask for the missing item again.
    expect(new URL(ben.page.url()).search).toBe('');
    // The deleted item answers with 404, which the browser reports as an error. Nothing else may
    // have been reported by either browser.
    expect([...ann.editor.errors, ...ben.editor.errors].filter((text) => !text.includes('404'))).toEqual([]);
  } finally {
    await site.end();
  }
});

test('what was typed for sharing is there again until it is shared', async ({ editor, page }) => {
  const photo = media('harbour.png', '-f lavfi -i testsrc2=s=320x240 -frames:v 1');
  // Used before and after the reload, since a page can't keep hold of a chosen file. Only the
  // typed words are expected to come back.
  const choose = async () => {
    await page.getByRole('tab', { name: 'Share yours' }).click();
    await editor.pick(() => page.getByRole('button', { name: 'A file from my device' }).click(), photo);
  };
  const title = page.getByLabel('Title');
  const about = page.getByLabel('Description');
  await page.goto('/community');
  await choose();
  // Without a draft the title is taken from the file name.
  await expect(title).toHaveValue('harbour');
  await title.fill('Harbour at dawn');
  await about.fill('For the cover of a song.');
  await page.reload();
  await choose();
  await expect(title).toHaveValue('Harbour at dawn');
  await expect(about).toHaveValue('For the cover of a song.');
  await page.getByRole('checkbox').check();
  await page.getByRole('button', { name: 'Share it' }).click();
  // Once shared, the draft has to be gone: the same file gets its plain name and an empty
  // description again.
  await page.getByRole('button', { name: 'Share something else' }).click();
  await choose();
  await expect(title).toHaveValue('harbour');
  await expect(about).toHaveValue('');
});

test('what three people report is hidden until the owner has looked at it', async ({ browser }, info) => {
  const data = info.outputPath('data');
  const site = await runOpenSite(data);
  const folder = info.outputPath();
  try {
    const maker = await visitor(browser, site.address, folder, '203.0.113.1');
    await maker.page.goto('/community');
    await maker.page.getByRole('tab', { name: 'Share yours' }).click();
    const photo = media('fence.png', '-f lavfi -i testsrc2=s=320x240 -frames:v 1');
    await maker.editor.pick(
      () => maker.page.getByRole('button', { name: 'A file from my device' }).click(),
      photo,
    );
    // No title is typed, so the picture is shared as "fence", the name that `item` looks for.
    await maker.page.getByRole('checkbox').check();
    await maker.page.getByRole('button', { name: 'Share it' }).click();
    await maker.page.getByRole('button', { name: 'View it' }).click();
    const link = await maker.page.getByRole('link', { name: 'Use it in Velmoran' }).getAttribute('href');

    const item = (page: Page) => page.getByRole('button', { name: 'fence, picture' });
    // Three different addresses, so that the reports come from three people and not three times
    // from one.
    for (const from of ['203.0.113.2', '203.0.113.3', '203.0.113.4']) {
      const { page } = await visitor(browser, site.address, folder, from);
      await page.goto('/community');
      await item(page).click();
      // A double click hasn't read the question.
      await page.getByRole('button', { name: 'Report a problem' }).dblclick();
      // The button still asks for this click after the double click, which shows that its second
      // half wasn't taken as the answer.
      await page.getByRole('button', { name: 'Click again to confirm' }).click();
      // The thanks have to be seen before the context is closed, or the report could be cut off on
      // its way.
      await expect(page.getByText('Thanks, we’ll take a look.')).toBeVisible();
      await page.context().close();
    }
    await maker.page.goto('/community');
    // Hidden for everybody, the one who shared it included.
    await expect(maker.page.getByText('Nothing here yet')).toBeVisible();

    const { page } = await visitor(browser, site.address, folder, '203.0.113.5');
    await page.goto('/community-review');
    await expect(page.getByText('This page needs your private review link.')).toBeVisible();
    // The link opens in the page that asks for it.
    const key = readFileSync(`${data}/community/review-key.txt`, 'utf8').trim();
    // Only the part after `#` is new, so the browser stays on the loaded page and that page has to
    // notice the change by itself.
    await page.goto(`/community-review#key=${key}`);
    await expect(page.getByRole('heading', { name: 'Hidden after reports (1)' })).toBeVisible();
    // Once read, the key is gone from the address, where it could be seen or copied.
    expect(page.url()).not.toContain(key);
    await page.getByRole('button', { name: 'Put it back' }).click();
    await expect(page.getByRole('heading', { name: 'Public, newest first (1–1)' })).toBeVisible();
    await maker.page.reload();
    // What the owner puts back is public again for the others, in spite of the three reports.
    await expect(item(maker.page)).toBeVisible();

    await page.getByRole('button', { name: 'Delete' }).click();
    await page.getByRole('button', { name: 'Delete for good? Click again' }).click();
    await expect(page.getByText('Nothing shared yet.')).toBeVisible();
    // Deleting is final, unlike hiding: the link saved at the start leads to nothing.
    await maker.page.goto(link!);
    await expect(maker.page.getByText('That isn’t available any more.')).toBeVisible();
  } finally {
    await site.end();
  }
});
