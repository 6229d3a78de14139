/**
 * Opening an hour of stereo sound, then moving through it: how long the page stops answering. ffmpeg draws a
 * picture of the same file.
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from '@playwright/test';
import { inEditor } from './kit/page';
import type { Bench } from './run';

const RATE = 44_100;
/**
 * At 44,100 a second this makes 158,760,000 samples a channel, the exact length that opening waits
 * for.
 */
const SECONDS = 3600;
/** Longer stops are felt. */
const LIMIT_MS = 50;

declare const __velmoran: { A: { len: number; spp: number; viewStart: number; sr: number } };
declare const __velmoranAudio: { render(): void; toggleSpec(): void };
/** Times in ms since the page last answered, newest last. */
declare let stops: number[];

/** Runs something and tells how long the page took no notice of anything. */
async function watch(page: Page, name: string, work: () => Promise<unknown>): Promise<number> {
  // Empties the list that the timer in `run` fills, so that timer must be going first. What is
  // found afterwards belongs to this work alone.
  await page.evaluate(() => {
    stops = [];
  });
  const began = performance.now();
  await work();
  const took = performance.now() - began;
  const found = await page.evaluate(() => stops);
  // The 0 covers an empty list, for which `Math.max` would give minus infinity. A longest stop of
  // 120 ms prints as 2.4 of the limit.
  const longest = Math.max(0, ...found);
  const over = found.filter((stop) => stop > 50).length;
  console.log(
    `  ${name}: longest stop ${longest.toFixed(0)} ms, ${(longest / LIMIT_MS).toFixed(1)} of the limit; ${over} over it in ${(took / 1000).toFixed(1)} s`,
  );
  return took;
}

/** Changes the view on each frame, as a hand on the wheel does. */
function move(page: Page, way: 'scroll' | 'zoom'): Promise<void> {
  return page.evaluate(async (kind) => {
    const { A } = __velmoran;
    const width = document.querySelector('#wave')!.clientWidth;
    for (let i = 0; i < 120; i++) {
      if (kind === 'zoom') {
        // Starts with the whole clip across the width and takes 15 % off with each frame. An hour
        // on 1200 pixels begins at 132,300 samples a pixel and reaches the floor of 0.05 after
        // about 91 frames; the rest draw at that closest zoom. The next line keeps the middle of
        // the clip in the middle of the view.
        A.spp = Math.max(0.05, (A.len / width) * 0.85 ** i);
        A.viewStart = Math.max(0, A.len / 2 - (A.spp * width) / 2);
      } else {
        // One minute fills the width, and each frame goes on by 20 seconds. The last begins at
        // 2380 s, so the view stays within the hour.
        A.spp = (60 * A.sr) / width;
        A.viewStart = i * 20 * A.sr;
      }
      __velmoranAudio.render();
      await new Promise(requestAnimationFrame);
    }
  }, way);
}

function run(): Promise<void> {
  const folder = mkdtempSync(join(tmpdir(), 'long-clip-'));
  const file = join(folder, 'hour.wav');
  const tone = `aevalsrc='sin(t*2)*sin(900*t)|sin(t*3)*sin(1400*t)':s=${RATE}:d=60`;
  execFileSync('ffmpeg', ['-v', 'error', '-f', 'lavfi', '-i', tone, join(folder, 'minute.wav')]);
  // 59 repeats after the first play make 60 minutes, copied without coding anew.
  const repeat = ['-stream_loop', '59', '-i', join(folder, 'minute.wav'), '-c', 'copy', file];
  execFileSync('ffmpeg', ['-v', 'error', ...repeat]);

  // Timed before the browser starts, so that the two don't compete for the processor.
  const began = performance.now();
  const picture = ['-i', file, '-filter_complex', 'showwavespic=s=1200x600', '-frames:v', '1'];
  execFileSync('ffmpeg', ['-v', 'error', ...picture, join(folder, 'hour.png')]);
  const theirs = performance.now() - began;

  return inEditor(async (page) => {
    await page.goto('/#audio');
    await page.evaluate(() => {
      let last = performance.now();
      Object.assign(globalThis, { stops: [] });
      // A busy page can't run its timers, so a long gap between two calls is a stop. Even an idle
      // page shows gaps of a few ms, which is why doing nothing is watched first. It is set up
      // after `goto`, since loading another page would end it.
      setInterval(() => {
        const now = performance.now();
        stops.push(now - last);
        last = now;
      }, 1);
    });
    await watch(page, 'Doing nothing, for comparison', () => page.waitForTimeout(3000));
    await watch(page, 'The browser setting up its sound output, once', () =>
      page.evaluate(() => void new AudioContext()),
    );
    const ours = await watch(page, 'Opening', async () => {
      // The wait for the chooser begins before the click, or the event could be missed.
      const [chooser] = await Promise.all([page.waitForEvent('filechooser'), page.click('#eOpen')]);
      await chooser.setFiles(file);
      const length = SECONDS * RATE;
      await page.waitForFunction((expected) => __velmoran.A.len === expected, length, { timeout: 120_000 });
    });
    console.log(
      `  until it shows: ${(ours / 1000).toFixed(1)} s, ${(ours / theirs).toFixed(1)} times what ffmpeg takes for its picture`,
    );
    await watch(page, 'The moment after', () => page.waitForTimeout(3000));
    await watch(page, 'Scrolling', () => move(page, 'scroll'));
    await watch(page, 'Zooming', () => move(page, 'zoom'));
    // Switched before the watch, which empties the list, so this call's own stop isn't counted as
    // scrolling.
    await page.evaluate(() => __velmoranAudio.toggleSpec());
    await watch(page, 'Scrolling the spectrogram', () => move(page, 'scroll'));
  }).finally(() => rmSync(folder, { recursive: true }));
}

export default { name: 'An hour of stereo sound in the waveform editor', run } satisfies Bench;
