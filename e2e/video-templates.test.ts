/** Videos from templates: from the user's own clips, from free ones, and from a link. */
import { readFileSync } from 'node:fs';
import type { Page } from '@playwright/test';
import type { VideoProject } from '../src/video/core';
import { expect, media, pictureAt, probe, test } from './kit';
import { serveModel, speechModel } from './kit/models';
import { pageModule } from './kit/page-module';

/**
 * Exists only in the page, so it may be used only inside functions given to page.evaluate.
 */
declare const __velmoran: {
  VX: VideoProject;
  vExportRun(options: object): Promise<unknown>;
  vSeek(t: number): void;
};

/**
 * Each entry is a font's package name and its weight. An entry whose file isn't installed makes
 * readFileSync throw.
 */
const FONTS =
  'montserrat-800 playfair-display-700 poppins-700 bebas-neue-400 fredoka-700 oswald-600 oswald-700 archivo-black-400 anton-400 inter-600 inter-700 great-vibes-400';

/**
 * Turns each entry into a font face with the file inside it, so the page needs no request for it:
 * "playfair-display-700" becomes the family "Playfair Display" with weight 700.
 */
function fontFaces(): string {
  return FONTS.split(' ')
    .map((name) => {
      // The greedy first group leaves just the last dash and the digits for the weight, so dashes
      // within the name survive.
      const [, font = '', weight = ''] = /^(.*)-(\d+)$/.exec(name) ?? [];
      const family = font.replace(/(^|-)(\w)/g, (_, dash, letter) => (dash ? ' ' : '') + letter.toUpperCase());
      const file = readFileSync(`node_modules/@fontsource/${font}/files/${font}-latin-${weight}-normal.woff2`);
      return `@font-face{font-family:"${family}";font-weight:${weight};src:url(data:font/woff2;base64,${file.toString('base64')})}`;
    })
    .join('');
}

/**
 * The module is loaded first, then the fonts are declared in the same page, because the width of a
 * text depends on its font.
 */
const texts = async (page: Page) => {
  const parts = await pageModule<typeof import('./parts/video-texts')>(page, 'e2e/parts/video-texts.ts');
  await page.addStyleTag({ content: fontFaces() });
  return parts;
};

test('the texts of every template stay in the frame and off each other', async ({ page }) => {
  // The spoilt texts come first to prove that the checker sees an overlap and a text outside the
  // frame. Without that, the empty lists below could also mean that nothing was measured.
  const parts = await texts(page);
  expect(await parts.evaluate(({ faultsOfSpoilt }) => faultsOfSpoilt())).toEqual([
    '"Below" lies on "Above"',
    '"Outside" leaves the frame',
  ]);
  expect(await parts.evaluate(({ faultsOfTemplates }) => faultsOfTemplates())).toEqual([]);
  expect(await parts.evaluate(({ faultsOfVoicedTexts }) => faultsOfVoicedTexts())).toEqual([]);
  expect(await parts.evaluate(({ faultsOfReshaped }) => faultsOfReshaped())).toEqual([]);
});

/**
 * Nine seconds of one colour without sound: long enough for three different cuts of 3 s, and easy
 * to recognise in an exported picture.
 */
const film = (name: string, colour: string) =>
  media(`${name}.mp4`, `-f lavfi -i color=${colour}:s=320x180:d=9:r=25 -c:v libx264 -pix_fmt yuv420p`);

const openTemplates = async (page: Page) => {
  await page.locator('#uxmCreate').click();
  await page.getByRole('menuitem', { name: 'Templates' }).click();
};

/**
 * The same 9:16 shape as the exported video, but tiny, since one pixel is enough to tell the
 * colour.
 */
const SMALL = [18, 32] as const;

test('own clips fill a template, and what was open is kept', async ({ editor, page }) => {
  // Stock search finds nothing, so the pictures can come only from the picked files.
  await page.route('**/api/stock?*', (route) => route.fulfill({ json: { items: [] } }));
  await editor.openClip(film('blue', 'blue'));
  await openTemplates(page);
  await page.getByRole('searchbox', { name: 'Search templates' }).fill('quick recipe');
  await expect(page.locator('.vtc')).toHaveCount(1);
  await page.locator('.vtc').hover();
  await page.getByRole('button', { name: 'My clips: Quick recipe' }).click();
  await expect(page.getByText('9:16 · 6 spots · 0:18 · music')).toBeVisible();
  // Pressed too early on purpose: the form must refuse and stay open for the choice that follows.
  await page.getByRole('button', { name: 'Make my video' }).click();
  await expect(editor.toast()).toHaveText('Choose your clips first.');
  // The sound-only file counts among the three chosen, but must be left out of the video and named
  // in the message.
  await editor.pick(
    () => page.getByRole('button', { name: 'Choose files' }).click(),
    [film('red', 'red'), media('tone.mp4', '-f lavfi -i sine=duration=3 -c:a aac'), film('green', 'lime')],
  );
  await expect(page.getByText('3 chosen')).toBeVisible();
  await page.getByRole('button', { name: 'Make my video' }).click();
  await expect(editor.toast()).toHaveText(
    "“Quick recipe” is ready, without what couldn't be used: tone.mp4 (only sound)",
  );
  // The result has to be copied out of the page, so the fields that aren't needed here are
  // overwritten with 0 before cloning.
  const made = await page.evaluate(() => structuredClone({ ...__velmoran.VX, media: 0, undo: 0, loadP: 0 }));
  expect(made).toMatchObject({ pname: 'Quick recipe', aspect: '9:16' });
  // Six spots of 3 s share two clips of 9 s. The clips take turns and each goes on where it
  // stopped, so every start comes twice: 0, 0, 3, 3, 6, 6.
  expect(made.v1.map((clip) => [clip.in, clip.out])).toEqual([
    ...[0, 0, 3, 3, 6, 6].map((start) => [start, start + 3]),
  ]);
  // The last sound has to end with the pictures, at 6 × 3 = 18 s.
  expect(made.audio.at(-1)!.start + made.audio.at(-1)!.out).toBeCloseTo(18, 5);

  const file = await editor.saved(() =>
    page.evaluate(() => __velmoran.vExportRun({ name: 'recipe', res: '480', fps: 10 })),
  );
  expect(Number(probe(file).format.duration)).toBeCloseTo(18, 1);
  // The last moment of the last clip: green, not black.
  const [red, green, blue] = pictureAt(file, 17.8, ...SMALL).slice(0, 3);
  // Black would fail the first limit, red or blue the second. Both are loose because video
  // compression shifts colours a little.
  expect(green!).toBeGreaterThan(100);
  expect(Math.max(red!, blue!)).toBeLessThan(120);

  // Two projects: the blue film that was open before, and the new video.
  await page.locator('#vProjB').click();
  await expect(page.locator('.proj')).toHaveCount(2);
});

/**
 * The sound is a plain tone without words, so the caption text expected below can come only from
 * the served speech model.
 */
const TALK =
  '-f lavfi -i testsrc2=s=320x180:r=25:d=3 -f lavfi -i sine=300:duration=3 -pix_fmt yuv420p -c:v libx264 -c:a aac';

/** Opens the form for a starter as a link does. */
const useStarter = async (page: Page, wanted: string) => {
  // Needs the app already open, because the page's own tplEncode makes the code. An unknown id
  // isn't caught here: find gives undefined, and that is passed on.
  const code = await page.evaluate((id) => {
    const { tplEncode, STARTER_TPL } = (
      window as unknown as {
        __velmoranPlus: { tplEncode(template: object): Promise<string>; STARTER_TPL: { id: string }[] };
      }
    ).__velmoranPlus;
    return tplEncode(STARTER_TPL.find((template) => template.id === id)!);
  }, wanted);
  await page.goto(`/?t=${code}#video`);
  await expect(page.getByRole('button', { name: 'Choose files' })).toBeVisible();
  // The code must be gone from the address once the form is open, so that a reload doesn't start
  // the template again.
  expect(new URL(page.url()).search).toBe('');
};

test('what is said becomes captions without leaving the device; unread, the video is there all the same', async ({
  editor,
  page,
}) => {
  // The first run is given no model files, so errors about 404 belong to the test.
  editor.expectError(/404/);
  // Any attempt to have the speech read by the server throws here and fails the test.
  await page.route('**/api/ai/transcribe', () => {
    throw new Error('The sound was sent away.');
  });
  // Runs twice, first without a model and then with one, and starts from a freshly opened editor
  // each time.
  const make = async () => {
    await editor.open('video');
    await useStarter(page, 's-pod');
    await expect(page.getByText('The speech is read on this device.')).toBeVisible();
    await editor.pick(
      () => page.getByRole('button', { name: 'Choose files' }).click(),
      media('talk.mp4', TALK),
    );
    await page.getByRole('button', { name: 'Make my video' }).click();
  };
  const said = () => page.evaluate(() => __velmoran.VX.texts.map(({ text, start, dur }) => [text, start, dur]));
  // The template's own text, which spans the whole 3 s talk and must be there with or without
  // captions.
  const label = ['From this week’s episode', 0, 3];

  await serveModel(page, 'https://huggingface.co/', {});
  await make();
  await expect(editor.toast()).toHaveText(
    "“Podcast clip” is ready, but without captions: the speech couldn't be read.",
  );
  expect(await said()).toEqual([label]);

  const files = Object.entries(speechModel()).map(
    ([name, file]) => [`onnx-community/whisper-base_timestamped/resolve/main/${name}`, file] as const,
  );
  await serveModel(page, 'https://huggingface.co/', Object.fromEntries(files));
  await make();
  await expect(editor.toast()).toHaveText(
    '“Podcast clip” is ready. Press play, then change anything you like.',
  );
  const [first, ...captions] = await said();
  expect(first).toEqual(label);
  // Joined before comparing, so the test doesn't depend on how the words are split into captions.
  expect(captions.map(([text]) => text).join(' ')).toBe('hello brave new world.');
  expect(captions[0]![1]).toBeCloseTo(0.42, 1);
});

test('Cancel leaves the open video as it was, and brings the chosen clips back', async ({ editor, page }) => {
  await page.route('**/api/stock?*', (route) => route.fulfill({ json: { items: [] } }));
  await editor.openClip(film('blue', 'blue'));
  // Whoever listens never gets its model.
  await page.route('https://huggingface.co/**', () => {});
  // useStarter loads the page anew, so the blue film has to be stored first or there would be
  // nothing to come back to.
  await editor.stored();
  await useStarter(page, 's-pod');
  await editor.pick(() => page.getByRole('button', { name: 'Choose files' }).click(), media('talk.mp4', TALK));
  await page.getByRole('button', { name: 'Make my video' }).click();
  // The model request is never answered, which holds the work at this step until Cancel is
  // pressed.
  await expect(page.getByText('Listening for captions')).toBeVisible();
  await page.getByRole('button', { name: 'Cancel' }).click();
  await expect(editor.toast()).toHaveText('Cancelled.');
  await expect(page.getByText('1 chosen')).toBeVisible();
  // One clip and the old name show that the half-made video did not replace the open one.
  expect(await page.evaluate(() => __velmoran.VX.v1.length)).toBe(1);
  expect(await page.evaluate(() => __velmoran.VX.pname)).toBe('My video');
});

test('free clips fill a template; without any, the catalogue comes back as it was', async ({
  editor,
  page,
}) => {
  // The route reads this variable at every request, so assigning it later changes what the next
  // search finds.
  let items: object[] = [];
  await page.route('**/api/stock?*', (route) => route.fulfill({ json: { items } }));
  // Every stock file is the same blue film, whatever its id; only the listed lengths and credits
  // tell the clips apart.
  await page.route('**/api/file?*', (route) =>
    route.fulfill({ path: film('sea', 'blue'), contentType: 'video/mp4' }),
  );
  await editor.open('video');
  await openTemplates(page);
  const find = page.getByRole('searchbox', { name: 'Search templates' });
  // Hovers first because the card's buttons are meant to be reached that way, then takes the first
  // match.
  const make = async (words: string) => {
    await find.fill(words);
    await page.locator('.vtc').first().hover();
    await page.getByRole('button', { name: 'Stock clips: ' }).first().click();
  };
  await make('beach day clean');
  await expect(editor.toast()).toHaveText(
    "Couldn't find stock clips for this one right now. Try “My clips” instead.",
  );
  await expect(find).toHaveValue('beach day clean');

  const clip = (id: string, dur: number) => ({
    id,
    title: `Sea ${id}`,
    file: `https://example.org/${id}.mp4`,
    dur,
    credit: `“Sea ${id}” by Ana`,
  });
  // The clip of 1 s must be passed over, which the credits show: they name only the other two.
  items = [clip('short', 1), clip('a', 9), clip('b', 9)];
  await make('hidden lakes cinematic');
  await expect(editor.toast()).toHaveText(
    '“Hidden lakes” is ready. Press play, then change anything you like.',
  );
  const { v1, credits } = await page.evaluate(() => ({ v1: __velmoran.VX.v1, credits: __velmoran.VX.credits }));
  expect(v1).toHaveLength(6);
  // Two clips fill six places, yet each is credited once.
  expect(credits).toEqual(['“Sea a” by Ana', '“Sea b” by Ana']);
});

test('an own template is kept, shared and deleted, with a way back', async ({ editor, page }) => {
  // The link is read back from the clipboard further down, which the browser refuses without this
  // permission.
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write']);
  await page.route('**/api/stock?*', (route) => route.fulfill({ json: { items: [] } }));
  await editor.open('video');
  await openTemplates(page);
  await page.getByRole('button', { name: 'Save mine' }).click();
  await expect(editor.toast()).toHaveText('Edit a video first, then save it as a template.');
  await page.keyboard.press('Escape');
  await editor.pick(() => page.locator('#vAdd').click(), film('blue', 'blue'));
  // The import goes on after the file is picked, and saving a template is refused while the video
  // is empty.
  await expect.poll(() => page.evaluate(() => __velmoran.VX.v1.length)).toBe(1);
  await openTemplates(page);
  await page.getByRole('button', { name: 'Save mine' }).click();
  await page.getByRole('textbox', { name: 'Template name' }).fill('Friday special');
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  await expect(editor.toast()).toHaveText('Template saved');
  const mine = page.locator('.vtc', { hasText: 'Friday special' });
  await expect(mine).toBeVisible();
  // The button in the message depends on what was just done: here it copies the link, after
  // deleting it brings the template back.
  await page.locator('#toastAct').click();
  await expect(editor.toast()).toHaveText('Link copied. Anyone who opens it can use your template.');
  const link = await page.evaluate(() => navigator.clipboard.readText());

  await mine.hover();
  await page.getByRole('button', { name: 'Delete: Friday special' }).click();
  await expect(mine).toHaveCount(0);
  await page.locator('#toastAct').click();
  await expect(mine).toHaveCount(1);

  // Only the path, query and hash are kept, so the link opens on the server under test whatever
  // host it names.
  await page.goto(new URL(link).pathname + new URL(link).search + new URL(link).hash);
  await expect(page.getByRole('heading', { name: 'Use “Friday special”' })).toBeVisible();
  // A code that can't be read must end in a message.
  await page.goto('/?t=nonsense#video');
  await expect(editor.toast()).toHaveText("That template link doesn't work.");
});

test('a title style lies at the playhead with its own words, ready to be typed over', async ({
  editor,
  page,
}) => {
  await editor.openClip(film('blue', 'blue'));
  // Moves the playhead away from 0, so that the start of 2 s checked at the end can't be a
  // default.
  await page.evaluate(() => __velmoran.vSeek(2));
  await page.locator('#vTextB').click();
  // The count is part of the menu item's name, so adding or removing a style means changing it
  // here too.
  await page.getByRole('menuitem', { name: 'Title styles (66)…' }).click();
  // Other styles take the same cards, and their fonts come as well.
  await page.getByRole('button', { name: 'Quotes' }).click();
  // Polled because fonts arrive some time after the cards change.
  await expect
    .poll(() => page.evaluate(() => [...document.fonts].some(({ family }) => family.includes('Lora'))))
    .toBe(true);
  // Back to all styles before searching, as the Quotes filter is still on.
  await page.getByRole('button', { name: 'All', exact: true }).click();
  await page.getByRole('searchbox', { name: 'Search title styles' }).fill('news');
  await expect(page.locator('.tsc')).toHaveCount(3);
  await page.getByRole('button', { name: 'News strip' }).click();
  await expect(page.locator('#vpText')).toBeFocused();
  // Typed without clearing the field: the style's own words must already be selected, or they
  // would remain in the text compared below.
  await page.keyboard.type('Fog at sea');
  const [title] = await page.evaluate(() => __velmoran.VX.texts);
  expect(title).toMatchObject({ text: 'Fog at sea', start: 2, dur: 5, font: 'g:Oswald', bar: '#ff3b30' });
});
