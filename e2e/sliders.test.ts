/*
 * Tests how the app dresses up and drives range sliders, using a small panel put into the running
 * editor instead of one of its own. Each test opens the editor first, since it is the app's code
 * that must notice the panel, and show waits until it has. The fill is read from two style
 * properties on the slider, and the slider's events are collected in a list on the window.
 */
import type { Page } from '@playwright/test';
import { expect, test } from './kit';

/** Puts a slider with its read-out into the page, after start, as a panel would. */
async function show(page: Page, attributes: string, readOut = '0') {
  await page.evaluate(
    ([given, text]) => {
      // The old panel goes first, or two elements would share the ids s and s-o.
      document.getElementById('panel')?.remove();
      const panel = document.createElement('div');
      panel.id = 'panel';
      panel.style.cssText = 'position:fixed;inset:100px auto auto 300px;width:300px;z-index:99;background:#222';
      panel.innerHTML = `<label for="s">Level</label> <output id="s-o">${text}</output><input type="range" id="s" ${given}>`;
      const events: string[] = [];
      for (const type of ['pointerdown', 'input', 'change']) {
        // Listens on the panel as events bubble up, and skips those from other elements, such as a
        // field for typing in the read-out.
        panel.addEventListener(type, ({ target }) => {
          if ((target as Element).id === 's') events.push(type);
        });
      }
      Object.assign(window, { events });
      document.body.append(panel);
    },
    [attributes, readOut] as const,
  );
  // The class comes from the app, not from the markup above. Dragging or typing before it is there
  // could come too early.
  await expect(page.locator('#s-o')).toHaveClass('ed');
}

const fill = (page: Page) =>
  page
    .locator('#s')
    .evaluate((slider: HTMLElement) =>
      ['--a', '--b'].map((name) => Math.round(Number.parseFloat(slider.style.getPropertyValue(name)))),
    );

test('a slider is filled from its zero to its value, whoever sets it', async ({ editor, page }) => {
  await editor.open();
  // From -12 to 12, zero lies at 50% and 6 at (6 + 12) / 24 = 75%. For -6 the fill runs from 25%
  // up to zero, so the smaller end still comes first.
  for (const [attributes, expected] of [
    ['min=-12 max=12 value=6', [50, 75]],
    ['min=-12 max=12 value=-6', [25, 50]],
    ['min=0 max=1 step=.01 value=.3', [0, 30]],
  ] as const) {
    await show(page, attributes);
    expect(await fill(page)).toEqual(expected);
  }
  // A preset sets the value and writes the read-out.
  await page.evaluate(() => {
    // Setting a value from a script fires no input event, so the fill has to follow without one.
    // It needn't do so at once, hence the poll below.
    (document.getElementById('s') as HTMLInputElement).value = '0.8';
    (document.getElementById('s-o') as HTMLElement).firstChild!.nodeValue = '80%';
  });
  await expect.poll(() => fill(page)).toEqual([0, 80]);
  await expect(page.locator('#s')).toHaveAttribute('aria-valuetext', '80%');
});

test('a read-out is dragged or typed into', async ({ editor, page }) => {
  await editor.open();
  const slider = page.locator('#s');
  const drag = async (distance: number) => {
    const box = await page.locator('#s-o').boundingBox();
    if (!box) throw new Error('The read-out has no place.');
    await page.mouse.move(box.x + 2, box.y + 5);
    await page.mouse.down();
    await page.mouse.move(box.x + 2 + distance, box.y + 5, { steps: 3 });
    await page.mouse.up();
  };
  await show(page, 'min=0 max=100 step=1 value=20');
  // 120 pixels add 50 of the 100 units. With Shift held the same way back takes only 10, a fifth
  // as much.
  await drag(120);
  await expect(slider).toHaveValue('70');
  await page.keyboard.down('Shift');
  await drag(-120);
  await page.keyboard.up('Shift');
  await expect(slider).toHaveValue('60');
  // At the full rate two pixels would be 0.8 of a unit and round to 61. Staying at 60 shows that
  // so small a movement isn't taken as a drag.
  await drag(2);
  await expect(slider).toHaveValue('60');
  await page.keyboard.press('Escape');

  // Typed numbers are read in the read-out's own scale, then fitted to step and range: 1,3 becomes
  // 1.5 with steps of .5, and 99 stops at 10. Where .3 reads as 30%, 50 means 0.5, yet 0.7 is
  // taken as it stands. Where 28 itself reads as 28%, nothing is divided. Text without a number
  // changes nothing.
  for (const [attributes, readOut, typed, expected] of [
    ['min=0 max=10 step=.5 value=2', '2', '1,3 dB', '1.5'],
    ['min=0 max=10 step=.1 value=2', '2', '0.3', '0.3'],
    ['min=0 max=10 step=.5 value=2', '2', 'abc', '2'],
    ['min=0 max=10 step=.5 value=2', '2', '99', '10'],
    ['min=0 max=1 step=.01 value=.3', '30%', '50', '0.5'],
    ['min=0 max=1 step=.01 value=.3', '30%', '0.7', '0.7'],
    ['min=0 max=2 step=.01 value=.8', '80%', '50', '0.5'],
    ['min=0 max=2 step=.01 value=.8', '80%', '1.5', '1.5'],
    ['min=0 max=60 step=1 value=28', '28%', '99', '60'],
    ['min=-1 max=1 step=.01 value=.3', '+30', '-9', '-0.09'],
  ] as const) {
    await show(page, attributes, readOut);
    await page.locator('#s-o').click();
    await page.keyboard.type(typed);
    await page.keyboard.press('Enter');
    await expect(slider).toHaveValue(expected);
    await expect(page.locator('#s-o')).toBeVisible();
    await expect(slider).toBeFocused();
  }
});

test('a double click sets a slider with a zero in its range back to it', async ({ editor, page }) => {
  await editor.open();
  // Here zero is the lower end, not between two sides, so the double click must leave 20 alone.
  await show(page, 'min=0 max=100 value=20');
  await page
    .locator('#s')
    .evaluate((slider) => slider.dispatchEvent(new MouseEvent('dblclick', { bubbles: true })));
  await expect(page.locator('#s')).toHaveValue('20');
  await show(page, 'min=-1 max=1 step=.1 value=.5');
  await page
    .locator('#s')
    .evaluate((slider) => slider.dispatchEvent(new MouseEvent('dblclick', { bubbles: true })));
  await expect(page.locator('#s')).toHaveValue('0');
  // The dispatched double click brings no other events, so these three come from the app, in the
  // order a hand on the slider would cause. The second show started a new list, so the first
  // slider adds nothing.
  expect(await page.evaluate(() => (window as unknown as { events: string[] }).events)).toEqual([
    'pointerdown',
    'input',
    'change',
  ]);
});
