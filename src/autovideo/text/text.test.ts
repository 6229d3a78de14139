/*
 * Checks the way from a request to a main track: the plan and its repair, search words, reading
 * and speaking times, captions, the choice of clips and their places. The language model is played
 * by a stubbed `fetch`, which hands out prepared answers in order and keeps what it was asked.
 * Pictures and recordings are bare objects with just the lengths that the timing needs. The later
 * tests share two sets of times made by `spokenSceneTiming`, so a change to its pauses moves many
 * of the expected numbers at once.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { TimedWord } from '../../audio/dsp';
import type { StockItem } from '../../library';
import { wordsIn } from '../../shell';
import { emptyDocument, itemDur, type MediaRecord, mainTrackEnd, v1Starts } from '../../video/core';
import { musicFor, sceneTrack } from './build';
import { limitText } from './dialog';
import { bestClip, searchesFor } from './footage';
import { keepsScript, planOfScript, planScenes, readPlan, sceneCount, searchWordsOf } from './plan';
import { type TextToVideoRequest, wordsWanted } from './request';
import { captionsForPlan, silentSceneTiming, spokenSceneTiming, timeScript } from './timing';

// `modelSays` replaces the global `fetch`; without this, its answers would reach into the next
// test.
afterEach(() => vi.unstubAllGlobals());

/**
 * The base that tests spread and change. It is tall, has a voice and wants 15 seconds, which makes
 * 37 words in 4 scenes.
 */
const request: TextToVideoRequest = {
  prompt: 'Why robins sing at night',
  script: '',
  aspect: '9:16',
  len: 15,
  styleId: 'facts',
  styleText: 'surprising',
  pics: 'video',
  lang: 'en',
  langName: 'English',
  voice: 'af_heart',
  speed: 1,
  music: 'auto',
  trans: 'cross',
  caps: true,
  title: true,
};
/**
 * `show` is the same everywhere, so a test that looks at search words has to bring its own.
 */
const scene = (say: string, text = '') => ({ say, text, show: 'robin street', picture: '' });
const { signal } = new AbortController();

// ---------------------------------------------------------------- Plans

test.each<[Partial<TextToVideoRequest>, words: number, scenes: number]>([
  [{}, 37, 4],
  [{ len: 180, aspect: '16:9', voice: '' }, 288, 36],
  [{ len: 180 }, 441, 40],
])('%j asks for %i words in %i scenes', (change, words, scenes) => {
  // The first row is 15 × 2.45 = 36.75, so 37 words, and 15 / 3.6, so 4 scenes. Without a voice
  // 180 seconds take 180 × 1.6 = 288 words. In the last row 180 / 3.6 would be 50 scenes, but 40
  // is the most.
  const asked = { ...request, ...change };
  expect([wordsWanted(asked), sceneCount(asked)]).toEqual([words, scenes]);
});

/** The model says these one after the other: a plan, or a refusal's status and code. */
function modelSays(...answers: (object | string | [status: number, code: string])[]): { prompt: string }[] {
  // This list is returned before anything is asked and grows with each request, so tests read it
  // after `planScenes` is done.
  const asked: { prompt: string }[] = [];
  vi.stubGlobal('fetch', async (_: string, init: RequestInit) => {
    asked.push(JSON.parse(String(init.body)));
    // A request beyond the prepared answers gets a plain server error, so one too many doesn't
    // wait for a network.
    const answer = answers[asked.length - 1] ?? [500, 'else'];
    if (Array.isArray(answer)) return Response.json({ error: answer[1] }, { status: answer[0] });
    return Response.json({ text: typeof answer === 'string' ? answer : JSON.stringify(answer) });
  });
  return asked;
}

const SENTENCE = 'A robin sings because your street light looks like the moon.';
/**
 * Four times 11 words are 44, above the 29.6 (0.8 × 37) below which a narration is asked for
 * again.
 */
const full = { title: 'Night song', music: 'lofi', scenes: [1, 2, 3, 4].map(() => scene(SENTENCE)) };

// Of the four scenes two survive. The one with only `show` has nothing to say or to put on the
// screen, and the string becomes an empty scene, which is dropped for the same reason. The missing
// `music` turns into "none".
test('a plan is cleaned, and one without a scene to use is none', () => {
  const read = readPlan({
    title: ` ${'t'.repeat(80)}`,
    scenes: [{ say: ' Hi. ', picture: 'a robin' }, { show: 'lost' }, 'nonsense', { text: 'x'.repeat(50) }],
  });
  expect(read).toEqual({
    title: 't'.repeat(60),
    music: 'none',
    scenes: [
      { say: 'Hi.', show: 'a robin', picture: 'a robin', text: '' },
      { say: '', show: 'nature', picture: '', text: 'x'.repeat(40) },
    ],
  });
  // The least of one scene is checked after the useless ones are dropped, so a list holding only
  // `show` fails just like an empty one.
  for (const useless of [null, {}, { scenes: [] }, { scenes: [{ show: 'robin' }] }, { scenes: 'none' }]) {
    expect(readPlan(useless)).toBeNull();
  }
});

// Three requests: the first answer is no plan, the second has 1 word where 29.6 are the least, and
// the third is taken because it says more than the second.
test('nonsense is asked for again; a plan that is too short, once more', async () => {
  const asked = modelSays('Sorry, no.', { scenes: [scene('Short.')] }, full);
  const plan = await planScenes(request, signal);
  expect(plan).toMatchObject({ title: 'Night song', music: 'lofi' });
  expect(plan.scenes).toHaveLength(4);
  expect(asked[2]?.prompt).toContain('only 1 words, but about 37 are needed for 15 seconds');
});

const SCRIPT = 'It is two in the morning. A robin is singing! It thinks your street light is the moon.';

// The last column counts requests. A refusal ends it after one, while nonsense and server errors
// use up both temperatures. "limit" is thrown even with a script, though the script could be split
// without the model.
test.each<[string, Parameters<typeof modelSays>, script: string, outcome: string, requests: number]>([
  ['used up', [[429, 'budget']], '', 'budget', 1],
  ['asked too often', [[429, 'limit']], SCRIPT, 'limit', 1],
  ['not there', [[503, 'unavailable']], '', 'ai', 1],
  ['nonsense twice', ['no', 'no'], '', 'plan', 2],
  [
    'broken',
    [
      [500, 'x'],
      [500, 'x'],
    ],
    '',
    'plan',
    2,
  ],
])('a model that is %s ends in its own failure', async (_, answers, script, code, requests) => {
  const asked = modelSays(...answers);
  await expect(planScenes({ ...request, script }, signal)).rejects.toMatchObject({ code });
  expect(asked).toHaveLength(requests);
});

// Three ways to the same fallback: a refusal that leaves the loop, two useless answers, and a plan
// that `keepsScript` turns down because the last sentence is gone.
test.each<[string, Parameters<typeof modelSays>]>([
  ['has no model', [[503, 'unavailable']]],
  ['gives nonsense', ['no', 'no']],
  [
    'leaves the end out',
    [{ title: 'x', scenes: [scene('It is two in the morning.'), scene('A robin is singing!')] }],
  ],
])('a script keeps all its words where the site %s', async (_, answers) => {
  modelSays(...answers);
  const plan = await planScenes({ ...request, prompt: '', script: SCRIPT }, signal);
  expect(plan).toEqual(planOfScript(SCRIPT));
  expect(keepsScript(SCRIPT, plan)).toBe(true);
  // The title is the first sentence without its closing mark, since it stands in the video.
  expect(plan.title).toBe('It is two in the morning');
  expect(plan.scenes.map(({ show }) => show)).toEqual(['morning', 'robin singing', 'street light moon']);
  // Neither the dot after "Dr" nor the one inside the address ends the sentence; only the last one
  // is taken off.
  expect(planOfScript('Dr. Smith is at drsmith.com. Visit him.').title).toBe('Dr. Smith is at drsmith.com');
  // The first nine words take 48 characters with their spaces. "window" would make it 54, more
  // than the 50 allowed, so the title stops before it.
  const long = 'Every morning begins with a fresh coffee by the window.';
  expect(planOfScript(long).title).toBe('Every morning begins with a fresh coffee by the…');
});

test('search words are those that can be filmed', () => {
  // "Somewhere" and "above" are on the list of vague words, and "isn’t" goes because of its
  // apostrophe. In the next line nothing is left, so the usual picture steps in.
  expect(searchWordsOf('Somewhere above the street, a “robin” isn’t sleeping.')).toBe('street robin sleeping');
  expect(searchWordsOf('No.')).toBe('nature');
  const asked = (scene: { show: string; spare?: string }, shape: 'portrait' | '') =>
    searchesFor(scene, shape).map((way) => way.join('|'));
  // From exact to loose: the whole phrase, two words, one word, and at last one word in whatever
  // shape.
  expect(asked({ show: 'robin street light' }, 'portrait')).toEqual([
    'robin street light|portrait',
    'robin street|portrait',
    'robin|portrait',
    'robin|',
  ]);
  // The phrase has just two words, so its shortened form is the same and is asked only once. There
  // is no shape to give up, and `spare` adds the remaining word and itself at the end.
  expect(asked({ show: 'robin street', spare: 'nature' }, '')).toEqual([
    'robin street|',
    'robin|',
    'street|',
    'nature|',
  ]);
});

// No language is passed, so it is worked out from the sentence itself. At most three words are
// kept, also where the script has no spaces between them.
test.each([
  ['Aber wenn der Bär nicht schläft, wird es laut.', 'schläft laut'],
  ['Quand l’hiver arrive, rien ne bouge.', 'hiver arrive bouge'],
  ['जब सर्दी आती है, भालू सो जाते हैं।', 'सर्दी आती भालू'],
  ['冬天来了，熊在山洞里睡觉。', '冬天 熊 山洞'],
  ['冬になると、熊は洞窟で眠ります。', '冬 熊 洞窟'],
])('"%s" is searched by "%s"', (sentence, words) => {
  expect(searchWordsOf(sentence)).toBe(words);
});

// Splitting at spaces would take this sentence for one word: too short a time and a single line.
// Joined again, the pieces have to give the same text, so nothing is lost or added at the cuts.
test('text without spaces is counted and cut by its words', () => {
  const long = '冬天来了，熊在山洞里睡觉，它们的心跳会变得非常慢，直到春天来临，雪慢慢融化。';
  const [only] = silentSceneTiming([scene(long)]).scenes;
  expect(only!.parts.map(({ text }) => text).join('')).toBe(long);
  expect(only!.parts.length).toBeGreaterThan(1);
  expect(only!.sd).toBeGreaterThan(8);
  // The recording has no `parts`, so the captions have only the scene's own text to go by.
  const spokenLong = spokenSceneTiming([scene(long)], [{ seconds: 9, parts: [] }]).scenes;
  const lines = captionsForPlan(spokenLong, null, true).map(({ text }) => text);
  expect(lines.join('')).toBe(long);
  expect(Math.max(...lines.map((line) => line.length))).toBeLessThan(9);
});

// Covers both ways of cutting, texts to read and captions timed by heard words. A time such as
// 18:00 has to end up within one line.
test('times and names stay whole where others have no spaces', () => {
  const say = '会議は18:00に始まります😂OK！Wi-Fiで50%オフの3D映画を見ましょう。';
  const [shown] = silentSceneTiming([scene(say)]).scenes;
  const { scenes } = spokenSceneTiming([scene(say)], [{ seconds: 9, parts: [] }]);
  // Every word is heard as it was written, 0.3 seconds each, so only the cutting is tested here
  // and not the matching.
  const heard = wordsIn(say).map((w, i) => ({ w, s: 0.3 * i, e: 0.3 * (i + 1) }));
  for (const lines of [shown!.parts, captionsForPlan(scenes, timeScript(scenes, heard), true)]) {
    expect(lines.length).toBeGreaterThan(1);
    expect(lines.map(({ text }) => text).join('')).toBe(say);
    expect(lines.some(({ text }) => text.includes('18:00'))).toBe(true);
  }
});

// ---------------------------------------------------------------- Times

test('without a voice each text stays long enough to be read', () => {
  // 26 words get 11.82 seconds, about 2.2 words a second, while two words get the shortest time of
  // 2.2 seconds. A scene starts 0.4 seconds after the one before: 0.2 + 2.2 + 0.4 = 2.8.
  const long = Array.from({ length: 26 }, (_, i) => `w${i}`).join(' ');
  const { scenes, total } = silentSceneTiming([scene('One two.'), scene(long), scene('said', 'Shown')]);
  expect(scenes.map(({ t0, sd }) => [t0, sd].map((t) => Number(t.toFixed(2))))).toEqual([
    [0.2, 2.2],
    [2.8, 11.82],
    [15.02, 2.2],
  ]);
  expect(scenes[1]?.parts.map(({ text }) => text.split(' ').length)).toEqual([13, 13]);
  // The headline wins over `say` when a scene has both.
  expect(scenes[2]?.parts).toEqual([{ text: 'Shown', start: 0, dur: 2.2 }]);
  expect(total).toBeCloseTo(17.82);
});

/**
 * A recording whose only sentence fills it from start to end.
 */
const said = (seconds: number, text: string) => ({ seconds, parts: [{ text, start: 0, dur: seconds }] });
const script = [scene('The robin sings all night.'), scene('It sees a second moon.')];
/**
 * The first sentence starts at 0.25 and lasts 2 seconds. After a pause of 0.28 the second starts
 * at 2.53, which is where the numbers in the caption tests come from.
 */
const { scenes: spoken, total } = spokenSceneTiming(script, [said(2, script[0]!.say), said(2, script[1]!.say)]);

/** Words at even distances. */
const heard = (text: string, from: number, each: number): TimedWord[] =>
  text.split(' ').map((w, i) => ({ w, s: from + i * each, e: from + (i + 0.9) * each }));

test('captions come with the words, also with those that were heard wrongly', () => {
  const truth = [...heard(script[0]!.say, 0.25, 0.4), ...heard(script[1]!.say, 2.53, 0.4)];
  // Three of ten words are replaced, in both sentences; their times stay as they were. The words
  // around them are enough to find the place.
  const listened = truth.map((word, i) => ({ ...word, w: { 1: 'ROBINS', 3: 'hall', 7: 'uh' }[i] ?? word.w }));
  const words = timeScript(spoken, listened)!;
  const late = words.map(({ s }, i) => Math.abs(s - truth[i]!.s));
  expect(Math.max(...late)).toBeLessThan(0.1);
  const lines = captionsForPlan(spoken, words, true);
  expect(lines.map(({ text }) => text)).toEqual(['The robin sings', 'all night.', 'It sees a', 'second moon.']);
  // After the last line, 9 stands for the next start, well past the end of the video, so its gap
  // counts as a long one.
  for (const [i, { start, dur }] of lines.entries()) {
    // No gap that flickers, and no two lines at a time.
    const gap = (lines[i + 1]?.start ?? 9) - start - dur;
    expect(gap > -1e-9 && (gap < 0.011 || gap >= 0.25)).toBe(true);
  }
  // With no words in common there is nothing to hold on to, and null tells the captions to follow
  // the sentences instead.
  expect(timeScript(spoken, heard('something else was heard here today', 0, 0.4))).toBeNull();
  expect(timeScript(spoken, [])).toBeNull();
});

test('where nobody has listened, captions follow the sentences', () => {
  const lines = captionsForPlan(spoken, null, false);
  expect(lines.map(({ text, start }) => [text, Number(start.toFixed(2))])).toEqual([
    ['The robin sings all night.', 0.25],
    ['It sees a second moon.', 2.53],
  ]);
  // A tall frame has room for less, so the same two sentences are cut into four lines.
  expect(captionsForPlan(spoken, null, true)).toHaveLength(4);
});

// ---------------------------------------------------------------- Pictures

const media = (id: number, kind: MediaRecord['kind'], duration: number) =>
  ({ id, kind, duration, name: `${id}` }) as MediaRecord;
const film = media(1, 'video', 30);
/**
 * A photo has no end of its own, so it gets a length that no scene can use up.
 */
const photo = media(2, 'image', 36_000);
const flash = media(3, 'video', 0.8);
const short = media(4, 'video', 3);

/**
 * Scenes of different lengths start at 0.25, 3.53, 11.81 and 14.09; the whole lasts 18.87 seconds.
 */
const times = spokenSceneTiming(
  ['One.', 'Two.', 'Three.', 'Four.'].map((say) => scene(say)),
  [3, 8, 2, 4].map((seconds) => said(seconds, '')),
);
/**
 * The picture changes 0.12 seconds before the words begin, here at 3.41, 11.69 and 13.97. The
 * first picture is the exception and starts at 0.
 */
const cuts = times.scenes.map(({ t0 }) => t0 - 0.12);

// The second scene's picture runs from 3.41 to 11.69, so two files share 8.28 seconds and change
// after 4.14. A scene with no file gets no start of its own: the picture before it stays, or the
// next one begins at 0.
test.each<[string, MediaRecord[][], starts: number[]]>([
  ['one clip each', [[film], [photo], [film], [photo]], [0, cuts[1]!, cuts[2]!, cuts[3]!]],
  [
    'two in a long one',
    [[film], [film, photo], [film], [film]],
    [0, cuts[1]!, cuts[1]! + 4.14, cuts[2]!, cuts[3]!],
  ],
  ['nothing for one', [[film], [], [film], [film]], [0, cuts[2]!, cuts[3]!]],
  ['nothing for the first', [[], [film], [film], [film]], [0, cuts[2]!, cuts[3]!]],
])('scenes with %s begin with their words and end with the video', (_, pictures, starts) => {
  for (const trans of ['cross', 'none'] as const) {
    // Both kinds are tried because a crossfade lets neighbouring clips overlap, and the starts
    // still have to stay within a thirtieth of a second.
    const project = { ...emptyDocument(), v1: sceneTrack(times, pictures, trans) };
    expect(mainTrackEnd(project)).toBeCloseTo(times.total, 1);
    const late = v1Starts(project).map((start, i) => Math.abs(start - starts[i]!));
    expect(Math.max(...late)).toBeLessThan(1 / 30);
    // Out of the last clip of each scene but the last.
    expect(project.v1.filter(({ tr }) => tr.type === 'cross')).toHaveLength(
      trans === 'none' ? 0 : pictures.filter((shown) => shown.length > 0).length - 1,
    );
    for (const clip of project.v1) expect(itemDur(clip)).toBeGreaterThan(0.5);
  }
});

test.each([
  ['in the middle', [[film], [flash], [film], [film]], 9],
  ['before scenes without a picture', [[film], [short], [], []], 4],
])('a clip that is far too short comes again, %s', (_, pictures, count) => {
  for (const trans of ['cross', 'none'] as const) {
    const v1 = sceneTrack(times, pictures, trans);
    const project = { ...emptyDocument(), v1 };
    expect(mainTrackEnd(project)).toBeCloseTo(times.total);
    expect(v1Starts(project)[1]).toBeCloseTo(cuts[1]!);
    expect(v1).toHaveLength(count);
    for (const { in: from, out, speed } of v1) expect([out - from > 0.3, speed >= 0.5]).toEqual([true, true]);
  }
});

// For 9 seconds a clip needs at least 6, the length from which it can be slowed down. So "fair"
// will do once "long" is used, but "short" won't. For 2.5 seconds "short" is long enough as it is
// and comes first.
test('a clip is chosen that is long enough and not seen yet', () => {
  const found = [
    { id: 'short', dur: 3 },
    { id: 'fair', dur: 7 },
    { id: 'long', dur: 20 },
  ] as StockItem[];
  expect(bestClip(found, new Set(), 9)?.id).toBe('long');
  expect(bestClip(found, new Set(['long']), 9)?.id).toBe('fair');
  expect(bestClip(found, new Set(), 2.5)?.id).toBe('short');
  expect(bestClip(found, new Set(['long', 'fair']), 9)).toBeUndefined();
});

// "auto" follows the plan unless that names none. A key that the library doesn't have becomes
// "bright", not the plan's choice.
test('the music is what was chosen, or what suits', () => {
  expect([
    musicFor('none', 'lofi'),
    musicFor('jazz', 'lofi'),
    musicFor('auto', 'lofi'),
    musicFor('auto', 'none'),
    musicFor('gone', 'lofi'),
  ]).toEqual([null, 'jazz', 'lofi', 'bright', 'bright']);
});

// With null for its recording, the scene gets the same 2.2 seconds as the shortest text to read.
test('a voiced scene without words stays for a while', () => {
  expect(spokenSceneTiming([scene('', 'Look')], [null]).scenes[0]?.sd).toBe(2.2);
  // A start of 0.25, two sentences of 2 seconds with 0.28 after each, and 0.5 at the end: 5.31
  // seconds.
  expect(total).toBeCloseTo(0.25 + 2 + 0.28 + 2 + 0.28 + 0.5);
});

// The smaller number decides which message is shown, the user's own share or what is left for
// everybody. 400 is too little and 401 is enough; when nothing is known, nothing is said.
test('when too little of today’s AI is left for a video, that is said before it begins', () => {
  const left = (all: number, mine: number) => limitText({ left: all, mine, resetAt: undefined });
  expect(left(5000, 400)).toMatch(/^You have used your free AI for today/);
  expect(left(300, 900)).toMatch(/^The free AI for today has been used up/);
  expect([left(401, 401), limitText(undefined)]).toEqual(['', '']);
});
