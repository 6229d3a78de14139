/*
 * Walks through the app's views and checks what they share: addresses, dialogs, focus, unique ids,
 * loading, and file bars that fit. The first steps of the audio, music and video editors are
 * imported from the source. `namedIn` turns them into ids, which are compared with the ids really
 * in the page, so help that points to a removed or renamed element fails. The other tests work
 * only through the browser, at window sizes from phone to desktop.
 */
import { firstSteps as forSound } from '../src/audio/editor/first-steps';
import { firstSteps as forMusic } from '../src/music/first-steps';
import type { ViewHelp } from '../src/shell';
import { firstSteps as forVideo } from '../src/video/first-steps';
import { expect, test } from './kit';

/** The ids of elements that the help for newcomers leads to. */
function namedIn({ dock = [], starters }: ViewHelp): string[] {
  // A choice can lead to something other than a button. It then gives an empty list, which
  // `flatMap` drops, as a help without starters gives no ids at all.
  const buttons = starters?.choices.flatMap(({ to }) => ('button' in to ? to.button : [])) ?? [];
  return [...dock.map(({ target }) => target), ...(starters ? [starters.within] : []), ...buttons];
}

/** Videos from text and from templates have no room yet. */
const COMING = ['vMagicB', 'vTpl'];

test('views follow the address, the buttons and the browser’s own Back', async ({ editor, page }) => {
  await editor.open();
  await page.goto('/#nowhere');
  await expect(page.locator('#view-home')).toBeVisible();
  // An unknown name shows the start page but leaves the address as it was typed.
  expect(page.url()).toContain('#nowhere');

  await page.locator('.nav [data-go=audio]').click();
  await expect(page.locator('#view-audio')).toBeVisible();
  await expect(page.locator('#view-home')).toBeHidden();
  await expect(page.locator('.nav [aria-current]')).toHaveText('Audio');
  await expect(page).toHaveTitle('Audio editor · Velmoran');

  await page.locator('.brand').click();
  await expect(page.locator('#view-home')).toBeVisible();
  expect(page.url()).not.toContain('#');
  // Going home added an entry to the history instead of replacing the one for audio, so one step
  // back lands there.
  await page.goBack();
  await expect(page.locator('#view-audio')).toBeVisible();
});

test.describe('by touch', () => {
  test.use({ hasTouch: true, viewport: { width: 390, height: 844 } });

  test('a tap beside a dialog closes it and presses nothing beneath', async ({ editor, page }) => {
    await editor.open('audio');
    await page.keyboard.press('?');
    await expect(page.getByRole('dialog')).toBeVisible();
    const link = await page.locator('.nav [data-go=video]').boundingBox();
    // Tapped by raw coordinates, 9 px inside the link, because a locator's own tap would wait for
    // the dialog to stop covering the link.
    await page.touchscreen.tap((link?.x ?? 0) + 9, (link?.y ?? 0) + 9);
    await expect(page.getByRole('dialog')).toBeHidden();
    // After a touch the browser may send a click of its own. By then the dialog is gone and the
    // click could hit the link, so it is given time to arrive.
    await page.waitForTimeout(100);
    expect(page.url()).toContain('#audio');
  });
});

test('the keyboard reaches the dialog and nothing beneath, and comes back to where it was', async ({
  editor,
  page,
}) => {
  await editor.open('audio');
  const button = page.locator('#bHelp');
  await button.focus();
  await page.keyboard.press('Enter');
  const dialog = page.getByRole('dialog');
  for (let i = 0; i < 6; i++) {
    await page.keyboard.press('Tab');
    // Focus on the body is let through: that is where `activeElement` stands when nothing in the
    // page has the focus, as when Tab moves on into the browser's own controls.
    const outside = await dialog.evaluate(
      (box) => document.activeElement !== document.body && !box.contains(document.activeElement),
    );
    expect(outside).toBe(false);
  }
  await page.keyboard.press('Escape');
  await expect(dialog).toBeHidden();
  await expect(button).toBeFocused();
});

test('once every view has been opened, no id stands twice and none that the help names is missing', async ({
  editor,
  page,
}) => {
  await editor.open();
  const sections = page.locator('main > section');
  for (const id of await sections.evaluateAll((all) => all.map((section) => section.id))) {
    // The section's id holds the view's address: `view-audio` is opened by `#audio`.
    await page.evaluate((view) => (location.hash = view), id.replace('view-', ''));
    const section = page.locator(`#${id}`);
    await expect(section).toBeVisible();
    // What belongs to a wing comes a little later.
    await expect(section).not.toBeEmpty();
    await expect(section.getByText('Loading…').filter({ visible: true })).toHaveCount(0);
  }
  // Collected only after the round, since views are filled when they are opened and stay in the
  // document when another is shown.
  const ids = await page.locator('[id]').evaluateAll((all) => all.map((element) => element.id));
  // Keeps an id whose first place lies before the present one: of a, b, a only the last a is left,
  // so the message names the doubled ids.
  expect(ids.filter((id, at) => ids.indexOf(id) < at)).toEqual([]);
  const named = [forSound, forVideo, ...Object.values(forMusic)].flatMap(namedIn);
  expect(named.filter((id) => !ids.includes(id) && !COMING.includes(id))).toEqual([]);
});

test('while an editor comes over a slow line, one can still go elsewhere', async ({ editor, page }) => {
  // Installed before the page loads, so that its timers run on the test's clock and two seconds
  // pass without waiting.
  await page.clock.install();
  // The promise's `resolve` is carried out to this variable, so that the test decides when the
  // scripts may arrive.
  let arrive = () => {};
  const arrived = new Promise<void>((resolve) => (arrive = resolve));
  await page.route('**/lib/*.js', async (route) => {
    await arrived;
    // `fallback` hands the request on to other handlers, or to the network, as if it had never
    // been held.
    await route.fallback();
  });
  await page.goto('/#audio');
  await page.clock.runFor(2000);
  await expect(page.locator('#view-audio')).toContainText('Loading…');
  await page.getByRole('button', { name: 'Velmoran, start page' }).click();
  await expect(page.locator('#view-home')).toBeVisible();
  arrive();
  // Having left early must not have spoilt the load that was under way: the editor still opens
  // once its scripts are there.
  await editor.open('audio');
});

test('in a window of any width, no button of a file bar lies over another or outside', async ({
  editor,
  page,
}) => {
  const faults = () =>
    page.evaluate(() => {
      // Controls that are hidden at this width have no say, so only what is really displayed is
      // compared.
      const shown = [...document.querySelectorAll('.filebar :is(button, input)')].filter((one) =>
        one.checkVisibility(),
      );
      const boxes = shown.map((one) => ({ name: one.id || one.textContent, box: one.getBoundingClientRect() }));
      // The boxes must share more than 1 px both across and down. Neighbours that touch, or
      // overlap by a rounded fraction such as 0.5 px, do not count.
      const isOver = (a: DOMRect, b: DOMRect) =>
        Math.min(a.right, b.right) - Math.max(a.left, b.left) > 1 &&
        Math.min(a.bottom, b.bottom) - Math.max(a.top, b.top) > 1;
      // Each box is compared only with those after it, so a pair is looked at once and reported
      // under the earlier control's name.
      return boxes
        .filter(
          ({ box }, i) => box.right > innerWidth + 1 || boxes.slice(i + 1).some((b) => isOver(box, b.box)),
        )
        .map(({ name }) => name?.trim());
    });
  for (const view of ['audio', 'mix', 'batch', 'video', 'beats', 'keys']) {
    await editor.open(view);
    await expect(page.locator(`#view-${view} .filebar`)).toBeVisible();
    for (const width of [390, 620, 720, 800, 920, 1024, 1200, 1280]) {
      await page.setViewportSize({ width, height: 800 });
      // Polled, because a bar may rearrange itself only after the resize. An empty list is the
      // goal; otherwise the message gives the controls, the view and the width.
      await expect.poll(faults, `${view} at ${width}`).toEqual([]);
    }
  }
});

test('a long name ends in “…” before it pushes Export to another line', async ({ editor, page }) => {
  await page.setViewportSize({ width: 390, height: 800 });
  await editor.open('music');
  await page.getByRole('button', { name: 'Try a sample song' }).click();
  const middle = async (selector: string) => {
    const { y, height } = (await page.locator(`#view-music ${selector}`).boundingBox())!;
    return y + height / 2;
  };
  await expect(page.locator('#view-music .vtitle')).toHaveText('Sunny pop (made in Velmoran)');
  // With 0 digits the two middles may differ by less than half a pixel, which holds only while
  // title and button share a line.
  expect(await middle('#sgExport')).toBeCloseTo(await middle('.vtitle'), 0);
});

test('a song can be played on a phone that lies on its side', async ({ editor, page }) => {
  await page.setViewportSize({ width: 844, height: 390 });
  await editor.open('music');
  await page.getByRole('button', { name: 'Try a sample song' }).click();
  await expect(page.locator('#sgPlay')).toBeInViewport({ ratio: 1 });
});
