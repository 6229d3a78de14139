/*
 * Checks editing steps on small made-up videos: the brand kit laid over a project, sounds told
 * apart, clips reshaped for another frame, and stock clips placed over speech. Most tests build a
 * document with `projectOf`, hand it to the code and compare times, lanes and looks with numbers
 * worked out by hand. One works on the shared `VX` instead and has to empty it afterwards. The
 * B-roll tests at the end get their search results from `answers` through a replaced `fetch`, and
 * their files from a provided `importMedia`, so no real request is made.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { TimedWord } from '../../audio/dsp';
import {
  type Aspect,
  captionItems,
  emptyDocument,
  importMedia,
  isNarrated,
  itemDur,
  type MediaRecord,
  newClip,
  nextItemId,
  normItem,
  trackSwitch,
  type VideoDocument,
  VX,
  v1Starts,
  vAddMedia,
  vDuration,
  vOutSize,
  vSyncLinks,
} from '../../video/core';
import { centredOn } from '../centred-on';
import { spokenWords } from '../listening';
import { hearLanes } from './auto/own-sound';
import { reframe } from './auto/reframe';
import { layBrand, logoPlace } from './brand/apply';
import { brandNewCaptions } from './brand/caption-look';
import { brandGet, type VideoBrandKit } from './brand/kit';
import { vAutoBroll } from './broll/add';
import { brollPicks } from './broll/picks';

/**
 * Nothing aborts this signal, so each step that takes it runs to its end.
 */
const { signal } = new AbortController();
const tools = { report: () => {}, signal };

/**
 * Only images come without sound. Tests that depend on the picture's shape pass their own width
 * and height.
 */
const media = (kind: MediaRecord['kind'], duration: number, width = 1920, height = 1080) =>
  ({ id: nextItemId(), kind, duration, width, height, name: kind, hasAudio: kind !== 'image' }) as MediaRecord;

/** Clips of these files, one after the other. */
function projectOf(aspect: Aspect, ...files: MediaRecord[]): VideoDocument {
  const clips = files.map((file) => newClip(file, 'v1'));
  return { ...emptyDocument(), aspect, media: new Map(files.map((file) => [file.id, file])), v1: clips };
}

// ---------------------------------------------------------------- Brand

const kit = (changes: Partial<VideoBrandKit>): VideoBrandKit => ({ ...brandGet(), ...changes });
/**
 * Twice as wide as high, which the expected heights below count on: 0.14 of the width makes half
 * of that, 0.07, in height.
 */
const logo = media('image', 36_000, 400, 200);

// `right` and `below` are the pixels between the logo and the frame's right and bottom edges,
// whichever corner it is in. The margin is 0.035 of the shorter side, 37.8 pixels. Tall frames
// keep more free: 0.2 of the height at the bottom and 0.085 at the top.
test.each<[aspect: Aspect, corner: VideoBrandKit['corner'], right: number, below: number]>([
  ['16:9', 'br', 0.035 * 1080, 0.035 * 1080],
  ['9:16', 'br', 0.035 * 1080, 0.035 * 1080 + 0.2 * 1920],
  ['9:16', 'tr', 0.035 * 1080, 1920 - 0.035 * 1080 - 0.085 * 1920 - 0.07 * 1080],
  ['1:1', 'tl', 1080 * (1 - 0.14) - 0.035 * 1080, 1080 * (1 - 0.07) - 0.035 * 1080],
])('in a %s frame the logo at "%s" keeps its distance', (aspect, corner, right, below) => {
  const [width, height] = vOutSize('1080', aspect);
  const { x, y, scale } = logoPlace({ corner, size: 0.14 }, [width, height], logo);
  // A scale of 1 means that the whole picture just fits into the frame, so the fitting factor
  // comes first.
  const drawn = Math.min(width / logo.width, height / logo.height) * scale;
  expect(logo.width * drawn).toBeCloseTo(0.14 * width);
  // `x` and `y` move the middle of the logo away from the middle of the frame, as parts of its
  // width and height. The distance from the logo's middle to the edge, less half the logo, is the
  // gap.
  expect(width * (0.5 - x) - (logo.width * drawn) / 2).toBeCloseTo(right);
  expect(height * (0.5 - y) - (logo.height * drawn) / 2).toBeCloseTo(below);
});

test('a brand takes the place of the one before, and what is over the clips stays over them', () => {
  const project = projectOf('16:9', media('video', 10));
  const song = media('audio', 60);
  const sound = (start: number, voice?: boolean) =>
    normItem<'audio'>(
      { id: nextItemId(), mediaId: song.id, start, in: 0, out: 5, ...(voice && { voice }) },
      'audio',
    );
  // Music from the start, a voice from the start, and a sound at 4 seconds: only the first may
  // stay at 0 when an intro comes in.
  project.audio = [sound(0), sound(0, true), sound(4)];
  project.texts = [
    normItem<'text'>({ id: nextItemId(), text: 'Hi', start: 0, dur: 2, cap: true, hl: '#ffffff' }, 'text'),
  ];
  Object.assign(project, { markers: [3], chapters: { '3.00': 'Here' }, inPt: 1 });
  // Lays the brand on the same project again each time, so a second call has to undo the shift of
  // the first.
  const lay = (seconds: number | null) => {
    const intro = seconds ? media('video', seconds) : null;
    layBrand(kit({ accent: '#ff0000' }), { intro, outro: logo, logo }, project);
    return [
      project.v1.map(({ brand }) => brand ?? ''),
      v1Starts(project)[project.v1.findIndex(({ brand }) => !brand)],
      project.audio.map(({ start }) => start),
      project.texts[0]!.start,
      [...project.markers, project.inPt],
      project.chapters,
    ];
  };
  const both = ['intro', '', 'outro'];
  // Everything that belongs to the clips moves by the 3 seconds of the intro: the voice from 0 to
  // 3, the sound from 4 to 7, the marker from 3 to 6 and its chapter with it.
  expect(lay(3)).toEqual([both, 3, [0, 3, 7], 3, [6, 4], { '6.00': 'Here' }]);
  // Only the difference to the old intro counts: 5 − 3 = 2 seconds more, so 7 becomes 9. Adding
  // the full 5 would give 12.
  expect(lay(5)).toEqual([both, 5, [0, 5, 9], 5, [8, 6], { '8.00': 'Here' }]);
  // Without an intro all times are back where they began, which shows that no shift is left over.
  expect(lay(null)).toEqual([['', 'outro'], 0, [0, 0, 4], 0, [3, 1], { '3.00': 'Here' }]);
  // The 10 seconds of the clip and 3 of the outro. There is one logo after three rounds, not
  // three.
  expect(project.ovl).toMatchObject([{ brand: 'logo', start: 0, out: 13, xf: { opacity: 0.9 } }]);
  // The old highlight colour has become the text colour, and the accent of the kit is the new
  // highlight.
  expect(project.texts[0]).toMatchObject({ color: '#ffffff', hl: '#ff0000', font: 'display' });
});

test('music that was chosen for a video goes on without a gap, and ends with the clips', () => {
  const project = projectOf('16:9', media('video', 10));
  const song = media('audio', 8);
  project.media.set(song.id, song);
  // Two stretches of one song that meet at 6 seconds and end with the clip at 10.
  project.audio = [
    { start: 0, out: 6 },
    { start: 6, out: 4 },
  ].map((range) =>
    normItem<'audio'>({ ...range, id: nextItemId(), mediaId: song.id, in: 0, autoMusic: true }, 'audio'),
  );
  const lay = (intro: MediaRecord | null) => {
    layBrand(kit({}), { intro, outro: logo, logo }, project);
    // Start and end on the timeline. `start + out` is the end only because `in` is 0 and the speed
    // is left alone.
    return project.audio.map(({ start, out }) => [start, start + out]);
  };
  // The intro moves the end of the clips to 13. The music still starts at 0, so its last stretch
  // grows from 4 to 7 seconds, which the song of 8 seconds can give. The outro stays without it.
  expect(lay(media('video', 3))).toEqual([
    [0, 6],
    [6, 13],
  ]);
  expect(lay(null)).toEqual([
    [0, 6],
    [6, 10],
  ]);
});

// Works on the open video, since `vAddMedia` and `vSyncLinks` are called without a document.
test('new clips come before the outro, and the logo lasts as long as the video unless it was cut shorter', () => {
  Object.assign(VX, projectOf('16:9', media('video', 10)));
  layBrand(kit({}), { intro: null, outro: logo, logo }, VX);
  // `vSyncLinks` has to run first: it is what brings the logo's end in line with the clips.
  const lengths = () => {
    vSyncLinks();
    return [vDuration(), VX.ovl[0]!.out];
  };
  expect(lengths()).toEqual([13, 13]);
  VX.v1[0]!.out = 4;
  // The first `vDuration` is read before `lengths` syncs anything: 4 seconds of clip and 3 of
  // outro.
  expect([vDuration(), lengths()]).toEqual([7, [7, 7]]);
  VX.texts = [normItem<'text'>({ id: nextItemId(), text: 'Bye', start: 4.5, dur: 2 }, 'text')];
  vAddMedia(media('video', 5));
  // The text stood over the outro, which began at 4. The new clip pushes both back by its 5
  // seconds.
  expect(VX.texts[0]!.start).toBe(9.5);
  expect([VX.v1.map(({ brand }) => brand), lengths()]).toEqual([
    [undefined, undefined, 'outro'],
    [12, 12],
  ]);
  // A logo that ends before the video counts as cut by hand, so it keeps its 3 seconds while the
  // video grows to 10 + 5 + 3 = 18.
  VX.ovl[0]!.out = 3;
  VX.v1[0]!.out = 10;
  expect(lengths()).toEqual([18, 3]);
  // `VX` is shared, so what is left in it would reach later tests.
  Object.assign(VX, emptyDocument());
});

test('captions that come later look as the kit says, in videos that have the brand', () => {
  const branded = projectOf('16:9', media('video', 10));
  // `auto` is kept apart, so that the first case below can do without it.
  const { auto, ...font } = { font: 'serif', color: '#00ff00', auto: true };
  const colourIn = (project: VideoDocument, changes: Partial<VideoBrandKit>) => {
    // Made beforehand: the kit itself looks into the settings.
    const stored = JSON.stringify(kit(changes));
    vi.stubGlobal('localStorage', { getItem: () => stored });
    const [caption] = captionItems([{ text: 'Hi', start: 0, dur: 1, words: [] }], 'lines', '16:9');
    brandNewCaptions([caption!], project);
    return `${caption!.font} ${caption!.color}`;
  };
  layBrand(kit({}), { intro: null, outro: null, logo }, branded);
  const plain = projectOf('16:9', media('video', 10));
  // A logo in the video is enough for the kit's look. Where the kit has a logo and the video lacks
  // it, captions stay plain even with `auto`. A kit without a logo can't be recognised that way,
  // and there `auto` is enough.
  expect([
    colourIn(branded, { ...font, logo: 'mine' }),
    colourIn(plain, { ...font, logo: 'mine', auto }),
    colourIn(plain, { ...font, logo: null, auto }),
  ]).toEqual(['serif #00ff00', 'bold #ffffff', 'serif #00ff00']);
});

test('a song that was turned off is no music of the video', () => {
  const project = projectOf('16:9', media('video', 20));
  // One sound is silent by its volume, one by the switch of its lane, and one can be heard.
  project.audio = [{ volume: 0 }, { lane: 1 }, { lane: 2 }].map((given) =>
    normItem<'audio'>({ id: nextItemId(), mediaId: nextItemId(), start: 0, in: 0, out: 20, ...given }, 'audio'),
  );
  project.tracks[trackSwitch('mute', 'audio', 1)] = true;
  expect([...hearLanes(project)]).toEqual([project.audio[2]!.id]);
});

test('a film’s own sound that came back is no narrator, and music only where it has some', () => {
  const project = projectOf('16:9', media('video', 20));
  project.audio = [true, false].map((speaks) => {
    // The file says whether somebody speaks in it. The two sounds on the timeline are otherwise
    // alike.
    const sound = { ...media('audio', 20), speaks };
    project.media.set(sound.id, sound);
    const range = { mediaId: sound.id, start: 0, in: 0, out: 20 };
    return normItem<'audio'>({ ...range, id: nextItemId(), inStep: true }, 'audio');
  });
  expect([...hearLanes(project)]).toEqual([project.audio[1]!.id]);
  expect(isNarrated(project)).toBe(false);
});

// ---------------------------------------------------------------- Another shape

test.each<[face: number, source: number, frame: number, x: number]>([
  [0.5, 16 / 9, 9 / 16, 0],
  // At the very edge the picture still fills the frame.
  [1, 16 / 9, 9 / 16, -((16 / 9) ** 2 - 1) / 2],
  [0.6, 2, 1, -0.2],
  [0.9, 9 / 16, 16 / 9, 0],
])('a face at %f of a picture moves that as far as it can', (face, source, frame, x) => {
  // In the second row the picture is (16/9)² ≈ 3.16 frames wide. Centring a face at its edge would
  // take −1.58, but only 1.08 hang over on each side, so it stops there. In the last row nothing
  // hangs over sideways.
  expect(centredOn(face, source, frame)).toBeCloseTo(x);
});

test('photos that are far too wide stay whole, everything else fills the new frame', async () => {
  const sizes = [
    [2000, 1000],
    [800, 1000],
    [1080, 1920],
  ] as const;
  // Filling 9:16 would leave about 28% of the first photo's width, but 70% of the second's. The
  // third has the new shape already.
  const project = projectOf('16:9', ...sizes.map((size) => media('image', 36_000, ...size)));
  project.v1[2]!.fit = 'fit';
  await reframe(project, '9:16', signal);
  expect([project.aspect, ...project.v1.map(({ fit }) => fit)]).toEqual(['9:16', 'blur', 'fill', 'fit']);
});

test('a film of the new shape fills later ones, too', async () => {
  const project = projectOf('16:9', media('video', 10, 1080, 1920));
  // At 9:16, `fit` and `fill` look the same for this film. Only `fill` still covers the frame once
  // the shape changes again.
  project.v1[0]!.fit = 'fit';
  await reframe(project, '9:16', signal);
  expect(project.v1[0]).toMatchObject({ fit: 'fill', xf: { x: 0, scale: 1 } });
});

// ---------------------------------------------------------------- B-roll

/** Words from these seconds on, half a second each. */
const said = (...parts: readonly [from: number, text: string][]): TimedWord[] =>
  parts.flatMap(([from, text]) =>
    text.split(' ').map((w, i) => ({ w, s: from + i / 2, e: from + i / 2 + 0.4 })),
  );

test.each<[what: string, words: TimedWord[], duration: number, max: number, picks: string[]]>([
  [
    'things that are named often outrank long words',
    said([3, 'The coffee. Extraordinarily'], [9, 'our coffee'], [15, "the coffee's"]),
    20,
    1,
    ['coffee 3.5'],
  ],
  ['the first and the last seconds stay free', said([1, 'a guitar'], [18.5, 'the mountain']), 20, 2, []],
  [
    'moments keep their distance',
    said([4, 'the beach and the mountain'], [12, 'my bicycle']),
    20,
    3,
    ['mountain 6', 'bicycle 12.5'],
  ],
  [
    'nothing that can’t be seen',
    said([4, 'really going subscribe quickly the video'], [9, 'ocean']),
    20,
    3,
    ['ocean 9'],
  ],
  [
    'letters of other languages count',
    said([4, 'die Küche,'], [11, 'el niño']),
    20,
    3,
    ['küche 4.5', 'niño 11.5'],
  ],
])('%s', (_, words, duration, max, picks) => {
  // Times are those of the word itself: "coffee" is the second word from 3 on, so 3.5. "beach" at
  // 4.5 is too close to "mountain" at 6, and only one of them stays.
  expect(brollPicks(words, duration, max).map(({ k, t }) => `${k} ${t}`)).toEqual(picks);
});

test('speech that has been read before is not listened to again', async () => {
  const [talk, other] = [media('video', 10), media('video', 10)];
  const project = projectOf('16:9', talk, other, talk);
  // Seconds 2 to 6 at double speed take 2 seconds. "three" at 2 comes first, and "four" at 2.5 is
  // heard after 0.25.
  Object.assign(project.v1[0]!, { in: 2, out: 6, speed: 2 });
  // A muted clip adds no words but still takes its 10 seconds, so the third clip starts at 2 + 10
  // = 12.
  project.v1[1]!.mute = true;
  const words = said([1, 'one two three four'], [9, 'five']);
  project.trans = { [String(talk.id)]: words };
  const heard = await spokenWords(project, () => {}, signal);
  expect(heard.map(({ w, s }) => `${w} ${s}`)).toEqual([
    'three 0',
    'four 0.25',
    ...words.map(({ w, s }) => `${w} ${s + 12}`),
  ]);
});

interface Found {
  id: string;
  dur: number;
}
/**
 * By kind and search word, as in "video coffee". A number is the status of a failed search, and
 * what isn't listed finds nothing.
 */
let answers: Record<string, Found[] | number> = {};

beforeEach(() => {
  vi.stubGlobal('location', new URL('http://site.test/'));
  vi.stubGlobal('fetch', async (address: string) => {
    const asked = new URL(address, 'http://site.test').searchParams;
    const file = asked.get('u');
    // A request with `u` fetches a file, any other is a search. The type follows the ending, and
    // `importMedia` below goes by it.
    if (file) {
      const type = file.endsWith('jpg') ? 'image/jpeg' : 'video/mp4';
      return new Response('', { headers: { 'Content-Type': type } });
    }
    const answer = answers[`${asked.get('type')} ${asked.get('q')}`] ?? [];
    if (typeof answer === 'number') return Response.json({ error: 'setup' }, { status: answer });
    const items = answer.map((item) => ({
      ...item,
      title: item.id,
      src: 'Pixabay',
      file: `https://cdn.pixabay.com/${item.id}.${asked.get('type') === 'photo' ? 'jpg' : 'mp4'}`,
      credit: `By ${item.id}`,
    }));
    return Response.json({ items });
  });
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});
// Also takes away the `localStorage` that the caption test puts in, as this runs after each test
// of the file.
afterEach(() => vi.unstubAllGlobals());
importMedia.provide(async (file) => {
  // Films last 3.5 seconds here, whatever length the search gave.
  const about = file.type === 'image/jpeg' ? media('image', 36_000) : media('video', 3.5);
  return { ...about, file, url: '' };
});

test('clips lie over the speaker and under the logo, each of them once, and nothing goes on after the end', async () => {
  // The nouns fall on 4.5, 13.5 and 23.1 seconds.
  const words = said([4, 'the coffee'], [13, 'a guitar'], [22.6, 'the mountain']);
  const three = (name: string, dur = 8) => ['1', '2', '3'].map((n) => ({ id: `${name}${n}`, dur }));
  // Two guitar films and no photos lead to no clip. The mountain finds the same films as the
  // coffee, so it has to take the second.
  answers = {
    'video coffee': three('coffee'),
    'video guitar': three('guitar').slice(1),
    'video mountain': three('coffee'),
  };
  const project = projectOf('16:9', media('video', 25.2));
  layBrand(kit({}), { intro: null, outro: null, logo }, project);
  expect(await vAutoBroll(words, { max: 3 }, tools, project)).toBe(2);
  const [mark, coffee, mountain] = project.ovl;
  expect([mark!.lane, coffee!.lane]).toEqual([1, 0]);
  // Starts 0.15 seconds before the word and lasts 2.8, taken from half a second into the film.
  expect(coffee).toMatchObject({ broll: true, start: 4.35, in: 0.5, out: 3.3, mute: true, fit: 'fill' });
  expect(project.media.get(coffee!.mediaId!)!.name).toBe('B-roll · coffee');
  // 2.8 seconds from about 22.95 would run past the end at 25.2.
  expect(mountain!.start + itemDur(mountain!)).toBeCloseTo(25.2);
  expect(vDuration(project)).toBeCloseTo(25.2);
  expect(project.credits).toEqual(['By coffee1', 'By coffee2']);
});

test('where a site has no films, photos come slowly closer', async () => {
  answers = { 'video ocean': 503, 'photo ocean': ['a', 'b', 'c'].map((id) => ({ id, dur: 0 })) };
  const project = projectOf('9:16', media('video', 20));
  expect(await vAutoBroll(said([8, 'the ocean']), {}, tools, project)).toBe(1);
  const [clip] = project.ovl;
  // The failed film search leads to the photos. A photo starts at 0, and its scale grows from 1 to
  // 1.08 over the whole 2.8 seconds.
  expect([clip!.in, clip!.out, clip!.kf.scale!.map(({ t, v }) => [t, v])]).toEqual([
    0,
    2.8,
    [
      [0, 1],
      [2.8, 1.08],
    ],
  ]);
});
