/*
 * Drives the practice tools through their buttons and looks behind them where the screen can't
 * tell enough. The beat is rendered offline to measure its length and peak, and must outlive a
 * reload. For the metronome, the browser's oscillator start is wrapped before the page loads, so
 * that planned and actual times can be compared. The tuner only has to be back at its start button
 * after being left.
 */
import type { MX as Mix } from '../src/audio/mix';
import { expect, test } from './kit';

declare const __velmoran: { MX: typeof Mix; bmRender_offline(bars: number): Promise<Float32Array[]> };
declare const __times: { at: number; now: number }[];

test('a beat is drawn, heard, and goes to the multitrack; it is there again after a reload', async ({
  editor,
  page,
}) => {
  await editor.open('beats');
  await page.locator('#bmPreset').selectOption('Disco');
  // The exact name matches the cell only while it is off, since "on" or "accent" is added to the
  // name otherwise. Enter on the accent therefore has to switch the step off before this locator
  // finds it again, and a right click then goes from off straight to accent.
  const cell = page.getByRole('button', { name: 'Clap step 5', exact: true });
  await cell.click();
  await page.getByRole('button', { name: 'Clap step 5 on' }).click({ button: 'right' });
  await page.getByRole('button', { name: 'Clap step 5 accent' }).press('Enter');
  await cell.click({ button: 'right' });
  await expect(page.getByRole('button', { name: 'Clap step 5 accent' })).toBeVisible();
  // As long as four bars at 118 BPM, to the sample, and never beyond full scale.
  const [length, peak] = await page.evaluate(async () => {
    const [left = new Float32Array()] = await __velmoran.bmRender_offline(4);
    return [left.length, left.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0)];
  });
  expect(length).toBe(Math.round((16 * 60 * 48_000) / 118));
  expect(peak).toBeLessThan(0.9);
  await page.locator('#view-beats .filebar [data-stsend]').click();
  await page.getByRole('button', { name: 'Send to Multitrack' }).click();
  await expect(editor.toast()).toHaveText('Added to the multitrack.');
  expect(await page.evaluate(() => __velmoran.MX.tracks.length)).toBe(1);
  await editor.open('beats');
  await editor.reload();
  await expect(page.getByRole('button', { name: 'Clap step 5 accent' })).toBeVisible();
});

test('the metronome stays steady while the page is busy, and catches up without a heap of clicks', async ({
  editor,
  page,
}) => {
  await page.addInitScript(() => {
    const times: { at: number; now: number }[] = [];
    Object.assign(globalThis, { __times: times });
    const { start } = OscillatorNode.prototype;
    OscillatorNode.prototype.start = function (at = 0) {
      times.push({ at, now: this.context.currentTime });
      start.call(this, at);
    };
  });
  await editor.open('metro');
  await page.locator('#mtSub').selectOption('Sixteenth notes');
  await page.locator('#mtPlay').click();
  await page.evaluate(async () => {
    const stall = async (ms: number) => {
      // Spinning blocks the main thread as heavy work would. The timeout after it lets waiting
      // timers run once before the next stall.
      const until = performance.now() + ms;
      while (performance.now() < until);
      await new Promise((resolve) => setTimeout(resolve));
    };
    while (__times.length < 24) await stall(50);
    // At 0.15 s a step, this silence is ten steps long, so a scheduler that made up for what it
    // missed would start about ten late clicks at once.
    await stall(1500);
    while (__times.length < 30) await stall(50);
  });
  const times = await page.evaluate(() => __times);
  const step = 60 / 100 / 4;
  for (const { at, now } of times) {
    const steps = (at - times[0]!.at) / step;
    expect(steps).toBeCloseTo(Math.round(steps), 4);
    // Clicks may lag behind the audio clock by less than one step, 0.15 s; older ones have to be
    // skipped, not played late.
    expect(now - at).toBeLessThan(step);
  }
});

test('the tuner lets go of the microphone when it is left', async ({ editor, page }) => {
  await editor.open('tuner');
  await page.locator('#tnStart').click();
  await expect(page.locator('#tnBox')).toHaveClass(/live/);
  await page.locator('#view-tuner .subtabs').getByText('Metronome').click();
  await page.locator('#view-metro .subtabs').getByText('Tuner').click();
  await expect(page.locator('#tnStart')).toHaveText('Start tuner');
});
