/*
 * Checks the video preview from outside: what its canvas shows, what its sound meter reads and how
 * pointer, touch and keys change the project. Before each test a ten-second film of three plain
 * colours is opened, so one pixel tells where the playhead's picture comes from. The tests act
 * through the page as a user would, or set up a state through the hook, and then compare canvas
 * pixels with a copy of the editor's state. Drawing, decoding and sound lag behind an action,
 * which is why most of these comparisons are polled.
 */
import { expect, media, pictureAt, probe, test } from './kit';

interface Item {
  id: number;
  start: number;
  xf: { x: number; y: number; rot: number; scale: number };
  speed: number;
  rev?: boolean;
  volume: number;
}

interface Hook {
  VX: {
    v1: Item[];
    ovl: Item[];
    texts: Item[];
    audio: Item[];
    tracks: Record<string, boolean>;
    time: number;
    playing: boolean;
    sel: { kind: string; id: number } | null;
    undo: string[];
  };
  vSeek(t: number): void;
  vRefresh(): void;
  normItem(item: object, kind: string): Item;
  vSelect(ref: object): void;
}

/**
 * Hands back a copy made when it is evaluated. It doesn't follow later changes, so the tests
 * evaluate it again for each look.
 */
const vx = () => (globalThis as unknown as { __velmoran: Hook }).__velmoran.VX;
/** The colour in the middle of the preview. */
const middle = () => {
  // Turns each colour part into one digit, so coding losses don't matter: a red of 250, 10, 5
  // gives '100', and a black picture gives '000'.
  const canvas = document.getElementById('vPrev') as HTMLCanvasElement;
  return [
    ...canvas
      .getContext('2d')!
      .getImageData(canvas.width / 2, canvas.height / 2, 1, 1)
      .data.slice(0, 3),
  ]
    .map((part) => (part > 128 ? 1 : 0))
    .join('');
};

/** Red for a second, green for a second, then blue, with a tone. */
const colours = () =>
  media(
    'colours.mp4',
    '-f lavfi -i color=red:s=320x180:d=1:r=25 -f lavfi -i color=lime:s=320x180:d=1:r=25 -f lavfi -i color=blue:s=320x180:d=8:r=25 -f lavfi -i sine=440:d=10 -filter_complex [0][1][2]concat=n=3[v] -map [v] -map 3 -c:v libx264 -pix_fmt yuv420p -c:a aac',
  );

// The cuts lie at 1 and 2 seconds; the times used below are chosen around them.
test.beforeEach(async ({ editor }) => {
  await editor.openClip(colours());
});

test('the picture follows the playhead, also while it plays, and keys steer both', async ({ page }) => {
  await expect.poll(() => page.evaluate(middle)).toBe('100');
  // A handle keeps the object in the page, where it goes on collecting while the test seeks. A
  // plain evaluate would return a copy that no longer grows.
  const seen = await page.evaluateHandle((source) => {
    // A function can't be passed into the page as an argument, so its source is passed and made
    // into a function again.
    const look = new Function(`return (${source})()`) as () => string;
    const watched = { colours: new Set<string>(), on: true };
    const watch = () => {
      watched.colours.add(look());
      if (watched.on) requestAnimationFrame(watch);
    };
    watch();
    return watched;
  }, middle.toString());
  for (const [t, colour] of [
    [0.5, '100'],
    [1.5, '010'],
    [2.5, '001'],
  ] as const) {
    await page.evaluate((time) => (globalThis as unknown as { __velmoran: Hook }).__velmoran.vSeek(time), t);
    await expect.poll(() => page.evaluate(middle)).toBe(colour);
  }
  const colours = await seen.evaluate(async (watched) => {
    // The watch looks once a frame.
    await new Promise(requestAnimationFrame);
    watched.on = false;
    return [...watched.colours];
  });
  // A set keeps the order in which values were first added, so this proves both the sequence and
  // that no '000' was drawn between two seeks.
  expect(colours, 'never black on the way').toEqual(['100', '010', '001']);
  await page.keyboard.press('Home');
  await page.keyboard.press('Space');
  // Green lasts one second. The usual pauses between polls grow to a second and could step over
  // it, so the looks are 50 ms apart.
  await expect.poll(() => page.evaluate(middle), { intervals: [50] }).toBe('010');
  const levels = () =>
    page
      .locator('#vMeter i')
      .evaluateAll((bars) => bars.map((bar) => (bar as HTMLElement).style.getPropertyValue('--v')));
  const level = async () => Number.parseFloat((await levels())[0]!);
  // Until the meter has a value the parse gives NaN, which isn't greater than 50, so the poll goes
  // on.
  await expect.poll(level).toBeGreaterThan(50);
  // The sound goes on between the looks at its two sides.
  const [left = 0, right = 0] = (await levels()).map(Number.parseFloat);
  expect(Math.abs(left - right), 'the tone has one channel and is heard on both').toBeLessThan(3);
  await page.keyboard.press('k');
  const { time, playing } = await page.evaluate(vx);
  // On a slow day it has come to its end by itself.
  expect([playing, time > 0.9]).toEqual([false, true]);
  await page.evaluate(() => (globalThis as unknown as { __velmoran: Hook }).__velmoran.vSeek(1.2));
  await page.keyboard.press('ArrowRight');
  // One press moves the playhead by a thirtieth of a second, though the film itself has 25
  // pictures a second.
  expect((await page.evaluate(vx)).time - 1.2).toBeCloseTo(1 / 30, 3);
  await page.keyboard.press('End');
  // The first press starts from the end and the second stops it, so nothing may be playing
  // afterwards.
  await page.keyboard.press('Space');
  await page.keyboard.press('Space');
  await expect.poll(async () => (await page.evaluate(vx)).playing).toBe(false);

  // The meter has to fall to 0 first; otherwise a reading left from before would satisfy the next
  // check for sound.
  await expect.poll(level).toBe(0);
  await page.evaluate(() =>
    Object.assign((globalThis as unknown as { __velmoran: Hook }).__velmoran.VX.tracks, { v1hide: true }),
  );
  await page.evaluate(() => {
    // The promise stays pending, so no media element starts. Sound that is heard after this can't
    // depend on the elements that deliver the pictures.
    HTMLMediaElement.prototype.play = () => new Promise(() => {});
  });
  await page.keyboard.press('Home');
  await page.keyboard.press('Space');
  await expect
    .poll(level, 'hidden clips are heard, as in the file, and those whose pictures are late')
    .toBeGreaterThan(50);
  await page.locator('[data-p=volume]').evaluate((slider: HTMLInputElement) => {
    // Setting the value by script fires no event, so one is sent by hand. It is an input event
    // without a change event, as while a slider is still being dragged.
    slider.value = '0';
    slider.dispatchEvent(new Event('input', { bubbles: true }));
  });
  await expect.poll(level, 'a volume is heard while it changes').toBe(0);
});

test('a second press while the sound is prepared, and leaving the view, stop what was begun', async ({
  page,
}) => {
  await page.evaluate(() => {
    const { VX, vRefresh } = (globalThis as unknown as { __velmoran: Hook }).__velmoran;
    // Half speed makes the sound need preparation before it can start, which opens the gap that
    // the second press falls into.
    Object.assign(VX.v1[0] as Item, { speed: 0.5 });
    vRefresh();
  });
  await page.keyboard.press('Space');
  await page.keyboard.press('Space');
  // A fixed wait, because a poll for false would pass at once. A start that was held up by the
  // preparation would show itself within this time.
  await page.waitForTimeout(1500);
  expect((await page.evaluate(vx)).playing).toBe(false);
  await page.keyboard.press('Space');
  await expect.poll(async () => (await page.evaluate(vx)).playing).toBe(true);
  await page.locator('.nav [data-go=audio]').click();
  await expect.poll(async () => (await page.evaluate(vx)).playing).toBe(false);
});

test('a press on the picture selects, and its handles move, turn and size in one step each', async ({
  page,
}) => {
  await page.keyboard.press('t');
  await expect.poll(async () => (await page.evaluate(vx)).texts.length).toBe(1);
  // It fades in from here on, but nobody could write what can't be seen.
  const white = () => {
    const canvas = document.getElementById('vPrev') as HTMLCanvasElement;
    const { data } = canvas.getContext('2d')!.getImageData(0, canvas.height / 2, canvas.width, 1);
    // Counts the green part of each pixel in the middle row. The film is red at this moment, so a
    // high green comes from the white letters.
    return data.filter((part, i) => i % 4 === 1 && part > 200).length;
  };
  await expect.poll(() => page.evaluate(white)).toBeGreaterThan(10);
  const picture = (await page.locator('#vPrev').boundingBox())!;
  const centre = { x: picture.x + picture.width / 2, y: picture.y + picture.height / 2 };
  // Near the corner there is only the clip; in the centre the title lies on top of it and is
  // selected instead.
  await page.mouse.click(picture.x + 20, picture.y + 20);
  expect((await page.evaluate(vx)).sel?.kind).toBe('v1');
  await page.mouse.click(centre.x, centre.y);
  expect((await page.evaluate(vx)).sel?.kind).toBe('text');

  const steps = (await page.evaluate(vx)).undo.length;
  const drag = async (from: { x: number; y: number }, dx: number, dy: number, key?: string) => {
    await page.mouse.move(from.x, from.y);
    await page.mouse.down();
    // The stop halfway makes the gesture several moves, which must still count as one undo step.
    await page.mouse.move(from.x + dx / 2, from.y + dy / 2);
    await page.mouse.move(from.x + dx, from.y + dy);
    if (key) await page.keyboard.press(key);
    await page.mouse.up();
  };
  // Places are shares of the picture measured from its centre, so a quarter of the width gives
  // 0.25. The 3 pixels downwards are so few that the title stays on the middle line, at exactly 0.
  await drag(centre, picture.width / 4, 3);
  let [text] = (await page.evaluate(vx)).texts;
  expect(text?.xf.x).toBeCloseTo(0.25, 2);
  expect(text?.xf.y).toBe(0);
  // Escape comes while the button is still down and must put the title back where the drag found
  // it.
  await drag({ x: centre.x + picture.width / 4, y: centre.y }, 40, 40, 'Escape');
  expect((await page.evaluate(vx)).texts).toEqual([text]);
  const corner = (await page.locator('#vGzBox [data-h=s]').last().boundingBox())!;
  await drag({ x: corner.x + 5, y: corner.y + 5 }, 40, 10);
  [text] = (await page.evaluate(vx)).texts;
  expect(text?.xf.scale).toBeGreaterThan(1.05);
  // One step for the move and one for the sizing; the drag that was called off leaves none.
  expect((await page.evaluate(vx)).undo.length).toBe(steps + 2);

  // A hidden title is out of the way.
  await page.locator('[data-tk=th0]').click();
  await page.mouse.click(centre.x + picture.width / 4, centre.y);
  expect((await page.evaluate(vx)).sel?.kind).toBe('v1');
});

test('the very frame at the playhead is shown, and saved in full size', async ({ editor, page }) => {
  // Less than a frame apart, on both sides of a cut in the film.
  for (const [t, colour] of [
    [1.004, '010'],
    [0.996, '100'],
  ] as const) {
    // A picture lasts 0.04 seconds. 1.004 lies in the first green one, from 1.00 to 1.04, and
    // 0.996 in the last red one, from 0.96 to 1.00, so rounding to the nearest picture would fail
    // the second case.
    await page.evaluate((time) => (globalThis as unknown as { __velmoran: Hook }).__velmoran.vSeek(time), t);
    await expect.poll(() => page.evaluate(middle), { message: `at ${t} s` }).toBe(colour);
  }
  const file = await editor.saved(() => page.locator('#vShot').click());
  // The playhead is still at 0.996, which the name rounds to one second while the picture must
  // stay red.
  expect(file).toMatch(/Frame 0m01s\.png$/);
  expect(probe(file).streams[0]).toMatchObject({ width: 1920, height: 1080 });
  const [red, green] = pictureAt(file, 0, 1, 1);
  expect(red! - green!).toBeGreaterThan(200);
});

test('a hidden tab, which draws nothing, plays no more of a clip than was kept', async ({ page }) => {
  await page.evaluate(() => {
    const { VX, vRefresh } = (globalThis as unknown as { __velmoran: Hook }).__velmoran;
    Object.assign(VX.v1[0]!, { out: 1.5 });
    vRefresh();
    // Frame callbacks are accepted but never run, as in a hidden tab. The end at 1.5 seconds has
    // to be noticed without them, although the film itself goes on to 10.
    window.requestAnimationFrame = () => 0;
  });
  await page.locator('#vPlay').click();
  await expect.poll(async () => (await page.evaluate(vx)).playing).toBe(true);
  await expect.poll(async () => (await page.evaluate(vx)).playing).toBe(false);
  expect((await page.evaluate(vx)).time).toBe(1.5);
});

test.describe('with fingers', () => {
  test.use({ hasTouch: true, isMobile: true });

  test('two fingers size what is selected where it stands, in one step', async ({ editor, page }) => {
    await expect(page.locator('#vGzBox')).toBeVisible();
    const steps = (await page.evaluate(vx)).undo.length;
    const { x, y, width, height } = (await page.locator('#vPrev').boundingBox())!;
    // The fingers go from 60 to 120 pixels apart, so the scale doubles. The four distances make
    // one undo step.
    await editor.pinch(x + width / 2, y + height / 2, [60, 80, 100, 120]);
    await expect.poll(async () => (await page.evaluate(vx)).undo.length).toBe(steps + 1);
    const { xf } = (await page.evaluate(vx)).v1[0]!;
    expect([xf.x, xf.y]).toEqual([0, 0]);
    expect(xf.scale).toBeCloseTo(2);
  });

  test('what was chosen stays so for two fingers round it; a tap on a handle chooses what lies beneath', async ({
    editor,
    page,
  }) => {
    await page.evaluate(() => {
      const { VX, normItem, vSelect, vRefresh } = (globalThis as unknown as { __velmoran: Hook }).__velmoran;
      VX.texts.push(normItem({ id: 99, text: 'Hi', start: 0, dur: 9 }, 'text'));
      vSelect({ kind: 'text', id: 99 });
      vRefresh();
    });
    const { x, y, width, height } = (await page.locator('#vPrev').boundingBox())!;
    // The fingers start 0.4 of the width from the centre, beyond the short title and over the
    // clip. Their distance halves, so the selected title goes to 0.5 and the clip keeps 1.
    await editor.pinch(x + width / 2, y + height / 2, [0.8 * width, 0.7 * width, 0.6 * width, 0.4 * width]);
    const scales = async () => {
      const { texts, v1 } = await page.evaluate(vx);
      return [texts[0]!.xf.scale, v1[0]!.xf.scale].map((scale) => Math.round(10 * scale) / 10);
    };
    await expect.poll(scales).toEqual([0.5, 1]);
    expect((await page.evaluate(vx)).sel?.kind).toBe('text');

    await page.touchscreen.tap(x + 30, y + height - 30);
    await expect.poll(async () => (await page.evaluate(vx)).sel?.kind).toBe('v1');
    const knob = (await page.locator('#vGzBox [data-h=rot]').boundingBox())!;
    const at = { x: knob.x + knob.width / 2, y: knob.y + knob.height / 2 };
    await page.evaluate(
      (down) => {
        const { VX, vRefresh } = (globalThis as unknown as { __velmoran: Hook }).__velmoran;
        // Puts the title under the turning handle. Its place counts from the middle of the
        // picture, so a handle a quarter of the way down gives 0.25 - 0.5 = -0.25.
        VX.texts[0]!.xf.y = down;
        vRefresh();
      },
      (at.y - y) / height - 0.5,
    );
    await page.touchscreen.tap(at.x, at.y);
    await expect.poll(async () => (await page.evaluate(vx)).sel?.kind).toBe('text');
  });
});
