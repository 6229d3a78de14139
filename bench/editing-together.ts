/** Five people in one design: what that costs the one who drags, and how soon the others see it. */
import { chromium, type Page } from '@playwright/test';
import { WebSocket } from 'ws';
import { findBrowser } from '../scripts/browser.mjs';
import { inEditor } from './kit/page';
import type { Bench } from './run';

const LAYERS = 300;
const FRAMES = 150;
const FRIENDS = 4;
/**
 * About 17 messages a second from each friend, 67 from the four together.
 */
const CURSOR_MS = 60;
const ROUNDS = 6;
const CHANGES = 20;

/**
 * Source text that is called inside the page, with the number of layers put in by run. The three
 * kinds take turns: the first layer is a text and the last of 300 a heart with a shadow, which is
 * the one that drag moves.
 */
const FILL = `async (count) => {
  const { imStartDoc, IM, imDraw } = __velmoranImage;
  await imStartDoc(2400, 1800, 'Poster');
  const kinds = [
    { type: 'text', text: 'Some words of text', size: 30, color: '#111111' },
    { type: 'shape', kind: 'star', fill: { a: '#ff9966', b: '#6699ff' } },
    { type: 'shape', kind: 'heart', fill: '#22c55e', shadow: { x: 0, y: 5, b: 9, c: '#000000' } },
  ];
  IM.doc.layers = Array.from({ length: count }, (_, i) => ({
    id: 'l' + i, name: 'Layer ' + i, x: (i * 97) % 2200, y: (i * 61) % 1650, w: 200, h: 150, ...kinds[i % 3],
  }));
  imDraw();
}`;

/**
 * Sends the events from within the page, one for each animation frame, so that no message from the
 * test runner comes between. The pointer stays within 60 pixels sideways and 40 up or down of its
 * start.
 */
const MOVE = `async ({ x, y }, frames) => {
  const canvas = document.querySelector('#imCanvas');
  for (let i = 1; i <= frames; i++) {
    const [clientX, clientY] = [x + 60 * Math.sin(i / 9), y + 40 * Math.sin(i / 7)];
    canvas.dispatchEvent(new PointerEvent('pointermove', { pointerId: 1, clientX, clientY, bubbles: true }));
    await new Promise((resolve) => requestAnimationFrame(resolve));
  }
}`;

/** Drags the topmost layer to and fro, one movement a frame; answers the script's time in milliseconds a frame. */
async function drag(page: Page): Promise<number> {
  // Always from the same place, and with nothing left to save from before.
  const at = await page.evaluate<{ x: number; y: number }>(`(async () => {
    const { IM, imSaveNow } = __velmoranImage;
    const layer = Object.assign(IM.doc.layers.at(-1), { x: 1100, y: 825 });
    await imSaveNow();
    const { left, top } = document.querySelector('#imCanvas').getBoundingClientRect();
    return { x: left + IM.ox + (layer.x + layer.w / 2) * IM.z, y: top + IM.oy + (layer.y + layer.h / 2) * IM.z };
  })()`);
  const tools = await page.context().newCDPSession(page);
  // Counts the processor time of the thread instead of the time on the clock, so waiting for the
  // next frame adds nothing.
  await tools.send('Performance.enable', { timeDomain: 'threadTicks' });
  const read = async () => {
    const { metrics } = await tools.send('Performance.getMetrics');
    // The metric is a running total in seconds, so a result is the difference of two readings,
    // here in milliseconds.
    return 1000 * metrics.find(({ name }) => name === 'ScriptDuration')!.value;
  };
  await page.mouse.move(at.x, at.y);
  await page.mouse.down();
  // A first movement with the button held, before the first reading, so that beginning the drag
  // does not count.
  await page.mouse.move(at.x + 20, at.y);
  const before = await read();
  await page.evaluate(`(${MOVE})(${JSON.stringify(at)}, ${FRAMES})`);
  const script = (await read()) - before;
  // Back to where the button went down, so that the layer ends where it began.
  await page.mouse.move(at.x, at.y);
  await page.mouse.up();
  await tools.detach();
  return script / FRAMES;
}

/** People who move their pointers all the time. Their own browsers would take the processor from the one that counts. */
function company(site: string, code: string): () => void {
  const sockets = Array.from({ length: FRIENDS }, () => {
    // Only the first match is replaced, which turns http into ws and https into wss.
    const address = `${site.replace('http', 'ws')}/api/live/${code}?packed`;
    // Outside a browser, no origin is sent unless it is given here.
    return new WebSocket(address, { headers: { Origin: site } });
  });
  let step = 0;
  const timer = setInterval(() => {
    step++;
    for (const [i, socket] of sockets.entries()) {
      // Each friend keeps to an area and a layer of its own: number 2 swings between 700 and 1300
      // and selects l2. None of them has the layer that is being dragged.
      const at = { x: 500 * i + 200 * Math.sin(step / 9), y: 900, sel: [`l${i}`], page: 0 };
      const cursor = { t: 'cur', id: `friend${i}`, name: `Friend ${i}`, color: '#22c55e', ...at };
      // Sending while a socket is still connecting would throw, so such a friend skips this turn.
      if (socket.readyState === WebSocket.OPEN) socket.send(JSON.stringify(cursor));
    }
  }, CURSOR_MS);
  return () => {
    clearInterval(timer);
    for (const socket of sockets) socket.close();
  };
}

/**
 * Runs in the page by itself, so it can use nothing from this module. The empty object is needed
 * because the in operator throws on undefined.
 */
const isReady = () => 'imShareStart' in ((window as { __velmoranImage?: object }).__velmoranImage ?? {});
const isLive = () => document.querySelector('#imShareB')?.textContent === 'Live';

const run = () =>
  inEditor(async (page) => {
    await page.goto('/#image');
    await page.waitForFunction(isReady);
    await page.evaluate(`(${FILL})(${LAYERS})`);
    const code = await page.evaluate<string>('__velmoranImage.imShareStart()');
    await page.waitForFunction(isLive);
    const site = new URL(page.url()).origin;
    const leave = company(site, code);
    // Timing starts only when all four friends are shown, or the first round would measure less
    // company.
    await page.waitForFunction((count) => document.querySelectorAll('#imPeers i').length === count, FRIENDS);
    // By turns, since other programs come and go.
    const times = { alone: Number.POSITIVE_INFINITY, together: Number.POSITIVE_INFINITY };
    for (let i = 0; i < ROUNDS; i++) {
      times.together = Math.min(times.together, await drag(page));
      // Takes only this page out of the room. The friends go on sending to the server, so their
      // load on the machine is the same in both measurements.
      await page.evaluate('delete __velmoranImage.IM.doc.room');
      await page.waitForFunction(() => document.querySelector('#imShareB')?.textContent === 'Share');
      times.alone = Math.min(times.alone, await drag(page));
      // Returns to the same room by its code; the wait below keeps the next drag from starting
      // before the connection stands.
      await page.evaluate(`__velmoranImage.IM.doc.room = '${code}', __velmoranImage.imConnect('${code}')`);
      await page.waitForFunction(isLive);
    }
    leave();
    const { alone, together } = times;

    // A browser of its own, so that the one who watches shares no process with the one who edits.
    const others = await chromium.launch({ executablePath: findBrowser({ headless: true }) });
    const friend = await others.newPage();
    await friend.goto(`${site}/?edit=${code}#image`);
    await friend.waitForFunction(isLive);
    const delays: number[] = [];
    // The arrow key moves what is selected, and the friend watches the place of this same layer,
    // the first in the list.
    await page.evaluate(`__velmoranImage.IM.sel = ['l0']`);
    for (let i = 0; i < CHANGES; i++) {
      // Not awaited here, since it resolves only after the key press below has arrived at the
      // friend's.
      const seen = friend.evaluate<number>(`new Promise((resolve) => {
        const place = () => __velmoranImage.IM.doc.layers[0].x;
        const before = place();
        const look = () => (place() === before ? setTimeout(look, 2) : resolve(Date.now()));
        look();
      })`);
      // The friend's page answers with Date.now too. Both read the clock of one machine, while
      // performance.now counts from a different start in each process.
      const made = Date.now();
      await page.keyboard.press('ArrowRight');
      delays.push((await seen) - made);
    }
    await others.close();
    // Without a comparison function, the numbers would be sorted as text, with 100 before 20.
    delays.sort((a, b) => a - b);
    console.log(`  dragging one of ${LAYERS} layers: ${alone.toFixed(2)} ms of script a frame alone,`);
    console.log(
      `    ${together.toFixed(2)} ms with ${FRIENDS} others: ${(100 * (together / alone - 1)).toFixed(0)} % more`,
    );
    // Of 20 sorted delays, index 10 is the upper of the two in the middle, and the last is the
    // longest.
    console.log(
      `  a change shows at somebody else's after ${delays[CHANGES / 2]} ms, at most ${delays.at(-1)} ms`,
    );
  });

export default { name: 'Editing together', run } satisfies Bench;
