/*
 * Drives the music view with a generated song whose tempo, key and length are known, so that each
 * result can be worked out beforehand. The song is picked as a file, analysed, looped, slowed down
 * and sent to the audio editor, while the app's state is read through a global in the page.
 * Waiting for the facts to appear comes before any playing or dragging, because they show that the
 * song has been read.
 */
import type { A as Clip } from '../src/audio/editor';
import type { SG as Song } from '../src/music/song/state';
import { expect, test, wav } from './kit';

/**
 * Typed from the sources themselves, so a renamed field shows up when types are checked.
 */
declare const __velmoran: {
  A: typeof Clip;
  SG: typeof Song;
  detectPitch(x: Float32Array, rate: number): { freq: number } | null;
};

const RATE = 44_100;
/**
 * Half a second in samples, 22,050, which makes 120 beats a minute.
 */
const BEAT = RATE / 2;

/** Drums at 120 BPM and a C major chord. */
function song(): string {
  const sound = Float32Array.from({ length: 12 * RATE }, (_, i) => {
    const chord = [261.63, 329.63, 392].reduce(
      (sum, pitch) => sum + Math.sin((2 * Math.PI * pitch * i) / RATE),
      0,
    );
    // Starts again at 0 on each beat, so every beat is a fresh 90 Hz thump that fades within a
    // fraction of a second.
    const since = i % BEAT;
    // The three chord notes add up to 0.15 at most and the drum to 0.6, so the sum stays below
    // full scale.
    return 0.05 * chord + 0.6 * Math.exp(-since / 1500) * Math.sin((2 * Math.PI * 90 * since) / RATE);
  });
  return wav('song.wav', [sound, sound]);
}

test('a song tells its tempo and key, is looped on the beat, and leaves slower and higher', async ({
  editor,
  page,
}) => {
  await editor.open('music');
  await editor.pick(() => page.locator('#sgOpenB').click(), song());
  await expect(page.locator('#sgFacts')).toContainText('C major');
  await expect(page.locator('#sgFacts')).toContainText('120');

  const wave = page.locator('#sgWave');
  const { x, y, width } = (await wave.boundingBox())!;
  // Sharp: a pixel of its own for each of the screen's.
  await expect(wave).toHaveJSProperty('width', Math.round(width));
  // The wave shows all 12 seconds across its width, so second 6 is in the middle.
  const at = (seconds: number) => [x + (seconds / 12) * width, y + 50] as const;
  // Both ends are put 0.05 seconds off a beat on purpose. Beats lie half a second apart, so the
  // part must snap to 2.0 and 4.0.
  await page.mouse.move(...at(2.05));
  await page.mouse.down();
  await page.mouse.move(...at(3.95), { steps: 4 });
  await page.mouse.up();
  await expect(page.locator('#sgPart')).toHaveText('0:02.0 – 0:04.0');

  await page.locator('#sgSpeeds').getByText('75%').click();
  await page.locator('#sgPlay').click();
  // A part that comes round is still inside after more than its own length.
  await expect.poll(() => page.evaluate(() => __velmoran.SG.playing)).toBe(true);
  // Seeing 3.5 first and 2.5 afterwards is only possible if playback went back to the start of the
  // part.
  await page.waitForFunction(() => document.getElementById('sgTc')?.textContent?.startsWith('0:03.5'));
  await page.waitForFunction(() => document.getElementById('sgTc')?.textContent?.startsWith('0:02.5'));
  // By hand, slower than the view is drawn.
  const key = page.locator('#sgSemis');
  const slider = (await key.boundingBox())!;
  await page.mouse.move(slider.x + slider.width / 2, slider.y + slider.height / 2);
  await page.mouse.down();
  await page.mouse.move(slider.x + 0.67 * slider.width, slider.y + slider.height / 2);
  // Lets two frames be drawn while the button is still down, so a redraw in the middle of the drag
  // must not put the slider back.
  await page.evaluate(() => new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done))));
  await page.mouse.up();
  await expect(page.locator('#sgSemis-o')).toHaveText('+2');

  await page.locator('#view-music .filebar [data-stsend]').click();
  await page.getByRole('button', { name: 'Send to Audio editor' }).click();
  await expect(editor.toast()).toHaveText('Opened in the audio editor.');
  const clip = await page.evaluate(() => {
    const { ch, sr, name } = __velmoran.A;
    return { name, seconds: ch![0]!.length / sr };
  });
  expect(clip.name).toMatch(/song$/);
  // The whole song is sent, not just the part: 12 seconds at 75% last 12 / 0.75 = 16. The higher
  // key must not alter that length.
  expect(clip.seconds).toBeCloseTo(16, 1);
});

test('a song plays on from where somebody goes', async ({ editor, page }) => {
  await editor.open('music');
  await editor.pick(() => page.locator('#sgOpenB').click(), song());
  await expect(page.locator('#sgFacts')).toContainText('120');
  await page.locator('#sgPlay').click();
  await expect.poll(() => page.evaluate(() => __velmoran.SG.playing)).toBe(true);
  // Key after key, as when one is held down.
  await page.locator('#sgWave').focus();
  for (let i = 0; i < 10; i++) await page.keyboard.press('ArrowRight');
  // Cuts the seconds out of the time, so 0:06.5 gives 6.5. While there is no text the result is
  // NaN, which is never above 6, and the wait goes on.
  await page.waitForFunction(() => Number(document.getElementById('sgTc')?.textContent?.slice(2, 6)) > 6);
  expect(await page.evaluate(() => __velmoran.SG.playing)).toBe(true);
});

test('a file that is no song is told by its name', async ({ editor, page }) => {
  await editor.open('music');
  // Name and type both claim MP3, so the message can only come from looking at the bytes.
  await editor.pick(() => page.locator('#sgOpenB').click(), {
    name: 'notes.mp3',
    mimeType: 'audio/mpeg',
    buffer: Buffer.from('no sound'),
  });
  await expect(editor.toast()).toHaveText('“notes.mp3” is text, not sound.');
  await expect(page.locator('#sgEmpty')).toBeVisible();
});
