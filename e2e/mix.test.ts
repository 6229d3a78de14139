import type { Page } from '@playwright/test';
import { expect, test, wav } from './kit';

const RATE = 44_100;

function tone(frequency: number, seconds: number, rate = RATE, level = 0.25): Float32Array {
  return Float32Array.from({ length: seconds * rate }, (_, i) =>
    level * Math.sin((2 * Math.PI * frequency * i) / rate),
  );
}

/** How loud one frequency is between two times, relative to the tones above, in dB. */
function levelOf(sound: Float32Array, frequency: number, from: number, to: number, rate = RATE): number {
  let real = 0;
  let imaginary = 0;
  const start = Math.round(from * rate);
  const end = Math.round(to * rate);
  for (let i = start; i < end; i++) {
    const angle = (2 * Math.PI * frequency * i) / rate;
    real += sound[i]! * Math.cos(angle);
    imaginary += sound[i]! * Math.sin(angle);
  }
  return 20 * Math.log10((2 * Math.hypot(real, imaginary)) / (end - start) / 0.25 + 1e-9);
}

/** What the mix sounds like, left and right. */
async function mixdown(page: Page): Promise<Float32Array[]> {
  const texts = await page.evaluate(async () => {
    const hooks = (globalThis as unknown as { __velmoranAudio: { mxMixdown(): Promise<Float32Array[]> } })
      .__velmoranAudio;
    const channels = await hooks.mxMixdown();
    return Promise.all(
      channels.map(
        (channel) =>
          new Promise<string>((resolve) => {
            const reader = new FileReader();
            reader.onload = () => resolve(String(reader.result).split(',')[1] ?? '');
            reader.readAsDataURL(new Blob([channel as Float32Array<ArrayBuffer>]));
          }),
      ),
    );
  });
  return texts.map((text) => new Float32Array(Uint8Array.from(Buffer.from(text, 'base64')).buffer));
}

/** How many tracks of the mix are in the store. */
function savedTracks(page: Page): Promise<number> {
  return page.evaluate(async () => {
    const hooks = globalThis as unknown as {
      __velmoran: { Store: { get(key: string): Promise<{ tracks: unknown[] } | undefined> } };
    };
    return (await hooks.__velmoran.Store.get('mix'))?.tracks.length ?? 0;
  });
}

/** Moves a slider of a track as a drag does. */
async function slide(page: Page, row: number, key: 'gain' | 'pan', value: number): Promise<void> {
  await page.locator(`.mrow >> nth=${row} >> [data-k=${key}]`).fill(String(value));
}

async function chooseInMenu(page: Page, row: number, label: string): Promise<void> {
  await page.locator(`.mrow >> nth=${row} >> [data-k=more]`).click();
  await page.getByRole('menuitem', { name: label }).click();
}

test('four tracks of several rates are mixed with their volumes and places, and are back after a reload', async ({
  editor,
  page,
}) => {
  await editor.open('mix');
  await editor.pick(
    () => page.click('#meAdd'),
    [
      wav('low.wav', [tone(300, 3)]),
      wav('middle.wav', [tone(1000, 3, 48_000)], 48_000),
      wav('both.wav', [tone(2000, 3), tone(2000, 3)]),
      wav('muted.wav', [tone(5000, 4)]),
    ],
  );
  await expect(page.locator('#mMeta')).toHaveText('4 tracks · 0:04.000');
  await slide(page, 1, 'pan', -1);
  await slide(page, 2, 'gain', 3);
  await page.locator('.mrow >> nth=3 >> [data-k=mute]').click();
  await expect(page.locator('.mrow >> nth=1 >> output >> nth=1')).toHaveText('L100');

  // New sounds take a moment to be stored; what changes after that is kept even if the page closes at once.
  await expect.poll(() => savedTracks(page)).toBe(4);
  await slide(page, 0, 'gain', -6);
  const check = async () => {
    const [left, right] = await mixdown(page);
    expect(left).toHaveLength(4 * RATE);
    // A mono track in the middle goes to both sides 3 dB lower.
    expect(levelOf(left!, 300, 1, 2)).toBeCloseTo(-9.01, 1);
    expect(levelOf(right!, 300, 1, 2)).toBeCloseTo(-9.01, 1);
    expect(levelOf(left!, 1000, 1, 2)).toBeCloseTo(0, 1);
    expect(levelOf(right!, 1000, 1, 2)).toBeLessThan(-80);
    expect(levelOf(left!, 2000, 1, 2)).toBeCloseTo(3, 1);
    expect(levelOf(left!, 5000, 1, 2)).toBeLessThan(-80);
  };
  await page.reload();
  await expect(page.locator('#mMeta')).toHaveText('4 tracks · 0:04.000');
  await check();
});
