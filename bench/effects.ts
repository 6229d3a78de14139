/** Effects on five minutes of stereo sound, against ffmpeg's own filters for the same purpose. */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { FX as Effects } from '../src/audio/dsp';
import { inEditor } from './kit/page';
import type { Bench } from './run';

declare const __velmoran: { FX: typeof Effects };

const SECONDS = 300;
const RATE = 44_100;

/**
 * The keys are the names under which the editor keeps its effects, the values go to ffmpeg as they
 * stand. A new pair needs both.
 */
const FILTERS = {
  declick: 'adeclick',
  gate: 'agate',
  deess: 'deesser',
  loud: 'loudnorm',
  limit: 'alimiter=level_in=1.5',
  eq: 'highpass=80,treble=g=2:f=6000',
  comp: 'acompressor',
  echo: 'aecho=1:0.4:320:0.35',
  flanger: 'flanger',
  phaser: 'aphaser',
  tremolo: 'tremolo',
  reverse: 'areverse',
} as const;

const run = () =>
  inEditor(async (page) => {
    // The film on the start page would take part of the machine's time.
    await page.goto('/#audio');
    const folder = mkdtempSync(join(tmpdir(), 'effects-'));
    const file = join(folder, 'sound.wav');
    // Blocks until the process has ended, so the time includes its start. A failing command
    // throws, which ends the bench by way of the cleanup below.
    const ffmpeg = (...args: string[]) => {
      const began = performance.now();
      execFileSync('ffmpeg', ['-v', 'error', '-y', ...args]);
      return performance.now() - began;
    };
    try {
      const noise = `anoisesrc=d=${SECONDS}:r=${RATE}:a=0.3:c=pink`;
      // Written once, as stereo in 32-bit floats, and read by all the filters; making it is not
      // timed.
      ffmpeg('-f', 'lavfi', '-i', noise, '-ac', '2', '-c:a', 'pcm_f32le', file);
      for (const [id, filter] of Object.entries(FILTERS)) {
        const ours = await page.evaluate(
          async ([name, samples, rate]) => {
            const effect = __velmoran.FX[name];
            // Noise between -0.3 and 0.3, 13,230,000 samples for each channel. It is made before
            // the clock starts.
            const noise = Float32Array.from({ length: samples }, () => 0.6 * Math.random() - 0.3);
            // Turns the effect's list of parameters into an object of its preset values by id; an
            // effect without parameters gets an empty one.
            const values = Object.fromEntries((effect?.params ?? []).map((param) => [param.id, param.value]));
            const ch = [noise, noise.slice()];
            let best = Number.POSITIVE_INFINITY;
            for (let run = 0; run < 4; run++) {
              const began = performance.now();
              await effect?.run?.(ch, rate, values);
              // The fastest of four runs counts, as it does for ffmpeg below, so that a first slow
              // run or another program weighs less.
              best = Math.min(best, performance.now() - began);
            }
            return best;
          },
          [id as keyof typeof FILTERS, SECONDS * RATE, RATE] as const,
        );
        // The null output throws the result away, so no file is written; reading the input is part
        // of the time.
        const theirs = Math.min(
          ...[1, 2, 3, 4].map(() => ffmpeg('-i', file, '-af', filter, '-f', 'null', '-')),
        );
        // 300 seconds of sound in 1500 ms are 200 times as fast as it plays, and 3000 ms for
        // ffmpeg would make ours 2.0 times as fast.
        console.log(
          `  ${id}: ${((SECONDS * 1000) / ours).toFixed(0)} times as fast as it plays, ${(theirs / ours).toFixed(1)} times as fast as ffmpeg`,
        );
      }
    } finally {
      // Also when an effect or ffmpeg fails, since the sound takes over 100 MB.
      rmSync(folder, { recursive: true });
    }
  });

export default { name: 'Effects on five minutes of stereo sound', run } satisfies Bench;
