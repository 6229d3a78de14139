/** Shorts from a typed list, with stand-ins for free clips, the voice and the AI. */
import type { Page } from '@playwright/test';
import { decode, expect, HEIC, media, pictures, probe, test } from './kit';

/**
 * The edges are fractions of the frame, since the layout test below checks them against 0 and 1.
 * The letter height is checked on a small scale too, with 0.02 as its least. Two texts can only
 * clash when their spans from start to end overlap as well.
 */
interface Placed {
  text: string;
  start: number;
  end: number;
  left: number;
  right: number;
  top: number;
  bottom: number;
  letters: number;
}

interface Hook {
  mock(): Promise<void>;
  defs(): { k: string }[];
  texts(format: string, look: string, list: object): Promise<Placed[]>;
  mix(): Promise<Record<'voice' | 'music' | 'peak', number>>;
}

declare const __vv: Hook;
declare const __velmoran: {
  VX: { v1: object[]; texts: { text: string }[]; media: Map<number, object> };
  vExportRun(options: object): Promise<unknown>;
};

async function openMaker(page: Page, format: string): Promise<void> {
  await page.goto(`/?tool=viral&f=${format}`);
  // Whatever is typed before that would go into the title.
  await expect(page.locator('#vvTitle')).toBeFocused();
  await page.evaluate(() => __vv.mock());
}

const makeVideo = (page: Page) => page.getByRole('button', { name: 'Make my video' }).click();

/**
 * Mean power in decibels, where a full-scale square wave gives 0 and a steady 0.1 gives -20. Pure
 * silence gives -Infinity, so it fails any lower bound.
 */
const levelOf = (sound: Float32Array) =>
  10 * Math.log10(sound.reduce((sum, x) => sum + x * x, 0) / sound.length);

test('a list of five becomes a short with clips and a voice, and other programs see and hear it', async ({
  editor,
  page,
}) => {
  await openMaker(page, 'top5');
  // The query that chose the tool and format is gone from the address by now, leaving only the
  // hash.
  await expect(page).toHaveURL(/\/#video$/);
  await page.fill('#vvTitle', 'Top 5 soups');
  for (const [i, name] of ['Leek', 'Onion', 'Noodle', 'Pumpkin', 'Tomato'].entries()) {
    await page.locator('.vvname').nth(i).fill(name);
  }
  await makeVideo(page);
  await expect(editor.toast()).toHaveText(
    '“Top 5 countdown” is ready with a voiceover. Press play to hear it.',
  );
  // Only counts and plain strings are brought back from the page, not the clips and files
  // themselves.
  const { clips, files, words } = await page.evaluate(() => ({
    clips: __velmoran.VX.v1.length,
    files: __velmoran.VX.media.size,
    words: __velmoran.VX.texts.map(({ text }) => text),
  }));
  expect(clips).toBe(5);
  expect(words).toEqual(expect.arrayContaining(['Top 5 soups', 'Leek', 'Tomato', '#1']));
  expect(files).toBeGreaterThan(7);
  const { voice, music, peak } = await page.evaluate(() => __vv.mix());
  // With 0 digits, toBeCloseTo allows a difference of less than 0.5, so the voice must lie between
  // -16.5 and -15.5. The music must then be more than 10 below whatever the voice came to.
  expect(voice).toBeCloseTo(-16, 0);
  expect(music).toBeLessThan(voice - 10);
  expect(peak).toBeLessThan(0);

  // The void keeps evaluate from waiting for the export's promise. The wait is for the saved file
  // instead.
  const file = await editor.saved(() =>
    page.evaluate(() => void __velmoran.vExportRun({ name: 'soups', res: '=360x640', fps: 10 })),
  );
  const { streams, format } = probe(file);
  const film = streams.find(({ codec_type }) => codec_type === 'video')!;
  expect([film.width, film.height]).toEqual([360, 640]);
  const duration = Number(format.duration);
  expect(duration).toBeGreaterThanOrEqual(13);
  // Eight by eight colours of each frame: none of them is black.
  const seen = pictures(file, 8, 8);
  // One frame takes 8 × 8 pixels × 3 colour bytes = 192 bytes. At 10 frames a second, 130 frames
  // must match a duration of about 13 seconds.
  const frames = seen.length / 192;
  expect(frames / 10).toBeCloseTo(duration, 0);
  // Takes the strongest colour byte of each frame. The smallest of these then stands for the
  // darkest frame, so a single black one among many bright ones fails the test.
  const brightest = Array.from({ length: frames }, (_, i) =>
    Math.max(...seen.subarray(192 * i, 192 * (i + 1))),
  );
  expect(Math.min(...brightest)).toBeGreaterThan(100);
  // Each channel is checked by itself, so sound on one side only would fail. No sample may reach
  // full scale in either direction.
  for (const side of decode(file, 2)) {
    expect(levelOf(side)).toBeGreaterThan(-24);
    expect(side.every((sample) => Math.abs(sample) < 1)).toBe(true);
  }
});

/**
 * Has 101 letters and spaces, enough for the longest cut of 90. The cut at 40 ends exactly after
 * the third word, while those at 60 and 90 end in the middle of a word.
 */
const LONG =
  'Wonderful marvellous incomprehensibility of everything everywhere, forever and always, without an end';
/** Letters are whole pixels high, so lines are never just as high as their places. */
const HAIR = 0.001;
const LOOKS = ['classic', 'bold', 'neon', 'clean'];

test('whatever is typed, no text of a short covers another or leaves the frame', async ({ editor, page }) => {
  await editor.open('video');
  const formats = await page.evaluate(() => __vv.defs().map(({ k }) => k));
  expect(formats.length).toBeGreaterThanOrEqual(18);
  // How many rows these formats are given; a format not named here gets ten.
  const most: Record<string, number> = { tier: 12, versus: 7, wyr: 2, expreal: 2, thennow: 2, day1: 2 };
  // Faults are gathered rather than thrown at once, so one run names each bad format, look and
  // text.
  const faults: string[] = [];
  for (const format of formats) {
    const place = format === 'price' ? '€1,234,567.00 each…' : undefined;
    // Twelve tier rows go round the five letters, so the sixth is S again. Price rows all carry
    // the same long amount, and the others count up from 1.
    const items = Array.from({ length: most[format] ?? 10 }, (_, i) => ({
      name: LONG.slice(0, format === 'facts' ? 90 : 40),
      place: place ?? (format === 'tier' ? 'SABCD'[i % 5] : i + 1),
    }));
    const title =
      format === 'versus' ? 'Incomprehensible elephants vs Extraordinary hippopotamuses!' : LONG.slice(0, 60);
    for (const look of LOOKS) {
      const given = { title, cta: LONG.slice(0, 60), items };
      // The function runs in the page and can't see this test's variables, so they are passed as
      // an argument. The const assertion keeps it a tuple with a type for each place.
      const texts = await page.evaluate(([k, l, list]) => __vv.texts(k, l, list), [
        format,
        look,
        given,
      ] as const);
      for (const [i, a] of texts.entries()) {
        // The lowest quarter of the frame has to stay free of text, hence 0.75 rather than 1.
        if (a.left < 0 || a.right > 1 || a.top < 0 || a.bottom > 0.75)
          faults.push(`${format} ${look}: ${a.text} is cut off`);
        if (a.letters < 0.02) faults.push(`${format} ${look}: ${a.text} can't be read`);
        // Looking only at later texts compares each pair once and never a text with itself.
        for (const b of texts.slice(i + 1)) {
          const across = Math.min(a.right, b.right) - Math.max(a.left, b.left);
          const down = Math.min(a.bottom, b.bottom) - Math.max(a.top, b.top);
          const together = Math.min(a.end, b.end) - Math.max(a.start, b.start);
          // A clash needs an overlap in width, height and time at once. Texts from 0.10 to 0.20
          // and 0.18 to 0.30 share 0.02 of the height, which counts. If one ends at second 2 as
          // the other starts, they share 0 and may use the same place.
          if (across > HAIR && down > HAIR && together > 0)
            faults.push(`${format} ${look}: ${a.text} / ${b.text}`);
        }
      }
    }
  }
  expect(faults).toEqual([]);
});

test('what was typed and chosen is still there after Cancel, Escape and a short without clips', async ({
  editor,
  page,
}) => {
  const mine = media('mine.mp4', '-f lavfi -i color=teal:s=180x320:r=10:d=4 -c:v libx264');
  await openMaker(page, 'wyr');
  // A locator looks its elements up anew at each use, so this one still works after the reloads
  // below.
  const names = page.locator('.vvname');
  await names.first().fill('A: stay');
  await names.last().fill('');
  await makeVideo(page);
  await expect(editor.toast()).toHaveText('Row 2 is still empty. Type something, or remove it.');
  // The typing below goes to whatever has the focus, so the empty row must have it first.
  await expect(names.last()).toBeFocused();
  await page.keyboard.type('B: go');
  await page.keyboard.press('Escape');
  await expect(names).toHaveCount(0);
  // Clicks from inside the page, without Playwright's checks that the button is visible and
  // uncovered.
  await page.evaluate(() => document.getElementById('vViral')!.click());
  await page.locator('[data-format=wyr]').click();
  await expect(names.last()).toHaveValue('B: go');

  // Nobody answers, so one gives up.
  await editor.reload();
  // A handler that neither answers nor aborts leaves the request hanging, so the search can't
  // finish before Cancel is pressed.
  await page.route('**/api/stock?*', () => {});
  await page.goto('/?tool=viral&f=wyr');
  await names.first().fill('A: wait');
  await makeVideo(page);
  await page.locator('#vpCancel').click();
  await expect(editor.toast()).toHaveText('Cancelled.');
  await expect(names.first()).toHaveValue('A: wait');
  // The search that nobody waits for any more is in nobody's way.
  await makeVideo(page);
  await page.locator('#vpCancel').click();
  await expect(names.first()).toHaveValue('A: wait');

  // Nobody has any clips.
  await page.route('**/api/stock?*', (route) => route.fulfill({ json: { items: [] } }));
  // Playwright tries the route added last first, so searches now get an empty list instead of
  // hanging.
  await page.goto('/?tool=viral&f=wyr');
  // Without a voice, the message at the end is the one that doesn't mention a voiceover.
  await page.locator('#vvVoiceOn').uncheck();
  await names.first().fill('A: stay');
  await makeVideo(page);
  await expect(editor.toast()).toHaveText("Couldn't get any clips. Add your own, or check your connection.");
  await expect(names.first()).toBeVisible();
  // The message must still be showing once the form is back, so that the reason can be read beside
  // the kept text.
  await expect(page.locator('#toast')).toHaveClass(/show/);
  await expect(names.first()).toHaveValue('A: stay');
  await editor.pick(() => page.locator('#vvOwn').click(), mine);
  await expect(page.locator('.vvclip.own img')).toHaveCount(1);
  await makeVideo(page);
  await expect(editor.toast()).toHaveText(
    '“Would you rather” is ready. Press play, then change anything you like.',
  );
  // The one file is there once, for both rows.
  expect(await page.evaluate(() => __velmoran.VX.v1.length)).toBe(2);
  // An unknown format in the address must still end at the list of formats to choose from.
  await page.goto('/?tool=viral&f=nonsense');
  await expect(page.locator('.vvf')).toHaveCount(17);
});

test('photos of phones are read for their rows, and what nobody can show is refused', async ({
  editor,
  page,
}) => {
  await openMaker(page, 'wyr');
  const file = (name: string, buffer: Buffer) => ({ name, mimeType: '', buffer });
  // The good photo and the broken one are picked together: refusing the second must not lose the
  // first, so one picture is left.
  const files = [file('red.heic', HEIC), file('broken.heic', Buffer.from('no picture'))];
  await editor.pick(() => page.locator('#vvOwn').click(), files);
  await expect(editor.toast()).toHaveText("“broken.heic” can't be shown in a video. Choose a JPG, PNG or MP4.");
  await expect(page.locator('.vvclip img')).toHaveCount(1);
  // The ending has changed from heic to jpg, so the row holds the converted picture under a new
  // name.
  await expect(page.locator('.vvclip.own')).toHaveAttribute('title', 'red.jpg');
});

test('a clip is found, swapped, searched for by a word and taken away', async ({ editor, page }) => {
  await openMaker(page, 'blind5');
  await page.locator('#vvFind').click();
  await expect(page.locator('.vvclip img')).toHaveCount(5);
  const clip = page.locator('.vvclip').first();
  // Kept from before the swap, because only a changed address shows that another clip came in.
  const picture = await clip.locator('img').getAttribute('src');
  await clip.click();
  await page.getByRole('menuitem', { name: 'Another clip (2 of 4)' }).click();
  await expect(clip.locator('img')).not.toHaveAttribute('src', picture!);
  await clip.click();
  await page.getByRole('menuitem', { name: 'Search for something else…' }).click();
  const word = page.getByRole('textbox', { name: 'Search stock clips for' });
  // The box starts with the word already in use, which the test then replaces.
  await expect(word).toHaveValue('Hot dog');
  await word.fill('sausage');
  await word.press('Enter');
  await expect(clip).toHaveAttribute('title', 'Stock clip: “sausage”. Click to swap');
  await clip.click();
  await page.getByRole('menuitem', { name: 'Remove the clip' }).click();
  await expect(clip.locator('img')).toHaveCount(0);

  // A new list can be taken back.
  await page.locator('.vvname').first().fill('My own sausage');
  await page.locator('#vvSurprise').click();
  await expect(page.locator('.vvname').first()).not.toHaveValue('My own sausage');
  // The button in the message brings the replaced list back, including the name typed by hand.
  await page.locator('#toastAct').click();
  await expect(page.locator('.vvname').first()).toHaveValue('My own sausage');
  await expect(editor.toast()).toHaveText('Here is a new list.');
});
