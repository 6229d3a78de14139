/*
 * Drives the piano roll in a real browser by mouse, keys and touch, and checks the outcome mostly
 * in the editor's own state rather than on the screen. The helpers read that state from a global
 * of the page and turn a pitch and a step into a point in the window, which the tests then click,
 * drag or touch. Since that point depends on zoom and scroll position, it has to be worked out
 * anew after either changes. Steps count from 0 through the whole song, 16 to a bar, so a song of
 * 64 bars ends with step 1023.
 */
import type { Locator, Page } from '@playwright/test';
import { expect, read, test } from './kit';

/**
 * The part of the page's state that these tests read. `hi` is the pitch of the top row, `start` is
 * a step, and `cur` is an index into `parts`.
 */
interface Roll {
  bars: number;
  cellW: number;
  rowH: number;
  hi: number;
  start: number;
  playing: boolean;
  cur: number;
  parts: { name: string; inst: string; notes: { p: number; s: number; l: number }[] }[];
}

/**
 * Picks out plain fields one by one, because whatever evaluate returns is serialised on its way
 * from the page to the test. The answer is a snapshot and does not follow later changes.
 */
const song = (page: Page) =>
  page.evaluate(() => {
    const { KS } = (globalThis as unknown as { __keys: { KS: Roll } }).__keys;
    const { bars, cellW, rowH, hi, start, playing, cur, parts } = KS;
    return { bars, cellW, rowH, hi, start, playing, cur, parts };
  });

/** The current part's notes as pitch, step and length. */
async function notes(page: Page): Promise<number[][]> {
  const { parts, cur } = await song(page);
  return parts[cur]!.notes.map(({ p, s, l }) => [p, s, l]);
}

/** In the window, the middle of a cell of the grid; it has to be in view. */
async function cell(page: Page, pitch: number, step: number): Promise<{ x: number; y: number }> {
  // Pitches fall from the top row down, hence `hi - pitch`; the added halves aim at the middle of
  // a cell. The scroll offsets are subtracted by hand, which is right only as long as the grid's
  // own box stays put while its container scrolls.
  const { cellW, rowH, hi } = await song(page);
  return page.evaluate(
    ([x, y]) => {
      const box = document.getElementById('ksGrid')!.getBoundingClientRect();
      const { scrollLeft, scrollTop } = document.getElementById('ksScroll')!;
      return { x: box.left - scrollLeft + x!, y: box.top - scrollTop + y! };
    },
    [(step + 0.5) * cellW, (hi - pitch + 0.5) * rowH],
  );
}

/**
 * The stop halfway gives the page a move with the button held before the pointer arrives, as a
 * real drag would.
 */
async function drag(page: Page, from: { x: number; y: number }, to: { x: number; y: number }): Promise<void> {
  await page.mouse.move(from.x, from.y);
  await page.mouse.down();
  await page.mouse.move((from.x + to.x) / 2, (from.y + to.y) / 2);
  await page.mouse.move(to.x, to.y);
  await page.mouse.up();
}

/** Starts a song of this style and waits until it is there. */
async function start(page: Page, style: string): Promise<void> {
  // Waiting for the part "Melody" to be the chosen one matters to callers, as `notes` reads
  // whichever part is current.
  await page.click('#ksStyleB');
  await page.getByRole('button', { name: style }).click();
  await expect(page.locator('.kspart.on')).toHaveText('Melody');
}

test('a song is drawn with the mouse, changed with keys, and is back after a reload', async ({
  editor,
  page,
}) => {
  await editor.open('keys');
  await expect(page.locator('.kspart')).toHaveText(['Chords', 'Bass', 'Melody']);
  await page.mouse.click(...at(await cell(page, 60, 0)));
  await drag(page, await cell(page, 64, 4), await cell(page, 64, 7));
  // A click makes a note of 2 steps. The drag starts one at step 4 and goes 3 steps to the right,
  // which makes it 2 + 3 = 5 long.
  expect(await notes(page)).toEqual([
    [60, 0, 2],
    [64, 4, 5],
  ]);
  await page.keyboard.press('Control+a');
  await page.keyboard.press('ArrowUp');
  // The copies begin where the selection ends: the last note ends at 4 + 5 = 9, so the notes at 0
  // and 4 come again at 9 and 13.
  await page.keyboard.press('Control+d');
  expect(await notes(page)).toEqual([
    [61, 0, 2],
    [65, 4, 5],
    [61, 9, 2],
    [65, 13, 5],
  ]);
  // One undo takes back both copies but leaves the shift upwards. The right click then hits the
  // longer note in its second step, not its first, and removes it whole.
  await page.keyboard.press('Control+z');
  await page.mouse.click(...at(await cell(page, 65, 5)), { button: 'right' });
  expect(await notes(page)).toEqual([[61, 0, 2]]);

  // The instrument is set before the part is duplicated, so finding "lead" in the fourth part
  // after the reload shows that the copy took it along.
  await page.locator('#ksInst').selectOption('lead');
  await page.locator('#ksMore').click();
  await page.getByRole('menuitem', { name: 'Duplicate part' }).click();
  await page.getByRole('button', { name: 'Chords copy' }).dblclick();
  await page.locator('.modal input').fill('Solo');
  await page.keyboard.press('Enter');
  await page.locator('#ksBpm').fill('999');
  // Leaving the field makes the tempo count; 999 is then brought down to the limit of 220.
  await page.keyboard.press('Tab');
  await expect(page.locator('#ksBpm')).toHaveValue('220');
  await editor.reload();
  await expect(page.locator('.kspart')).toHaveText(['Chords', 'Bass', 'Melody', 'Solo']);
  expect((await song(page)).parts[3]).toMatchObject({ inst: 'lead', notes: [{ p: 61, s: 0, l: 2 }] });

  // Chords ask before they take the place of notes.
  await page.locator('#ksChords').selectOption('minor:arp');
  await page.getByRole('button', { name: 'Replace' }).click();
  await expect(editor.toast()).toHaveText('Dark (i VI III VII) in C major');
  expect(await notes(page)).toHaveLength(32);
});

/**
 * The tests above may use this constant although it is defined below them, because their bodies
 * run only after the whole module has been evaluated.
 */
const at = ({ x, y }: { x: number; y: number }) => [x, y] as const;

test('a song is written by keys alone', async ({ editor, page }) => {
  await editor.open('keys');
  await page.locator('#ksBeat').focus();
  // Space also starts playback, so with a checkbox in focus it must tick the box and nothing else.
  await page.keyboard.press('Space');
  await expect(page.locator('#ksBeat')).toBeChecked();
  expect((await song(page)).playing).toBe(false);
  const grid = page.locator('#ksGrid');
  await grid.focus();
  // Two Enters put notes of pitch 60 at steps 0 and 2, the second right behind the first. ArrowUp
  // lifts the second to 61, Control+ArrowLeft goes back to the first, and Shift+ArrowUp raises
  // that by an octave, from 60 to 72.
  for (const key of ['Enter', 'Enter', 'ArrowUp', 'Control+ArrowLeft', 'Shift+ArrowUp'])
    await page.keyboard.press(key);
  expect(await notes(page)).toEqual([
    [72, 0, 2],
    [61, 2, 2],
  ]);
  await expect(grid).toHaveAttribute('aria-valuetext', 'C5 at 1.1, 2 steps long');
});

test('a long song is drawn and played to its last step', async ({ editor, page }) => {
  await editor.open('keys');
  await start(page, 'Trap');
  const before = await song(page);
  await page.click('#ksLongB');
  await page.locator('#ksLongTo').selectOption('64');
  // Without `exact`, the name would match any button that merely contains the word.
  await page.getByRole('button', { name: 'Repeat', exact: true }).click();
  await expect(editor.toast()).toHaveText('The song is now 64 bars long.');

  const scroll = page.locator('#ksScroll');
  // Far more than the width of the song; the browser stops at the right end. The height stays as
  // it was.
  await scroll.evaluate((box) => box.scrollTo(1e6, box.scrollTop));
  await expect.poll(() => hasNotes(page.locator('#ksGrid'))).toBe(true);
  const melody = await notes(page);
  // No two songs are the same: one may have a note there.
  const taken = new Set(melody.filter(([, s, l]) => s + l > 1023).map(([p]) => p));
  const high = (await scroll.evaluate((box) => box.scrollTop)) > 0 ? 71 : 80;
  // Tries six pitches downwards from one that is in view and takes the first that no note holds in
  // step 1023. A note covers that step when its start plus length exceeds 1023.
  const free = [0, 1, 2, 3, 4, 5].map((down) => high - down).find((pitch) => !taken.has(pitch))!;
  await page.mouse.click(...at(await cell(page, free, 1023)));
  // Relies on new notes being added at the end of the list.
  const added = (await notes(page)).slice(melody.length);
  // A click gives 2 steps elsewhere, but only one is left before the song ends at 1024.
  expect(added.map(([, s, l]) => [s, l])).toEqual([[1023, 1]]);

  // From the last bar on; it comes round to the first.
  const ruler = (await page.locator('#ksRuler').boundingBox())!;
  await page.mouse.click(ruler.x + ruler.width - 90, ruler.y + 8);
  // 1020 is 63 × 16 + 12, the last four steps of the last bar, so playback soon comes round to bar
  // 1.
  expect((await song(page)).start).toBe(1020);
  await page.mouse.move(0, 0);
  await page.keyboard.press('Space');
  await expect(page.locator('#ksPlay')).toHaveAttribute('aria-pressed', 'true');
  await expect(page.locator('#ksTc')).toHaveText(/^1\./);
  // A press on the ruler goes on from there.
  await scroll.evaluate((box) => box.scrollTo(0, box.scrollTop));
  // Scrolled back to the left, the ruler begins with step 0. Step 32 is two full bars in, so the
  // clock must show bar 3. The cell width read earlier still holds, as nothing has zoomed since.
  await page.mouse.click(ruler.x + 32 * before.cellW, ruler.y + 8);
  await expect(page.locator('#ksTc')).toHaveText(/^3\./);
  await page.keyboard.press('Space');
  expect((await song(page)).playing).toBe(false);

  // One step brings back the song from before, with its length.
  await page.click('#ksStyleB');
  await page.getByRole('button', { name: 'House' }).click();
  await page.getByRole('button', { name: 'Undo', exact: true }).last().click();
  expect((await song(page)).bars).toBe(64);
  // Only instruments are compared with the song from before, since its notes have been repeated
  // and one was added.
  expect((await song(page)).parts.map(({ inst }) => inst)).toEqual(before.parts.map(({ inst }) => inst));
});

/** Whether a canvas shows the colour of the fourth part. */
function hasNotes(canvas: Locator): Promise<boolean> {
  return canvas.evaluate((element: HTMLCanvasElement) => {
    // Reads the canvas in its own pixels, not in those of its size on the page. Any single
    // matching pixel is enough, so the answer says nothing about where the notes are.
    const { data } = element.getContext('2d')!.getImageData(0, 0, element.width, element.height);
    for (let i = 0; i < data.length; i += 4) {
      // Four bytes make a pixel: red, green, blue and opacity. Strong green with little red and
      // blue is what counts.
      if (data[i + 1]! > 180 && data[i]! < 160 && data[i + 2]! < 150) return true;
    }
    return false;
  });
}

test('the AI names a song, and says so when it is out of reach', async ({ editor, page }) => {
  editor.expectError(/503/);
  await editor.open('keys');
  // The route below reads this variable at each request, so assigning a new value changes the next
  // answer without a new route.
  let answer = { status: 503, json: { error: 'off' } as object };
  const asked: { prompt: string }[] = [];
  await page.route('**/api/ai/text', (route) => {
    asked.push(route.request().postDataJSON());
    return route.fulfill(answer);
  });
  await page.click('#ksStyleB');
  await page.locator('#ksAiQ').fill('a slow night in Lisbon');
  await page.keyboard.press('Enter');
  await expect(editor.toast()).toHaveText("Couldn't reach the AI. Pick a style instead.");
  // A failed request must leave the empty song with its three parts.
  expect((await song(page)).parts).toHaveLength(3);
  answer = {
    status: 200,
    json: { text: 'Sure: {"style":"rnb","bpm":70,"key":"Eb","scale":"minor","title":"Tejo"}' },
  };
  // The wish is not typed again: the field has to keep it after the failure, which the second
  // recorded request confirms. The answer wraps its JSON in other words, so it must be found
  // within the text.
  await page.getByRole('button', { name: 'Make it' }).click();
  await expect(editor.toast()).toHaveText(
    '“Tejo”: R&B song in E♭ minor at 70 BPM. Press play, then change any part.',
  );
  expect(asked[1]).toMatchObject({ prompt: 'a slow night in Lisbon', max: 120, temp: 0.6 });
});

test('the song goes on as stems, as a track and as a clip', async ({ editor, page }) => {
  await editor.open('keys');
  await page.click('#ksStemB');
  await expect(editor.toast()).toHaveText('Add some notes first.');
  await start(page, 'House');
  // A long song gives the rendering enough to do for Cancel to be pressed; a single bar then keeps
  // the real export short.
  await page.locator('#ksBars').selectOption('64');
  await page.click('#ksStemB');
  await page.getByRole('button', { name: 'Cancel' }).click();
  await expect(page.getByRole('alertdialog')).toBeHidden();
  await page.locator('#ksBars').selectOption('1');
  const zip = read(await editor.saved(() => page.click('#ksStemB')));
  // A zip holds its file names uncompressed, so they can be searched for without unpacking it.
  for (const name of ['01 Drums.wav', '02 Chords.wav', '03 Bass.wav', '04 Melody.wav']) {
    expect(zip.includes(name)).toBe(true);
  }
  await page.click('#ksSingB');
  await expect(page.locator('.mrow [data-k=name]')).toHaveValue('Song 124 BPM');
  await expect(editor.toast()).toHaveText(
    'Your song is in the multitrack. Press Record to sing or play over it.',
  );
  // Changed and sent again, it takes the place of the one before.
  await page.goto('/#keys');
  // No Tab is needed here, because the click that follows takes the focus from the field.
  await page.locator('#ksBpm').fill('90');
  await page.click('#ksSingB');
  await expect(page.locator('#view-mix')).toBeVisible();
  await expect(page.locator('.mrow')).toHaveCount(1);
  // One bar of four beats at 90 BPM lasts 4 × 60 / 90 = 2.667 seconds, so this also shows that the
  // new tempo arrived.
  await expect(page.locator('#mMeta')).toHaveText('1 track · 0:02.667');
});

test.describe('on a phone', () => {
  test.use({ viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true });

  test('fingers scroll, tap, hold and zoom', async ({ editor, page }) => {
    await editor.open('keys');
    // Playwright's touchscreen can only tap. Moving, resting and using two fingers take the
    // browser's debugging protocol, which only Chromium offers.
    const fingers = await page.context().newCDPSession(page);
    // The points are those still on the glass, so `touchEnd` is sent without any to lift all
    // fingers.
    const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
      fingers.send('Input.dispatchTouchEvent', { type, touchPoints });
    const place = await cell(page, 64, 2);
    await page.touchscreen.tap(place.x, place.y);
    await expect.poll(() => notes(page)).toEqual([[64, 2, 2]]);

    // A finger that moves on scrolls, and the grid goes on for a while.
    const top = () => page.locator('#ksScroll').evaluate((box) => box.scrollTop);
    const began = await top();
    await touch('touchStart', place);
    // Moves at once, in seven steps of 12 pixels, so that the touch is not taken for a resting
    // finger.
    for (let i = 1; i < 8; i++) await touch('touchMove', { x: place.x, y: place.y - 12 * i });
    await touch('touchEnd');
    await expect.poll(top).not.toBe(began);
    await page.locator('#ksScroll').evaluate(async (box, back) => {
      const frame = () => new Promise(requestAnimationFrame);
      // Waits for five frames in a row without movement; setting the position while the grid still
      // glides would not last. Starting from -1 keeps the first frame from counting as still.
      for (let still = 0, last = -1; still < 5; last = box.scrollTop) {
        await frame();
        still = box.scrollTop === last ? still + 1 : 0;
      }
      box.scrollTop = back;
    }, began);
    expect(await notes(page)).toEqual([[64, 2, 2]]);

    // One that rests takes up the note.
    const from = await cell(page, 64, 2);
    const to = await cell(page, 67, 6);
    await touch('touchStart', from);
    // Moving before the note is selected would scroll instead, so the test waits for the hold to
    // take effect.
    await expect.poll(() => page.evaluate('__keys.KS.sel.size')).toBe(1);
    await touch('touchMove', { x: (from.x + to.x) / 2, y: (from.y + to.y) / 2 });
    await touch('touchMove', to);
    await touch('touchEnd');
    // The note goes up 3 rows and 4 steps to the right and keeps its length.
    await expect.poll(() => notes(page)).toEqual([[67, 6, 2]]);

    const { cellW } = await song(page);
    await touch('touchStart', { x: 150, y: 400 }, { x: 250, y: 400 });
    await touch('touchMove', { x: 125, y: 400 }, { x: 275, y: 400 });
    await touch('touchMove', { x: 100, y: 400 }, { x: 300, y: 400 });
    await touch('touchEnd');
    // The fingers go from 100 to 200 pixels apart. The test asks for a fifth more width rather
    // than double, so it does not depend on the exact zoom.
    await expect.poll(async () => (await song(page)).cellW).toBeGreaterThan(cellW * 1.2);
    expect(await notes(page)).toEqual([[67, 6, 2]]);
  });
});
