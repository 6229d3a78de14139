/**
 * Makes the sound files that the library offers, under public/sounds and public/downloads, with the two lists that name
 * them. All are played by the program's own voices in "sounds". Run by hand, since the results are kept:
 * `npx tsx scripts/make-sounds.ts`, or with a part of the paths to make anew. Needs ffmpeg with LAME, and flite.
 */
import { execFileSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { chromium } from '@playwright/test';
import { createServer } from 'vite';
import { findBrowser } from './browser.mjs';
import type { SoundFile, SoundStage } from './sounds/stage';

/**
 * `stage` lives in the browser page, not in Node. This gives just its type, so it may be used only
 * in functions handed to the page; elsewhere in this script it would throw a ReferenceError.
 */
declare const stage: SoundStage;

const FOLDER = 'public';
const AUTHOR = 'Velmoran';
const PACK = 'Made by Velmoran';

/** Small, since there are so many; what has no treble needs fewer samples. */
function coding(path: string): string {
  // The first match wins. 16,000 samples a second hold nothing above 8000 Hz, which is plenty for
  // a bass.
  if (path.includes('/808s/')) return '-ac 1 -ar 16000 -c:a pcm_s16le';
  if (path.includes('/drums/')) return '-ac 1 -ar 44100 -c:a pcm_s16le';
  if (path.includes('/music/')) return '-c:a libmp3lame -b:a 96k';
  if (path.includes('/ring/')) return '-ac 1 -c:a libmp3lame -b:a 56k';
  return '-ac 1 -c:a libmp3lame -b:a 64k';
}

const write = (path: string, input: readonly string[], data?: Buffer): void => {
  // `join` keeps FOLDER in front although the paths begin with a slash; `resolve` would take them
  // as absolute.
  const file = join(FOLDER, path);
  mkdirSync(dirname(file), { recursive: true });
  const plain = ['-map_metadata', '-1', '-fflags', '+bitexact', '-flags:a', '+bitexact'];
  // With `data`, the bytes arrive on ffmpeg's standard input; without it, ffmpeg opens the file
  // named in `input`. A failing ffmpeg throws and ends the run. The coding is split at spaces, so
  // no option in it may contain one.
  execFileSync('ffmpeg', ['-v', 'error', '-y', ...input, ...coding(path).split(' '), ...plain, file], {
    input: data,
  });
};

function speak(text: string, path: string): void {
  const folder = mkdtempSync(join(tmpdir(), 'voice-'));
  const said = join(folder, 'said.wav');
  execFileSync('flite', ['-voice', 'slt', '-t', text, '-o', said]);
  // The quiet start is cut before the level is evened out, since the normaliser could lift its
  // noise above the threshold of -45 dB.
  const sound =
    'silenceremove=start_periods=1:start_threshold=-45dB,highpass=f=90,dynaudnorm=p=0.89,aresample=44100';
  write(path, ['-i', said, '-af', sound]);
  rmSync(folder, { recursive: true });
}

function secondsOf(path: string): number {
  const asked = ['-v', 'error', '-show_entries', 'format=duration', '-of', 'csv=p=0', join(FOLDER, path)];
  return Number(execFileSync('ffprobe', asked, { encoding: 'utf8' }));
}

const wanted = process.argv.slice(2);
const server = await createServer({ server: { port: 0 }, logLevel: 'error' });
await server.listen();
const browser = await chromium.launch({ executablePath: findBrowser({ headless: true }) });
const page = await browser.newPage();
await page.goto(new URL('/scripts/sounds/stage.html', server.resolvedUrls?.local[0]).href);
// Asking for `stage` before the page has put it on `window` would fail.
await page.waitForFunction(() => 'stage' in window);
const files: SoundFile[] = await page.evaluate(() => stage.files);
for (const { path, text } of files) {
  if (wanted.length > 0 && !wanted.some((part) => path.includes(part))) continue;
  if (text) speak(text, path);
  else {
    // What a page returns has to be serialisable, so the samples cross as base64 text. They have
    // no header: ffmpeg must be told their format, rate and channels, and these must match what
    // `stage.play` gives.
    const sound = Buffer.from(await page.evaluate((given) => stage.play(given), path), 'base64');
    write(path, '-f f32le -ar 44100 -ac 2 -i -'.split(' '), sound);
  }
  console.log(path, Math.round(statSync(join(FOLDER, path)).size / 1024), 'KB');
}
await browser.close();
await server.close();

const listed = (folder: string) => files.filter(({ path }) => path.startsWith(`/sounds/${folder}/`));
const keep = (name: string, list: readonly object[]) => {
  const file = join(FOLDER, 'sounds', name);
  writeFileSync(file, `[\n${list.map((entry) => JSON.stringify(entry)).join(',\n')}\n]\n`);
};
// `files` isn't narrowed by `wanted`, so both lists stay complete after a partial run. Lengths are
// measured on disk, so the skipped files must be there from an earlier run.
keep(
  'lib.json',
  listed('lib').map(({ path, name, group }) => {
    const d = Math.round(100 * secondsOf(path)) / 100;
    return { n: name, c: group, s: PACK, a: AUTHOR, t: '', d, f: path };
  }),
);
keep(
  'music.json',
  listed('music').map(({ path, name, group }) => {
    const d = Math.round(10 * secondsOf(path)) / 10;
    return { n: name, g: group, a: AUTHOR, s: PACK, u: '', d, f: path };
  }),
);
