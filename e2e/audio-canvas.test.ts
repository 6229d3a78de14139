/** Working on the sound itself: the waveform, the ruler, the overview and the spectrogram. */
import type { Locator, Page } from '@playwright/test';
import { expect, test } from './kit';

/**
 * What the tests read of the open clip. Positions and lengths are in samples, not seconds:
 * `viewStart` is the sample at the left edge, and `spp` is how many samples one pixel across
 * stands for.
 */
interface Clip {
  ch: Float32Array[];
  sr: number;
  len: number;
  spp: number;
  viewStart: number;
  sel: { a: number; b: number } | null;
  cursor: number;
  markers: number[];
}
/**
 * Exists only in the page, so it can be used only within functions handed to `evaluate`.
 */
declare const __velmoranAudio: {
  A_(): Clip;
  setAudio(ch: Float32Array[], sr: number, name: string, options?: object): void;
};

/**
 * Low enough to keep the clip small, at 100,000 samples a channel, yet more than twice the 2000 Hz
 * of the higher tone, which it needs to be.
 */
const RATE = 10_000;

/** Ten seconds of a low and a high tone in both channels, silent from 4 to 6 s, with markers at 2 and 8 s. */
async function openTones(page: Page): Promise<void> {
  // The function runs in the page and sees none of this file's constants, so the rate is handed
  // over. The two tones together stay below 0.6, so nothing is cut off.
  await page.evaluate((rate) => {
    const tones = Float32Array.from({ length: 10 * rate }, (_, i) => {
      const wave = (hz: number) => 0.3 * Math.sin((2 * Math.PI * hz * i) / rate);
      return i >= 4 * rate && i < 6 * rate ? 0 : wave(200) + wave(2000);
    });
    const markers = [2 * rate, 8 * rate];
    // The second channel gets a copy, as with one shared array an edit to either would change
    // both.
    __velmoranAudio.setAudio([tones, tones.slice()], rate, 'Tones', {
      markers,
      mnames: { [2 * rate]: 'Hello' },
    });
  }, RATE);
}

/** In seconds, to a tenth. */
function selection(page: Page): Promise<[number, number] | null> {
  // Rounding takes up what a whole pixel is off: 30,040 samples at 10,000 a second are 30.04
  // tenths, so 3. Null stays null when nothing is selected.
  return page.evaluate(() => {
    const { sel, sr } = __velmoranAudio.A_();
    const tenth = (samples: number) => Math.round((10 * samples) / sr) / 10;
    return sel && [tenth(sel.a), tenth(sel.b)];
  });
}

const cursor = (page: Page) => page.evaluate(() => __velmoranAudio.A_().cursor / __velmoranAudio.A_().sr);

/** A point of a canvas that shows the whole clip. */
async function at(canvas: Locator, seconds: number, height = 0.5): Promise<[number, number]> {
  // Holds only while all ten seconds are in view: 7 s lies at 70 % of the width. `height` is a
  // share from the top.
  const box = (await canvas.boundingBox())!;
  return [box.x + (box.width * seconds) / 10, box.y + box.height * height];
}

async function drag(page: Page, from: [number, number], to: [number, number]): Promise<void> {
  await page.mouse.move(...from);
  await page.mouse.down();
  // Several moves on the way, as a real drag has them, instead of one jump.
  await page.mouse.move(...to, { steps: 4 });
  await page.mouse.up();
}

/** The amplitude of a tone in a stretch of the clip's first channel. */
function level(page: Page, hz: number, from: number, to: number): Promise<number> {
  // Compares the sound with a cosine and a sine of that pitch, so the phase doesn't matter. A tone
  // of amplitude 0.3 sums to 0.3 × n / 2 over n samples, and the factor 2 / n gives 0.3 back.
  // Other tones cancel out only over whole periods: 1.2 to 2.8 s holds 320 of 200 Hz and 3200 of
  // 2000 Hz.
  return page.evaluate(
    ([tone, start, end]) => {
      const { ch, sr } = __velmoranAudio.A_();
      let re = 0;
      let im = 0;
      for (let i = start! * sr; i < end! * sr; i++) {
        re += ch[0]![i]! * Math.cos((2 * Math.PI * tone! * i) / sr);
        im += ch[0]![i]! * Math.sin((2 * Math.PI * tone! * i) / sr);
      }
      return (2 * Math.hypot(re, im)) / ((end! - start!) * sr);
    },
    [hz, from, to],
  );
}

test('the mouse selects, moves the ends of a selection and puts the cursor down', async ({ editor, page }) => {
  await editor.open('audio');
  await openTones(page);
  const wave = page.locator('#wave');
  await drag(page, await at(wave, 3), await at(wave, 5));
  expect(await selection(page)).toEqual([3, 5]);
  await expect(page.locator('#fLen')).toHaveValue(/^0:0(2\.0|1\.9)/);

  await page.mouse.move(...(await at(wave, 5)));
  await expect(wave).toHaveCSS('cursor', 'ew-resize');
  // The end is pulled past the start at 3 s. The two change places, so `a` stays the smaller.
  await drag(page, await at(wave, 5), await at(wave, 1));
  expect(await selection(page)).toEqual([1, 3]);

  await page.keyboard.down('Shift');
  await page.mouse.click(...(await at(wave, 7)));
  await page.keyboard.up('Shift');
  expect(await selection(page)).toEqual([1, 7]);

  // A double click takes the stretch between the markers around it, here those at 2 and 8 s.
  await page.mouse.dblclick(...(await at(wave, 5)));
  expect(await selection(page)).toEqual([2, 8]);

  await page.mouse.click(...(await at(wave, 9)));
  expect(await selection(page)).toBeNull();
  expect(await cursor(page)).toBeCloseTo(9, 1);
});

test('wheel, fingers and overview move through the clip and keep what they hold in place', async ({
  editor,
  page,
}) => {
  await editor.open('audio');
  await openTones(page);
  const wave = page.locator('#wave');
  // Gives seconds, in spite of its name: what lies `x` pixels from the left edge of the waveform.
  const sampleAt = (x: number) =>
    page.evaluate((left) => {
      const { viewStart, spp, sr } = __velmoranAudio.A_();
      return (viewStart + left * spp) / sr;
    }, x);
  const { x: left, y: top, width } = (await wave.boundingBox())!;

  await page.mouse.move(...(await at(wave, 7)));
  await page.keyboard.down('Control');
  for (let turn = 0; turn < 4; turn++) await page.mouse.wheel(0, -120);
  await page.keyboard.up('Control');
  // With the whole clip in view, a pixel stands for 100,000 samples divided by the width. Four
  // turns have to bring that below a quarter.
  await expect.poll(() => page.evaluate(() => __velmoranAudio.A_().spp)).toBeLessThan((10 * RATE) / width / 4);
  // The pointer is at 70 % of the width, so 7 s must still lie there after zooming.
  expect(await sampleAt(width * 0.7)).toBeCloseTo(7, 1);
  const before = await sampleAt(0);
  // Without Control the wheel moves the view instead, here towards the start.
  await page.mouse.wheel(0, -100);
  await expect.poll(() => sampleAt(0)).toBeLessThan(before - 0.1);

  // Two fingers that go apart, around the same spot.
  const held = await sampleAt(300);
  const wide = await page.evaluate(() => __velmoranAudio.A_().spp);
  await editor.pinch(left + 300, top + 50, [80, 160]);
  // The fingers go from 80 to 160 pixels apart, so a pixel stands for half as many samples as
  // before.
  expect(wide / (await page.evaluate(() => __velmoranAudio.A_().spp))).toBeCloseTo(2, 1);
  expect(await sampleAt(300)).toBeCloseTo(held, 2);
  expect(await selection(page)).toBeNull();

  await drag(page, await at(page.locator('#ov'), 8), await at(page.locator('#ov'), 3));
  // The overview puts the middle of the view where the drag ends.
  expect(await sampleAt(width / 2)).toBeCloseTo(3, 1);

  // Who sees the whole clip goes on doing so, also when it gets longer again.
  await page.keyboard.press('0');
  await drag(page, await at(wave, 2.5), await at(wave, 3.5));
  await page.keyboard.press('t');
  // Trimming leaves one second, and the right edge shows its end. After undo the same edge is at
  // 10 s again, without any zooming by hand.
  await expect.poll(() => sampleAt(width)).toBeCloseTo(1, 1);
  await page.keyboard.press('Control+z');
  await expect.poll(() => sampleAt(width)).toBeCloseTo(10, 1);
});

test('a box in the spectrogram takes out one sound and leaves the others', async ({ editor, page }) => {
  await editor.open('audio');
  await openTones(page);
  const wave = page.locator('#wave');
  await page.keyboard.press('s');
  await expect(editor.toast()).toContainText('Drag a box around a sound');
  await expect(page.locator('#bSpec')).toHaveAttribute('aria-pressed', 'true');

  // Half a percent of the height is too flat for a box, so no bar may appear.
  await drag(page, await at(wave, 7, 0.3), await at(wave, 9, 0.305));
  await expect(page.locator('.specbar')).toBeHidden();
  // 2 kHz lies near the top of each lane, 200 Hz below its middle.
  await drag(page, await at(wave, 1, 0.02), await at(wave, 3, 0.2));
  const bar = page.locator('.specbar');
  await expect(bar).toContainText(/^\s*\d\.\d kHz – \d\.\d kHz|\d+ Hz – \d\.\d kHz/);
  await bar.getByText('Remove').click();
  await expect(editor.toast()).toHaveText('Sound removed');
  // Measured a little inside the box, which runs from 1 to 3 s, to keep clear of its edges. The
  // low tone at the same time and the high tone at another must both keep their 0.3.
  expect(await level(page, 2000, 1.2, 2.8)).toBeLessThan(0.001);
  expect(await level(page, 200, 1.2, 2.8)).toBeCloseTo(0.3, 2);
  expect(await level(page, 2000, 7, 8)).toBeCloseTo(0.3, 2);

  await page.locator('#toastAct').click();
  await expect.poll(() => level(page, 2000, 1.2, 2.8)).toBeCloseTo(0.3, 2);
});

test('menus offer what fits the place, and markers go by a double click', async ({ editor, page }) => {
  await editor.open('audio');
  await openTones(page);
  const wave = page.locator('#wave');
  const menu = page.getByRole('menu');
  await drag(page, await at(wave, 3), await at(wave, 5));
  await page.mouse.click(...(await at(wave, 4)), { button: 'right' });
  await expect(menu.getByText('Play selection')).toBeVisible();
  // The editor's shortcuts wait until the menu has gone.
  for (const key of ['t', 's', 'Delete']) await page.keyboard.press(key);
  await expect(menu).toBeVisible();
  // Had the keys come through, "s" would have switched the spectrogram on and "t" would have
  // trimmed the clip.
  await expect(page.locator('#bSpec')).toHaveAttribute('aria-pressed', 'false');
  expect(await selection(page)).toEqual([3, 5]);
  // Outside the selection, the right click drops it, so trimming is no longer on offer. The point
  // is close to the bottom of the waveform to see that the menu still ends 8 pixels above the edge
  // of the window, which is 900 high.
  await page.mouse.click(...(await at(wave, 9, 0.95)), { button: 'right' });
  await expect(menu.getByText('Play from here')).toBeVisible();
  await expect(menu.getByText('Trim to selection')).toBeDisabled();
  expect(await selection(page)).toBeNull();
  const box = (await menu.boundingBox())!;
  expect(box.y + box.height).toBeLessThanOrEqual(900 - 8);
  await menu.getByText('Add marker here').click();
  await expect(editor.toast()).toContainText('Marker 3 at 0:0');

  const ruler = page.locator('#ruler');
  await page.mouse.click(...(await at(ruler, 2.02)));
  // Exactly 2, though the click was at 2.02: close to a marker, the cursor jumps onto it.
  expect(await cursor(page)).toBe(2);
  await page.mouse.dblclick(...(await at(ruler, 2.02)));
  await expect(editor.toast()).toHaveText('Marker removed');
  // Two at first, a third from the menu, one removed.
  expect(await page.evaluate(() => __velmoranAudio.A_().markers.length)).toBe(2);
  await page.locator('#toastAct').click();
  expect(await page.evaluate(() => __velmoranAudio.A_().markers[0])).toBe(2 * RATE);
});

test('all of it can be done by keys', async ({ editor, page }) => {
  await editor.open('audio');
  await openTones(page);
  await page.locator('#ruler').focus();
  await page.keyboard.press('ArrowRight');
  // From the start of the clip, the arrow goes to the next marker. The cursor then stands on it,
  // which is why the menu can offer to remove it.
  expect(await cursor(page)).toBe(2);
  await page.keyboard.press('Shift+F10');
  await expect(page.getByRole('menu').getByText('Remove this marker')).toBeEnabled();
  await page.keyboard.press('Escape');

  // Gives the box its stretch of time; the arrows on the waveform then set only its pitch.
  await page.keyboard.press('Control+a');
  await page.keyboard.press('s');
  await page.locator('#wave').focus();
  await page.keyboard.press('ArrowUp');
  await expect(page.locator('.specbar')).toContainText('500 Hz – 2.0 kHz');
  for (let i = 0; i < 6; i++) await page.keyboard.press('ArrowUp');
  // Six more presses double both edges, an octave up, and the upper one stays four times the
  // lower.
  await expect(page.locator('.specbar')).toContainText('1.0 kHz – 4.0 kHz');
  await page.keyboard.press('Tab');
});

test('the waveform shows where sound is, and where it was cut off', async ({ editor, page }) => {
  await editor.open('audio');
  await openTones(page);
  await page.evaluate(() => {
    const { ch, sr } = __velmoranAudio.A_();
    const louder = ch[0]!.slice();
    // The only sample at full scale, at 7 s, since the tones never get there.
    louder[7 * sr] = 1;
    // With a single channel the one lane fills the canvas, so a height of 0.5 is its middle line.
    __velmoranAudio.setAudio([louder], sr, 'Cut off');
  });
  const colours = (seconds: number, height: number) =>
    page.evaluate(
      async ([time, share]) => {
        // The callback of one frame runs before that frame is painted; by the second, the drawing
        // of the first is done.
        await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
        const canvas = document.querySelector<HTMLCanvasElement>('#wave')!;
        // Counts in the canvas's own pixels, which `getImageData` wants and which can differ from
        // those of the page.
        const x = Math.floor((canvas.width * time!) / 10);
        const pixel = canvas.getContext('2d')!.getImageData(x, Math.round(canvas.height * share!), 1, 1);
        return [...pixel.data.subarray(0, 3)];
      },
      [seconds, height],
    );
  // The background. In the silence at 5 s it shows just above the middle line, where at 3 s there
  // is sound.
  const style = [0x15, 0x1a, 0x20];
  expect(await colours(3, 0.4)).not.toEqual(style);
  // Up to its last moment: the levels stand beside it.
  expect(await colours(9.95, 0.5)).toEqual(await colours(3, 0.5));
  expect(await colours(5, 0.4)).toEqual(style);
  // A mark at the very top of the waveform, in a colour of its own, tells of the single sample at
  // full scale.
  expect(await colours(7, 0.008)).toEqual([0xff, 0x5d, 0x4e]);
});
