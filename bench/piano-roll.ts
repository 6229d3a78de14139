/** Dragging 200 of a song's 2,000 notes, as a part of the 8 ms of script that a frame may cost. */
import type { CDPSession, Page } from '@playwright/test';
import { inEditor } from './kit/page';
import type { Bench } from './run';

const LIMIT_MS = 8;
const FRAMES = 120;

/**
 * Only a type, gone when the code runs: the page itself has to provide `__keys`.
 */
declare const __keys: { KS: typeof import('../src/music/keys/state').KS };

/** 64 bars in eight parts; 200 notes of the current one are selected, and one of them is in view at step 8. */
function fill(page: Page): Promise<void> {
  return page.evaluate(() => {
    const { KS } = __keys;
    KS.bars = 64;
    // Eight times 250 notes make the 2,000. In a part they start every 4 steps and last 3, so they
    // never overlap, and the heights run through all 24 values from 50 to 73.
    KS.parts = Array.from({ length: 8 }, (_, part) => ({
      id: part + 1,
      name: `Part ${part + 1}`,
      inst: 'piano' as const,
      mute: false,
      vol: 0.8,
      notes: Array.from({ length: 250 }, (_, i) => ({
        p: 50 + ((i * 7 + part) % 24),
        s: 8 + i * 4,
        l: 3,
        v: 0.8,
      })),
    }));
    KS.nextId = 9;
    KS.cur = 0;
    KS.undo = [];
    // The set holds the very note objects of the first part, not copies.
    KS.sel = new Set(KS.parts[0]!.notes.slice(0, 200));
    // Leaves the piano roll, so that `run` can enter it again with the new song. Only the hash
    // changes on the way, so the page isn't loaded anew and `KS` keeps what was put in.
    location.hash = 'audio';
  });
}

/**
 * A running total, which the browser gives in seconds; only the difference of two readings says
 * anything.
 */
async function scriptMs(session: CDPSession): Promise<number> {
  const { metrics } = await session.send('Performance.getMetrics');
  return 1000 * (metrics.find(({ name }) => name === 'ScriptDuration')?.value ?? 0);
}

/** Where the first note lies in the window. */
function firstNote(page: Page): Promise<{ x: number; y: number }> {
  return page.evaluate(() => {
    const { KS } = __keys;
    const scroll = document.getElementById('ksScroll')!;
    scroll.scrollTo(0, (KS.hi - 62) * KS.rowH - 200);
    const box = document.getElementById('ksGrid')!.getBoundingClientRect();
    const { p, s } = KS.parts[0]!.notes[0]!;
    // One step into a note of three steps and half way down its row, so the press lands inside the
    // note and away from its ends.
    return {
      x: box.left + (s + 1) * KS.cellW,
      y: box.top - scroll.scrollTop + (KS.hi - p + 0.5) * KS.rowH,
    };
  });
}

function run(): Promise<void> {
  return inEditor(async (page) => {
    await page.goto('/#keys');
    await page.locator('#ksGrid').waitFor();
    await fill(page);
    await page.locator('#view-audio').waitFor();
    await page.goto('/#keys');
    await page.locator('#ksGrid').waitFor();
    const session = await page.context().newCDPSession(page);
    // The processor's time: other work on the machine doesn't count.
    await session.send('Performance.enable', { timeDomain: 'threadTicks' });
    // The order matters: the clicks on the zoom last, so the usual scale has to come first.
    for (const [name, clicks] of [
      ['usual scale', 0],
      ['smallest scale', 4],
    ] as const) {
      for (let i = 0; i < clicks; i++) await page.locator('#ksZout').click();
      const { x, y } = await firstNote(page);
      await page.mouse.move(x, y);
      await page.mouse.down();
      // Begins the drag before the first reading, so that its start isn't counted as part of a
      // frame.
      await page.mouse.move(x + 10, y);
      const before = await scriptMs(session);
      // Goes up to 236 pixels right and 76 down, then jumps back, so from the second move on the
      // pointer always changes its place.
      for (let i = 0; i < FRAMES; i++) await page.mouse.move(x + 10 + (i % 60) * 4, y + (i % 20) * 4);
      const ms = ((await scriptMs(session)) - before) / FRAMES;
      // The last selected note began at step 804. It is looked at while the button is still down,
      // before Escape. If the press had missed the notes, the moves would cost little and look
      // like a good result.
      const moved = await page.evaluate(() => __keys.KS.parts[0]!.notes[199]!.s !== 8 + 199 * 4);
      if (!moved) throw new Error('The notes were not dragged.');
      await page.keyboard.press('Escape');
      await page.mouse.up();
      console.log(`  ${name}: ${ms.toFixed(1)} ms a frame, ${(ms / LIMIT_MS).toFixed(2)} of the limit`);
    }
  });
}

export default { name: 'Dragging 200 of 2,000 notes in the piano roll', run } satisfies Bench;
