/**
 * Dragging one of a thousand items on the timeline, as a part of the 8 ms of script that a frame may cost; beside it
 * the least that any page can do: moving a single box by hand among as many.
 */
import type { CDPSession, Page } from '@playwright/test';
import { inEditor } from './kit/page';
import type { Bench } from './run';

const LIMIT_MS = 8;
const FRAMES = 120;
const KINDS = { text: 'a caption', ovl: 'an overlay', audio: 'a sound', v1: 'a main-track clip' };

declare const __velmoran: typeof import('../src/video/core');

/** 300 photos, 500 captions, 100 overlays, 100 sounds. */
function fill(page: Page): Promise<void> {
  return page.evaluate(async () => {
    const { VX, normItem, vRefresh } = __velmoran;
    const canvas = new OffscreenCanvas(64, 36);
    canvas.getContext('2d')?.fillRect(0, 0, 64, 36);
    const url = URL.createObjectURL(await canvas.convertToBlob());
    const file = new File([], 'none');
    const common = { file, url, hasAudio: false, width: 64, height: 36, duration: 36_000 };
    const strip = [{ t: 0, url }];
    const bitmap = await createImageBitmap(canvas);
    VX.media.set(1, { ...common, id: 1, name: 'Photo', kind: 'image', strip, bitmap });
    const peaks = Float32Array.from({ length: 6000 }, (_, i) => Math.abs(Math.sin(i / 9)));
    VX.media.set(2, { ...common, id: 2, name: 'Song', kind: 'audio', duration: 60, peaks });
    VX.nextId = 10;
    const each = (count: number, add: (i: number, id: number) => void) => {
      for (let i = 0; i < count; i++) add(i, VX.nextId++);
    };
    each(300, (_, id) => VX.v1.push(normItem({ id, mediaId: 1, in: 0, out: 3 }, 'v1')));
    each(500, (i, id) =>
      VX.texts.push(normItem({ id, text: `Caption ${i}`, start: i * 1.8, dur: 1.7 }, 'text')),
    );
    each(100, (i, id) =>
      VX.ovl.push(normItem({ id, mediaId: 1, in: 0, out: 5, start: i * 9, lane: i % 2 }, 'ovl')),
    );
    each(100, (i, id) =>
      VX.audio.push(normItem({ id, mediaId: 2, in: 0, out: 15, start: i * 9, lane: i % 2 }, 'audio')),
    );
    vRefresh();
  });
}

async function scriptMs(session: CDPSession): Promise<number> {
  const { metrics } = await session.send('Performance.getMetrics');
  return 1000 * (metrics.find(({ name }) => name === 'ScriptDuration')?.value ?? 0);
}

/** A point on an item of this kind that is in view, away from its name and its edges. */
async function pointOn(page: Page, kind: string): Promise<{ x: number; y: number }> {
  const item = page.locator(`.vrow[data-kind=${kind}] .vitem`).nth(1);
  await item.scrollIntoViewIfNeeded();
  const box = await item.boundingBox();
  if (!box) throw new Error(`No item of the kind "${kind}" is in view.`);
  return { x: box.x + box.width / 2, y: box.y + box.height - 6 };
}

/** Script per frame while the pointer moves, one event for each frame. */
async function drag(page: Page, session: CDPSession, kind: string): Promise<number> {
  const { x, y } = await pointOn(page, kind);
  await page.mouse.move(x, y);
  await page.mouse.down();
  await page.mouse.move(x + 10, y);
  const before = await scriptMs(session);
  for (let i = 0; i < FRAMES; i++) await page.mouse.move(x + 10 + (i % 60) * 2, y);
  const took = (await scriptMs(session)) - before;
  await page.keyboard.press('Escape');
  await page.mouse.up();
  return took / FRAMES;
}

/** One box among a thousand, moved by a listener that does nothing else. */
async function plainDrag(page: Page, session: CDPSession): Promise<number> {
  await page.evaluate(() => {
    const boxes = Array.from({ length: 1000 }, () => document.createElement('div'));
    document.body.replaceChildren(...boxes);
    addEventListener('pointermove', ({ clientX }) => {
      boxes[0]!.style.marginLeft = `${clientX}px`;
    });
  });
  const before = await scriptMs(session);
  for (let i = 0; i < FRAMES; i++) await page.mouse.move(100 + i * 2, 300);
  return ((await scriptMs(session)) - before) / FRAMES;
}

function run(): Promise<void> {
  return inEditor(async (page) => {
    await page.goto('/#video');
    await page.locator('#vInner .vrow').first().waitFor();
    await fill(page);
    const session = await page.context().newCDPSession(page);
    // The processor's time: other work on the machine doesn't count.
    await session.send('Performance.enable', { timeDomain: 'threadTicks' });
    for (const [name, zoom] of [
      ['usual scale', () => Promise.resolve()],
      ['all 15 minutes in view', () => page.locator('#vZfit').click()],
    ] as const) {
      await zoom();
      for (const [kind, what] of Object.entries(KINDS)) {
        const ms = await drag(page, session, kind);
        console.log(
          `  ${name}, ${what}: ${ms.toFixed(1)} ms a frame, ${(ms / LIMIT_MS).toFixed(2)} of the limit`,
        );
      }
    }
    await page.evaluate(() => __velmoran.vSetSel(__velmoran.VX.texts.map(({ id }) => ({ kind: 'text', id }))));
    const all = await drag(page, session, 'text');
    console.log(
      `  500 captions together: ${all.toFixed(1)} ms a frame, ${(all / LIMIT_MS).toFixed(2)} of the limit`,
    );
    console.log(`  a bare box among a thousand: ${(await plainDrag(page, session)).toFixed(1)} ms`);
  });
}

export default { name: 'Dragging one of 1,000 items on the timeline', run } satisfies Bench;
