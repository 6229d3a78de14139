/** Saving two minutes of music: the size of FLAC files, and how long FLAC and MP3 take beside the usual programs. */
import { mkdtempSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { encodeFrames } from '../src/audio/dsp/encode/flac/frames';
import { inEditor } from './kit/page';
import { fastest, have, music, openInEditor, program, RATE, writeWav } from './kit/sound';
import type { Bench } from './run';

/**
 * One WAV file of music is the common source for the encoders. FLAC is encoded right here in Node
 * and compared with flac in size and time, while MP3 is encoded inside the editor's page and
 * compared with lame. Each comparison is skipped when its program is absent, and without ffmpeg
 * nothing runs at all. The temporary folder holds the song and what the programs make of it, and
 * goes at the end even after a failure.
 */
declare const __velmoran: {
  A: { ch: Float32Array[] };
  encodeMp3(ch: Float32Array[], rate: number, kbps: number): Promise<Blob>;
};

const KBPS = 192;

async function run(): Promise<void> {
  if (!have('ffmpeg')) return;
  const folder = mkdtempSync(join(tmpdir(), 'formats-'));
  const file = join(folder, 'song.wav');
  const song = music();
  writeWav(file, song);
  try {
    if (have('flac')) {
      let size = 0;
      // The timed work also leaves its size behind; the input is the same in each run, so it
      // doesn't matter which run set it last.
      const ours = fastest(() => {
        size = encodeFrames(song, RATE, 16, 0).bytes.length;
      });
      const made = join(folder, 'song.flac');
      const theirs = program('flac', ['-5', '-s', '-f', file, '-o', made]);
      console.log(`  FLAC: ${(size / statSync(made).size).toFixed(4)} of the size of flac -5`);
      console.log(`  FLAC: on one core ${(theirs / ours).toFixed(2)} times its speed`);
    }
    if (have('lame')) {
      const theirs = program('lame', ['--quiet', '-b', String(KBPS), file, join(folder, 'song.mp3')]);
      // Awaited inside the try, so that the folder isn't removed while the editor still needs the
      // song.
      await inEditor(async (page) => {
        await openInEditor(page, file);
        const ours = await page.evaluate(
          async ([rate, kbps]) => {
            let best = Number.POSITIVE_INFINITY;
            // The best of four runs counts, which leaves out the slowness of a first run.
            for (let run = 0; run < 4; run++) {
              const began = performance.now();
              await __velmoran.encodeMp3(__velmoran.A.ch, rate, kbps);
              best = Math.min(best, performance.now() - began);
            }
            return best;
          },
          [RATE, KBPS] as const,
        );
        console.log(`  MP3: ${(theirs / ours).toFixed(2)} times the speed of lame -b ${KBPS}`);
      });
    }
  } finally {
    rmSync(folder, { recursive: true });
  }
}

export default { name: 'Saving music as FLAC and MP3', run } satisfies Bench;
