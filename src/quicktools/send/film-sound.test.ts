// @vitest-environment happy-dom
import { asyncProperty } from 'fast-check';
import { beforeAll, expect, test, vi } from 'vitest';
import { A, setAudio } from '../../audio/editor';
import { installEditor } from '../../audio/editor/test-kit';
import { judgeEdits } from '../../base/test-kit';
import {
  deleteItems,
  edit,
  editMainTrack,
  importMedia,
  itemDur,
  type MediaRecord,
  normItem,
  projSaveNow,
  splitItem,
  VX,
  v1Starts,
  vUndo,
} from '../../video/core';
import { clipToSend } from './editors/audio';
import { putIntoVideo } from './editors/video';
import { takenNow } from './film-sound';
import { noteTakenSound, takenSound } from './taken-sound';
import {
  chainsOf,
  clipEdits,
  type Edit,
  newWords,
  play,
  RATE,
  soundOf,
  WORD,
  type Words,
  wordsIn,
} from './test-kit';

/** What the projects of the audio editor hold, and which of them is open. */
const clips: Words[] = [];
/**
 * Index into `clips` of the one in the editor. It doubles as the project's id, so clip 2 is
 * project `a2`.
 */
let clip = 0;
// Vitest lifts this call above the imports, so `clip` may only be read inside the functions, when
// they are called.
vi.mock('../../music', () => {
  const now = async () => `a${clip}`;
  return { openProjectId: () => `a${clip}`, pjIdNow: now, pjSaveNow: now };
});

const SECONDS = WORD / RATE;
/**
 * Rounding absorbs the float error of added seconds, so that places can be compared as whole
 * words.
 */
const inWords = (seconds: number) => Math.round(seconds / SECONDS);

const FILM = 1;
const LENGTH = 12;
/**
 * Files here are empty, so what one says is found by the File object itself: that same object has
 * to reach the media record.
 */
const files = new WeakMap<File, Words>();
/** What the film says. */
let film: Words = [];
/** The first clip that was taken out of it. */
let first = 0;
/** Somebody was told to listen whether it is in time. */
let isTold = false;

interface Said {
  at: number;
  word: number;
}

/**
 * Words `from` to `to` of a source, placed on the timeline from `start`. With start at word 3 and
 * the range 2 to 5, words[2] to words[4] are said at 3, 4 and 5.
 */
const saidBy = (words: Words, start: number, from: number, to: number): Said[] =>
  words.slice(inWords(from), inWords(to)).map((word, i) => ({ at: inWords(start) + i, word }));

/** What the pictures say, whether they are heard or not. */
const shown = () =>
  VX.v1.flatMap((one, i) => saidBy(film, v1Starts()[i]!, one.in, one.out).map((said) => ({ ...said, one })));

/**
 * The main track's sound and the audible audio items in order of time, up to where the pictures
 * end. Two sounds at one time give two entries.
 */
const heard = () => {
  const end = inWords(Math.max(...VX.v1.map((one, i) => v1Starts()[i]! + itemDur(one))));
  return [
    ...shown().filter(({ one }) => !one.mute),
    ...VX.audio
      .filter(({ volume }) => volume > 0)
      .flatMap(({ mediaId, start, in: from, out }) =>
        saidBy(files.get(VX.media.get(mediaId)!.file)!, start, from, out),
      ),
  ]
    .filter(({ at }) => at < end)
    .sort((one, other) => one.at - other.at);
};

/**
 * Edits live only in the editor, so its words are stored under the old index before `clip` moves
 * on.
 */
function openClip(which: number): void {
  if (A.ch) clips[clip] = wordsIn(A.ch);
  clip = which;
  setAudio(soundOf(clips[clip]!), RATE, 'Film (sound)');
}

/**
 * Makes a new clip of what is heard now. Its index stands in for the time as `at`, because two
 * takes within one millisecond would otherwise look like the same one.
 */
function take(): void {
  openClip(clips.push(heard().map(({ word }) => word)) - 1);
  noteTakenSound({ ...takenNow(VX), at: clip }, `audio:a${clip}`);
}

async function send(byMix = false): Promise<void> {
  const item = (await clipToSend())!;
  if (item.kind !== 'audio') return;
  const words = wordsIn(A.ch!);
  if (byMix) {
    // Has to be looked up before the next line replaces the key that the taken sound was noted
    // under.
    const isInTime = words.length === inWords(takenSound(item.key)!.seconds);
    Object.assign(item, { key: `mix:m${clip}`, src: 'mix', version: undefined, isInTime });
  }
  item.file = new File([], 'Film (sound).wav');
  files.set(item.file, words);
  // Nothing is sent while `isTold` is already true; `judge` begins anew after such a step, which
  // clears it.
  isTold ||= /listen/.test((await putIntoVideo(item, { oldSounds: 'mute' }))!);
  const played = VX.audio.filter(({ volume }) => volume > 0).map(({ mediaId }) => VX.media.get(mediaId)!.file);
  // A sound that came back muted would pass in `judge`, which only looks at words that are heard.
  // So while the film still shows one of its words, the sent file must be playing.
  if (shown().some(({ word }) => words.includes(word))) expect(played).toContain(item.file);
}

function begin(): void {
  film = newWords(LENGTH);
  const media = { id: FILM, kind: 'video', hasAudio: true, duration: LENGTH * SECONDS } as MediaRecord;
  const one = normItem({ id: 1, mediaId: FILM, in: 0, out: media.duration }, 'v1');
  Object.assign(VX, { v1: [one], audio: [], media: new Map([[FILM, media]]), undo: [], redo: [], time: 0 });
  Object.assign(VX, { pid: 'p', nextId: 2, loadP: Promise.resolve() });
  isTold = false;
  // `clips` keeps growing from run to run; this stops "open the clip before" from reaching into an
  // earlier one.
  first = clips.length;
  take();
}

/**
 * The remainder turns any number into the index of an existing clip of the main track.
 */
const onClip = (work: (at: number, what: Edit) => unknown) => (what: Edit) => {
  work(what.which % VX.v1.length, what);
};

const edits = {
  'cut out of the clip': clipEdits['cut out of the clip'],
  'undo in the editor': clipEdits['undo in the editor'],
  'open the clip before': () => openClip(Math.max(first, clip - 1)),
  'cut out of the film': onClip((i, { at, count }) => {
    const one = VX.v1[i]!;
    // Leaves at least one word on either side of the cut. Of 12 words with a count of 2, room is
    // 9, so the cut starts at word 1 to 9 and ends at 11 at the latest.
    const room = inWords(itemDur(one)) - count - 1;
    if (room < 1) return;
    const start = v1Starts()[i]! + (1 + (at % room)) * SECONDS;
    edit(() => {
      const part = splitItem('v1', one, start)!;
      // The second split shortens `part` to the words that go; what follows them becomes a clip of
      // its own.
      splitItem('v1', part, start + count * SECONDS);
      deleteItems([{ kind: 'v1', id: part.id }], { layers: 'all' });
    });
  }),
  'move a part of the film': onClip((i) =>
    editMainTrack(() => {
      VX.v1.push(...VX.v1.splice(i, 1));
    }),
  ),
  'undo in the video': () => vUndo(),
  'take the sound': take,
  send: () => send(),
  'send by the multitrack': () => send(true),
};

beforeAll(() => {
  document.body.innerHTML = `<div id="toast"><span id="toastMsg"></span><button id="toastAct"></button></div>
    <canvas id="wave"></canvas>`;
  installEditor();
  projSaveNow.provide(async () => true);
  let id = FILM;
  // Takes the length from the noted words instead of decoding the file, and counts ids on from the
  // film's so that none meet.
  importMedia.provide(async (file) => {
    const duration = files.get(file)!.length * SECONDS;
    return { id: ++id, kind: 'audio', name: file.name, file, duration, hasAudio: false } as MediaRecord;
  });
});

const EDIT = { which: 0, at: 0, count: 1 };

/**
 * After each step, whatever is heard must be the word shown at that moment; silence is allowed.
 * Once people were told to listen, sound may be out of time, so a fresh film is begun.
 */
async function judge(chain: readonly (Edit & { what: string })[]): Promise<void> {
  begin();
  for (const step of chain) {
    await play(edits, [step]);
    if (isTold) begin();
    const pictures = new Map(shown().map(({ at, word }) => [at, word]));
    for (const { at, word } of heard()) expect(word).toBe(pictures.get(at));
    // The same word heard twice at once would match the picture, so doubled sound needs a check of
    // its own.
    const times = heard().map(({ at }) => at);
    expect(new Set(times).size).toBe(times.length);
  }
}

test('a film keeps its words in time, whichever way its sound comes back, or else people are told', () =>
  judgeEdits(asyncProperty(chainsOf(edits, ['send', 'cut out of the film', 'take the sound']), judge), 350));

// Each step here uses `EDIT`: the first clip, one word. In an uncut film of 12 words, the film's
// cut thus removes the second one.
test.each<[string, (keyof typeof edits)[]]>([
  [
    'clips that change places meanwhile',
    ['cut out of the film', 'take the sound', 'move a part of the film', 'send'],
  ],
  [
    'a shorter version that is back already',
    ['cut out of the clip', 'send', 'undo in the editor', 'send by the multitrack'],
  ],
  [
    'a beginning that is back after the film was cut',
    ['cut out of the clip', 'cut out of the clip', 'send', 'cut out of the film', 'undo in the editor', 'send'],
  ],
  ['an older version that is wanted again', ['send', 'take the sound', 'send', 'open the clip before', 'send']],
])('the same with %s', (_, chain) => judge(chain.map((name) => ({ ...EDIT, what: name }))));
