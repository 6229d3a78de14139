/** Files in the video editor: exact pictures and sound of whatever a phone, a camera or a recorder makes. */
import { basename } from 'node:path';
import type { JSHandle, Page } from '@playwright/test';
import { expect, media, read, test } from './kit';
import { numberedFrames, numberedVideo } from './kit/numbered';
import { pageModule } from './kit/page-module';

type Parts = typeof import('./parts/video-media');

const parts = (page: Page): Promise<JSHandle<Parts>> => pageModule<Parts>(page, 'e2e/parts/video-media.ts');

/** The address under which the page gets a file of this machine. */
async function serve(page: Page, file: string): Promise<string> {
  const url = `/test-media/${basename(file)}`;
  await page.route(`**${url}`, (route) => route.fulfill({ path: file }));
  return url;
}

const H264 = '-c:v libx264 -preset veryfast -g 30 -bf 3 -c:a aac';
const VIDEOS: Record<string, string> = {
  'with B-frames.mp4': H264,
  'fragmented.mp4': `${H264} -movflags frag_keyframe+empty_moov+default_base_moof`,
  'begins whole, goes on in fragments.mp4': `${H264} -movflags frag_keyframe`,
  'of a variable rate.mov': `${H264} -vf select='not(eq(mod(n,7),3))*not(between(n,40,50))' -fps_mode vfr`,
  'begins late.mp4': `${H264} -vf setpts=PTS+0.5/TB`,
  'in WebM.webm': '-c:v libvpx-vp9 -deadline realtime -cpu-used 8 -g 30 -c:a libopus',
  'in MKV.mkv': H264,
  'AV1.mp4': '-c:v libsvtav1 -preset 12 -g 30 -c:a aac',
};

for (const [name, args] of Object.entries(VIDEOS)) {
  test(`each moment of a video ${name.replace(/\..*/, '')} shows the frame that ffmpeg has there`, async ({
    editor,
    page,
  }) => {
    const file = numberedVideo(name.replaceAll(/[ ,]+/g, '-'), args);
    const frames = numberedFrames(file);
    // The middle of each frame, and the very moment at which it begins.
    const times = frames.flatMap(({ t }, i) => [t, (t + (frames[i + 1]?.t ?? t + 0.03)) / 2]);
    const numbers = frames.flatMap(({ number }) => [number, number]);
    await editor.open('video');
    const media = await parts(page);
    const url = await serve(page, file);
    const shown = (clip: object, at: number[]) =>
      media.evaluate(({ framesAt }, given) => framesAt(given.url, given.at, given.clip), { url, at, clip });

    expect(await shown({}, times)).toEqual(numbers);
    expect(await shown({ rev: true }, times.toReversed())).toEqual(numbers.toReversed());
  });
}

interface Hooks {
  VX: typeof import('../src/video/core').VX;
}
declare const __velmoran: Hooks;

const project = (page: Page) =>
  page.evaluate(() => {
    const { aspect, media, v1, ovl, audio, sel } = __velmoran.VX;
    const round = (seconds: number) => Math.round(10 * seconds) / 10;
    return {
      aspect,
      media: [...media.values()].map(({ name, kind }) => `${kind} ${name}`),
      v1: v1.map((clip) => [clip.in, round(clip.out), clip.fit]),
      ovl: ovl.length,
      audio: audio.map((sound) => [sound.start, round(sound.out), sound.lane]),
      selected: sel?.kind,
    };
  });

test('files come in by the button, or dropped on the page', async ({ editor, page }) => {
  const upright = media('phone.mp4', `-f lavfi -i testsrc2=s=180x320:d=2 -pix_fmt yuv420p`);
  const photo = media('photo.png', `-f lavfi -i testsrc2=s=400x300:d=1 -frames:v 1`);
  const song = media('song.mp3', `-f lavfi -i sine=440:d=3`);
  await editor.open('video');
  await editor.pick(() => page.locator('#veAdd').click(), [upright, song]);
  await expect
    .poll(() => project(page))
    .toMatchObject({
      aspect: '9:16',
      media: ['video phone', 'audio song'],
      v1: [[0, 2, 'fit']],
      audio: [[0, 3, 0]],
      selected: 'audio',
    });

  await editor.drop('#view-video', [
    { name: 'photo.png', type: 'image/png', data: read(photo) },
    { name: 'broken.mp4', type: 'video/mp4', data: Buffer.from('no video') },
  ]);
  await expect(editor.toast()).toHaveText(/^“broken.mp4” couldn't be opened\. It may be damaged/);
  expect(await project(page)).toMatchObject({
    aspect: '9:16',
    v1: [
      [0, 2, 'fit'],
      [0, 4, 'blur'],
    ],
    selected: 'v1',
  });
});
