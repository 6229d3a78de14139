/**
 * Makes the sample media under public/demo, all painted and played by the code in "demo". Run by hand, since its
 * results are kept: `npx tsx scripts/make-demo.ts`, or with the names of the parts to make anew.
 * Needs ffmpeg with x264 and LAME, and flite for the voice.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, writeFileSync } from 'node:fs';
import { chromium, type Page } from '@playwright/test';
import { createServer } from 'vite';
import { findBrowser } from './browser.mjs';
import { sunnyPop } from './demo/song';
import { interleave, type Stereo } from './demo/sound';
import type { SceneName, Stage } from './demo/stage';
import { noisyVoice } from './demo/voice';

/**
 * Exists in the browser page, not in Node: only functions handed to `page.evaluate` may touch it.
 */
declare const stage: Stage;

const FOLDER = 'public/demo';
const FRAMES = 30;

type Feed = (write: (data: Buffer) => Promise<void>) => Promise<void>;

/**
 * Without a feed, stdin is closed at once and ffmpeg reads its input from files. With one, the
 * feed's data is all handed over before stdin is closed, which tells ffmpeg that the input has
 * ended.
 */
async function ffmpeg(args: readonly string[], feed?: Feed): Promise<void> {
  const child = spawn('ffmpeg', ['-v', 'error', '-y', ...args], { stdio: ['pipe', 'inherit', 'inherit'] });
  // Listened for before feeding, or an early end of ffmpeg would go unnoticed and the wait below
  // would never finish.
  const ended = once(child, 'close');
  await feed?.(async (data) => {
    // `write` returns false when the pipe's buffer is full. Waiting for the drain keeps frames
    // from piling up in memory.
    if (!child.stdin.write(data)) await once(child.stdin, 'drain');
  });
  child.stdin.end();
  const [status] = await ended;
  if (status !== 0) throw new Error(`ffmpeg ended with ${status}.`);
}

/**
 * Paints the scene last given to `setScene`, so that has to come first. The picture crosses from
 * the page as base64 text; without a quality, the stage's own default holds.
 */
function paint(page: Page, seconds: number, quality?: number): Promise<Buffer> {
  return page
    .evaluate(([at, fine]) => stage.frame(at!, fine), [seconds, quality] as const)
    .then((text) => Buffer.from(text, 'base64'));
}

const setScene = (page: Page, name: SceneName, width: number, height: number): Promise<number> =>
  page.evaluate(([scene, w, h]) => stage.set(scene, w, h), [name, width, height] as const);

/**
 * The width follows from 16:9: a height of 720 gives 1280, and 540 gives 960. `rate` is x264's
 * CRF, where a lower number means a better picture and a larger file.
 */
async function clip(page: Page, name: SceneName, file: string, height: number, rate: number): Promise<void> {
  const seconds = await setScene(page, name, (height * 16) / 9, height);
  const coding = `-c:v libx264 -preset veryslow -crf ${rate} -pix_fmt yuv420p -movflags +faststart`;
  await ffmpeg(
    `-f image2pipe -c:v mjpeg -r ${FRAMES} -i - ${coding} -an ${FOLDER}/${file}`.split(' '),
    async (write) => {
      // Frame n shows the time n / 30, so a scene of 10 seconds gives 300 frames, the last at
      // 9.97.
      for (let frame = 0; frame < Math.round(seconds * FRAMES); frame++)
        await write(await paint(page, frame / FRAMES));
    },
  );
}

const PICTURES: Readonly<Record<string, (page: Page) => Promise<void>>> = {
  meadow: (page) => clip(page, 'meadow', 'meadow.mp4', 720, 25),
  bird: (page) => clip(page, 'bird', 'bird.mp4', 720, 22),
  bunny: (page) => clip(page, 'bunny', 'bunny.mp4', 720, 24),
  film: async (page) => {
    await clip(page, 'film', 'demo.mp4', 540, 27);
    // The film is still the page's scene after `clip`, so its still can be painted without setting
    // it again.
    writeFileSync(`${FOLDER}/demo.jpg`, await paint(page, 1.5, 0.82));
  },
  photo: async (page) => {
    await setScene(page, 'photo', 1920, 1280);
    writeFileSync(`${FOLDER}/bunny-photo.jpg`, await paint(page, 0, 0.9));
  },
};

const SOUNDS: Readonly<Record<string, { file: string; title: string; coding: string; play(): Stereo }>> = {
  song: { file: 'sunny-pop.mp3', title: 'Sunny pop', coding: '-b:a 160k', play: sunnyPop },
  voice: {
    file: 'podcast-intro-noisy.mp3',
    title: 'Podcast intro',
    coding: '-ac 1 -b:a 128k',
    play: noisyVoice,
  },
};

/** What the start page shows of them: frames of the clips in three rows, the song's wave, a piece of the photo. */
async function excerpts(): Promise<void> {
  const of = (file: string) => ['-i', `${FOLDER}/${file}`];
  const clips = ['meadow.mp4', 'bird.mp4', 'bunny.mp4'];
  // A 1280x720 frame shrinks to 149x84 and is cropped to its middle 134; four side by side make a
  // row 536 wide.
  const row = (i: number) => `[${i}]fps=0.7:round=up,scale=-1:84,crop=134:84,tile=4x1[row${i}]`;
  const rows = clips.map((_, i) => row(i)).join(';');
  await ffmpeg([
    ...clips.flatMap(of),
    '-filter_complex',
    `${rows};[row0][row1][row2]vstack=3`,
    '-frames:v',
    '1',
    '-q:v',
    '4',
    `${FOLDER}/strip.jpg`,
  ]);
  const wave = `aformat=channel_layouts=mono,volume=1.15,showwavespic=s=1120x52:colors=white:filter=peak`;
  // Standing before the input, `-t` limits what is read, so the 1120 pixels span the first 16.8
  // seconds, 15 ms each.
  await ffmpeg([
    '-t',
    '16.8',
    ...of('sunny-pop.mp3'),
    '-filter_complex',
    wave,
    '-frames:v',
    '1',
    `${FOLDER}/wave.png`,
  ]);
  // The crop is width, height, left and top: of the 1920 pixels across, 30 fall away on either
  // side.
  await ffmpeg([
    ...of('bunny-photo.jpg'),
    '-vf',
    'crop=1860:820:30:300,scale=640:-1',
    '-q:v',
    '4',
    `${FOLDER}/photo-part.jpg`,
  ]);
}

const asked = process.argv.slice(2);
/**
 * Without names on the command line, all parts are made.
 */
const wanted = (name: string) => asked.length === 0 || asked.includes(name);

mkdirSync(FOLDER, { recursive: true });
for (const [name, { file, title, coding, play }] of Object.entries(SOUNDS)) {
  if (!wanted(name)) continue;
  console.log(name);
  const sound = interleave(play());
  // Ends with `-metadata` because the title follows as one argument: it has a space in it and must
  // not be split.
  const input = ['-f', 'f32le', '-ar', '44100', '-ac', '2', '-i', '-', ...coding.split(' '), '-metadata'];
  await ffmpeg([...input, `title=${title}`, '-metadata', 'artist=Velmoran', `${FOLDER}/${file}`], (write) =>
    write(sound),
  );
}
/**
 * Port 0 lets the system choose a free one, so the address is known only after `listen`.
 */
const server = await createServer({ server: { port: 0 }, logLevel: 'error' });
await server.listen();
const browser = await chromium.launch({ executablePath: findBrowser({ headless: true }) });
const page = await browser.newPage();
await page.goto(new URL('/scripts/demo/stage.html', server.resolvedUrls?.local[0]).href);
// `stage` is put on the window at the end of its module; calls before that would fail.
await page.waitForFunction(() => 'stage' in window);
// One after the other, since all share the page's single canvas and scene.
for (const [name, make] of Object.entries(PICTURES)) {
  if (!wanted(name)) continue;
  console.log(name);
  await make(page);
}
await browser.close();
await server.close();
// Comes last, as it reads the finished clips, song and photo from the folder. Asked for alone, it
// takes those made earlier.
if (wanted('excerpts')) await excerpts();
