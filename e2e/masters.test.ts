/*
 * Exports masters, edit copies and timelines from the editor and lets ffmpeg, ffprobe and unzip
 * judge the files. Test films are made by ffmpeg so that a wrong frame or colour shows as a
 * number: most often each frame is a bit brighter than the last. Clips are opened through the
 * interface, while settings such as rate and range are written straight into the page's state.
 * Later steps of a test often rely on media that earlier ones added.
 */
import { execFileSync } from 'node:child_process';
import { writeFileSync } from 'node:fs';
import type { Page } from '@playwright/test';
import { expect, media, probe, test } from './kit';

/**
 * Only a type for the compiler. The object itself exists in the page, so it can be used only
 * within functions that are evaluated there.
 */
declare const __velmoran: typeof import('../src/video/core');

/**
 * Ten frames with sound, enough for a master and quick to encode.
 */
const clip = () =>
  media(
    'short.mp4',
    '-f lavfi -i testsrc2=s=320x180:d=0.4:r=25 -f lavfi -i sine=d=0.4:r=48000 -c:v libx264 -pix_fmt yuv420p -c:a aac',
  );

/**
 * Keys are the values of the dialog's list. Beside each stand the codec, profile and pixel format
 * that ffprobe must report.
 */
const FORMATS = {
  phq: ['prores', 'HQ', 'yuv422p10le'],
  p422: ['prores', 'Standard', 'yuv422p10le'],
  plt: ['prores', 'LT', 'yuv422p10le'],
  pxy: ['prores', 'Proxy', 'yuv422p10le'],
  p4444: ['prores', '4444', 'yuv444p12le'],
  dhq: ['dnxhd', 'DNXHR HQ', 'yuv422p'],
  dsq: ['dnxhd', 'DNXHR SQ', 'yuv422p'],
  dlb: ['dnxhd', 'DNXHR LB', 'yuv422p'],
  pxq: ['prores', 'XQ', 'yuv444p12le'],
  dhqx: ['dnxhd', 'DNXHR HQX', 'yuv422p10le'],
  d444: ['dnxhd', 'DNXHR 444', 'yuv444p10le'],
} as const;

/** Opens the dialog by the menu of the Export button. */
async function openMaster(page: Page, key: string): Promise<void> {
  await page.locator('#vExport').click();
  await page.getByRole('menuitem', { name: 'Master file' }).click();
  await page.locator('#vmC').selectOption(key);
  await page.locator('#vmR').selectOption('720');
}

test('every master format is what other programs take it for', async ({ editor, page }) => {
  await editor.openClip(clip());
  // From 0.2 to 0.36 seconds at 25 frames a second is frames 5 to 8. That is why four frames are
  // expected below, and a timecode that ends in 05 after the first hour.
  await page.evaluate(() => Object.assign(__velmoran.VX, { fps: 25, inPt: 0.2, outPt: 0.36 }));
  for (const [key, [codec_name, profile, pix_fmt]] of Object.entries(FORMATS)) {
    await openMaster(page, key);
    const file = await editor.saved(() => page.locator('#vmGo').click());
    const { format, streams } = probe(file);
    const [video, sound] = streams;
    const colours = {
      color_range: 'tv',
      color_space: 'bt709',
      color_transfer: 'bt709',
      color_primaries: 'bt709',
    };
    const picture = { codec_name, profile, pix_fmt, width: 1280, height: 720, nb_read_frames: '4' };
    expect(video, key).toMatchObject({ ...picture, ...colours });
    expect(sound, key).toMatchObject({ codec_name: 'pcm_s24le', sample_rate: '48000', channels: 2 });
    // Where the timecode is kept depends on the container: with the video stream or with the file
    // as a whole.
    expect(video?.tags?.['timecode'] ?? format.tags?.['timecode'], key).toBe('01:00:00:05');
  }
});

test('camera files that no browser opens come in as edit copies, and keep their names and timecodes', async ({
  editor,
  page,
}) => {
  const video = '-f lavfi -i testsrc2=s=320x180:d=1:r=25';
  // Two sounds of one channel each, on tracks of their own, as cameras record them. Each input
  // must be mapped by hand, or ffmpeg would take only one of the sounds.
  const two = '-f lavfi -i sine=440:d=1:r=48000 -f lavfi -i sine=880:d=1:r=48000 -map 0 -map 1 -map 2';
  const camera = media(
    'A001_C002.MXF',
    `${video} ${two} -c:v mpeg2video -c:a pcm_s16le -timecode 10:00:00:00 -f mxf`,
  );
  await editor.open('video');
  await editor.pick(() => page.locator('#vAdd').click(), camera);
  await expect(editor.toast()).toHaveText(
    'A001_C002.MXF is ready (MPEG2VIDEO converted for editing; exports and EDLs keep its name and timecode).',
  );
  const [copy] = await page.evaluate(() =>
    [...__velmoran.VX.media.values()].map(({ pro, name, hasAudio, duration, width }) => ({
      pro,
      name,
      hasAudio,
      duration,
      width,
    })),
  );
  // The medium goes by the name without its ending, while the camera's file name, codec, timecode
  // and size are kept beside it for exports.
  expect(copy).toMatchObject({
    pro: { name: 'A001_C002.MXF', vcodec: 'mpeg2video', tc: '10:00:00:00', fps: 25, w: 320, h: 180 },
    name: 'A001_C002',
    hasAudio: true,
    width: 320,
  });
  expect(copy?.duration).toBeCloseTo(1, 1);

  // Its sound alone could be played.
  const ogg = '-f lavfi -i testsrc2=s=160x90:d=1:r=25 -f lavfi -i sine=d=1 -c:v libtheora -c:a libvorbis';
  // The timeline already holds the camera's clip, so this one makes two.
  await editor.pick(() => page.locator('#vAdd').click(), media('old.ogv', ogg));
  await expect.poll(() => page.evaluate(() => __velmoran.VX.v1.length)).toBe(2);

  // One without pictures is a sound.
  await editor.pick(() => page.locator('#vAdd').click(), media('talk.wmv', '-f lavfi -i sine=d=1 -f asf'));
  // It must land among the sounds; on the video track it would be a clip without pictures.
  await expect.poll(() => page.evaluate(() => __velmoran.VX.audio.length)).toBe(1);
});

test('a long camera file is converted in pieces, which follow each other frame by frame', async ({
  editor,
  page,
}) => {
  // With an odd height, which the edit copy can't have.
  const film = '-f lavfi -i testsrc2=s=160x91:d=12:r=30000/1001 -f lavfi -i sine=d=12:r=48000';
  // Twelve seconds at 30000/1001 are 359.64 frames, so 360 are written.
  const camera = media('long.mxf', `${film} -c:v mpeg2video -bf 2 -c:a pcm_s16le`);
  await editor.openClip(camera);
  const [frames, steps, sound] = await page.evaluate(() => {
    const { video, audio } = [...__velmoran.VX.media.values()][0]!.demux!;
    const times = [...video!.cts].map((t) => t / video!.timescale);
    // Distances between neighbouring frames, rounded to thousandths. A frame lost where two pieces
    // meet would add 0.067 to the set, and one repeated at the same time 0.000, so a single value
    // proves that the seams are clean.
    const between = times.slice(1).map((t, i) => (t - times[i]!).toFixed(3));
    return [video!.n, [...new Set(between)], audio!.duration] as const;
  });
  expect([frames, steps]).toEqual([360, ['0.033']]);
  expect(sound).toBeCloseTo(12, 0);

  // Old cameras have a rate of their own, almost the usual one.
  const old = media('old.avi', '-f lavfi -i testsrc2=s=160x90:d=12:r=2997/125 -c:v mpeg4 -bf 2');
  // 2997/125 is 23.976, a hair below the usual 24000/1001.
  await editor.pick(() => page.locator('#vAdd').click(), old);
  await expect(editor.toast()).toContainText('old.avi is ready');
  const length = await page.evaluate(() => {
    const { demux } = [...__velmoran.VX.media.values()].at(-1)!;
    return demux!.video!.duration;
  });
  expect(length).toBeCloseTo(12, 0);

  // Recorders of broadcasts begin with the sound, and with the next picture that needs no others.
  const brighter = '-itsoffset 0.4 -f lavfi -i color=black:s=160x90:d=12:r=25,geq=lum=20+0.7*N:cb=128:cr=128';
  const tone = '-f lavfi -i sine=d=12:r=48000 -c:a mp2';
  // The pictures start 0.4 seconds after the sound, which is ten frames at 25 a second.
  const late = media('late.m2t', `${brighter} ${tone} -c:v mpeg2video -q:v 1 -fps_mode passthrough`);
  await editor.pick(() => page.locator('#vAdd').click(), late);
  await expect(editor.toast()).toContainText('late.m2t is ready');
  const copy = await page.evaluate(async () => {
    const bytes = new Uint8Array(await [...__velmoran.VX.media.values()].at(-1)!.file.arrayBuffer());
    // One character for each byte, since a string passes from the page to the test unharmed.
    // Writing it as latin1 turns each character back into the same byte.
    return bytes.reduce((text, byte) => text + String.fromCharCode(byte), '');
  });
  const file = test.info().outputPath('copy.mp4');
  writeFileSync(file, copy, 'latin1');
  // Every frame is shrunk to one grey pixel, so the output has one byte for each frame: its mean
  // brightness.
  const args = ['-v', 'error', '-i', file, '-vf', 'scale=1:1,format=gray', '-f', 'rawvideo', '-'];
  const levels = [...execFileSync('ffmpeg', args)];
  // The first one stands until its time has come; then each is as bright as the one before, or brighter.
  expect(new Set(levels.slice(0, 11)).size).toBe(1);
  // Equal neighbours are allowed, because a step of 0.7 can vanish in rounding.
  expect(levels.every((level, i) => i === 0 || level >= levels[i - 1]!)).toBe(true);
});

test('an edit copy and its master have whole frames, in the colours that the camera saw', async ({
  editor,
  page,
}) => {
  // A white bar runs over red. Each frame holds two moments of it, line by line, and its colours are those of old television.
  const bar = '-f lavfi -i color=red:s=1280x720:r=50:d=1 -f lavfi -i color=white:s=200x720:r=50:d=1';
  const lines = 'overlay=x=20*n,tinterlace=interleave_top,fieldorder=tff,scale=out_color_matrix=bt601';
  const coding = '-c:v mpeg2video -q:v 2 -flags +ilme+ildct -colorspace smpte170m';
  const camera = media('bar.mts', `${bar} -filter_complex ${lines},format=yuv420p ${coding}`);
  // Takes two neighbouring lines of one frame, which belong to different moments if the film is
  // interlaced. The colours are read by the rules of BT.709 whatever the file says, so a red that
  // was stored by older rules comes out with too much green.
  const look = (file: string) => {
    const filter = 'scale=in_color_matrix=bt709,format=rgb24,crop=1280:2:0:360';
    const args = [
      '-v',
      'error',
      '-ss',
      '0.4',
      '-i',
      file,
      '-frames:v',
      '1',
      '-vf',
      filter,
      '-f',
      'rawvideo',
      '-',
    ];
    const rows = execFileSync('ffmpeg', args);
    // Three bytes for each pixel, of which the second is green: near 0 in the red ground, near 255
    // in the white bar.
    const green = (x: number, y: number) => rows[3 * (1280 * y + x) + 1]!;
    // The bar moves 20 pixels from one moment to the next. At 0.4 seconds it covers 400 to 600 in
    // one line and 420 to 620 in the other, so about 40 columns differ; whole frames have next to
    // none.
    const torn = Array.from({ length: 1280 }, (_, x) => x).filter(
      (x) => Math.abs(green(x, 0) - green(x, 1)) > 80,
    );
    return { isTorn: torn.length > 10, isRed: green(1200, 0) < 10 };
  };
  // Makes sure that the camera file has both troubles. Otherwise the checks below would prove
  // nothing.
  expect(look(camera)).toEqual({ isTorn: true, isRed: false });

  await editor.openClip(camera);
  await page.evaluate(() => Object.assign(__velmoran.VX, { fps: 25 }));
  const copy = await editor.saved(() =>
    page.evaluate(() => {
      const { url } = [...__velmoran.VX.media.values()][0]!;
      // The copy lives only in the page. A click on a link with a file name turns it into a
      // download that the test can catch.
      Object.assign(document.createElement('a'), { href: url, download: 'copy.mp4' }).click();
    }),
  );
  expect(look(copy)).toEqual({ isTorn: false, isRed: true });
  // Both moments of a frame become one picture, so a second keeps its 25 frames.
  expect(probe(copy).streams[0]).toMatchObject({ color_space: 'bt709', nb_read_frames: '25' });
  await openMaster(page, 'phq');
  expect(look(await editor.saved(() => page.locator('#vmGo').click()))).toEqual({ isTorn: false, isRed: true });
});

test('a browser without 16-bit pictures makes a master by way of an export; stopped, nothing is left of one', async ({
  editor,
  page,
}) => {
  // Must be gone before the page's scripts look for it.
  await page.addInitScript(() => Reflect.deleteProperty(globalThis, 'Float16Array'));
  await editor.openClip(clip());
  await openMaster(page, 'dhq');
  await expect(page.getByText('This browser renders the master in 8-bit first.')).toBeVisible();
  await page.locator('#vmGo').click();
  // Stopped halfway and then started again: the second try has to work as if the first had never
  // been.
  await page.getByRole('button', { name: 'Cancel' }).click();
  await expect(page.getByText('Making DNxHR HQ')).toBeHidden();
  await openMaster(page, 'dhq');
  const file = await editor.saved(() => page.locator('#vmGo').click());
  const [video, sound] = probe(file).streams;
  // The rate isn't set in this test, and 0.4 seconds at 30 frames a second make 12.
  expect(video).toMatchObject({ profile: 'DNXHR HQ', r_frame_rate: '30/1', nb_read_frames: '12' });
  expect(sound).toMatchObject({ codec_name: 'pcm_s24le', channels: 2 });

  // Eight seconds in full HD, so that the conversion lasts long enough to be stopped.
  const large = '-f lavfi -i testsrc2=s=1920x1080:d=8:r=25 -c:v mjpeg -q:v 3';
  await editor.pick(() => page.locator('#vAdd').click(), media('tape.avi', large));
  // Waits for a percentage above zero, so that the work has really begun when it is cancelled.
  await expect(page.getByText(/Converting for editing · [1-9]/)).toBeVisible();
  await page.getByRole('button', { name: 'Cancel' }).click();
  await expect(page.getByText('Opening tape.avi')).toBeHidden();
  const left = () =>
    page.evaluate(async () => {
      const files: string[] = [];
      // Lists the private storage of the site, where a half-written copy would take up room
      // unseen.
      for await (const name of (await navigator.storage.getDirectory()).keys()) files.push(name);
      return [__velmoran.VX.media.size, files.filter((name) => name.startsWith('velmoran-media'))];
    });
  // Only the first clip is left, and no stored file. This is polled, since clearing up may go on
  // after the message has gone.
  await expect.poll(left).toEqual([1, []]);
});

test('a large video gets a smooth copy, which stays with the project', async ({ editor, page }) => {
  const large = media('wide.mp4', '-f lavfi -i testsrc2=s=2000x1100:d=0.4:r=30 -c:v libx264 -pix_fmt yuv420p');
  await editor.openClip(large);
  await page.getByRole('button', { name: 'Smooth copy: wide' }).click();
  await expect(editor.toast()).toHaveText(/^Smooth copy ready\. wide now plays lightly/);
  const copy = () =>
    page.evaluate(async () => {
      const video = document.createElement('video');
      video.src = [...__velmoran.VX.media.values()][0]!.proxyUrl!;
      await new Promise((resolve) => video.addEventListener('loadedmetadata', resolve));
      return [video.videoWidth, video.videoHeight];
    });
  // 2000 by 1100 becomes 960 wide, and 1100 × 0.48 is 528.
  expect(await copy()).toEqual([960, 528]);
  await expect(page.getByTitle('Plays from a smooth copy while editing')).toHaveText('HD+ ✓');
  // Saved by hand before the reload, so that the test doesn't depend on when the page would save
  // by itself.
  await page.evaluate(() => __velmoran.projSaveNow());
  await editor.reload();
  await expect(page.getByTitle('Plays from a smooth copy while editing')).toBeVisible();
  expect(await copy()).toEqual([960, 528]);
});

test('the timeline is packed for other editors, titles and captions included', async ({ editor, page }) => {
  await editor.openClip(clip());
  await page.evaluate(() => {
    const { VX, normItem, vRefresh } = __velmoran;
    // One title and one caption. They have to part ways in the package: the title becomes a
    // picture, the caption a line of the subtitle file from 0.1 to 0.1 + 0.2 seconds.
    VX.texts.push(
      normItem({ id: 50, text: 'Hello', start: 0, dur: 0.4, color: '#ff0000' }, 'text'),
      normItem({ id: 51, text: 'Spoken', start: 0.1, dur: 0.2, cap: true, lane: 1 }, 'text'),
    );
    vRefresh();
  });
  await page.locator('#vExport').click();
  const file = await editor.saved(() => page.getByRole('menuitem', { name: 'Timeline for Premiere' }).click());
  const unzip = (...args: string[]) => execFileSync('unzip', args, { maxBuffer: 1e8 });
  const names = unzip('-Z1', file).toString().trim().split('\n');
  const title = 'Velmoran media/Title 1 Hello.png';
  // The first entry is the timeline itself. Its name isn't checked, only used further down to read
  // it.
  expect(names.slice(1)).toEqual(['README.txt', 'captions.srt', 'Velmoran media/short.mp4', title]);
  expect(unzip('-p', file, 'captions.srt').toString()).toContain('00:00:00,100 --> 00:00:00,300\nSpoken');
  const xml = unzip('-p', file, names[0]!).toString();
  const found = await page.evaluate((text) => {
    // A parser for XML doesn't throw in browsers. It returns a document with a "parsererror"
    // element, which is why that is looked for.
    const read = new DOMParser().parseFromString(text, 'text/xml');
    const all = (path: string) => [...read.querySelectorAll(path)].map(({ textContent }) => textContent);
    return { wrong: all('parsererror'), clips: all('clipitem > name'), paths: all('pathurl') };
  }, xml);
  // "short" is there twice, once for its pictures and once for its sound, yet its path is given
  // only once. Spaces in paths must be encoded.
  expect(found).toEqual({
    wrong: [],
    clips: ['short', 'Title 1 Hello', 'short'],
    paths: ['short.mp4', 'Title%201%20Hello.png'].map((name) => `file://localhost/Velmoran%20media/${name}`),
  });
  // The title's ground can be seen through.
  const png = unzip('-p', file, title).toString('base64');
  const alpha = await page.evaluate(async (data) => {
    const picture = await createImageBitmap(await (await fetch(`data:image/png;base64,${data}`)).blob());
    const surface = new OffscreenCanvas(picture.width, picture.height).getContext('2d')!;
    surface.drawImage(picture, 0, 0);
    // Every fourth value is a pixel's opacity. Both extremes must occur: clear ground and solid
    // letters.
    const values = surface.getImageData(0, 0, picture.width, picture.height).data.filter((_, i) => i % 4 === 3);
    return [picture.width, values.includes(0), values.includes(255)];
  }, png);
  expect(alpha).toEqual([1920, true, true]);
});

test('several engines make one master, whose frames follow each other', async ({ editor, page }) => {
  // Every frame is a little brighter than the one before.
  const film = '-f lavfi -i color=black:s=320x180:d=2.5:r=30000/1001,geq=lum=20+2*N:cb=128:cr=128';
  // Almost lossless, so that compression can't blur the small steps between frames.
  const tone = '-f lavfi -i sine=d=2.5:r=48000 -c:v libx264 -qp 1 -pix_fmt yuv420p -c:a aac';
  await editor.openClip(media('brighter.mp4', `${film} ${tone}`));
  await page.evaluate(() => Object.assign(__velmoran.VX, { fps: 29.97 }));
  // One format of each codec family, as the two are encoded differently.
  for (const key of ['dhqx', 'pxy']) {
    await openMaster(page, key);
    // Surround sound, which is checked below as six channels.
    await page.locator('#vmSnd').selectOption('51');
    const file = await editor.saved(() => page.locator('#vmGo').click());
    const [video, sound] = probe(file).streams;
    // 2.5 seconds at 30000/1001 are 74.9 frames, so 75 are there.
    expect(video, key).toMatchObject({
      r_frame_rate: '30000/1001',
      nb_read_frames: '75',
      color_space: 'bt709',
    });
    expect(sound, key).toMatchObject({ codec_name: 'pcm_s24le', channels: 6 });
    const args = ['-v', 'error', '-i', file, '-vf', 'scale=1:1,format=gray', '-f', 'rawvideo', '-'];
    const levels = [...execFileSync('ffmpeg', args)];
    expect(levels, key).toHaveLength(75);
    // Strictly brighter each time: a frame that was repeated, or swapped where the work of two
    // engines meets, breaks the chain. A missing one shows in the count above.
    expect(
      levels.every((level, i) => i === 0 || level > levels[i - 1]!),
      String(levels),
    ).toBe(true);
  }
});

test('a master of a cut camera file has the pictures that the cut shows', async ({ editor, page }) => {
  // Each frame is two steps brighter than the one before, and only every 30th can be jumped to.
  const film = '-f lavfi -i color=black:s=320x180:d=3:r=25,geq=lum=20+2*N:cb=128:cr=128';
  const sound = '-f lavfi -i sine=d=3:r=48000 -c:a mp2';
  const camera = media('brighter.m2t', `${film} ${sound} -c:v mpeg2video -q:v 1 -g 30 -bf 2`);
  await editor.openClip(camera);
  await page.evaluate(() => {
    Object.assign(__velmoran.VX, { fps: 25 });
    // Near the ends of its frames, where the next ones don't show yet.
    Object.assign(__velmoran.VX.v1[0]!, { in: 0.43, out: 0.63 });
  });
  await openMaster(page, 'phq');
  // One value of ten bits for each frame, stored in two bytes.
  const levels = (file: string) => {
    const grey = 'extractplanes=y,scale=1:1,format=gray10le';
    const args = ['-v', 'error', '-i', file, '-vf', grey, '-f', 'rawvideo', '-'];
    const { buffer, byteOffset, length } = execFileSync('ffmpeg', args);
    // Node may put the output anywhere within a larger buffer, and 16-bit values need an even
    // start. Slicing copies just these bytes to a buffer of their own.
    return [...new Uint16Array(buffer.slice(byteOffset, byteOffset + length))];
  };
  const found = levels(await editor.saved(() => page.locator('#vmGo').click()));
  // The same five frames, read from the camera file without the editor.
  const filmed = levels(camera).slice(10, 15);
  expect(found).toHaveLength(filmed.length);
  // One frame is ten away from the next.
  expect(Math.max(...found.map((level, i) => Math.abs(level - filmed[i]!)))).toBeLessThan(5);
});

test('a master shows a graded clip as the preview does', async ({ editor, page }) => {
  await editor.openClip(media('grey.mp4', '-f lavfi -i color=0x606060:s=320x180:r=25:d=0.2 -pix_fmt yuv420p'));
  await page.evaluate(() => {
    Object.assign(__velmoran.VX.v1[0]!, { nodes: [{ on: true, mix: 1, ex: 1 }] });
    __velmoran.vDraw();
  });
  const shown = () =>
    page.evaluate(() => {
      // Drawing the whole preview into a single pixel gives one colour to compare. The green part
      // stands for all three, as the clip is grey.
      const small = new OffscreenCanvas(1, 1).getContext('2d')!;
      small.drawImage(document.getElementById('vPrev') as HTMLCanvasElement, 0, 0, 1, 1);
      return small.getImageData(0, 0, 1, 1).data[1]!;
    });
  // The clip's own grey is 96. Waiting for more than 110 makes sure that the grade is on show, or
  // two ungraded pictures might be compared.
  await expect.poll(shown).toBeGreaterThan(110);
  await openMaster(page, 'phq');
  const file = await editor.saved(() => page.locator('#vmGo').click());
  const filter = 'scale=1:1:flags=accurate_rnd+full_chroma_int,format=rgb24';
  const pixel = ['-frames:v', '1', '-vf', filter, '-f', 'rawvideo', '-'];
  // The second byte is green again, the same channel that was read from the preview.
  const [, level] = execFileSync('ffmpeg', ['-v', 'error', '-i', file, ...pixel]);
  expect(Math.abs((await shown()) - level!)).toBeLessThan(3);
});

test('a master keeps the fine steps that only the camera file has', async ({ editor, page }) => {
  // From black to white in 876 steps, where 8 bits have 219.
  const ramp =
    "-f lavfi -i color=black:s=1280x720:d=0.12:r=25,format=yuv422p10le,geq=lum='64+X*876/W':cb=512:cr=512";
  // Counts the different brightness values in two lines of the first frame. A path through 8 bits
  // at any point would leave no more than 256 of them.
  const steps = (file: string) => {
    const one = [
      '-v',
      'error',
      '-i',
      file,
      '-frames:v',
      '1',
      '-vf',
      'extractplanes=y,crop=1280:2',
      '-f',
      'rawvideo',
      '-',
    ];
    const { buffer, byteOffset, length } = execFileSync('ffmpeg', one, { maxBuffer: 1e8 });
    return new Set(new Uint16Array(buffer.slice(byteOffset, byteOffset + length))).size;
  };
  const camera = media('ramp.mov', `${ramp} -c:v prores_ks -profile:v 3 -color_range tv -colorspace bt709`);
  await editor.openClip(camera);
  await expect(editor.toast()).toContainText('ramp.mov is ready (PRORES');
  await openMaster(page, 'phq');
  const file = await editor.saved(() => page.locator('#vmGo').click());
  // As many as the camera file has, so the master can't have been made from a copy with fewer
  // steps.
  expect(steps(file)).toBe(steps(camera));

  // The project keeps the edit copy only.
  await page.evaluate(() => __velmoran.projSaveNow());
  // After this the page no longer has the camera file, and the dialog must say so.
  await editor.reload();
  await expect.poll(() => page.evaluate(() => __velmoran.VX.v1.length)).toBe(1);
  await openMaster(page, 'phq');
  await expect(page.getByText('1 camera file is not linked')).toBeVisible();
  // The same file is picked again and has to be recognised as the source of the copy.
  await editor.pick(() => page.locator('#vmRelink').click(), camera);
  await expect(editor.toast()).toHaveText(
    'Relinked 1 of 1 camera file. Masters now read them at full quality.',
  );
  await expect(page.getByText('1 camera file is not linked')).toBeHidden();
});
