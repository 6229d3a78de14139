/** How many times faster than it plays two minutes of stereo music is cleaned, stretched and brought to a loudness. */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { inEditor } from './kit/page';
import { have, music, openInEditor, RATE, writeWav } from './kit/sound';
import type { Bench } from './run';

/**
 * Music is written to a WAV file, opened in the editor, and put through six tools in the page,
 * with the fastest of four runs counting for each. The time becomes a multiple of playing speed,
 * and three of the tools are also held against a goal. Nothing is measured without ffmpeg.
 */
type Run = (ch: Float32Array[], rate: number, values: object) => Promise<unknown>;
declare const __velmoran: {
  A: { ch: Float32Array[] };
  FX: Record<string, { run: Run }>;
  dsp(op: string, ch: Float32Array[], rate: number, values: object): Promise<unknown>;
};

/**
 * Sixty times playing speed means two minutes of music in two seconds.
 */
const AT_LEAST = 60;
/**
 * Only the keys matter, as they are looked up with "in"; a tool not named here prints its speed
 * alone.
 */
const GOALS = { nr: true, stretch: true, loud: true };

function run(): Promise<void> | undefined {
  if (!have('ffmpeg')) return;
  const folder = mkdtempSync(join(tmpdir(), 'tools-'));
  const file = join(folder, 'song.wav');
  const song = music();
  writeWav(file, song);
  // This function isn't async, so a try with finally would remove the folder as soon as the
  // promise was returned. Hanging the removal on the promise makes it wait for the page, and it
  // happens after a failure too.
  return inEditor(async (page) => {
    await openInEditor(page, file);
    for (const [name, tool, values] of [
      ['Noise reduction', 'nr', { reduce: 12, sens: 2 }],
      ['Time stretch', 'stretch', { rate: 1.2 }],
      ['Loudness', 'loud', { target: '-14', limit: true }],
      ['Noise removal by the small model', 'ainr', { str: 100 }],
      ['Hum removal', 'hum', { freq: 'auto', harm: 6 }],
      ['Auto-tune', 'tune', { key: 'auto', scale: 'auto', source: 'vocal', speed: 15, keep: 40, str: 100 }],
    ] as const) {
      const took = await page.evaluate(
        async ([id, given, rate]) => {
          const { A, FX, dsp } = __velmoran;
          let best = Number.POSITIVE_INFINITY;
          for (let run = 0; run < 4; run++) {
            const began = performance.now();
            // These two are called by name through dsp, the others through the run of their entry
            // in FX.
            if (id === 'nr' || id === 'stretch') await dsp(id, A.ch, rate, given);
            else await FX[id]!.run(A.ch, rate, given);
            best = Math.min(best, performance.now() - began);
          }
          return best;
        },
        [tool, values, RATE] as const,
      );
      // Seconds of music over seconds of work: 120 s done in 1000 ms give 120 times, which is 2.0
      // of the goal.
      const times = (1000 * song[0]!.length) / RATE / took;
      const against = tool in GOALS ? `, ${(times / AT_LEAST).toFixed(1)} of what it should be at least` : '';
      console.log(`  ${name}: ${times.toFixed(0)} times${against}`);
    }
  }).finally(() => rmSync(folder, { recursive: true }));
}

export default { name: 'Cleaning, stretching and levelling music', run } satisfies Bench;
