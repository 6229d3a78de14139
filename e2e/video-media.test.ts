/** Files in the video editor: exact pictures and sound of whatever a phone, a camera or a recorder makes. */
import { execFileSync } from 'node:child_process';
import { writeFileSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import type { JSHandle, Page } from '@playwright/test';
import { expect, HEIC, media, read, test } from './kit';
import { numberedFrames, numberedVideo } from './kit/numbered';
import { pageModule } from './kit/page-module';

/**
 * Only the type is imported, which leaves no trace at run time. The module itself runs inside the
 * page, and a handle to it comes from pageModule.
 */
type Parts = typeof import('./parts/video-media');

const parts = (page: Page): Promise<JSHandle<Parts>> => pageModule<Parts>(page, 'e2e/parts/video-media.ts');

/** The address under which the page gets a file of this machine. */
async function serve(page: Page, file: string): Promise<string> {
  // The address keeps only the base name, so two files of the same name would share one address
  // within a page, and the route added last would answer. Files served to the same page therefore
  // need different names.
  const url = `/test-media/${basename(file)}`;
  await page.route(`**${url}`, (route) => route.fulfill({ path: file }));
  return url;
}

/**
 * With up to three B-frames the pictures are stored in another order than they are shown. A key
 * frame comes after 30 pictures at the latest, which bounds how far back a decoder has to begin
 * for any moment.
 */
const H264 = '-c:v libx264 -preset veryfast -g 30 -bf 3 -c:a aac';
/**
 * ffmpeg takes the last value of a repeated option, so `-bf 5` after H264 replaces its `-bf 3`.
 * The variable rate drops the pictures 3, 10, 17 and so on, and also 40 to 50, so picture 39 has
 * to stand until 51 begins.
 */
const VIDEOS: Record<string, string> = {
  'with B-frames.mp4': H264,
  'fragmented.mp4': `${H264} -movflags frag_keyframe+empty_moov+default_base_moof`,
  'begins whole, goes on in fragments.mp4': `${H264} -movflags frag_keyframe`,
  'of a variable rate.mov': `${H264} -vf select='not(eq(mod(n,7),3))*not(between(n,40,50))' -fps_mode vfr`,
  'begins late.mp4': `${H264} -vf setpts=PTS+0.5/TB`,
  'whose groups lean on each other.mp4': `${H264} -bf 5 -x264-params open-gop=1:scenecut=0`,
  'in WebM.webm': '-c:v libvpx-vp9 -deadline realtime -cpu-used 8 -g 30 -c:a libopus',
  'in MKV.mkv': H264,
  'AV1.mp4': '-c:v libsvtav1 -preset 12 -g 30 -c:a aac',
};

for (const [name, args] of Object.entries(VIDEOS)) {
  test(`each moment of a video ${name.replace(/\..*/, '')} shows the frame that ffmpeg has there`, async ({
    page,
  }) => {
    // Spaces and commas become hyphens, so that "with B-frames.mp4" turns into
    // "with-B-frames.mp4", the name that later tests pass with the same arguments.
    const file = numberedVideo(name.replaceAll(/[ ,]+/g, '-'), args);
    const frames = numberedFrames(file);
    // The middle of each frame, and the very moment at which it begins.
    const times = frames.flatMap(({ t }, i) => [t, (t + (frames[i + 1]?.t ?? t + 0.03)) / 2]);
    // Two numbers for each frame, in step with its two moments. A frame from 1 s to 1.04 s is
    // asked for at 1 and at 1.02, and both must give its number. The last frame has no successor,
    // so 0.03 s stands in for its length and its middle is taken 0.015 s after it begins.
    const numbers = frames.flatMap(({ number }) => [number, number]);
    // Where its sound goes on, a video keeps its last picture.
    times.push(1000);
    // The moment of 1000 s lies far behind the end, so the last frame is expected there. Both
    // lists grow together, or the comparison would slip by one.
    numbers.push(frames.at(-1)!.number);
    const media = await parts(page);
    const url = await serve(page, file);
    const shown = (clip: object, at: number[]) =>
      media.evaluate(({ framesAt }, given) => framesAt(given.url, given.at, given.clip), { url, at, clip });

    const forward = await shown({}, times);
    expect(forward.numbers).toEqual(numbers);
    // Played backwards and asked in falling order, the clip must give the same answers in mirrored
    // order. That covers `since` as well, so neither value may depend on the direction in which
    // the decoder is led through the file.
    expect(await shown({ rev: true }, times.toReversed())).toEqual({
      numbers: numbers.toReversed(),
      since: forward.since.toReversed(),
    });
  });
}

/** The number of the frame that the preview shows. */
const previewNumber = () => {
  const canvas = document.getElementById('vPrev') as HTMLCanvasElement;
  // One row of pixels at half height is enough, because the number is written as twelve upright
  // fields side by side. The shift keeps the row a whole number when the height is odd.
  const { data } = canvas.getContext('2d')!.getImageData(0, canvas.height >> 1, canvas.width, 1);
  let number = 0;
  // The lowest bit is on the left, and each field is read at its centre, away from edges blurred
  // by scaling. On a canvas 1280 wide, bit 0 is read at column 53 and bit 1 at column 160. If only
  // the fields 0 and 2 are bright, the number is 1 + 4 = 5.
  for (let bit = 0; bit < 12; bit++) {
    // Four bytes make one pixel, so this is the red value of that column. Black and white lie far
    // on either side of 128, which leaves room for losses from compression.
    if (data[4 * Math.floor(((bit + 0.5) * canvas.width) / 12)]! > 128) number += 1 << bit;
  }
  return number;
};

test('the preview stops at the very frame that begins at a moment', async ({ editor, page }) => {
  const file = numberedVideo('with-B-frames.mp4', VIDEOS['with B-frames.mp4']!);
  await editor.openClip(file);
  const shown = () => page.evaluate(previewNumber);
  // At 30 pictures a second, frame 41 begins at 41 / 30 s, which has no exact binary value. A seek
  // that loses a little to rounding would show frame 40, so the very beginnings are asked for and
  // not the middles.
  for (const frame of [1, 2, 5, 8, 11, 40, 41, 71]) {
    await page.evaluate((t) => __velmoran.vSeek(t), frame / 30);
    await expect.poll(shown).toBe(frame);
  }

  // Half-copied: the player gives up where the file breaks off, and shows what comes before it all the same.
  const whole = read(numberedVideo('whole.mp4', `${H264} -movflags faststart`));
  // The index has to survive the cut. With `+faststart` it lies at the front of the file, so the
  // first 60 percent still describe the pictures they hold; at the end it would have been cut off.
  const half = whole.subarray(0, 0.6 * whole.length);
  await editor.drop('#view-video', [{ name: 'half.mp4', type: 'video/mp4', data: half }]);
  await expect.poll(() => page.evaluate(() => __velmoran.VX.v1.length)).toBe(2);
  const length = await page.evaluate(() => __velmoran.VX.v1[1]!.out);
  // The clip's length has to come from what is really there. Of about four seconds some 2.4 should
  // remain, and the wide limits allow for the index and for how sound and picture are interleaved.
  expect(length).toBeGreaterThan(1.5);
  expect(length).toBeLessThan(3);
  // The second clip begins at 4 s, where the first one ends. The preview is sent to the last
  // hundredth before the break and at once back to frame 20 of the same clip, so trouble at the
  // break must not spoil the earlier picture.
  for (const t of [4 + length - 0.01, 4 + 20 / 30]) await page.evaluate((at) => __velmoran.vSeek(at), t);
  await expect.poll(shown).toBe(20);
});

test('a decoder that is taken away costs neither a frame nor memory', async ({ page }) => {
  const file = numberedVideo('with-B-frames.mp4', VIDEOS['with B-frames.mp4']!);
  // Sixty frames with a key frame at least every 30 reach over two groups or more, so the reading
  // has to get past a second key frame too.
  const frames = numberedFrames(file).slice(0, 60);
  const media = await parts(page);
  const url = await serve(page, file);
  for (const failsAfter of [45, 4]) {
    const read = await media.evaluate(
      (own, given) => own.framesFromBadDecoder(given.url, given.times, given.failsAfter),
      { url, times: frames.map(({ t }) => t), failsAfter },
    );
    // The numbers are compared as a whole list, so a frame that is skipped, doubled or out of
    // order fails as well as a missing one. The count in `leftOpen` has to come back to zero in
    // both rounds.
    expect(read).toEqual({ numbers: frames.map(({ number }) => number), leftOpen: 0 });
  }
});

/**
 * The bars differ from left to right and from top to bottom, so a picture that is turned or
 * mirrored wrongly can't look like the right one.
 */
const BARS = '-f lavfi -i smptehdbars=s=320x180:d=1:r=10 -pix_fmt yuv420p';

/** The file with some of its bytes changed. */
function changed(file: string, name: string, change: (data: Buffer) => void): string {
  // Buffer.from copies the bytes of a buffer, so the change never reaches what `read` gave out.
  // The result goes under a new name into the folder of the original, which stays as it was for
  // other tests.
  const data = Buffer.from(read(file));
  change(data);
  const copy = join(dirname(file), name);
  writeFileSync(copy, data);
  return copy;
}

/** The file with another matrix in its first track's header: two rows of two, as factors. */
const turned = (file: string, name: string, matrix: readonly number[]) =>
  changed(file, name, (data) => {
    // Four bytes of the box's name and forty bytes of fields come before the matrix. That holds
    // for version 0 of the header with its 32-bit times; version 1 would need twelve more. The
    // search stops at the first track, which has to be the picture.
    const start = data.indexOf('tkhd') + 4 + 40;
    // The matrix is stored in rows of three, so the two factors of the second row lie at 12 and
    // 16, and the third column at 8 is passed over. Factors are fixed-point numbers with 16 bits
    // behind the point: 1 is written as 65536 and -1 as -65536.
    for (const [i, at] of [0, 4, 12, 16].entries()) data.writeInt32BE(matrix[i]! * 0x1_0000, start + at);
  });

test('a clip is turned, mirrored, stretched and coloured as the preview plays it', async ({ page }) => {
  const plain = media('plain.mp4', `${BARS} -c:v libx264`);
  // The matrix 0, 1, -1, 0 sends a point (x, y) to (-y, x), a quarter turn clockwise. With 0, 1,
  // 1, 0 the two coordinates change places, which turns and mirrors at once. The other files vary
  // the shape of the pixels, the colour tags, the codec and the container.
  const files = [
    plain,
    turned(plain, 'phone.mp4', [0, 1, -1, 0]),
    turned(plain, 'selfie.mp4', [0, 1, 1, 0]),
    media('wide-pixels.mp4', `${BARS} -vf setsar=4/3 -c:v libx264`),
    media('tagged.mp4', `${BARS} -c:v libx264 -colorspace bt709 -color_primaries bt709 -color_trc bt709`),
    media('vp9.mp4', `${BARS} -c:v libvpx-vp9 -deadline realtime -cpu-used 8`),
    media('vp8.webm', `${BARS} -c:v libvpx -deadline realtime -cpu-used 8`),
    media('vp9.webm', `${BARS} -c:v libvpx-vp9 -deadline realtime -cpu-used 8`),
  ];
  const reader = await parts(page);
  for (const file of files) {
    const url = await serve(page, file);
    // At ten pictures a second, 0.35 s is the middle of the frame that lasts from 0.3 to 0.4 s.
    // Both ways of reading the file must then mean the same picture, and no rounding at an edge
    // can make a difference.
    const differences = await reader.evaluate((own, address) => own.differenceFromPlayer(address, 0.35), url);
    expect(differences, basename(file)).toEqual([0, 0]);
  }
});

/** The tone that `readRisingTone` expects. */
const RISING =
  '-f lavfi -i aevalsrc=0.4*sin(2*PI*(200*t+60*t*t))|0.1:s=48000:d=8 -f lavfi -i color=s=64x64:r=10:d=8';

/** The rising tone, its packets stamped by this rule of ffmpeg's. */
const stamped = (name: string, rule: string) =>
  media(name, `${RISING} -c:v libx264 -c:a aac -b:a 192k -bsf:a setts=ts=${rule}`);

test('a damaged video still shows what comes before and after the damage', async ({ editor, page }) => {
  // Without B-frames the packets lie in the order in which they are shown, so packet 70 is also
  // picture 70. The damage then falls into the group that begins at 60, and the key frame at 90
  // begins afresh.
  const whole = numberedVideo('whole.mp4', '-c:v libx264 -preset veryfast -g 30 -bf 0 -an', 4);
  const probe = '-v error -select_streams v -show_entries packet=pos -of csv=p=0';
  // ffprobe prints the byte position of each picture's packet. The change below overwrites the
  // first four bytes of packet 70, where MP4 keeps the length of the data that follows, and leaves
  // the rest of the file alone.
  const places = execFileSync('ffprobe', [...probe.split(' '), whole], { encoding: 'utf8' }).match(/\d+/g)!;
  // No picture is as long as this one says.
  const file = changed(whole, 'damaged.mp4', (data) =>
    data.fill(255, Number(places[70]), Number(places[70]) + 4),
  );
  const url = await serve(page, file);
  // At 30 pictures a second these moments fall within the frames 15, 66, 72, 88, 90 and 105: two
  // before the damaged picture, two after it in the same group, and two from the next key frame
  // on.
  const times = [0.51, 2.21, 2.41, 2.95, 3.01, 3.51];
  const media = await parts(page);
  const { numbers } = await media.evaluate((own, given) => own.framesAt(given.url, given.times), {
    url,
    times,
  });
  // Some of what follows can be seen at times, depending on who decodes it.
  const near = numbers.map((number) => (number > 66 && number < 90 ? 'near' : number));
  expect(near).toEqual([15, 66, 'near', 'near', 90, 105]);

  await editor.openClip(file);
  // The preview is compared with the raw numbers and not with 'near', so both ways of reading have
  // to agree even on the pictures that depend on the decoder.
  for (const [i, t] of times.entries()) {
    await page.evaluate((at) => __velmoran.vSeek(at), t);
    await expect
      .poll(() => page.evaluate(previewNumber), { message: `the preview at ${t} s` })
      .toBe(numbers[i]);
  }
});

test('the sound of a stretch lies where it belongs, and stretches join without a seam', async ({ page }) => {
  // The tone's pitch is 200 + 120 t Hz, so it rises from 200 to 1160 Hz in eight seconds and sound
  // from a wrong moment has the wrong pitch. In the copy "half.mp4" the rate field, 28 bytes after
  // the entry's name, says 24,000, though the sound is still coded at 48,000.
  const aac = media('aac.mp4', `${RISING} -c:v libx264 -c:a aac -b:a 192k`);
  /** With how much later than in the film everything is heard; none where the file rounds its times. */
  const files: [file: string, late: number | null][] = [
    [aac, 0],
    // As for sound whose upper half is coded apart, the table names half the rate.
    [changed(aac, 'half.mp4', (data) => data.writeUInt16BE(24_000, data.lastIndexOf('mp4a') + 28)), 0],
    [media('late.mp4', `-itsoffset 0.5 -i ${aac} -i ${aac} -map 1:v -map 0:a -c copy`), 0.5 - 32 / 48_000],
    // A recorder stamped single packets 10 ms late, the first one of a stretch among them.
    [stamped('hasty.mp4', 'TS+480*eq(mod(N\\,3)\\,0)'), 0],
    ...['s16le', 's16be', 's24le', 's24be'].map((form): [string, number] => [
      media(`uncompressed-${form}.mov`, `${RISING} -c:v libx264 -c:a pcm_${form}`),
      0,
    ]),
    [media('opus.webm', `${RISING} -c:v libvpx -deadline realtime -c:a libopus -b:a 192k`), null],
    [media('aac.mkv', `${RISING} -c:v libx264 -c:a aac -b:a 192k`), null],
  ];
  const reader = await parts(page);
  for (const [file, late] of files) {
    const url = await serve(page, file);
    const name = basename(file);
    // Where no delay can be named, zero is passed only because the function needs a number. What
    // it then says about the distance from the tone isn't looked at.
    const sound = await reader.evaluate((own, [address, after]) => own.readRisingTone(address, after), [
      url,
      late ?? 0,
    ] as const);
    // Both stretches must hold exactly 96,000 samples, two seconds at 48,000. One sample too few
    // or too many would show up as a gap or a shift when many stretches are strung together.
    expect(sound, name).toMatchObject({ sr: 48_000, lengths: [96_000, 96_000] });
    expect(sound.atSeam, name).toBeLessThan(0.001);
    // Matroska and WebM usually keep times in whole milliseconds, which is 48 samples at this
    // rate. The sound may lie that little bit off, so only its length and its seam are checked
    // there.
    if (late !== null) expect(sound.fromTone, name).toBeLessThan(0.02);
  }
});

test('where nothing was recorded for a moment, a video is silent', async ({ page }) => {
  const reader = await parts(page);
  // From packet 60 on the stamps are 9600 samples later, which is 0.2 s. The silence therefore
  // lasts from about 1.26 to 1.46 s, and the middle one of the three stretches lies wholly inside
  // it.
  const url = await serve(page, stamped('pause.mp4', 'TS+9600*gte(N\\,60)'));
  // The sixtieth packet begins after 1.26 s.
  const loud = await Promise.all(
    [
      [1, 1.2],
      [1.3, 1.42],
      [1.5, 1.7],
    ].map((stretch) =>
      reader.evaluate((own, [address, from, to]) => own.peaksOf(address, from, to), [url, ...stretch] as [
        string,
        number,
        number,
      ]),
    ),
  );
  // Only the left side is looked at, since the tone with its height of 0.4 is there. The right
  // side carries a constant 0.1, which says nothing about pitch or place.
  expect(loud.map(([left]) => left! > 0.1)).toEqual([true, false, true]);
});

test("a film's dialogue, which lies in its middle channel, is heard on both sides", async ({ page }) => {
  // Order: left, right, middle, bass, and the two behind.
  const film = media(
    'film.mp4',
    '-f lavfi -i color=s=64x64:r=25:d=1 -f lavfi -i aevalsrc=0|0|0.5*sin(2*PI*300*t)|0|0.2*sin(2*PI*1000*t)|0:s=48000:d=1:c=5.1 -c:v libx264 -c:a aac -b:a 384k',
  );
  const reader = await parts(page);
  const url = await serve(page, film);
  const [left, right] = await reader.evaluate((own, address) => own.peaksOf(address, 0.2, 0.8), url);
  // The middle channel goes to both sides at √½ of its height: 0.5 becomes about 0.354. One
  // decimal in toBeCloseTo allows a difference of up to 0.05, enough for what AAC changes.
  expect(right).toBeCloseTo(0.5 * Math.SQRT1_2, 1);
  // The second tone is in the left one of the channels behind and must reach the left side only.
  // What the left has more than the right is thus 0.2 · √½, about 0.141.
  expect(left! - right!).toBeCloseTo(0.2 * Math.SQRT1_2, 1);
});

interface Hooks {
  /**
   * The types come from the program itself, so a renamed field breaks the type check here. The
   * import is for types alone and loads nothing into the test.
   */
  VX: typeof import('../src/video/core').VX;
  vSeek(t: number): void;
}
declare const __velmoran: Hooks;
declare const __velmoranAI: Pick<typeof import('../src/video/core'), 'vImport'>;

/**
 * Boils the open project down to plain values that can leave the page and be compared at once: the
 * media map becomes strings such as "video phone", and clips become short lists.
 */
const project = (page: Page) =>
  page.evaluate(() => {
    const { aspect, media, v1, ovl, audio, sel } = __velmoran.VX;
    // Encoders pad their output, so a song of 3 s may come in as 3.04 s. Rounded to tenths it is 3
    // again.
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
  // Called a video, but there is only a voice in it.
  const memo = media('memo.mp4', `-f lavfi -i sine=440:d=2 -c:a aac`);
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
    { name: 'memo.mp4', type: 'video/mp4', data: read(memo) },
    { name: 'photo.png', type: 'image/png', data: read(photo) },
    { name: 'broken.mp4', type: 'video/mp4', data: Buffer.from('no video') },
  ]);
  await expect(editor.toast()).toHaveText(/^“broken.mp4” couldn't be opened\. It may be damaged/);
  // The song holds lane 0 from 0 to 3 s, so the memo, which also starts at 0, goes to lane 1. The
  // photo gets four seconds and leaves the shape at 9:16, which the first video set. The broken
  // file leaves nothing behind and doesn't stop the other two.
  expect(await project(page)).toMatchObject({
    aspect: '9:16',
    v1: [
      [0, 2, 'fit'],
      [0, 4, 'blur'],
    ],
    audio: [
      [0, 3, 0],
      [0, 2, 1],
    ],
    selected: 'v1',
  });
});

test('a video whose sound the browser can’t play says so when it comes in', async ({ editor, page }) => {
  const video = '-f lavfi -i testsrc2=s=320x180:d=1 -f lavfi -i sine=440:d=1 -pix_fmt yuv420p -c:v libx264';
  const add = (...files: string[]) => editor.pick(() => page.locator('#vAdd').click(), files);
  const sounds = () => page.evaluate(() => [...__velmoran.VX.media.values()].map(({ hasAudio }) => hasAudio));
  const [disc, tape] = [media('disc.mov', `${video} -c:a alac`), media('tape.mkv', `${video} -c:a alac`)];
  await editor.open('video');
  await add(media('heard.mov', `${video} -c:a pcm_s16le`), media('quiet.mkv', `${video} -an`));
  await expect.poll(sounds).toEqual([true, false]);
  // The quiet video has no sound track, so there is nothing to warn about, although `hasAudio` is
  // false for it just as for a track that can't be played.
  await expect(editor.toast()).not.toContainText('sound');
  await add(disc);
  await expect(editor.toast()).toHaveText("This browser can't play the sound of “disc”, so it stays silent.");
  await add(disc, tape);
  await expect(editor.toast()).toContainText('the sound of 2 videos');
  // The same file added twice makes two entries, so the order is heard, quiet, disc, disc, tape.
  // Only the first can be heard.
  expect(await sounds()).toEqual([true, false, false, false, false]);
});

test('diagrams and photos of phones come into a video, and a drawing that nobody would ever see through is refused', async ({
  editor,
  page,
}) => {
  const svg = (name: string, content: string) => ({
    name,
    mimeType: 'image/svg+xml',
    buffer: Buffer.from(`<svg xmlns="http://www.w3.org/2000/svg" width="90" height="60">${content}</svg>`),
  });
  const words =
    '<foreignObject width="90" height="60"><p xmlns="http://www.w3.org/1999/xhtml">A</p></foreignObject>';
  // Nine levels, each using the one below ten times, ask for 10⁹ circles in a file of a few
  // kilobytes. It has to be refused before it is drawn, as drawing it would hold up the page.
  const tower = Array.from(
    { length: 9 },
    (_, i) => `<g id="p${i + 1}">${`<use href="#p${i}"/>`.repeat(10)}</g>`,
  );
  await editor.open('video');
  const add = (file: ReturnType<typeof svg>) => editor.pick(() => page.locator('#vAdd').click(), file);
  await add(svg('diagram.svg', words));
  await expect.poll(async () => (await project(page)).media).toEqual(['image diagram']);
  await add(svg('tower.svg', `<circle id="p0" r="1"/>${tower.join('')}`));
  await expect(editor.toast()).toContainText("“tower.svg” couldn't be opened");
  // Without a MIME type only the name and the bytes can tell what this is, and the ending is in
  // capitals.
  await add({ name: 'IMG_1.HEIC', mimeType: '', buffer: HEIC });
  await expect.poll(async () => (await project(page)).media).toEqual(['image diagram', 'image IMG_1']);
});

test('a healthy file that can’t be read isn’t called damaged', async ({ editor, page }) => {
  const add = (...files: string[]) => editor.pick(() => page.locator('#vAdd').click(), files);
  await editor.open('video');
  editor.expectError(/ERR_FAILED/);
  // The worker's script is kept from loading, so the fault lies with the program and not with the
  // file. The message has to say so.
  await page.route(/\/sound-worker/, (route) => route.abort());
  const voice = media('voice.wav', '-f lavfi -i sine=440:d=0.2');
  await add(voice);
  await expect(editor.toast()).toContainText("“voice.wav” couldn't be opened: a part of the program");
  await page.unroute(/\/sound-worker/);
  // The very same file is added again once the worker can load. The earlier failure must not be
  // remembered, neither for the file nor for the worker.
  await add(voice);
  await expect.poll(async () => (await project(page)).audio.length).toBe(1);

  await add(media('old.wma', '-f lavfi -i sine=440:d=0.2'));
  const told = "“old.wma” is in a format that this browser can't read (Windows Media).";
  await expect(editor.toast()).toContainText(told);

  // The longer one isn't decoded when it comes in.
  for (const seconds of [2, 200]) {
    const whole = read(media(`talk-${seconds}.mp3`, `-f lavfi -i sine=440:d=${seconds} -ac 2 -b:a 128k`));
    // The bit rate is constant, so half of the bytes is about half of the time, and what is there
    // plays well. It must be kept and the missing end named, instead of the file being refused as
    // damaged.
    const half = { name: `half-${seconds}.mp3`, mimeType: '', buffer: whole.subarray(0, whole.length / 2) };
    await editor.pick(() => page.locator('#vAdd').click(), half);
    await expect(editor.toast()).toHaveText(`The end of “half-${seconds}” is missing: the file was cut off.`);
  }
});

test('the first picture gives the video its shape, and sounds find a free place', async ({ editor, page }) => {
  const tone = read(media('tone.wav', '-f lavfi -i sine=440:d=3'));
  await editor.open('video');
  // The sound travels as base64 text, because arguments for the page have to be plain data, and is
  // turned back into bytes there.
  const found = await page.evaluate(async (sound) => {
    const { VX } = __velmoran;
    const photo = async (width: number, height: number) => {
      const canvas = new OffscreenCanvas(width, height);
      canvas.getContext('2d')!.fillRect(0, 0, 1, 1);
      return new File([await canvas.convertToBlob()], 'photo.png', { type: 'image/png' });
    };
    const shapes: Record<string, string> = {};
    for (const [width, height] of [
      [1080, 1920],
      [1000, 1050],
      [1000, 1110],
      [4000, 3000],
    ] as const) {
      // Emptying the main track makes the next photo the first picture again, so it may set the
      // shape anew. The ratio 1000 : 1050 still counts as square and 1000 : 1110 already as
      // upright, so the limit lies between about 0.95 and 0.90.
      VX.v1 = [];
      await __velmoranAI.vImport([await photo(width, height)]);
      shapes[`${width} x ${height}`] = VX.aspect;
    }
    // The last photo is 4000 wide, but its bitmap is kept at 2048. The record has to go on naming
    // the true width.
    const { width, bitmap } = [...VX.media.values()].at(-1)!;

    const bytes = Uint8Array.from(atob(sound), (c) => c.charCodeAt(0));
    const tones = [1, 2, 3].map((n) => new File([bytes], `${n}.wav`));
    // The tones last 3 s. The first takes lane 0 from 0 to 3 s, so lane 0 is busy at 2 s, and the
    // other two go there on the lanes 1 and 2.
    VX.time = 2;
    await __velmoranAI.vImport(tones);
    // One file with a single senseless byte and one with none. Both are counted in one message,
    // and they add no undo step.
    const bad = [new File(['?'], 'a.mov'), new File([], 'b.mp3')];
    await __velmoranAI.vImport(bad);
    const sounds = VX.audio.map(({ start, lane }) => [start, lane]);
    // Four photos make four steps, the three tones together one, and the lengthening of the photo
    // one more: six.
    return { shapes, sounds, photo: [width, bitmap!.width], steps: VX.undo.length };
  }, tone.toString('base64'));
  expect(found).toEqual({
    shapes: { '1080 x 1920': '9:16', '1000 x 1050': '1:1', '1000 x 1110': '9:16', '4000 x 3000': '16:9' },
    sounds: [
      [0, 0],
      [2, 1],
      [2, 2],
    ],
    photo: [4000, 2048],
    // The last one lets the photo last as long as the sounds.
    steps: 6,
  });
  await expect(editor.toast()).toContainText("2 files couldn't be opened. They may be damaged or empty.");
});

test('hundreds of photos, drawings and files under wrong names come in, and memory stays bounded', async ({
  editor,
  page,
}) => {
  await editor.open('video');
  const kinds = await page.evaluate(async () => {
    const canvas = new OffscreenCanvas(2048, 2048);
    const surface = canvas.getContext('2d')!;
    const photo = async (colour: string) => {
      surface.fillStyle = colour;
      surface.fillRect(0, 0, 2048, 2048);
      return canvas.convertToBlob();
    };
    const [red, blue] = [await photo('red'), await photo('blue')];
    const drawing = '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 20 10"><path d="M0 0h9v9z"/></svg>';
    await __velmoranAI.vImport([
      new File([red], 'called a video.mp4', { type: 'video/mp4' }),
      new File([drawing], 'logo.svg', { type: 'image/svg+xml' }),
      ...Array.from({ length: 30 }, (_, i) => new File([blue], `${i}.png`, { type: 'image/png' })),
    ]);
    return [...__velmoran.VX.media.values()].map(({ kind, width, height }) => `${kind} ${width} x ${height}`);
  });
  // Kind and size come from the content: a PNG that calls itself a video is an image. The drawing
  // names no size of its own, only a ratio of 20 to 10, and is drawn 2048 wide.
  expect(kinds).toEqual(['image 2048 x 2048', 'image 2048 x 1024', ...Array(30).fill('image 2048 x 2048')]);
  const keptBytes = () =>
    page.evaluate(() =>
      [...__velmoran.VX.media.values()].reduce(
        (sum, { bitmap }) => sum + (bitmap ? 4 * bitmap.width * bitmap.height : 0),
        0,
      ),
    );
  const middle = () =>
    page.evaluate(() => {
      const canvas = document.getElementById('vPrev') as HTMLCanvasElement;
      return [...canvas.getContext('2d')!.getImageData(canvas.width >> 1, canvas.height >> 1, 1, 1).data];
    });
  // The first one was let go of, and comes back to be shown.
  for (const [t, colour] of [
    [100, [0, 0, 255, 255]],
    [1, [255, 0, 0, 255]],
  ] as const) {
    // At four seconds a picture, 100 s lies among the blue ones and 1 s in the red one at the very
    // beginning. Going far ahead first makes the way back to red a real reload.
    await page.evaluate((at) => __velmoran.vSeek(at), t);
    await expect.poll(middle).toEqual(colour);
  }
  // A photo of 2048 x 2048 takes 16 MiB at four bytes a pixel. All 31 with the drawing would need
  // 504 MiB, so the limit of 384 holds only if bitmaps are let go.
  expect(await keptBytes()).toBeLessThanOrEqual(384 * 1024 * 1024);
});

test('a video dropped on the start page opens in the editor, and a tool that was asked for goes on with it', async ({
  editor,
  page,
}) => {
  const clip = media('clip.webm', `-f lavfi -i testsrc2=s=320x180:d=2 -c:v libvpx -deadline realtime`);
  await editor.open();
  // The type is left empty, as it can be for a dropped file, so the start page has to tell a video
  // by other means.
  await editor.drop('#view-home', [{ name: 'clip.webm', type: '', data: read(clip) }]);
  await expect(page.locator('#vAdd')).toBeVisible();
  await expect.poll(() => project(page)).toMatchObject({ aspect: '16:9', v1: [[0, 2, 'fit']] });

  await editor.open('video', '?tool=vcut');
  await expect(page.getByRole('dialog')).toContainText('Cut and trim a video');
  const old = media('wedding.webm', `-f lavfi -i testsrc2=s=320x240:d=2 -c:v libvpx -deadline realtime`);
  await editor.pick(() => page.getByRole('button', { name: 'Choose a file' }).click(), old);
  await expect(editor.toast()).toHaveText(/^Drag the ends of the clip to trim it/);
  await expect.poll(() => project(page)).toMatchObject({ aspect: '4:3', v1: [[0, 2, 'fit']], selected: 'v1' });
  await expect(page.locator('#vProjName')).toHaveText('wedding');
});
