/*
 * Checks the video editor's sound mixer by measuring its samples. Both tests import generated
 * sounds into the page, build projects around them with normItem, have vMixAudio mix chosen spans
 * of seconds, and send only a few figures back to be judged. The first covers position, ducking,
 * joins between parts and a reversed clip with a speed ramp; the second compares an enhanced voice
 * at several places in one long clip.
 */
import { expect, media, test } from './kit';

/**
 * Typed by hand and reached through casts, so the compiler won't notice when the page's own
 * functions change shape.
 */
interface Hook {
  srcTime(clip: object, t: number): number;
  itemDur(clip: object): number;
  VX: { media: Map<number, { name: string; duration: number }>; v1: object[]; audio: object[]; tracks: object };
  normItem(item: object, kind: string): object;
  vMixAudio(
    rate: number,
    told: null | undefined,
    from: number,
    to: number,
    project: object,
  ): Promise<[Float32Array, Float32Array]>;
}

test('the mix has each sound in its place, its speed and its loudness, and parts join without a seam', async ({
  editor,
  page,
}) => {
  const tone = media('tone.wav', '-f lavfi -i sine=440:duration=40:sample_rate=22050 -af volume=8');
  // Silent but for a tone of about 1000 Hz (6283 / 2π) between 2 s and 3 s, which gives the one
  // "word" exact edges.
  const speech = media(
    'speech.wav',
    '-f lavfi -i aevalsrc=if(between(t\\,2\\,3)\\,0.5*sin(6283*t)\\,0):d=6:s=48000',
  );
  await editor.open('video');
  await page.setInputFiles('#fileIn', []);
  const files = [tone, speech];
  // vImport takes File objects; this added input makes them from the files on disk.
  await page.evaluate(() => {
    const input = document.createElement('input');
    input.type = 'file';
    input.multiple = true;
    input.id = 'given';
    document.body.append(input);
  });
  await page.setInputFiles('#given', files);
  const heard = await page.evaluate(async () => {
    const { VX, itemDur, normItem, srcTime, vMixAudio } = (globalThis as unknown as { __velmoran: Hook })
      .__velmoran;
    const { vImport } = (globalThis as unknown as { __velmoranAI: { vImport(files: File[]): Promise<void> } })
      .__velmoranAI;
    await vImport([...(document.getElementById('given') as HTMLInputElement).files!]);
    const id = (name: string) => [...VX.media].find(([, record]) => record.name.startsWith(name))?.[0];
    const text = normItem({ id: 900, text: 'x', start: 0, dur: 38 }, 'text');
    const project = (audio: object[]) => ({
      ...VX,
      v1: [],
      texts: [text],
      audio: audio.map((item) => normItem(item, 'audio')),
    });
    const mix = (sounds: object[], from: number, to: number) =>
      vMixAudio(48_000, undefined, from, to, project(sounds));
    // Root mean square over 4800 samples, 0.1 s at 48 kHz. The window has to end inside the
    // channel, as one missing sample turns the result into NaN.
    const level = (channel: Float32Array, at: number) => {
      let sum = 0;
      for (let i = 0; i < 4800; i++) sum += channel[Math.round(at * 48_000) + i]! ** 2;
      return Math.sqrt(sum / 4800);
    };
    const music = { id: 1, mediaId: id('tone'), in: 0, out: 40, start: 1, volume: 0.5 };
    const whole = (await mix([music], 0, 38))[0];
    // At 48 kHz the middle part is 100,800 samples and a hair. Rounding up would add a sample and
    // shift all that follows, far more than the 0.002 allowed for a 440 Hz tone.
    const parts = await Promise.all(
      [
        [0, 29.5],
        // Its length in floating point is a little more than 2.1.
        [29.5, 31.6],
        [31.6, 38],
      ].map(([a = 0, b = 0]) => mix([music], a, b)),
    );
    const joined = parts.flatMap(([left]) => [...left]);
    let apart = 0;
    // If the joined parts are too short, the difference becomes NaN, Math.max keeps it, and the
    // check on apart fails.
    for (let i = 0; i < whole.length; i++) apart = Math.max(apart, Math.abs(whole[i]! - joined[i]!));
    // Placed at 4 s, the word sounds from 6 s to 7 s of the mix, so the levels at 2 s and 9 s are
    // clear of it.
    const voice = { id: 2, mediaId: id('speech'), in: 0, out: 6, start: 4, volume: 1, voice: true };
    const ducked = (await mix([{ ...music, duck: true, duckDb: 20 }, voice], 0, 12))[0];
    // The word lies between 2 s and 3 s: it must be heard while the picture is there.
    const ramp = { a: 0.5, b: 4, c: 1 };
    const backwards = normItem(
      { id: 3, mediaId: id('speech'), in: 1, out: 5, volume: 1, rev: true, ramp },
      'v1',
    );
    const [ramped] = await vMixAudio(48_000, undefined, 0, itemDur(backwards), {
      ...project([]),
      v1: [backwards],
    });
    let outOfStep = 0;
    for (let t = 0; t < itemDur(backwards) - 0.1; t += 0.02) {
      // Half a window later than t, so the source time belongs to the middle of the 0.1 s that
      // level measures. Close to the word's edges a window can hold both tone and silence, so
      // those steps aren't judged.
      const shown = srcTime(backwards, t + 0.05);
      const isNear = Math.min(Math.abs(shown - 2), Math.abs(shown - 3)) < 0.3;
      if (!isNear && level(ramped, t) > 0.1 !== (shown > 2 && shown < 3)) outOfStep++;
    }
    return {
      outOfStep,
      before: level(whole, 0.5),
      during: level(whole, 5),
      length: whole.length,
      apart,
      free: level(ducked, 2),
      after: level(ducked, 9),
      // Between the words' end and the music's return only the ducked music sounds.
      held: level(ducked, 7.15),
    };
  });
  expect(heard.outOfStep).toBe(0);
  expect(heard.before).toBe(0);
  expect(heard.length).toBe(38 * 48_000);
  expect(heard.during).toBeGreaterThan(0.1);
  expect(heard.apart).toBeLessThan(0.002);
  expect(heard.free / heard.during).toBeCloseTo(1, 1);
  expect(heard.after / heard.during).toBeCloseTo(1, 1);
  // 20 dB less is a tenth of the amplitude, so 0.2 leaves some room.
  expect(heard.held / heard.during).toBeLessThan(0.2);
});

test('an enhanced voice keeps what is quiet quiet, also where a long clip is computed in parts', async ({
  editor,
  page,
}) => {
  // From 100 s on the voice has a tenth of the amplitude: 20 dB less.
  const loudness = 'if(lt(t\\,100)\\,0.4\\,0.04)';
  const syllables = `aevalsrc=${loudness}*sin(1500*t+9*sin(25*t))*gt(mod(t\\,0.5)\\,0.2):d=150:s=16000`;
  const speech = media('loud-and-quiet.wav', `-f lavfi -i ${syllables}`);
  await editor.open('video');
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), page.click('#vAdd')]);
  await chooser.setFiles(speech);
  await page.waitForFunction(() => (globalThis as unknown as { __velmoran: Hook }).__velmoran.VX.audio.length);
  const level = await page.evaluate(async () => {
    const { VX, normItem, vMixAudio } = (globalThis as unknown as { __velmoran: Hook }).__velmoran;
    const [given] = VX.audio;
    const item = normItem({ ...given, volume: 1, afx: { enhance: true, nr: false } }, 'audio');
    const project = {
      ...VX,
      audio: [item],
      texts: [normItem({ id: 900, text: 'x', start: 0, dur: 150 }, 'text')],
    };
    // Each span lasts 4 s, eight whole rounds of 0.2 s silence and 0.3 s sound, so the pauses
    // weigh the same everywhere. Only the span at 90 s lies in the loud stretch.
    const levels = [90, 106, 112, 124, 140].map(async (at) => {
      const [left] = await vMixAudio(16_000, undefined, at, at + 4, project);
      return 10 * Math.log10(left.reduce((sum, sample) => sum + sample * sample, 0) / left.length);
    });
    return Promise.all(levels);
  });
  const [loud, ...quiet] = level as [number, ...number[]];
  expect(Math.max(...quiet) - Math.min(...quiet)).toBeLessThan(1);
  expect(loud - Math.max(...quiet)).toBeGreaterThan(6);
});
