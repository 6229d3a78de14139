/**
 * Four tracks of ten minutes, each with its volume and place, mixed to one stereo sound; beside ffmpeg doing the same
 * from files that hold the samples as they are.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { inEditor } from './kit/page';
import { have, program, RATE } from './kit/sound';
import type { Bench } from './run';

declare const __velmoranAudio: {
  mxAdd(ch: Float32Array[], sr: number, name: string, options: object): Promise<unknown>;
  mxMixdown(): Promise<Float32Array[]>;
};

const SECONDS = 600;
const GAINS = [0, -3, -6, 2];

/**
 * Values within 0.2 of zero leave room for the sum: with the four gains, ffmpeg's mix reaches 0.69
 * at most.
 */
const noise = (length: number) => Float32Array.from({ length }, () => Math.random() * 0.4 - 0.2);

async function run(): Promise<void> {
  let ours = 0;
  let longest = 0;
  await inEditor(async (page) => {
    await page.goto('/#mix');
    // Nothing but the two numbers leaves the page, and the browser is closed before ffmpeg is
    // timed.
    [ours, longest] = await page.evaluate(
      async ({ seconds, rate, gains }) => {
        for (const gain of gains) {
          const channel = Float32Array.from({ length: seconds * rate }, () => Math.random() * 0.4 - 0.2);
          // One array serves as left and right. The places follow from the gains: 0, -0.3, -0.6
          // and 0.2.
          await __velmoranAudio.mxAdd([channel, channel], rate, '', { gain, pan: gain / 10 });
        }
        let best = Number.POSITIVE_INFINITY;
        let stop = 0;
        let last = performance.now();
        // Started once all tracks are in, so adding them doesn't count. The longest stop is taken
        // over all three rounds, while the time is that of the best.
        setInterval(() => {
          stop = Math.max(stop, performance.now() - last);
          last = performance.now();
        }, 1);
        for (let i = 0; i < 3; i++) {
          const began = performance.now();
          await __velmoranAudio.mxMixdown();
          best = Math.min(best, performance.now() - began);
        }
        return [best, stop] as [number, number];
      },
      { seconds: SECONDS, rate: RATE, gains: GAINS },
    );
  });
  // 600,000 ms of sound made in 3000 ms would be 200 times.
  const speed = (SECONDS * 1000) / ours;
  console.log(
    `  ${speed.toFixed(0)} times as fast as it plays; the page stops for ${longest.toFixed(0)} ms at most`,
  );

  if (!have('ffmpeg')) return;
  const folder = mkdtempSync(join(tmpdir(), 'mixdown-'));
  try {
    const file = join(folder, 'track.raw');
    // Two interleaved channels of 32-bit floats, about 212 MB. All four inputs read this one file.
    writeFileSync(file, Buffer.from(noise(SECONDS * RATE * 2).buffer));
    const input = ['-f', 'f32le', '-ar', String(RATE), '-ac', '2', '-i', file];
    const volumes = GAINS.map((gain, i) => `[${i}]volume=${gain}dB[t${i}]`).join(';');
    // Becomes `[0]volume=0dB[t0];[1]volume=-3dB[t1]` and so on, then
    // `[t0][t1][t2][t3]amix=4:normalize=0`. Without the last option ffmpeg would scale the inputs
    // down.
    const filter = `${volumes};${GAINS.map((_, i) => `[t${i}]`).join('')}amix=${GAINS.length}:normalize=0`;
    const all = GAINS.flatMap(() => input);
    const theirs = program('ffmpeg', ['-v', 'error', ...all, '-filter_complex', filter, '-f', 'null', '-']);
    // Above 1 the editor is the faster: 900 ms for ffmpeg against 300 ms prints 3.00.
    console.log(`  ${(theirs / ours).toFixed(2)} times the speed of ffmpeg (${theirs.toFixed(0)} ms)`);
  } finally {
    rmSync(folder, { recursive: true });
  }
}

export default { name: 'Mixing four tracks of ten minutes', run } satisfies Bench;
