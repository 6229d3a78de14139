/**
 * Makes the files under public/selftest-media, which the self-test opens: short tones as people have them, and films as
 * phones record them, lying on their side with a note on how to turn them. Run by hand, since its results are kept:
 * `npx tsx scripts/make-selftest-media.ts`. Needs ffmpeg 5 with x264 and x265, libvorbis and libopus.
 */
import { execFileSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

const FOLDER = 'public/selftest-media';

const TONE = '-f lavfi -i sine=440:duration=1:sample_rate=48000';
const TONES: Readonly<Record<string, string>> = {
  'tone.m4a': '-c:a aac -b:a 64k',
  'tone.flac': '-c:a flac -sample_fmt s16',
  'tone.ogg': '-c:a libvorbis -q:a 2',
  'tone.opus': '-c:a libopus -b:a 48k',
};

/** Turned to the right, what is blue on the left comes to the top. */
const SIDEWAYS =
  '-f lavfi -i color=0x1030e0:s=320x360:r=30:d=2 -f lavfi -i color=0xe01010:s=320x360:r=30:d=2 ' +
  '-f lavfi -i sine=440:duration=2:sample_rate=48000 -filter_complex [0][1]hstack,format=yuv420p[film] ' +
  '-map [film] -map 2 -c:a aac -b:a 64k';
const FILMS: Readonly<Record<string, string>> = {
  'iphone.mov': '-c:v libx265 -x265-params log-level=error -tag:v hvc1 -crf 28',
  'rot90.mp4': '-c:v libx264 -crf 28',
};

const make = (file: string, args: string) =>
  execFileSync('ffmpeg', ['-v', 'error', '-y', ...args.split(' '), '-bitexact', file]);

mkdirSync(FOLDER, { recursive: true });
for (const [name, coding] of Object.entries(TONES)) make(`${FOLDER}/${name}`, `${TONE} ${coding}`);

// The note is written only beside pictures that are copied, and ffmpeg counts the other way round.
const folder = mkdtempSync(join(tmpdir(), 'films-'));
for (const [name, coding] of Object.entries(FILMS)) {
  const lying = join(folder, name);
  make(lying, `${SIDEWAYS} ${coding}`);
  make(`${FOLDER}/${name}`, `-i ${lying} -c copy -metadata:s:v:0 rotate=270 -movflags +faststart`);
}
rmSync(folder, { recursive: true });
