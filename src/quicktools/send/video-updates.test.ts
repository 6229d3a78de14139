// @vitest-environment happy-dom
import { asyncProperty } from 'fast-check';
import { beforeAll, expect, test, vi } from 'vitest';
import { A, setAudio } from '../../audio/editor';
import { installEditor } from '../../audio/editor/test-kit';
import { judgeEdits } from '../../base/test-kit';
import { edit, importMedia, type MediaRecord, type SoundItem, VX, vUndo } from '../../video/core';
import { clipToSend } from './editors/audio';
import { putIntoVideo } from './editors/video';
import {
  chainsOf,
  changed,
  clipEdits,
  type Edit,
  type Heard,
  newWords,
  play,
  RATE,
  soundOf,
  WORD,
  type Words,
  wordsIn,
} from './test-kit';

// Vitest hoists this call above the imports, so the modules loaded there already get these
// answers. All three name the same project, so the open project doesn't change during a run.
vi.mock('../../music', () => ({
  openProjectId: () => 'a',
  pjIdNow: async () => 'a',
  pjSaveNow: async () => 'a',
}));

/**
 * Seconds that one word lasts. The checks count in words, and rounding takes away what adding and
 * multiplying fractions leaves behind.
 */
const SECONDS = WORD / RATE;
const inWords = (seconds: number) => Math.round(seconds / SECONDS);

/**
 * The words that each sent file stands for. The files themselves are empty, so this is the one
 * place where their sound is known.
 */
const files = new WeakMap<File, Words>();
let opened: Words = [];

/**
 * What an item of the video plays: `words` is the part between its in and out points, `copy` all
 * the words of its file.
 */
interface HeardItem extends Heard {
  lane: number;
  copy: Words;
}

const heardNow = () =>
  new Map(
    VX.audio.map(({ id, start, in: from, out: to, mediaId, lane }): [number, HeardItem] => {
      const copy = files.get(VX.media.get(mediaId)!.file)!;
      return [id, { lane, at: inWords(start), words: copy.slice(inWords(from), inWords(to)), copy }];
    }),
  );

/** Whether two sounds of a lane play at the same time. */
const meet = (one: HeardItem, other: HeardItem) =>
  one !== other &&
  one.lane === other.lane &&
  one.at < other.at + other.words.length &&
  other.at < one.at + one.words.length;

/**
 * Holds when no item is empty, begins before zero or overlaps another on its lane. Items that only
 * touch are fine: one at 0 with 4 words and one at 4 don't meet.
 */
const isTidy = () => {
  const all = [...heardNow().values()];
  return all.every((one) => one.words.length > 0 && one.at >= 0 && !all.some((other) => meet(one, other)));
};

/**
 * Sends the clip as it is now and compares the video before and after. The words have to be in
 * `files` before `putIntoVideo`, because the import reads the duration from there.
 */
async function send(): Promise<void> {
  const item = (await clipToSend())!;
  const now = wordsIn(A.ch!);
  item.file = new File([], 'Talk.wav');
  files.set(item.file, now);
  const before = heardNow();
  await putIntoVideo(item);
  const after = heardNow();
  // Sending replaces what is there and adds no item, except the first one to an empty video.
  expect(after.size).toBeLessThanOrEqual(before.size || 1);
  expect(isTidy()).toBe(true);
  for (const [id, heard] of before) {
    const wanted = changed(heard, heard.copy, now);
    // Something new at the beginning pushes the rest back: a picture may belong to where it starts.
    if (heard.words[0] === heard.copy[0] && !opened.includes(now[0]!))
      wanted.at = Math.max(heard.at, wanted.at);
    // An item that is gone counts as one without words at the wanted place, which is right when
    // all its words were cut.
    const { at, words }: Heard = after.get(id) ?? { at: wanted.at, words: [] };
    const others = [...before.values()].filter((other) => other !== heard && other.lane === heard.lane);
    // Neighbours are taken where they were before sending: those that began earlier must end by
    // the wanted start, the others must begin at or after the wanted end.
    const isFree = others.every((other) =>
      other.at < heard.at
        ? other.at + other.words.length <= wanted.at
        : other.at >= wanted.at + wanted.words.length,
    );
    // Without room, a word's place in the video minus its place in `wanted` must still give the
    // wanted start. With a, b, c, d wanted at 3 and only b, c heard from 4, b gives 4 + 0 - 1 = 3
    // and so does c.
    if (isFree && wanted.at >= 0) expect({ id, at, words }).toEqual({ id, ...wanted });
    // Without room for all of it, what is heard is still in time.
    else
      expect(words.map((word) => at + words.indexOf(word) - wanted.words.indexOf(word))).toEqual(
        words.map(() => wanted.at),
      );
  }
}

/**
 * In an empty video the remainder is NaN, no item is found and the step does nothing.
 */
const onItem = (work: (item: SoundItem, edit: Edit) => unknown) => (what: Edit) => {
  const item = VX.audio[what.which % VX.audio.length];
  if (item) edit(() => work(item, what));
};

const edits = {
  ...clipEdits,
  'cut in the video': onItem((item, { at, count }) => {
    // With 8 words, `at` 3 and `count` 1, both `first` and `rest` are 4: a plain split. A `count`
    // of 2 makes `rest` 5 and drops the word between, and the second piece closes the gap.
    const first = 1 + (at % inWords(item.out - item.in));
    const rest = first + count - 1;
    if (rest >= inWords(item.out - item.in)) return false;
    const [start, from] = [item.start + first * SECONDS, item.in + rest * SECONDS];
    // Copied before `out` changes, since the second piece keeps the old end.
    VX.audio.push({ ...item, id: VX.nextId++, start, in: from });
    item.out = item.in + first * SECONDS;
    return true;
  }),
  'move in the video': onItem((item, { at, count }) => {
    // Kept so that a move onto another item can be taken back.
    const { start, lane } = item;
    Object.assign(item, { start: at * SECONDS, lane: count % 2 });
    if (!isTidy()) Object.assign(item, { start, lane });
  }),
  'undo in the video': () => vUndo(),
  send,
};

beforeAll(() => {
  document.body.innerHTML = `<div id="toast"><span id="toastMsg"></span><button id="toastAct"></button></div>
    <canvas id="wave"></canvas>`;
  installEditor();
  let id = 0;
  importMedia.provide(async (file) => {
    const duration = files.get(file)!.length * SECONDS;
    return { id: ++id, kind: 'audio', name: file.name, file, duration, hasAudio: false } as MediaRecord;
  });
});

/** A clip has been sent to an empty video. */
async function follow(chain: Parameters<typeof play>[1]): Promise<void> {
  // The store is shared by all runs, so what the last one left has to go first.
  Object.assign(VX, { audio: [], media: new Map(), undo: [], redo: [], time: 0, loadP: Promise.resolve() });
  opened = newWords(8);
  setAudio(soundOf(opened), RATE, 'Talk');
  await send();
  await play(edits, chain);
}

test('a sound that was cut in the audio editor and in the video keeps its words and their time', () =>
  judgeEdits(
    asyncProperty(chainsOf(edits, ['send', 'cut out of the clip', 'undo in the editor']), follow),
    500,
  ));

test('a beginning that comes back is heard as far as there is room on its lane', async () => {
  const step = (what: keyof typeof edits, at = 0, count = 1, which = 0) => ({ what, at, count, which });
  const back = [step('undo in the editor'), step('send')];
  const lost = [step('cut out of the clip', 0, 2), step('send')];
  // The cut takes words 0 and 1, and the rest is moved to 1. When they come back the sound would
  // begin at 1 - 2 = -1, so word 0 is lost and word 1 is heard at 0.
  await follow([...lost, step('move in the video', 1, 2), ...back]);
  expect([...heardNow().values()]).toMatchObject([{ at: 0, words: opened.slice(1) }]);
  // The second piece goes to lane 1 and the first to 5 on lane 0, where nothing is in its way: its
  // two words come back at 5 - 2 = 3.
  const others = [step('move in the video', 0, 1, 1), step('move in the video', 5, 2)];
  await follow([step('cut in the video', 3), ...lost, ...others, ...back]);
  expect([...heardNow().values()]).toMatchObject([{ at: 3, words: opened.slice(0, 4) }, { at: 0 }]);
});
