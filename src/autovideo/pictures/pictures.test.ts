/*
 * Checks the fit to audio, song titles, the range for lyrics and the picture prompts without a
 * browser page or a network. The fit tests share one path: projectOf() builds a project in memory,
 * fitPlan() judges it, applyFit() changes that same project, and the clip lengths are compared.
 * Each case builds its own project, because applying a plan alters it. The prompt test puts its
 * own answers in place of the global fetch.
 */
import { afterEach, expect, test, vi } from 'vitest';
import {
  emptyDocument,
  itemDur,
  type MediaRecord,
  mainTrackEnd,
  newClip,
  normItem,
  type VideoDocument,
} from '../../video/core';
import { applyFit, fitPlan } from './fit';
import { plainPrompt, writePicturePrompt } from './prompt';
import { lyricsRange, songTitle } from './song';

// Takes back a replaced fetch even when a test fails halfway, so it can't reach the next one.
afterEach(() => vi.unstubAllGlobals());

/**
 * Holds just the fields that these tests need, hence the cast.
 */
const media = (id: number, kind: MediaRecord['kind'], duration: number) =>
  ({ id, kind, duration, name: `${id}`, hasAudio: kind !== 'image' }) as MediaRecord;
/**
 * Longer than any length a test stretches a picture to.
 */
const photo = media(1, 'image', 36_000);
const song = media(2, 'audio', 600);

/** Films by their length, photos as "p" and theirs; under a song. */
function projectOf(clips: readonly (number | `p${number}`)[], seconds: number): VideoDocument {
  const project = emptyDocument();
  project.media.set(1, photo).set(2, song);
  for (const [i, clip] of clips.entries()) {
    // For a photo this is NaN, as in Number('p4'), but such a record isn't stored. Ids start at 10
    // to stay clear of the photo (1) and the song (2).
    const film = media(10 + i, 'video', Number(clip));
    if (typeof clip === 'number') project.media.set(film.id, film);
    const made = newClip(typeof clip === 'number' ? film : photo, 'v1');
    if (typeof clip === 'string') made.out = Number(clip.slice(1));
    project.v1.push(made);
  }
  // The sound starts at 0, so its length is also the target of the plan. With 0 seconds no sound
  // is added at all.
  const range = { id: 900, mediaId: 2, start: 0, in: 0, out: seconds, lane: 0 };
  if (seconds > 0) project.audio.push(normItem<'audio'>(range, 'audio'));
  return project;
}

// Two films of 5 s under 23 s are repeated up to 25 s; the fifth starts at 20 and keeps 3. A 40 s
// film and a photo under 30 s are trimmed, as even a 1 s photo would end at 41. The film of 0.1 s
// stops at 401 clips: itself and the 400 that repeat() may add.
test.each<[clips: (number | `p${number}`)[], song: number, mode: string, lengths: number[]]>([
  [['p4', 'p4', 'p4'], 60, 'stretch', [20, 20, 20]],
  [[10, 'p4'], 30, 'stretch', [10, 20]],
  [[5, 5], 23, 'loop', [5, 5, 5, 5, 3]],
  [[90], 60, 'trim', [60]],
  [[20, 20, 20], 30, 'trim', [20, 10]],
  [[40, 'p4'], 30, 'trim', [30]],
  [['p10', 'p10'], 8, 'stretch', [4, 4]],
  [[0.1], 50, 'loop', Array.from({ length: 401 }, () => 0.1)],
])('%j under %d s: %s', (clips, seconds, mode, lengths) => {
  const project = projectOf(clips, seconds);
  const plan = fitPlan(project);
  expect(plan).toMatchObject({ ok: true, mode, target: seconds });
  if (plan.ok) applyFit(plan, project);
  expect(project.v1.map((clip) => Number(itemDur(clip).toFixed(2)))).toEqual(lengths);
  // Repeated clips are copies, so each needs an id of its own.
  expect(new Set(project.v1.map(({ id }) => id)).size).toBe(lengths.length);
});

// With neither clips nor sound the missing clip is named first. 10.04 s differs from 10 by less
// than the 0.05 that counts as the same.
test.each<[clips: number[], song: number, why: string]>([
  [[], 0, 'novisual'],
  [[], 10, 'novisual'],
  [[10], 0, 'noaudio'],
  [[10.04], 10, 'same'],
])('%j under %d s has nothing to fit: %s', (clips, seconds, why) => {
  expect(fitPlan(projectOf(clips, seconds))).toMatchObject({ ok: false, why });
});

// In the last case the outro is set aside, which leaves 9 s: intro 2.5, film 4, and a repeat of
// the film cut to 2.5. Then the outro's 3 s follow.
test.each<[clips: (number | `p${number}`)[], song: number, lengths: number[]]>([
  [['p2.5', 'p4', 'p3'], 12, [2.5, 6.5, 3]],
  [['p2.5', 20, 'p3'], 12, [2.5, 6.5, 3]],
  [['p2.5', 4, 'p3'], 12, [2.5, 4, 2.5, 3]],
])('intro and outro keep their place and length: %j under %d s', (clips, seconds, lengths) => {
  const project = projectOf(clips, seconds);
  project.v1[0]!.brand = 'intro';
  project.v1[2]!.brand = 'outro';
  const plan = fitPlan(project);
  if (plan.ok) applyFit(plan, project);
  expect(project.v1.map((clip) => Number(itemDur(clip).toFixed(2)))).toEqual(lengths);
  expect([project.v1[0]!.brand, project.v1.at(-1)!.brand]).toEqual(['intro', 'outro']);
});

// At 4 s each, two transitions take 2 s apiece, half a clip, so the track ends at 8 and the first
// share is 64 / 3 = 21.33 s. Now they take their full 3 s and the end is 58, so the next turn adds
// 2 / 3 s to each picture: 22 s, ending at 60.
test('transitions and movements stay in step with stretched pictures', () => {
  const project = projectOf(['p4', 'p4', 'p4'], 60);
  for (const clip of project.v1) clip.tr = { type: 'cross', dur: 3 };
  project.v1[0]!.kf.scale = [
    { t: 0, v: 1 },
    { t: 4, v: 1.1 },
  ];
  const plan = fitPlan(project);
  if (plan.ok) applyFit(plan, project);
  expect(mainTrackEnd(project)).toBeCloseTo(60, 1);
  expect(project.v1[0]!.kf.scale?.[1]?.t).toBeCloseTo(itemDur(project.v1[0]!));
  // The last clip has nothing to pass into, so cutAt() removes its transition after stretching as
  // well.
  expect(project.v1.map(({ tr }) => tr.type)).toEqual(['cross', 'cross', 'none']);
});

// A reversed film of 20 s shows its end first, so 5 s of it are the range from 15 to 20.
test('cutting films that play backwards or ever faster leaves what was seen first', () => {
  const project = projectOf([20], 5);
  Object.assign(project.v1[0]!, { rev: true, fadeOut: 1 });
  const plan = fitPlan(project);
  if (plan.ok) applyFit(plan, project);
  expect(project.v1[0]).toMatchObject({ in: 15, out: 20, fadeOut: 1 });

  const ramped = projectOf([20], 5);
  ramped.v1[0]!.ramp = { a: 0.5, b: 1, c: 2 };
  const other = fitPlan(ramped);
  if (other.ok) applyFit(other, ramped);
  expect(itemDur(ramped.v1[0]!)).toBeCloseTo(5);
});

// The second clip starts at 9. At 9.2 s too little is left beyond the transition, so it goes and
// the first is cut. At 10.3 s, 1.3 is less than twice the overlap, which gives 2 * (1.3 - 1) =
// 0.6. At 11.5 s the full 2.5 fit.
test.each([
  [9.2, [9.2]],
  [10.3, [10, 0.6]],
  [11.5, [10, 2.5]],
])('a song of %d s that ends in a transition ends with the video', (seconds, lengths) => {
  const project = projectOf([10, 10], seconds);
  project.v1[0]!.tr = { type: 'cross', dur: 1 };
  const plan = fitPlan(project);
  if (plan.ok) applyFit(plan, project);
  expect(project.v1.map((clip) => itemDur(clip))).toEqual(lengths.map((length) => expect.closeTo(length)));
  expect(mainTrackEnd(project)).toBeCloseTo(seconds);
});

// ---------------------------------------------------------------- Pictures for songs

test.each([
  ['Music · Bright ideas', 'Bright ideas'],
  ['My_Song (Official Video) [HQ]  live', 'My Song live'],
  ['Song (feat. Ann)', 'Song (feat. Ann)'],
])('%s is called %s', (name, title) => expect(songTitle(name)).toBe(title));

// 50 s: a quarter would be 12.5, but starting at 5 still gives the full 45 s.
test('lyrics are listened for where somebody sings', () => {
  expect([lyricsRange(20), lyricsRange(50), lyricsRange(180)]).toEqual([
    [0, 20],
    [5, 50],
    [45, 90],
  ]);
});

const wish = { ask: 'A cover for this song', style: '', titleText: '', ratio: 1, again: false };
const info = { title: 'Night', lyrics: 'la la', mood: 'minor key' };

// The second prompt has 9 letters and needs more than 20; a 503 counts as a missing model. Both
// end in the plain description instead of an error.
test('the model that writes is told about the song; without an answer a plain description does', async () => {
  const answers: [answer: Response, outcome: object][] = [
    [Response.json({ text: { prompt: 'A moth in the light of a lamp', name: 'Moth' } }), { name: 'Moth' }],
    [Response.json({ text: '{"prompt": "Too short"}' }), { prompt: plainPrompt(wish, info), name: '' }],
    [Response.json({ error: 'unavailable' }, { status: 503 }), { prompt: plainPrompt(wish, info) }],
  ];
  let asked = '';
  for (const [answer, outcome] of answers) {
    vi.stubGlobal('fetch', async (_: string, init: RequestInit) => {
      asked = JSON.parse(String(init.body)).prompt;
      return answer;
    });
    expect(await writePicturePrompt(wish, info)).toMatchObject(outcome);
  }
  expect(asked).toContain('Song title: Night\n');
  // The empty style leaves no blank line between mood and shape.
  expect(asked).toContain('The music is in a minor key.\nPicture shape: square.');
  // A used up share is the kind of refusal that is passed on to the caller.
  vi.stubGlobal('fetch', async () => Response.json({ error: 'budget' }, { status: 429 }));
  await expect(writePicturePrompt(wish, info)).rejects.toMatchObject({ code: 'budget' });
  expect(plainPrompt({ ...wish, ask: '', titleText: 'Hi' }, {})).toBe(
    'an original album cover, with the text "Hi" in bold clean lettering',
  );
});
