/*
 * Drives the video timeline in a real page by mouse, keyboard and touch, and checks what each
 * gesture leaves in the project. Every test starts from the same small project, which is written
 * straight into the page's state with fixed ids, an empty undo list and snapping off. The gestures
 * are then made in pixels, and a rounded snapshot of lanes, times, selection and undo steps is
 * compared with the seconds they should amount to. At the starting scale 60 pixels are one second,
 * and most distances below rest on that. The number of undo steps matters as much as the
 * positions, as it shows whether a gesture counted as one edit, several or none.
 */
import type { Locator, Page } from '@playwright/test';
import { type Editor, expect, media, test } from './kit';

/**
 * Only a type, which is gone at run time: the tests are checked against the real module, while the
 * object itself lives in the page.
 */
type Core = typeof import('../src/video/core');
declare const __velmoran: Core;

const VIDEO = () =>
  media('clip.mp4', '-f lavfi -i testsrc2=s=160x90:r=10:d=6 -f lavfi -i sine=d=6 -pix_fmt yuv420p -c:a aac');

/** Two clips of 6 s on the main track, a title from 1 to 4 s and an overlay from 2 to 5 s. */
async function begin(editor: Editor, page: Page): Promise<void> {
  await editor.open('video');
  await editor.pick(() => page.locator('#veAdd').click(), VIDEO());
  await expect(page.locator('.vitem')).toHaveCount(1);
  await page.evaluate(() => {
    const { VX, normItem, vRefresh, vSelect } = __velmoran;
    const [clip] = VX.v1;
    if (!clip) return;
    // Fixed ids let the tests name items: 100 and 101 are the main clips, 102 the title and 103
    // the overlay.
    clip.id = 100;
    // A deep copy, as a shallow one would share nested objects and an edit of one clip could show
    // up in the other.
    VX.v1.push({ ...structuredClone(clip), id: 101 });
    VX.texts.push(normItem({ id: 102, text: 'Title', start: 1, dur: 3 }, 'text'));
    // It shows seconds 1 to 4 of a source of 6 s, so there is 1 s to pull out at its head and 2 s
    // at its tail.
    VX.ovl.push(
      normItem({ ...structuredClone(clip), id: 103, start: 2, in: 1, out: 4, mute: true, lane: 0 }, 'ovl'),
    );
    // Well above the ids given here, so new items can't clash with them. The first one that the
    // page creates gets 200.
    VX.nextId = 200;
    // The import and the edits above don't count: steps start at 0 in every test.
    VX.undo = [];
    // With snapping, an item could jump to a nearby edge and the distances would no longer be
    // plain pixels divided by 60.
    VX.snap = false;
    // On narrow windows, the first clip was fitted into view.
    VX.pps = 60;
    vSelect(null);
    vRefresh();
  });
}

const project = (page: Page) =>
  page.evaluate(() => {
    const { VX } = __velmoran;
    // Tenths of a second hide the fractions that come from whole pixels and floating point.
    const at = (t: number) => Math.round(t * 10) / 10;
    return {
      main: VX.v1.map((clip) => [clip.id, at(clip.in), at(clip.out)]),
      texts: VX.texts.map((text) => [text.lane, at(text.start), at(text.dur)]),
      overlays: VX.ovl.map((clip) => [clip.lane, at(clip.start), at(clip.in), at(clip.out)]),
      sounds: VX.audio.map((sound) => [sound.lane, at(sound.start), at(sound.in), at(sound.out)]),
      selected: [VX.sel, ...VX.msel].map((ref) => ref?.id ?? 'nothing'),
      steps: VX.undo.length,
    };
  });

/** Presses an element at a point (from its left, or from its right when negative) and drags by so many pixels. */
async function drag(page: Page, on: Locator, from: number, dx: number, dy = 0, end = () => page.mouse.up()) {
  const box = await on.boundingBox();
  if (!box) throw new Error('Nothing to drag.');
  const x = from < 0 ? box.x + box.width + from : box.x + from;
  // Near the lower edge rather than in the middle.
  const y = box.y + box.height - 5;
  await page.mouse.move(x, y);
  await page.mouse.down();
  // Several moves, as from a hand, the last one exactly at the full distance.
  for (const part of [0.3, 0.7, 1]) await page.mouse.move(x + dx * part, y + dy * part);
  await end();
}

test('a drag from the button on a cut trims, a press chooses the transition, and keys go on after Delete', async ({
  editor,
  page,
}) => {
  await begin(editor, page);
  const cut = page.locator('.vcut');
  const pps = await page.evaluate(() => __velmoran.VX.pps);
  // Its left half belongs to the clip before it, its right half to the one after it.
  await drag(page, cut, 3, -2 * pps);
  await drag(page, cut, -3, pps);
  expect(await project(page)).toMatchObject({
    main: [
      [100, 0, 4],
      [101, 1, 6],
    ],
    selected: [101],
    steps: 2,
  });
  await cut.click();
  // A transition is known by the clip before the cut.
  expect(await page.evaluate(() => __velmoran.VX.sel)).toEqual({ kind: 'tr', id: 100 });

  await page.locator('.vitem[data-id="100"]').focus();
  await page.keyboard.press('Enter');
  await page.keyboard.press('Delete');
  // The focused element is gone with its clip. Focus has to land on the neighbour, or the next key
  // would go nowhere.
  await expect(page.locator('.vitem[data-id="101"]')).toBeFocused();
});

test('items are moved, trimmed and reordered, each in one step that Escape takes back', async ({
  editor,
  page,
}) => {
  await begin(editor, page);
  const item = (id: number) => page.locator(`.vitem[data-id="${id}"]`);
  // 60 pixels right is 1 s, so the title starts at 2, and 30 pixels down is the next text lane.
  await drag(page, item(102), 60, 60, 30);
  // 5 s to the left from a start of 2 stops at 0. Overlay lanes are stacked the other way round,
  // so going up leads to lane 1.
  await drag(page, item(103), 60, -300, -50);
  expect(await project(page)).toMatchObject({ texts: [[1, 2, 3]], overlays: [[1, 0, 1, 4]], steps: 2 });

  // Trimming the head moves start and in together, 0 to 1 and 1 to 2, so the rest of the picture
  // keeps its time.
  await drag(page, item(103), 3, 60);
  // 10 s more are asked for, but the source ends at 6.
  await drag(page, item(103), -3, 600);
  await drag(page, item(101), -3, -120);
  expect(await project(page)).toMatchObject({
    overlays: [[1, 1, 2, 6]],
    main: [
      [100, 0, 6],
      [101, 0, 4],
    ],
    steps: 5,
  });

  // Clip 101 is held at 420 pixels and let go at 90, in the first half of clip 100, so it goes in
  // front. Clip 100 then starts 4 s later, and the title over it goes from 2 to 6.
  await drag(page, item(101), 60, -330);
  expect(await project(page)).toMatchObject({
    main: [
      [101, 0, 4],
      [100, 0, 6],
    ],
    // What lay over the clip goes along.
    texts: [[1, 6, 3]],
    selected: [101],
    steps: 6,
  });

  const before = await project(page);
  // Escape comes before the release, so the release must not commit anything.
  await drag(page, item(102), 60, 200, 0, async () => {
    await page.keyboard.press('Escape');
    await page.mouse.up();
  });
  // Two pixels are a shaky press and not a drag: the clip is selected and no step is added.
  await drag(page, item(101), 60, 2);
  expect(await project(page)).toEqual({ ...before, selected: [101] });

  // An edit that finishes meanwhile takes the item out of the hand, and both are steps of their own.
  await drag(page, item(102), 60, -60, 0, async () => {
    await page.evaluate(() => __velmoran.vMarker());
    // The item is no longer held, so this long way to the corner must not move it. It stays at 5,
    // where the drag had brought it before the marker.
    await page.mouse.move(0, 0);
    await page.mouse.up();
  });
  expect(await project(page)).toMatchObject({ texts: [[1, 5, 3]], steps: 8 });
  // Steps are undone newest first: the marker, then the drag.
  await page.keyboard.press('Control+z');
  expect(await page.evaluate(() => __velmoran.VX.markers)).toEqual([]);
  await page.keyboard.press('Control+z');
  expect(await project(page)).toMatchObject({ texts: [[1, 6, 3]], steps: 6 });

  await item(102).focus();
  // The keyboard's way to do the same: one lane up, then 1 s to the right, each a step of its own.
  await page.keyboard.press('Alt+ArrowUp');
  await page.keyboard.press('Alt+Shift+ArrowRight');
  await expect(item(102)).toBeFocused();
  expect(await project(page)).toMatchObject({ texts: [[0, 7, 3]], steps: 8 });
});

test('a clip dragged to the start and back leaves its own sound whole', async ({ editor, page }) => {
  await begin(editor, page);
  await page.evaluate(() => {
    const { VX, normItem, vRefresh } = __velmoran;
    const mediaId = VX.v1[0]?.mediaId ?? 0;
    // Linked to the overlay and in step with it: the sound starts 1 s earlier, from source second
    // 0 where the picture starts from 1, and both end at 5.
    VX.audio.push(normItem({ id: 104, mediaId, link: 103, start: 1, in: 0, out: 4 }, 'audio'));
    vRefresh();
  });
  const clip = page.locator('.vitem[data-id="103"]');
  await drag(page, clip, 60, -300, 0, async () => {
    // With the picture at 0 the sound would have to start at -1, so its first second is cut off
    // for as long as the drag stays there.
    expect(await project(page)).toMatchObject({ overlays: [[0, 0, 1, 4]], sounds: [[0, 0, 1, 4]] });
    const [lanes, at] = [await page.locator('#vInner').boundingBox(), await clip.boundingBox()];
    // The clip is held 60 pixels from its left, so 240 puts its start at (240 - 60) / 60 = 3. The
    // sound gets its start back at 2 and its in at 0, which works only if each move is reckoned
    // from the state before the drag.
    await page.mouse.move((lanes?.x ?? 0) + 240, (at?.y ?? 0) + 20);
    await page.mouse.up();
  });
  expect(await project(page)).toMatchObject({ overlays: [[0, 3, 1, 4]], sounds: [[0, 2, 0, 4]] });
  // The edges that lie together are trimmed together.
  await drag(page, clip, -3, -60);
  expect(await project(page)).toMatchObject({ overlays: [[0, 3, 1, 3]], sounds: [[0, 2, 0, 3]] });
});

test('a volume line and spoken words stay with the sound when its head is trimmed', async ({
  editor,
  page,
}) => {
  await begin(editor, page);
  await page.evaluate(() => {
    const { VX, vRefresh } = __velmoran;
    const [clip, text] = [VX.ovl[0], VX.texts[0]];
    if (!clip || !text) return;
    // Times count from the item's start. Cutting 1 s off the head must take 1 from each: 1.5, 2
    // and 2.5 become 0.5, 1 and 1.5, with a point at 0 still opening the line.
    const dip = [1.5, 2, 2.5].map((t, i) => ({ t, v: i === 1 ? -20 : 0 }));
    Object.assign(clip, { vk: [{ t: 0, v: -10 }, ...dip] });
    text.words = [{ w: 'Title', s: 1.5, e: 2 }];
    vRefresh();
  });
  await drag(page, page.locator('.vitem[data-id="103"]'), 3, 60);
  await drag(page, page.locator('.vitem[data-id="102"]'), 3, 60);
  const kept = await page.evaluate(() => {
    const { ovl, texts } = __velmoran.VX;
    return { line: ovl[0]?.vk?.map(({ t }) => Math.round(t * 10) / 10), word: texts[0]?.words?.[0] };
  });
  expect(kept.line).toEqual([0, 0.5, 1, 1.5]);
  expect(kept.word?.s).toBeCloseTo(0.5, 1);
});

test('a box selects what it touches, and what is selected moves together', async ({ editor, page }) => {
  await begin(editor, page);
  const lane = page.locator('.vrow[data-kind=ovl][data-lane="1"]');
  // Past a cut, whose sign is text that the browser would select and then drag away by itself.
  await drag(page, page.locator('.vrow[data-kind=audio]'), 420, -340, -200);
  expect((await project(page)).selected.sort()).toEqual([100, 101, 102, 103]);
  await drag(page, page.locator('.vitem[data-id="102"]'), 60, 120);
  expect(await project(page)).toMatchObject({ texts: [[0, 3, 3]], overlays: [[0, 4, 1, 4]], steps: 1 });
  // 5 s to the left are asked for, but the title reaches 0 after 3. The whole group stops there,
  // so the overlay goes from 4 to 1 and the distance between them is kept.
  await drag(page, page.locator('.vitem[data-id="102"]'), 60, -300);
  expect(await project(page)).toMatchObject({ texts: [[0, 0, 3]], overlays: [[0, 1, 1, 4]], steps: 2 });
  // Without any movement this is a press on an empty lane: it clears the selection and puts the
  // playhead there.
  await drag(page, lane, 700, 0);
  expect((await project(page)).selected).toEqual(['nothing']);
  expect(await page.evaluate(() => __velmoran.VX.time)).toBeCloseTo(700 / 60, 1);
});

test('markers, lanes and items have their menus and switches', async ({ editor, page }) => {
  await begin(editor, page);
  await page.evaluate(() => {
    __velmoran.VX.markers = [2, 4];
    // Chapter names are kept under the marker's time with two decimals. The tags must appear as
    // typed, not turn into bold text.
    __velmoran.VX.chapters['2.00'] = '<b>Lake</b>';
    __velmoran.vRefresh();
  });
  await expect(page.locator('.vmk').first()).toHaveText('<b>Lake</b>');
  await page.locator('.vmk').nth(1).dblclick();
  await expect(page.locator('.vmk')).toHaveCount(1);
  await page.locator('.vmk').click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Remove marker' }).click();
  await expect(page.locator('.vmk')).toHaveCount(0);

  await page.getByRole('button', { name: 'Hide track V2' }).click();
  // The button keeps its name and tells its state by being pressed. Only the hint changes.
  await expect(page.getByRole('button', { name: 'Hide track V2', pressed: true })).toHaveAttribute(
    'title',
    'Show track',
  );
  expect(await page.evaluate(() => __velmoran.VX.tracks)).toEqual({ vh0: true });

  await page.locator('.vitem[data-id="101"]').click({ button: 'right', position: { x: 60, y: 40 } });
  // With a look copied first, "Paste look" below can't be disabled merely for want of one: it is
  // the title that doesn't take it.
  await page.getByRole('menuitem', { name: 'Copy look' }).click();
  await page.locator('.vitem[data-id="102"]').click({ button: 'right' });
  for (const name of ['Freeze frame', 'Copy look', 'Paste look', 'Detach sound']) {
    await expect(page.getByRole('menuitem', { name })).toBeDisabled();
  }
  await page.getByRole('menuitem', { name: 'Split at playhead' }).press('Escape');
});

test('files are dragged from the bin to a lane of their kind', async ({ editor, page }) => {
  await begin(editor, page);
  const file = page.locator('.vmedia').first();
  const to = async (row: Locator) => {
    const [from, target] = [await file.boundingBox(), await row.boundingBox()];
    if (!from || !target) throw new Error('Nothing to drag.');
    await page.mouse.move(from.x + 20, from.y + 20);
    await page.mouse.down();
    await page.mouse.move(target.x + 300, target.y + 10, { steps: 3 });
    await expect(page.locator('.vghost')).toHaveText('clip');
    await page.mouse.up();
  };
  await to(page.locator('.vrow[data-kind=text]').first());
  // A video can't lie on a text lane, so the drop changes nothing and leaves no step.
  expect((await project(page)).steps).toBe(0);
  // The topmost row is the free lane above the existing overlay. 300 pixels from its left are 5 s,
  // and the whole 6 s of the file are laid there.
  await to(page.locator('.vrow[data-kind=ovl]').first());
  expect(await project(page)).toMatchObject({
    overlays: [
      [0, 2, 1, 4],
      [1, 5, 0, 6],
    ],
    selected: [200],
    steps: 1,
  });
  await page.getByRole('button', { name: '+ Overlay: clip' }).press('Enter');
  expect((await project(page)).steps).toBe(2);

  // Lanes out of view come closer while the file is held at the edge behind which they lie.
  await page.evaluate(() => {
    const { VX, normItem, vRefresh } = __velmoran;
    // Lane 9 makes the lanes taller than their window, so that there is something to scroll.
    VX.texts.push(normItem({ id: 300, text: 'Low', start: 0, dur: 1, lane: 9 }, 'text'));
    vRefresh();
  });
  const scroller = page.locator('#vScroll');
  await scroller.evaluate((element) => element.scrollTo(0, 1000));
  const [from, lanes] = [await file.boundingBox(), await scroller.boundingBox()];
  if (!from || !lanes) throw new Error('Nothing to drag.');
  await page.mouse.move(from.x + 20, from.y + 20);
  await page.mouse.down();
  await page.mouse.move(lanes.x + 500, lanes.y + 40, { steps: 3 });
  // The pointer rests near the upper edge without moving, so the scrolling has to go on by itself
  // until the top is reached.
  await expect.poll(() => scroller.evaluate((element) => element.scrollTop)).toBe(0);
  await page.mouse.up();
  expect((await project(page)).overlays.at(-1)?.[0]).toBe(3);
});

test('zooming keeps the time under the pointer, and a long project draws only what is in view', async ({
  editor,
  page,
}) => {
  await begin(editor, page);
  await page.evaluate(() => {
    const { VX, normItem, vRefresh } = __velmoran;
    // A text every 2 s makes more than an hour of timeline, some 240,000 pixels at this scale.
    for (let i = 0; i < 2000; i++) {
      VX.texts.push(normItem({ id: VX.nextId++, text: `${i}`, start: i * 2, dur: 1.5 }, 'text'));
    }
    vRefresh();
  });
  expect(await page.locator('.vitem').count()).toBeLessThan(60);
  const scroller = page.locator('#vScroll');
  await scroller.evaluate((element) => element.scrollTo(60_000, 0));
  // 60,000 pixels are 1000 s, where text 500 starts. The pattern matches the whole label, as
  // "1500" contains "500" as well.
  await expect(page.locator('.vitem', { hasText: /^500$/ })).toBeVisible();
  const timeAt = (x: number) =>
    page.evaluate((clientX) => {
      // This edge moves as the lanes scroll, so the scroll position is already accounted for.
      const left = document.querySelector('#vInner')!.getBoundingClientRect().left;
      return (clientX - left) / __velmoran.VX.pps;
    }, x);
  const before = await timeAt(700);
  await page.mouse.move(700, 700);
  await page.keyboard.down('Control');
  await page.mouse.wheel(0, -100);
  await page.keyboard.up('Control');
  // A notch of a mouse's wheel is one step, not three.
  await expect.poll(() => page.evaluate(() => __velmoran.VX.pps)).toBeGreaterThan(80);
  // From 60, one step lands between 80 and 100. Three steps of even the smallest such size would
  // go beyond 140.
  expect(await page.evaluate(() => __velmoran.VX.pps)).toBeLessThan(100);
  expect(await timeAt(700)).toBeCloseTo(before, 1);

  // Without Ctrl it goes along the timeline, as long as no lane is out of sight.
  const along = await scroller.evaluate((element) => element.scrollLeft);
  await page.mouse.wheel(0, 200);
  await expect.poll(() => scroller.evaluate((element) => element.scrollLeft)).toBe(along + 200);

  await page.locator('#vZfit').click();
  const view = await scroller.evaluate((element) => element.scrollWidth - element.clientWidth);
  expect(view).toBe(0);
  await expect(page.locator('.vitem').last()).toBeInViewport();
});

test('keys go on at the item that they have led to: half a clip, a frozen frame, a text that was typed', async ({
  editor,
  page,
}) => {
  await begin(editor, page);
  // Gives NaN when the focus is on an element without an id, such as the page's body, and so
  // equals no selection.
  const focused = () => page.evaluate(() => Number((document.activeElement as HTMLElement).dataset['id']));
  const selected = async () => (await project(page)).selected[0];
  await page.locator('.vitem[data-id="100"]').focus();
  await page.keyboard.press('Enter');
  // The number is both the time to go to and the count of clips afterwards. Splitting at 3 makes 3
  // clips of 2, and a frozen frame at 5 splits once more and puts itself between, which makes 5.
  for (const [key, clips] of [
    ['s', 3],
    ['f', 5],
  ] as const) {
    await page.evaluate((t) => __velmoran.vSeek(t), clips);
    await page.keyboard.press(key);
    await expect(page.locator('.vitem[data-kind=v1]')).toHaveCount(clips);
    expect(await selected()).not.toBe(100);
    await expect.poll(focused).toBe(await selected());
  }
  await page.locator('.vitem[data-kind=text]').first().focus();
  await page.keyboard.press('Enter');
  // The first Enter selects the title, the second goes into its text field.
  await page.keyboard.press('Enter');
  await expect(page.locator('#vpText')).toBeFocused();
  await page.keyboard.type('!');
  await page.keyboard.press('Escape');
  expect(await focused()).toBe(await selected());
  await expect(page.locator('.vitem:focus')).toContainText('Title!');
});

test.describe('with fingers', () => {
  // A page that isn't shown as on a phone loses the touch when it is slow to answer.
  test.use({ hasTouch: true, isMobile: true, viewport: { width: 390, height: 844 } });

  test('a new text is ready to be typed over, wherever the settings were scrolled to', async ({
    editor,
    page,
  }) => {
    await begin(editor, page);
    await page.locator('.vitem').first().tap();
    const dock = page.locator('#view-video .dock');
    await dock.getByRole('button', { name: 'Edit', exact: true }).tap();
    // Leaves the settings scrolled to their end, so the new text's field is only in view if they
    // are scrolled back to it.
    await page.locator('#vProps').evaluate((e) => e.scrollTo(0, e.scrollHeight));
    await page.locator('#vProps .vpdone').tap();
    await dock.getByRole('button', { name: 'Text', exact: true }).tap();
    await page.getByRole('menuitem', { name: /^Plain text/ }).tap();
    await expect(page.locator('#vpText')).toBeFocused();
    await expect(page.locator('#vpText')).toBeInViewport({ ratio: 1 });
  });

  test('a tap on the upper edge of the ruler moves the playhead and presses no button above', async ({
    editor,
    page,
  }) => {
    await begin(editor, page);
    // Selects a clip, so that the button above would have something to act on if the tap went
    // astray.
    await page.locator('.vitem').first().tap();
    const before = await project(page);
    const ruler = (await page.locator('#vRuler').boundingBox())!;
    const button = (await page.locator('#vDup').boundingBox())!;
    await page.touchscreen.tap(button.x + button.width / 2, ruler.y + 2);
    const time = await page.evaluate(() => __velmoran.VX.time * __velmoran.VX.pps);
    // A precision of -1 allows a difference of less than 5 pixels.
    expect(time).toBeCloseTo(button.x + button.width / 2 - ruler.x, -1);
    // Gives a belated click the time to arrive before the project is compared.
    await page.waitForTimeout(100);
    expect(await project(page)).toEqual(before);
  });

  test('two fingers zoom the timeline, not the page, and move nothing', async ({ editor, page }) => {
    await begin(editor, page);
    const before = await project(page);
    const clip = page.locator('.vitem').first();
    const { x, y, width, height } = (await clip.boundingBox())!;
    // The fingers go from 40 to 120 apart, three times the distance. The clip has to grow by more
    // than 2.5 times, which leaves some slack for the start of the gesture.
    await editor.pinch(x + width / 2, y + height / 2, [40, 60, 80, 100, 120]);
    await expect.poll(async () => (await clip.boundingBox())!.width).toBeGreaterThan(2.5 * width);
    expect(await page.evaluate(() => visualViewport!.scale)).toBe(1);
    expect(await project(page)).toEqual(before);
  });

  test('a swipe scrolls; what is selected or was rested on is dragged', async ({ editor, page }) => {
    await begin(editor, page);
    // Touches are sent through the browser's own protocol, because Playwright's touchscreen only
    // taps, and here a finger must rest, move and lift separately.
    const session = await page.context().newCDPSession(page);
    /** Down on an element, still for so long, then off by so many pixels. */
    const touch = async (on: Locator, x: number, rest: number, dx = 0, dy = 0) => {
      const box = await on.boundingBox();
      if (!box) throw new Error('Nothing to touch.');
      const send = (type: 'touchStart' | 'touchMove', part: number) =>
        session.send('Input.dispatchTouchEvent', {
          type,
          touchPoints: [{ x: box.x + x + dx * part, y: box.y + box.height - 6 + dy * part }],
        });
      await send('touchStart', 0);
      await page.waitForTimeout(rest);
      // With no distance given, no move is sent at all and the finger stays down until it is
      // lifted.
      for (let i = 1; i <= 10 && (dx || dy); i++) await send('touchMove', i / 10);
    };
    const lift = () => session.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
    const scrolled = () => page.locator('#vScroll').evaluate((e) => e.scrollLeft);
    const title = page.locator('.vitem[data-id="102"]');
    const overlay = page.locator('.vitem[data-id="103"]');
    const before = await project(page);

    const playing = () => page.evaluate(() => __velmoran.VX.playing);
    await page.keyboard.press('Space');
    await expect.poll(playing).toBe(true);
    // Once on an overlay that isn't selected and once on a lane: both scroll, stop the playback
    // and leave the project alone.
    for (const on of [overlay, page.locator('.vrow[data-kind=ovl]').first()]) {
      await page.locator('#vScroll').evaluate((e) => e.scrollTo(0, 0));
      await touch(on, 150, 0, -120);
      await lift();
      await expect.poll(scrolled).toBeGreaterThan(50);
      expect(await project(page)).toEqual(before);
      expect(await playing()).toBe(false);
    }
    await page.locator('#vScroll').evaluate((e) => e.scrollTo(0, 0));

    await touch(title, 60, 0);
    await lift();
    expect(await project(page)).toMatchObject({ selected: [102], steps: 0 });
    // The title is selected by the tap before, so it follows the finger at once, without a rest: 1
    // s to the right.
    await touch(title, 60, 0, 60);
    await lift();
    expect(await project(page)).toMatchObject({ texts: [[0, 2, 3]], steps: 1 });

    // The overlay isn't selected, and the rest of 400 ms is what turns this swipe into a drag, 1 s
    // later and one lane up.
    await touch(overlay, 60, 400, 60, -50);
    await lift();
    expect(await project(page)).toMatchObject({ overlays: [[1, 3, 1, 4]], selected: [103], steps: 2 });

    // The menu that has opened meanwhile makes way.
    const menu = page.getByRole('menu');
    await touch(title, 60, 0);
    await expect(menu).toBeVisible();
    await lift();
    // On a slow device, that counts as a tap on the row that has opened under the finger.
    await menu.getByRole('menuitem').first().dispatchEvent('click', { detail: 1 });
    // The row must not take that click: the menu stays open and the project has no new step.
    await expect(menu).toBeVisible();
    expect(await project(page)).toMatchObject({ selected: [102], steps: 2 });
    await page.keyboard.press('Escape');
    // A full second opens the menu first. Moving on then closes it and drags the title from 2 back
    // to 1.
    await touch(title, 60, 1000, -60);
    await expect(menu).toHaveCount(0);
    await lift();
    expect(await project(page)).toMatchObject({ texts: [[0, 1, 3]], steps: 3 });

    // The button on a cut lies over the edges: a finger there means the clip that is selected.
    await page.locator('#vZfit').tap();
    await touch(page.locator('.vitem[data-id="101"]'), 60, 0);
    await lift();
    // Read only now, as fitting the project to the window has changed the scale.
    const pps = await page.evaluate(() => __velmoran.VX.pps);
    // The left half of the button would otherwise trim clip 100. As clip 101 is selected, its head
    // is trimmed by 2 s and clip 100 keeps its full length.
    await touch(page.locator('.vcut'), 6, 0, 2 * pps);
    await lift();
    const main = [
      [100, 0, 6],
      [101, 2, 6],
    ];
    expect(await project(page)).toMatchObject({ main, selected: [101], steps: 4 });
  });
});
