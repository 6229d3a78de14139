/** Videos from a script or an idea, AI pictures, and videos as long as their music. */
import type { Page, Route } from '@playwright/test';
import { decode, expect, media, pictureAt, probe, test } from './kit';
import { serveModel, toneVoice } from './kit/models';

interface Item {
  id: number;
  in: number;
  out: number;
}
declare const __velmoran: {
  VX: {
    v1: (Item & { tr: { type: string } })[];
    texts: { text: string; start: number; dur: number }[];
    audio: (Item & { lane: number })[];
    media: Map<number, { name: string }>;
    pname: string;
    aspect: string;
    credits?: string[];
  };
  vExportRun(options: object): Promise<unknown>;
};

/**
 * The order carries meaning: a colour's place is its scene number less one and also its channel in
 * an RGB pixel, so red is 0, lime 1 and blue 2. Lime stands in for green because it is the full
 * green of 255, where "green" would only be 128.
 */
const COLOURS = ['red', 'lime', 'blue'];

/** Free clips of one colour each, found by its name. */
async function offerClips(page: Page): Promise<void> {
  await page.route('**/api/stock?*', (route) => {
    const query = new URL(route.request().url()).searchParams;
    // The query has to be exactly one colour and ask for videos. For anything else the name is
    // undefined and the reply is an empty list, which is how a scene ends up without footage.
    const name = COLOURS.find((colour) => query.get('q') === colour && query.get('type') === 'video');
    const item = {
      id: name,
      file: `https://clips.example/${name}.mp4`,
      title: name,
      dur: 9,
      credit: `${name} by Ann`,
    };
    return route.fulfill({ json: { items: name ? [item] : [] } });
  });
  await page.route('**/api/file?*', (route) => {
    const name = COLOURS.find((colour) => route.request().url().includes(colour))!;
    // Upright like the 9:16 project, and 9 s long to match the duration that the search result
    // promises.
    const film = `-f lavfi -i color=${name}:s=180x320:d=9:r=10 -c:v libx264 -pix_fmt yuv420p`;
    return route.fulfill({ path: media(`${name}.mp4`, film), contentType: 'video/mp4' });
  });
}

/**
 * The caption check looks a word up by its first occurrence, so a caption must not begin with a
 * repeated word. "the" is word 3 and word 7, and a caption starting at the second one would be
 * compared with the time of the first.
 */
const SAID = ['Tomatoes ripen in the sun.', 'Lettuce likes the shade.', 'Plums wait until autumn.'];
/**
 * Each scene's search word is a colour, so the route for free clips answers it with exactly one
 * film.
 */
const plan = {
  title: 'The garden year',
  music: 'bright',
  scenes: SAID.map((say, i) => ({ say, show: COLOURS[i], picture: '', text: '' })),
};
const aiSays = (page: Page, answer: (route: Route) => Promise<void>) => page.route('**/api/ai/text', answer);

async function askFor(page: Page, tab: string, text: string): Promise<void> {
  await page.getByRole('tab', { name: tab }).click();
  await page.fill('#mgText', text);
  await page.click('#mgGo');
}

/**
 * The result is serialised on its way out of the page, so a snapshot taken earlier doesn't change
 * with the project. The names are spread out of their Map into an array, which keeps the order in
 * which the files were added.
 */
const look = (page: Page) =>
  page.evaluate(() => {
    const { v1, texts, audio, media: files, pname, aspect, credits } = __velmoran.VX;
    return { v1, texts, audio, names: [...files.values()].map(({ name }) => name), pname, aspect, credits };
  });

test('a script becomes a video with its clips, voice, captions and music', async ({ editor, page }) => {
  await serveModel(page, 'https://huggingface.co/', toneVoice());
  await offerClips(page);
  await aiSays(page, (route) => route.fulfill({ json: { text: JSON.stringify(plan) } }));
  const heard = SAID.join(' ').split(' ');
  // Word i is heard from 0.3 + 0.3i to 0.5 + 0.3i seconds: "Lettuce", with i = 5, from 1.8 to 2.0.
  // The last of the 13 words ends at 4.1, well inside the segment of 9 s.
  const words = heard.map((w, i) => ({ w, s: 0.3 + 0.3 * i, e: 0.5 + 0.3 * i }));
  await page.route('**/api/ai/transcribe', (route) =>
    route.fulfill({ json: { text: '', segs: [{ s: 0, e: 9, t: '', w: words }] } }),
  );
  await editor.open('home', '?tool=text2video&p=Gardens');
  await expect(page.locator('#mgText')).toHaveValue('Gardens');
  await page.getByRole('tab', { name: 'Use my own script' }).click();
  await expect(page.locator('#mgLen')).toBeDisabled();
  // Nothing has been pasted yet, and the topic from the address must not pass for a script.
  await page.click('#mgGo');
  await expect(editor.toast()).toHaveText('Paste your script first.');
  await askFor(page, 'Use my own script', SAID.join(' '));
  await expect(editor.toast()).toHaveText(
    '“The garden year” is ready. Press play, then change anything you like.',
  );
  const made = await look(page);
  expect(made).toMatchObject({ pname: 'The garden year', aspect: '9:16' });
  // Both sides are sorted, so the order in which the credits were collected doesn't matter. The
  // order of the file names below does.
  expect(made.credits?.toSorted()).toEqual(COLOURS.map((name) => `${name} by Ann`).toSorted());
  expect(made.names).toEqual([
    'Music · Bright ideas',
    'Voiceover',
    ...COLOURS.map((name, i) => `Scene ${i + 1} · ${name}`),
  ]);
  // Two cuts between three clips: the last clip has nothing to blend into.
  expect(made.v1.map(({ tr }) => tr.type)).toEqual(['cross', 'cross', 'none']);
  // The title is on screen but isn't spoken, so it would spoil the comparison with the script.
  const captions = made.texts.filter(({ text }) => text !== 'The garden year');
  expect(captions.map(({ text }) => text).join(' ')).toBe(SAID.join(' '));
  for (const { text, start } of captions) {
    expect(start).toBeCloseTo(words[heard.indexOf(text.split(' ')[0]!)]!.s, 1);
  }

  // It is an ordinary project, and kept like one.
  await editor.reload();
  await expect.poll(() => look(page)).toEqual(made);

  // "void" keeps the page from handing back the export's promise, so the call returns at once and
  // the wait is for the saved file instead.
  const file = await editor.saved(() =>
    page.evaluate(() => void __velmoran.vExportRun({ name: 'garden', res: '=180x320', fps: 10 })),
  );
  const length = Number(probe(file).format.duration);
  const [sound = new Float32Array()] = decode(file);
  // Also fails for a file without sound, whose samples default to an empty array. The next check
  // would pass on an empty array, so it proves nothing without this one.
  expect(sound.some((sample) => Math.abs(sample) > 0.1)).toBe(true);
  expect(sound.every((sample) => Math.abs(sample) < 1)).toBe(true);
  // The last picture stays until the end.
  for (const [at, channel] of [
    [0.1, 0],
    [length / 2, 1],
    [length - 0.15, 2],
  ] as const) {
    // Away from texts.
    const corner = pictureAt(file, at, 3, 8).slice(-3);
    // The last three numbers are one pixel's red, green and blue. The strongest must be the
    // scene's own, and the limit of 200 leaves room for what video compression does to a pure
    // colour.
    expect(corner.indexOf(Math.max(...corner))).toBe(channel);
    expect(corner[channel]).toBeGreaterThan(200);
  }
});

test('whatever goes wrong is told, and the open video stays as it was', async ({ editor, page }) => {
  editor.expectError(/status of (429|500|503)/);
  await offerClips(page);
  await serveModel(page, 'https://huggingface.co/', toneVoice());
  await editor.openClip(media('mine.mp4', '-f lavfi -i testsrc=s=160x90:d=2:r=10 -pix_fmt yuv420p'));
  // Compared once, at the very end, so it covers every failure and the cancelling in between.
  const before = await look(page);
  const cases: [status: number, body: object, words: string][] = [
    [429, { error: 'limit' }, 'You have made a lot of AI videos this hour. Try again in a little while.'],
    [200, { text: 'Sorry.' }, "The AI couldn't write that one. Try again or describe it a bit differently."],
    [
      200,
      { text: JSON.stringify({ ...plan, scenes: [{ say: SAID.join(' ').repeat(5), show: 'grey' }] }) },
      "Couldn't find any footage. Check your connection and try again.",
    ],
  ];
  let answer = cases[0]!;
  // The handler reads the variable when a request arrives. Assigning a new answer, as the loop
  // below does with its own variable, changes the reply without another route.
  await aiSays(page, (route) => route.fulfill({ status: answer[0], json: answer[1] }));
  const start = () => page.evaluate("document.getElementById('vMagicB').click()");
  for (answer of cases) {
    await start();
    await askFor(page, 'Describe it', 'Gardens');
    await expect(editor.toast()).toHaveText(answer[2]);
  }

  // Without an AI the dialog is back, where a script of one's own can be used.
  answer = [503, { error: 'unavailable' }, ''];
  await start();
  await askFor(page, 'Describe it', 'Gardens');
  await expect(page.getByRole('alert')).toContainText('This site has no AI that writes scripts.');
  await expect(page.getByRole('tab', { name: 'Use my own script' })).toHaveAttribute('aria-selected', 'true');
  await expect(page.locator('#mgText')).toBeFocused();

  // Cancelled while clips are on their way.
  answer = [200, { text: JSON.stringify(plan) }, ''];
  // The route added last is asked first, so this one hides the working clips. It never answers,
  // which keeps the downloads pending until they are cancelled.
  await page.route('**/api/file?*', () => {});
  await start();
  await askFor(page, 'Describe it', 'Gardens');
  await expect(page.locator('#vpTxt')).toContainText('Timing the captions');
  await page.click('#vpCancel');
  await expect(editor.toast()).toHaveText('Stopped.');

  // When the free share is used up, there is a notice, and nothing can be started until there is more.
  answer = [429, { error: 'budget' }, ''];
  await start();
  await askFor(page, 'Describe it', 'Gardens');
  await expect(page.getByRole('dialog')).toContainText('The free AI for today has been used up');
  await page.getByRole('button', { name: 'OK' }).click();
  await start();
  await expect(page.locator('#mgGo')).toBeDisabled();
  expect(await look(page)).toEqual(before);
});

test('without a voice one is still told which scenes have no picture', async ({ editor, page }) => {
  editor.expectError(/status of 503|ERR_FAILED/);
  await offerClips(page);
  await aiSays(page, (route) => route.fulfill({ status: 503, json: { error: 'unavailable' } }));
  await page.route('https://huggingface.co/**', (route) => route.abort());
  await editor.open('home', '?tool=text2video');
  // Three sentences make three scenes. Only "lime" and "blue" can be found, and only if each is
  // searched for on its own, so the purple hat is the one scene without a picture.
  await askFor(page, 'Use my own script', 'See the lime. See my purple hat. See the blue sky.');
  await expect(editor.toast()).toContainText("the voice couldn't load this time");
  await expect(editor.toast()).toContainText('1 scene had no picture');
});

test('photos last as long as a new song, and an AI picture joins them', async ({ editor, page }) => {
  editor.expectError(/status of (404|429|503)/);
  await serveModel(page, 'https://huggingface.co/', {});
  const photo = media('photo.png', '-f lavfi -i color=teal:s=160x90 -frames:v 1');
  const song = media('My_song.wav', '-f lavfi -i sine=220:duration=12');
  await editor.openClip(photo);
  await editor.pick(() => page.locator('#vAdd').click(), song);
  await expect(editor.toast()).toHaveText('The picture lasts the whole song (0:12)');
  const lengths = async () => (await look(page)).v1.map(({ out }) => Number(out.toFixed(2)));
  expect(await lengths()).toEqual([12]);
  // The toast's button takes the stretching back, and the photo has its 4 s again.
  await page.click('#toastAct');
  expect(await lengths()).toEqual([4]);

  let refusal: object | null = { error: 'budget' };
  const asked: string[] = [];
  await aiSays(page, (route) => {
    // Each attempt asks for a prompt before it asks for the picture, so index 0 belongs to the
    // refused attempt and index 1 to the one that worked.
    asked.push(route.request().postDataJSON().prompt);
    return route.fulfill({ json: { text: '{"prompt": "A moth circles a lamp at night", "name": "Moth"}' } });
  });
  await page.route('**/api/ai/image', (route) =>
    refusal
      ? route.fulfill({ status: 429, json: refusal })
      : route.fulfill({ path: photo, contentType: 'image/png' }),
  );
  await page.evaluate("document.getElementById('vAiPic').click()");
  await expect(page.locator('#vcAsk')).toHaveValue('A cover for this song');
  await page.getByLabel('Listen to My song for the idea').uncheck();
  await page.getByLabel('Write a title on the picture').check();
  // Taken from the file name My_song.wav, with the underscore as a space and without the ending.
  await expect(page.locator('#vcTitle')).toHaveValue('My song');
  await page.click('#vcMake');
  await expect(page.locator('#vcState')).toHaveText(
    'The free AI for today has been used up. It comes back tomorrow.',
  );
  refusal = null;
  await page.click('#vcMake');
  await expect(page.locator('#vcState')).toHaveText('“Moth”. Like it? Add it, or make another one.');
  expect(asked[1]).toContain('Song title: My song');
  await page.click('#vcAdd');
  await expect(editor.toast()).toHaveText('Picture added. The 2 pictures share the song (0:12)');
  // Song of 12 s, two pictures: 12 / 2 = 6 s each.
  expect(await lengths()).toEqual([6, 6]);
});
