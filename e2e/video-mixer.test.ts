/*
 * Checks the sound mixer at three levels: as samples that the page computes, as controls moved by
 * mouse, keys and finger, and as exported files that ffprobe and ffmpeg measure. The page's
 * `__velmoran` object gives access to the project's state, so a control is worked as a user would
 * and its effect read from there. The sounds are generated with set lengths, levels and noise
 * seeds, which is why narrow limits can be asked for. Within a test the steps build on each other,
 * above all where undo steps are counted or a second measurement follows a correction.
 */
import { execFileSync, spawnSync } from 'node:child_process';
import { readdirSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { expect, media, test } from './kit';

type Mix = [Float32Array, Float32Array];
interface Hook {
  VX: { media: Map<number, { name: string }>; v1: object[]; audio: object[]; mix?: object };
  normItem(item: object, kind: string): object;
  vMixAudio(rate: number, told: undefined, from: number, to: number, project: object): Promise<Mix>;
  mix51(rate: number, told: undefined, from: number, to: number, project: object): Promise<Float32Array[]>;
}

test('a mix in pieces is the mix in one piece, its peaks stay under the ceiling, and mono keeps its level', async ({
  editor,
  page,
}) => {
  const music = '-f lavfi -i sine=220:d=24:r=48000 -f lavfi -i anoisesrc=d=24:r=48000:a=0.3:seed=3';
  // Raised by 12 dB and pulsing, the music gives the limiter and the compressor work that changes
  // all the time. A steady sound would hide it if a piece began with the wrong inner state.
  const loud = media('music.wav', `${music} -filter_complex [0][1]amix,volume=12dB,tremolo=f=0.7:d=0.9 -ac 2`);
  const voice = media('voice.wav', '-f lavfi -i aevalsrc=0.25*sin(2765*t):d=24:s=48000');
  await editor.open('video');
  await editor.pick(() => page.locator('#vAdd').click(), [loud, voice]);
  await expect.poll(() => page.evaluate('__velmoran.VX.audio.length')).toBe(2);
  const heard = await page.evaluate(async () => {
    const { VX, normItem, vMixAudio, mix51 } = (globalThis as unknown as { __velmoran: Hook }).__velmoran;
    const idOf = (name: string) => [...VX.media].find(([, record]) => record.name.startsWith(name))![0];
    const sound = (id: number, name: string, lane: number) =>
      normItem({ id, mediaId: idOf(name), in: 0, out: 24, start: 0, lane, volume: 1 }, 'audio');
    const text = normItem({ id: 900, text: 'x', start: 0, dur: 24 }, 'text');
    // The project is a copy with its own tracks, so the open one isn't touched. Without an
    // argument `mix` stays undefined, which is a project whose mixer was never used; otherwise the
    // neutral values are filled in first and the given ones override them.
    const project = (mix?: object) => ({
      ...VX,
      v1: [],
      texts: [text],
      audio: [sound(1, 'music', 0), sound(2, 'voice', 1)],
      mix: mix && { t: {}, bus: { dia: 0, mus: 0, sfx: 0 }, master: 0, limit: false, ...mix },
    });
    const mixed = (given: object, from: number, to: number) => vMixAudio(48_000, undefined, from, to, given);
    // The recorded fade on the second track runs from 8 to 12 s, so the cut at 10 s falls into the
    // middle of it. A piece that began its fades afresh would be off at once.
    const moved = {
      t: {
        a0: { vol: 3, lo: 6, hi: -4, comp: 0.8, pan: -0.3 },
        a1: {
          av: [
            { t: 8, v: 0 },
            { t: 12, v: -20 },
          ],
        },
      },
      master: 4,
    };
    // The first moment is left out: how finely a fade is drawn depends on the length of the piece.
    const forSix = (given: object, from: number, to: number) => mix51(48_000, undefined, from, to, given);
    // Mixes 0 to 20 s in one go and again as two halves, and gives the largest difference between
    // samples on one speaker. Sample 480,000 is the cut at 10 s, so it is compared with the first
    // sample of the second half. The place of the largest difference comes along to help in
    // finding a fault.
    const apart = async (mix: object, mixer: typeof mixed | typeof forSix = mixed, speaker = 0) => {
      const given = project(mix);
      const parts = await Promise.all([mixer(given, 0, 20), mixer(given, 0, 10), mixer(given, 10, 20)]);
      const [whole, first, second] = parts.map((channels) => channels[speaker]!) as [
        Float32Array,
        Float32Array,
        Float32Array,
      ];
      let most = 0;
      let at = 0;
      for (let i = 48_000; i < whole.length; i++) {
        const difference = Math.abs(whole[i]! - (i < 480_000 ? first[i]! : second[i - 480_000]!));
        if (difference > most) [most, at] = [difference, i];
      }
      return { most, at, length: first.length + second.length };
    };
    const level = (channel: Float32Array) =>
      Math.sqrt(channel.reduce((sum, x) => sum + x * x, 0) / channel.length);
    const truePeak = (sound: Mix) =>
      (globalThis as unknown as { __velmoran: { truePeakDb(ch: Mix): number } }).__velmoran.truePeakDb(sound);
    // Mixes one second as a whole and again with one bus at a time, and adds the three up. This
    // works only with the limiter off: it acts on the sum, so parts limited on their own wouldn't
    // add up to the whole.
    const summed = async (given: { mix?: object }) => {
      const [whole] = await mixed(given, 5, 6);
      const parts = await Promise.all(
        ['dia', 'mus', 'sfx'].map((only) => mixed({ ...given, mix: { ...given.mix, only: [only] } }, 5, 6)),
      );
      return Math.max(...whole.map((x, i) => Math.abs(x - parts.reduce((sum, [left]) => sum + left[i]!, 0))));
    };
    // Drops the music and keeps the voice, which has a single channel, on its lane 1. Its mixer
    // track is therefore still `a1`.
    const alone = (mix?: object) => {
      const all = project(mix);
      return mixed({ ...all, audio: all.audio.slice(1) }, 1, 3);
    };
    // The first mix has no mixer settings at all. The second has a knob turned by next to nothing,
    // and a fader lowered on the track that is now empty. The level must not jump merely because a
    // mixer is in use.
    const [plain, touched] = [await alone(), await alone({ t: { a0: { vol: -6 }, a1: { mid: 0.001 } } })];
    // In the order of six channels, 2 is the middle speaker and 3 the bass. The music is given the
    // role of dialogue for the middle one, so that there is something loud to limit there.
    return {
      free: await apart(moved),
      limited: await apart({ ...moved, limit: true }),
      centre: await apart({ master: 12, limit: true, t: { a0: { role: 'dia' } } }, forSix, 2),
      bass: await apart(moved, forSix, 3),
      mono: level(touched[0]) / level(plain[0]),
      peak: truePeak(await mixed(project({ master: 8, limit: true }), 2, 5)),
      // Each bus alone, together.
      sum: await summed(project(moved)),
    };
  });
  for (const { length, most } of [heard.free, heard.limited, heard.centre, heard.bass]) {
    // Twenty seconds at 48,000 are 960,000 samples, so the two halves neither lose a sample at the
    // cut nor have one twice.
    expect(length).toBe(960_000);
    expect(most).toBeLessThan(1e-5);
  }
  expect(heard.mono).toBeCloseTo(1, 3);
  expect(heard.peak).toBeLessThan(-0.95);
  // The lower bound shows that the limiter really had work. A mix that was simply too quiet would
  // pass the upper one too.
  expect(heard.peak).toBeGreaterThan(-1.2);
  expect(heard.sum).toBeLessThan(1e-5);
});

test('faders, knobs and buttons change the mix by mouse and keys, each as one step; moves are recorded and followed', async ({
  editor,
  page,
}) => {
  await editor.openClip(
    media('clip.mp4', '-f lavfi -i testsrc2=s=320x180:r=15:d=4 -f lavfi -i sine=330:d=4 -c:a aac -shortest'),
  );
  // The path is put into the source of a function that runs in the page, so any expression on VX
  // will do, such as a length. It must not contain anything that can't stand there as code.
  const state = <T>(path: string) => page.evaluate(`(({ VX }) => ${path})(__velmoran)`) as Promise<T>;
  const steps = await state<number>('VX.undo.length');
  await page.click('#uxmSound');
  await page.getByRole('menuitem', { name: 'Mixer' }).click();
  const strip = page.locator('.mxs').first();
  // Opening the mixer alone leaves the project without settings. They come into being with the
  // first change.
  expect(await state('VX.mix')).toBeUndefined();
  // A menu that was used with the pointer leaves the keyboard to the editor.
  await page.keyboard.press('Space');
  await expect.poll(() => state('VX.playing')).toBe(true);
  await page.keyboard.press('Space');
  await expect.poll(() => state('VX.playing')).toBe(false);
  await page.keyboard.press('Home');

  const level = strip.getByLabel('Main video level');
  await level.focus();
  for (let i = 0; i < 3; i++) await page.keyboard.press('ArrowDown');
  // Three separate presses of half a decibel each. The key is let go between them, so they count
  // as three undo steps.
  expect(await state('VX.mix.t.v1.vol')).toBe(-1.5);
  expect(await state('VX.undo.length')).toBe(steps + 3);

  const low = (await strip.locator('.mxk').first().boundingBox())!;
  await page.mouse.move(low.x + 20, low.y + 15);
  await page.mouse.down();
  await page.mouse.move(low.x + 20, low.y - 25);
  await page.mouse.move(low.x + 20, low.y - 60);
  await page.mouse.up();
  expect(await state('VX.mix.t.v1.lo')).toBe(12);
  // The knob was dragged with two moves but counts as one step, on top of the three from the keys.
  expect(await state('VX.undo.length')).toBe(steps + 4);
  await page.click('#vUndo');
  expect(await state('VX.mix.t.v1.lo')).toBe(0);
  await expect(strip.getByLabel('Main video Low')).toHaveValue('0');

  await strip.getByRole('button', { name: 'Mute' }).click();
  expect(await state('VX.tracks.v1mute')).toBe(true);
  // Switches the sound on again, so the recording that follows starts from an unmuted track.
  await strip.getByRole('button', { name: 'Mute' }).click();

  await page.click('#mxRec');
  await page.click('#vPlay');
  await expect.poll(() => state<number>('VX.time')).toBeGreaterThan(0.2);
  const place = (await level.boundingBox())!;
  await page.mouse.move(place.x + place.width / 2, place.y + 30);
  await page.mouse.down();
  // In the same moment of the video, the move would take the place of the press.
  const pressed = await state<number>('VX.time');
  await expect.poll(() => state<number>('VX.time')).toBeGreaterThan(pressed);
  await page.mouse.move(place.x + place.width / 2, place.y + place.height / 2);
  const now = await state<number>('VX.time');
  // The fader is held still for 0.3 s before it is let go. The release has to record a last point,
  // or the held level would have no end in the list.
  await expect.poll(() => state<number>('VX.time')).toBeGreaterThan(now + 0.3);
  await page.mouse.up();
  await page.click('#vPlay');
  const moves = await state<{ t: number; v: number }[]>('VX.mix.t.v1.av');
  // Recorded moves go to their own list. The level set by hand before stays at -1.5, so it is
  // still there once the moves are cleared.
  expect(await state('VX.mix.t.v1.vol')).toBe(-1.5);
  expect(moves.length).toBeGreaterThan(2);
  // It was held there for a while.
  expect(moves.at(-1)!.v).toBe(moves.at(-2)!.v);
  expect(moves.at(-1)!.t - moves.at(-2)!.t).toBeGreaterThan(0.2);
  await strip.getByRole('button', { name: /recorded moves/ }).click();
  await expect(editor.toast()).toHaveText('Recorded moves cleared for this track.');
  expect(await state('VX.mix.t.v1.av')).toEqual([]);
});

test('a mix is measured and set to its target, and leaves as six stems that other programs read', async ({
  editor,
  page,
}) => {
  const song = media('song.wav', '-f lavfi -i anoisesrc=d=2:r=48000:a=0.05:seed=5 -ac 2');
  const voice = media('voice-take.wav', '-f lavfi -i sine=440:d=2:r=48000 -ac 2');
  const picture = media('picture.mp4', '-f lavfi -i testsrc2=s=320x180:r=15:d=2');
  await editor.openClip(picture);
  await editor.pick(() => page.locator('#vAdd').click(), [song, voice]);
  await expect.poll(() => page.evaluate('__velmoran.VX.audio.length')).toBe(2);
  await page.evaluate('__velmoran.openMixer()');
  const read = async () => {
    // The verdict appears when the measurement is done. Reading the numbers sooner could catch
    // empty fields.
    await expect(page.locator('#mxVerdict')).toBeVisible();
    const found = await page.locator('.mxreads output').allTextContents();
    return found.map(Number) as [integrated: number, shortTerm: number, peak: number];
  };
  await page.click('#mxMeasure');
  const [before] = await read();
  expect(before).toBeLessThan(-16);
  await page.getByRole('button', { name: 'Fix it' }).click();
  await expect(editor.toast()).toContainText('with the limiter on. Measure again to check.');
  await page.click('#mxMeasure');
  const [after, , peak] = await read();
  // The target is -14 LUFS, and one unit either way is allowed. The first measurement had to be
  // below -16, so this can't hold without the correction.
  expect(Math.abs(after + 14)).toBeLessThan(1);
  expect(peak).toBeLessThanOrEqual(-1);
  await expect(page.locator('#mxVerdict')).toHaveText('This mix meets the target.');
  await page.getByRole('button', { name: 'Close' }).click();
  await page.keyboard.press('Control+s');
  await expect(page.locator('#veLufs')).toHaveValue('');
  await page.getByRole('button', { name: 'Cancel' }).click();

  const archive = await editor.saved(() => page.click('#mxStems'));
  expect(basename(archive)).toBe('My video stems.zip');
  const folder = dirname(archive);
  execFileSync('unzip', ['-qo', archive, '-d', folder]);
  const stems = readdirSync(folder).filter((name) => name.endsWith('.wav'));
  expect(stems).toHaveLength(6);
  // Sorting happens in place, so `stems` itself is in order of name from here on, and the places 4
  // and 5 used further down mean the same files as in `facts`. The order in which a folder is
  // listed can't be relied on.
  const facts = stems.sort().map((name) => {
    const asked = 'stream=codec_name,channels,channel_layout,duration_ts';
    const args = ['-v', 'error', '-show_entries', asked, '-of', 'csv=p=0', join(folder, name)];
    return execFileSync('ffprobe', args, { encoding: 'utf8' }).trim();
  });
  // The first five stems are stereo with 24 bits and the sixth has six channels. All six last
  // 96,000 samples, two seconds at 48,000, so they line up when laid side by side in another
  // program.
  expect(facts.slice(0, 5).every((line) => line.startsWith('pcm_s24le,2,') && line.endsWith(',96000'))).toBe(
    true,
  );
  expect(facts[5]).toBe('pcm_s24le,6,5.1(side),96000');
  const heard = (name: string) => {
    const meter = ['-hide_banner', '-i', join(folder, name), '-af', 'ebur128=peak=true', '-f', 'null', '-'];
    // ffmpeg writes its report to stderr, with running values for each moment before the summary.
    // Only what follows "Summary:" is for the whole file. A value that isn't found becomes NaN,
    // which fails the comparisons below.
    const report = spawnSync('ffmpeg', meter, { encoding: 'utf8' }).stderr.split('Summary:')[1]!;
    return [/I: +(-[\d.]+) LUFS/, /Peak: +(-?[\d.]+) dBFS/].map((told) => Number(told.exec(report)?.[1]));
  };
  const [[loudness, highest], [, highestOfSix]] = [heard(stems[4]!), heard(stems[5]!)] as [number[], number[]];
  // The fifth stem is the whole mix in stereo, so an independent meter has to find the loudness
  // that the mixer showed.
  expect(Math.abs(loudness! - after)).toBeLessThan(0.3);
  expect(highest).toBeLessThan(-0.8);
  // A voice comes out of one speaker, not of two.
  expect(highestOfSix).toBeLessThan(-0.8);

  // What another project was exported at doesn't count here.
  await page.evaluate(`(async () => {
    const { VX, projSaveNow, vNewProject, vOpenProject } = __velmoran;
    await projSaveNow();
    const { pid } = VX;
    await vNewProject();
    VX.exportMem = { lufs: -14 };
    await vOpenProject(pid);
  })()`);
  await page.keyboard.press('Control+s');
  await expect(page.locator('#veLufs')).toHaveValue('');
});

test.describe('by finger', () => {
  test.use({ viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true });

  test('a swipe over the faders scrolls the desk, a drag along one moves it', async ({ editor, page }) => {
    await editor.open('video');
    const add = page.getByRole('button', { name: 'Add media' }).first();
    await editor.pick(() => add.tap(), media('voice-take.wav', '-f lavfi -i sine=440:d=2:r=48000 -ac 2'));
    await expect.poll(() => page.evaluate('__velmoran.VX.audio.length')).toBe(1);
    await page.evaluate('__velmoran.openMixer()');
    const fader = page.getByLabel('Music bus level');
    const { x, y, width, height } = (await fader.boundingBox())!;
    // Playwright's touchscreen can only tap, so the drag is sent as raw touch events through
    // Chromium's own protocol.
    const devtools = await page.context().newCDPSession(page);
    const swipe = async (aside: number, down: number) => {
      const from = { x: x + width / 2, y: y + height / 6 };
      // The finger goes down at part 0 and moves in five steps. In one jump the browser would have
      // little from which to tell a scroll from a drag.
      for (const part of [0, 0.2, 0.4, 0.6, 0.8, 1]) {
        const touchPoints = [{ x: from.x + part * aside, y: from.y + part * down }];
        await devtools.send('Input.dispatchTouchEvent', {
          type: part ? 'touchMove' : 'touchStart',
          touchPoints,
        });
      }
      await devtools.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
    };
    // From a sixth of the fader's height down to the middle, which has to bring the level below
    // -12.
    await swipe(0, height / 3);
    await expect.poll(() => fader.inputValue().then(Number)).toBeLessThan(-12);
    const level = await fader.inputValue();
    await swipe(-150, 0);
    await expect
      .poll(() => page.locator('.mxdesk').evaluate(({ scrollLeft }) => scrollLeft))
      .toBeGreaterThan(50);
    // The sideways swipe began on the same spot of the fader. The desk has scrolled, and the level
    // must be just what the drag before it left.
    await expect(fader).toHaveValue(level);
  });
});
