/*
 * Renders music and effects in a real page and measures the samples, since nobody listens to a
 * test. Most of the work happens inside the page; only numbers and short lists come back to be
 * judged. Limits are loose where noise or free rhythm makes exact values impossible. The last test
 * looks at sharing and playback instead of sound.
 */
import type { Page } from '@playwright/test';
import { expect, test } from './kit';
import { pageModule } from './kit/page-module';

async function studio(page: Page) {
  // Those of the built site aren't there: the page does their work.
  await page.addInitScript(() => Reflect.deleteProperty(globalThis, 'Worker'));
  return pageModule<typeof import('./parts/made-sound')>(page, 'e2e/parts/made-sound.ts');
}

/** Without drums, or with drums that play across the beat. */
const FREE = ['ambient', 'epic', 'suspense', 'zen'];
/** Cowbells have no clear note, and suspense is made of notes that don't go together. */
const ROUGH = ['phonk', 'suspense'];

test('every style of music has its tempo, its chords and its own sound', async ({ page }) => {
  const heard = await (await studio(page)).evaluate(async ({ listen, MUSIC }) => {
    // Only the first 31 entries are listened to.
    const styles = MUSIC.slice(0, 31).map(({ k }) => k);
    const all: Record<string, Awaited<ReturnType<typeof listen>>> = {};
    // Three of these loops share one list. Taking a style happens without a pause, so none is
    // rendered twice, and a loop ends when the list is empty.
    const next = async () => {
      for (let style = styles.shift(); style; style = styles.shift()) all[style] = await listen(style);
    };
    await Promise.all([next(), next(), next()]);
    return all;
  });
  for (const [style, told] of Object.entries(heard)) {
    const { loudness, lostOnPhone, sides, quietestSecond, ending, truePeak, tempo, chordNotes } = told;
    // A loudness of -17.5 passes, -18 doesn't. Soft expectations go on after a failure, so one run
    // tells of every style that is off.
    expect.soft(Math.abs(loudness + 17), `${style} is as loud as the others`).toBeLessThan(0.7);
    expect.soft(lostOnPhone, `${style} can be heard on a phone`).toBeLessThan(6);
    expect.soft(sides, `${style} is wide`).toBeGreaterThan(-18);
    expect.soft(quietestSecond, `${style} never stops`).toBeGreaterThan(0.05);
    expect.soft(ending, `${style} ends with a chord`).toBeGreaterThan(-12);
    expect.soft(truePeak, `${style} isn't cut off by players`).toBeLessThan(-0.1);
    // Half or double the tempo is the same beat.
    const octaves = Math.log2(tempo);
    if (!FREE.includes(style)) {
      // The tempo is measured against the one expected: 2 gives 1 and 0.5 gives -1, both whole
      // numbers. 1.01 is 0.014 away and passes, 1.02 is 0.029 away and fails.
      expect.soft(Math.abs(octaves - Math.round(octaves)), `${style} keeps its tempo`).toBeLessThan(0.02);
    }
    if (!ROUGH.includes(style)) expect.soft(chordNotes, `${style} plays its chords`).toBeGreaterThan(1.5);
  }
  const { piano, trap, drill, phonk, xmas, lofi, ambient } = heard as Record<string, (typeof heard)[string]>;
  for (const heavy of [trap, drill, phonk]) expect.soft(heavy!.low).toBeGreaterThan(2 * piano!.low);
  // Bells and crackles.
  for (const bright of [xmas, lofi]) expect.soft(bright!.high).toBeGreaterThan(100 * piano!.high);
  expect.soft(ambient!.low).toBeLessThan(0.01);
});

test('music is the same where browsers can only render it in one go', async ({ page }) => {
  const [held, inOneGo] = await (await studio(page)).evaluate(async ({ listen }) => {
    const usual = await listen('rock');
    // Taken away only after the first rendering, so the second one in the same page must do
    // without pausing.
    Reflect.deleteProperty(OfflineAudioContext.prototype, 'suspend');
    return [usual, await listen('rock')];
  });
  // Drums are noise, and never quite the same.
  expect(Math.abs(inOneGo.loudness - held.loudness)).toBeLessThan(0.3);
  expect(inOneGo.tempo).toBeCloseTo(held.tempo, 2);
  expect(inOneGo.chordNotes).toBeCloseTo(held.chordNotes, 0);
  // The number of onsets may differ by a tenth, as noise can hide or add a few.
  expect(Math.abs(inOneGo.onsets / held.onsets - 1)).toBeLessThan(0.1);
});

test('instruments are in tune', async ({ page }) => {
  const cents = await (await studio(page)).evaluate(({ outOfTune }) => outOfTune());
  for (const [name, off] of Object.entries(cents)) expect.soft(off, name).toBeLessThan(10);
});

test('every sound effect can be heard, and ends softly', async ({ page }) => {
  const heard = await (await studio(page)).evaluate(async ({ libRender, SFX }) => {
    const told: Record<string, { peak: number; end: number; seconds: number }> = {};
    for (const { k, file } of SFX) {
      // Effects that come from a file aren't rendered here.
      if (file) continue;
      const { ch, sr } = await libRender('sfx', k);
      const loudest = (samples: Float32Array) =>
        samples.reduce((most, value) => Math.max(most, Math.abs(value)), 0);
      const peaks = ch.map(loudest);
      // A sound that stops at a high value clicks, so the last 40 samples of each channel must be
      // almost silent.
      const ends = ch.map((samples) => loudest(samples.subarray(-40)));
      told[k] = { peak: Math.max(...peaks), end: Math.max(...ends), seconds: ch[0]!.length / sr };
    }
    return told;
  });
  for (const [name, { peak, end }] of Object.entries(heard)) {
    expect.soft(peak, name).toBeGreaterThan(0.3);
    // About one decibel below full scale, which leaves players some room.
    expect.soft(peak, name).toBeLessThan(0.891);
    expect.soft(end, name).toBeLessThan(0.001);
  }
});

test('a cymbal rings for seconds, and beeps come when they should', async ({ page }) => {
  const heard = await (await studio(page)).evaluate(async ({ libRender }) => {
    // Mean power of a fifth of a second, in decibels: a steady value of 0.1 gives -20. Starts are
    // in seconds, at 44,100 samples each.
    const level = (samples: Float32Array, second: number) => {
      const part = samples.subarray(second * 44_100, (second + 0.2) * 44_100);
      return 10 * Math.log10(part.reduce((sum, value) => sum + value ** 2, 0) / part.length);
    };
    const crash = (await libRender('sfx', 'crash')).ch[0]!;
    const riser = (await libRender('sfx', 'riser')).ch[0]!;
    const beeps = (await libRender('sfx', 'countdown')).ch[0]!;
    return {
      crash: [0.1, 0.5, 1, 1.5, 2].map((second) => level(crash, second)),
      riser: [0.5, 1, 1.5, 2].map((second) => level(riser, second)),
      late: [1, 2, 3].map((second) => {
        // The search begins a tenth of a second early, so beeps that come too soon are noticed as
        // well. For second 1 it starts at sample 39,690; a beep found 4,410 samples later is
        // exactly on time. If none is found, the result is about -0.1 and fails.
        const from = Math.round((second - 0.1) * 44_100);
        return (from + beeps.subarray(from).findIndex((value) => Math.abs(value) > 0.01)) / 44_100 - second;
      }),
    };
  });
  // Equal to its own sorted copy means that the level never rises from one moment to the next.
  expect(heard.crash).toEqual(heard.crash.toSorted((a, b) => b - a));
  expect(heard.crash[4]! - heard.crash[0]!).toBeGreaterThan(-80);
  expect(heard.riser).toEqual(heard.riser.toSorted((a, b) => a - b));
  for (const late of heard.late) expect(Math.abs(late)).toBeLessThan(0.001);
});

test('a sound is made once for all who ask, and heard one at a time', async ({ page }) => {
  const told = await (await studio(page)).evaluate(
    async ({ libRender, previewFile, previewSound, renderCache, stopPreview }) => {
      // The second request comes while the first is still being rendered. Both must get the very
      // same object.
      const [pop, same] = await Promise.all([libRender('sfx', 'pop'), libRender('sfx', 'pop')]);
      const again = await libRender('sfx', 'pop');
      // A failure must not stay in the cache, where it would be handed to all who ask later.
      const unknown = await libRender('music', 'nothing').catch(() => 'refused');

      const contexts: AudioBufferSourceNode[] = [];
      const { start } = AudioBufferSourceNode.prototype;
      // Has to be a plain function, as "this" is the sound being started. The real method is still
      // called.
      AudioBufferSourceNode.prototype.start = function (...given) {
        contexts.push(this);
        return start.apply(this, given);
      };
      document.body.innerHTML = '<div class="lbrow playing"></div>';
      const isMarked = () => document.querySelector('.playing') !== null;
      stopPreview();
      const stopped = isMarked();
      previewSound(pop);
      // The mark is set once the sound has started, so that only its end can remove it.
      document.querySelector('.lbrow')!.classList.add('playing');
      await new Promise((ended) => contexts[0]!.addEventListener('ended', ended));
      const ended = isMarked();
      previewSound(pop);
      // This can't be decoded. The mark has to go all the same, or the loop below runs until the
      // test times out.
      previewFile(new Blob(['no sound']));
      document.querySelector('.lbrow')!.classList.add('playing');
      while (isMarked()) await new Promise((later) => setTimeout(later, 10));
      return [pop === same, pop === again, unknown, renderCache.has('music:nothing'), stopped, ended];
    },
  );
  expect(told).toEqual([true, true, 'refused', false, false, false]);
});
