// @vitest-environment happy-dom
import { array, asyncProperty, constantFrom, nat, record } from 'fast-check';
import { beforeAll, expect, test, vi } from 'vitest';
import { A, mayReplaceClip, setAudio } from '../../audio/editor';
import { installEditor, redo, replaceRange, undo } from '../../audio/editor/test-kit';
import {
  clearMix,
  type MixTrack,
  MX,
  mixEdited,
  mixSnapshot,
  openTrackInEditor,
  readMix,
  restoreMix,
} from '../../audio/mix';
import {
  addRecorded,
  chooseTake,
  dropOtherTakes,
  duplicateTrack,
  installMixer,
  moveClip,
  redoMix,
  removeTrack,
  trimClip,
  undoMix,
  useTake,
} from '../../audio/mix/test-kit';
import { judgeEdits } from '../../base/test-kit';
import { clipToSend, install as installClipCopies } from './editors/audio';
import { install as installWayBack, putIntoMix } from './editors/mix';
import { songToSend } from './editors/music';
import { endLink, endStaleLink, showReturnBar, stLink } from './link';

/** The projects that are open. */
const open = { audio: 'a0', mix: 'm0' };
/**
 * vi.mock is moved above the imports, so what its factory uses at once has to be hoisted with it.
 * `open` and openMix are used later, inside functions, and need no hoisting.
 */
const song = vi.hoisted(() => ({ ch: [new Float32Array(900).fill(0.1)], name: 'Song', vocals: 'normal' }));

vi.mock('../../music', () => ({
  SG: song,
  // The voice is shorter than the rest, 500 samples against 900, so that the last test can tell
  // the two tracks apart by length.
  songSound: async () => ({ ch: [new Float32Array(song.vocals === 'only' ? 500 : 900)], sr: 6000 }),
  openProjectId: (kind: keyof typeof open) => open[kind],
  pjSaveNow: async (kind: keyof typeof open) => open[kind],
  pjOpen: async (_: string, project: string) => openMix(project),
}));

const RATE = 6000;
/** All edits are made between words of that length. Each is a number of its own, which its samples tell. */
const WORD = 300;
/**
 * A power of two, so dividing by it gives back the exact whole number, and the samples stay very
 * quiet.
 */
const LOUDNESS = 2 ** -22;
type Words = readonly number[];

/**
 * Counts on through all runs, so no two words made here are the same.
 */
let lastWord = 0;
const newWords = (count: number): Words => Array.from({ length: count }, () => ++lastWord);
const soundOf = (words: Words) => [
  Float32Array.from({ length: words.length * WORD }, (_, i) => words[Math.floor(i / WORD)]! * LOUDNESS),
];
/**
 * Reads the sample in the middle of each word: with `from` at 600, the first is sample 750. An
 * unfinished word at the end is left out.
 */
const wordsIn = (ch: readonly Float32Array[], from = 0, to = ch[0]!.length): Words =>
  Array.from(
    { length: Math.floor((to - from) / WORD) },
    (_, i) => ch[0]![from + i * WORD + WORD / 2]! / LOUDNESS,
  );

/** What a take of a track plays, and from where on. */
interface Heard {
  track: number;
  at: number;
  words: Words;
  /** All of the sound. */
  whole: Words;
}

function heardFrom(track: MixTrack, take = track.take): Heard {
  // useTake changes the track it is given, so it works on a copy here and the mix keeps its chosen
  // take.
  const used = { ...track };
  if (take !== track.take) useTake(used, take);
  return {
    track: track.id,
    at: used.offset / WORD,
    words: wordsIn(used.ch, used.in, used.out),
    whole: wordsIn(used.ch),
  };
}

const place = (track: MixTrack, take: number) => `${track.id}/${take}`;

/**
 * Takes that aren't chosen are listed too, since an update may change them as well. A track
 * without takes counts as having one, number 0.
 */
const heardNow = (): Map<string, Heard> =>
  new Map(
    MX.tracks.flatMap((track) =>
      (track.takes ?? [0]).map((_, take) => [place(track, take), heardFrom(track, take)] as const),
    ),
  );

/** What the sounds in the mix hold of clips. */
interface Copy {
  clip: string;
  words: Words;
  visit: number;
}
/** Days of work, and what the clip was at the beginning of this one. */
let visit = 0;
let opened: Words = [];
/** By the track and all words of the sound. */
const copies = new Map<string, Copy>();
/** The clip that had been opened from the same take before. */
const openedBefore = new Map<string, { track: number; clip: string }>();
/**
 * Goes by the whole sound and not by what is heard, so trimming or moving a track doesn't lose its
 * note. Track 3 with words 1 and 2 gives "3: 1,2".
 */
const copyName = ({ track, whole }: Pick<Heard, 'track' | 'whole'>) => `${track}: ${whole.join()}`;
const copyIn = (heard: Heard) => copies.get(copyName(heard));

/** Another track has what that one has. */
function copyNotes(track: number, of: number): void {
  for (const [name, copy] of copies) {
    // The words keep the space that follows the colon, so the name put together below is again
    // just what copyName would give.
    const [id, words] = name.split(':');
    if (Number(id) === of) copies.set(`${track}:${words}`, copy);
  }
}

const mixes = new Map<string, { ids: number[]; mix: ReturnType<typeof mixSnapshot> }>();

/** As if it had been stored, and read again. */
async function openMix(project: string): Promise<boolean> {
  // Stored before it is looked up, so opening the mix that is open already reads back its current
  // state, which reload relies on. The clone keeps later edits out of it.
  mixes.set(open.mix, { ids: MX.tracks.map(({ id }) => id), mix: structuredClone(mixSnapshot()) });
  // Its steps go, and Undo brings nothing of before back.
  openedBefore.clear();
  open.mix = project;
  const stored = mixes.get(project);
  if (stored) restoreMix(readMix(stored.mix));
  else clearMix();
  // Tracks have new ids once they are read, so the notes are carried over by position. After
  // clearMix there are no tracks, and `stored` isn't needed.
  for (const [at, { id }] of MX.tracks.entries()) copyNotes(id, stored!.ids[at]!);
  return true;
}

/** How a copy sounds once the clip that it is one of has changed. */
function expected({ at, words }: Heard, copy: Copy, now: Words): Pick<Heard, 'at' | 'words'> {
  const isOf = (word: number) => copy.words.includes(word);
  const own = words.filter(isOf);
  const before = words.slice(0, Math.max(0, words.findIndex(isOf)));
  const after = words.slice(words.findLastIndex(isOf) + 1);
  if (own.length === 0) return { at, words };
  const left = own.filter((word) => now.includes(word));
  // An end that wasn't trimmed follows the clip's new end. If 9 is put before an untrimmed 1 2 3
  // 4, the track plays it, too.
  const isFirst = own[0] === copy.words[0];
  const isLast = own.at(-1) === copy.words.at(-1);
  // If no heard word is left and an end was trimmed, there is nothing to find the place by, so the
  // part falls away. A copy that was heard in full takes all of the new clip instead.
  const isGone = left.length === 0 && !(isFirst && isLast);
  const from = isFirst ? 0 : now.indexOf(left[0]!);
  const to = isLast ? now.length : now.indexOf(left.at(-1)!) + 1;
  const changed = [...before, ...(isGone ? [] : now.slice(from, to)), ...after];
  const kept = words.find((word) => changed.includes(word));
  // The first word that is still there keeps its time. With one new word in front of it, a start
  // at 5 becomes 4; a start at 0 would become -1 and is held at 0 below.
  const start = kept === undefined ? at : at + words.indexOf(kept) - changed.indexOf(kept);
  return { at: Math.max(0, start), words: changed };
}

/** Its cuts can't be known any more. */
const isForgotten = ({ clip, words, visit: then }: Copy) =>
  clip !== open.audio || (then !== visit && words.join() !== opened.join());

/** Checks what an update has done to the mix: `targets` were to change, or else a new track was to come. */
function check(
  before: Map<string, Heard>,
  targets: readonly string[],
  clip: string,
  told: string | null,
): void {
  const now = wordsIn(A.ch!);
  const after = heardNow();
  for (const [key, heard] of before) {
    const copy = targets.includes(key) ? copyIn(heard)! : null;
    // Where the cuts can't be known, the result isn't compared. If the lengths differ, the user
    // must at least have been told to listen or of another take.
    if (copy && isForgotten(copy)) {
      if (copy.words.length !== opened.length) expect(told).toMatch(/listen whether|another take/);
      continue;
    }
    const wanted = copy ? expected(heard, copy, now) : heard;
    const { at, words } = after.get(key)!;
    // A take without a word left has no place that could be heard, so its `at` isn't compared.
    expect({ key, at: words.length > 0 ? at : wanted.at, words }).toEqual({
      key,
      at: wanted.at,
      words: wanted.words,
    });
  }
  const added = [...after].filter(([key]) => !before.has(key));
  // Either copies were there to change and no track is added, or exactly one new track comes with
  // the whole clip.
  expect(added.map(([, { words }]) => words)).toEqual(targets.length > 0 ? [] : [now]);
  // These hold the clip as it is now, and the next update is measured from that.
  for (const key of [...targets, ...added.map(([name]) => name)]) {
    copies.set(copyName(after.get(key)!), { clip, words: now, visit });
  }
  // Of some, nothing is left to be heard.
  MX.tracks = MX.tracks.filter((track) => track.out - track.in >= WORD);
}

/**
 * If nothing in the mix is noted for this clip, the one that was opened from the same track before
 * stands in for it, and its copies count on that track alone. This goes back as far as such notes
 * lead.
 */
function targetsOf(heard: Map<string, Heard>, clip: string): string[] {
  const found = [...heard].filter(([, one]) => copyIn(one)?.clip === clip).map(([key]) => key);
  const before = openedBefore.get(clip);
  if (found.length > 0 || !before) return found;
  return targetsOf(heard, before.clip).filter((key) => key.startsWith(`${before.track}/`));
}

/** Sounds are told apart by their words, so none may come a second time. */
const isNews = (before: Map<string, Heard>, targets: readonly string[]) =>
  targets.every((key) => copyIn(before.get(key)!)?.words.join() !== wordsIn(A.ch!).join());

/**
 * What is heard has to be noted before putIntoMix runs; check then reads the mix again. If a
 * target already has the clip's words, nothing is put there and the step does nothing.
 */
async function send(): Promise<void> {
  const item = await clipToSend();
  if (!item) return;
  const before = heardNow();
  const targets = targetsOf(before, open.audio);
  if (isNews(before, targets)) check(before, targets, open.audio, await putIntoMix(item));
}

async function update(): Promise<void> {
  endStaleLink();
  const { ret } = stLink;
  if (ret?.to !== 'mix') return;
  const item = await clipToSend();
  if (!item) return;
  // The linked mix is opened first, so that `before` and the targets are taken from the one that
  // will change.
  if (ret.pid !== open.mix) await openMix(ret.pid!);
  const before = heardNow();
  const all = targetsOf(before, open.audio);
  // One target at most: the linked track's if it has one, else the first of any track. For track
  // 2, the keys 1/0 and 2/0 give 2/0. With none, a new track is expected.
  const linked = all
    .filter((key) => key.startsWith(`${ret.trackId}/`))
    .concat(all)
    .slice(0, 1);
  if (isNews(before, linked)) check(before, linked, open.audio, await putIntoMix(item, { ret }));
}

async function openTrack(track: MixTrack): Promise<void> {
  const heard = heardFrom(track);
  const { words } = heard;
  await openTrackInEditor(track);
  expect(wordsIn(A.ch!)).toEqual(words);
  // Must be read before the new note replaces it under the same name. By now open.audio is the
  // clip just opened, as setAudio has been told of it.
  const before = copyIn(heard);
  if (before) openedBefore.set(open.audio, { track: track.id, clip: before.clip });
  copies.set(copyName(heard), { clip: open.audio, words, visit });
  opened = words;
}

/** The next day: the editor and the mix have what was stored. */
async function reload(): Promise<void> {
  // The link goes, and the clip comes back under its old project id with samples of its own. A
  // higher `visit` marks copies from before, whose cuts are known from then on only if their words
  // are those the clip now begins with.
  endLink();
  visit++;
  opened = wordsIn(A.ch!);
  setAudio(structuredClone([...A.ch!]), A.sr, A.name, { projectId: open.audio });
  await openMix(open.mix);
}

interface Edit {
  what: keyof typeof edits;
  which: number;
  at: number;
  count: number;
}

/**
 * Wraps the place and cuts off the end: in a clip of 8 words, `at` 7 with a count of 3 gives word
 * 7 to 8, and `at` 12 begins at word 4.
 */
const clipRange = ({ at, count }: Edit) => {
  const length = A.len / WORD;
  const a = at % length;
  return { a: a * WORD, b: Math.min(length, a + count) * WORD };
};

/**
 * In an empty mix the index is NaN and finds no track, so the step is skipped.
 */
const onTrack = (work: (track: MixTrack, edit: Edit) => unknown) => async (edit: Edit) => {
  const track = MX.tracks[edit.which % MX.tracks.length];
  if (track) await work(track, edit);
};

const edits = {
  'cut out of the clip': async (edit: Edit) => {
    const { a, b } = clipRange(edit);
    // Cutting out everything is left out, since the clip has to keep at least one word.
    if (b - a < A.len) await replaceRange(A.ch!, { a, b }, null, 'Delete');
  },
  'put into the clip': async (edit: Edit) => {
    const a = clipRange(edit).a;
    // A range that begins and ends at the same sample replaces nothing, so the new words are put
    // in there.
    await replaceRange(A.ch!, { a, b: a }, soundOf(newWords(edit.count)), 'Paste');
  },
  'undo in the editor': () => undo(),
  'redo in the editor': () => redo(),
  'trim the start': onTrack((track, { at }) => {
    // `at` runs from 0 to 12, so this moves by -6 to 6 words, in both directions. The copy holds
    // the track as it was before the step.
    trimClip(track, 'in', { ...track }, (at - 6) * WORD);
    mixEdited();
  }),
  'trim the end': onTrack((track, { at }) => {
    trimClip(track, 'out', { ...track }, (at - 6) * WORD);
    mixEdited();
  }),
  move: onTrack((track, { at }) => {
    moveClip(track, { ...track }, (at - 6) * WORD);
    mixEdited();
  }),
  // Four to seven new words that begin at one of the first four places, so that recordings often
  // meet tracks that are there.
  record: ({ at, count }: Edit) => addRecorded(soundOf(newWords(3 + count)), RATE, (at % 4) * WORD),
  'choose a take': onTrack((track, { at }) => chooseTake(track, at % (track.takes?.length ?? 1))),
  'keep one take': onTrack(dropOtherTakes),
  duplicate: onTrack(async (track) => {
    await duplicateTrack(track);
    // The copy is looked for right behind its original. It has an id of its own, so it needs the
    // notes under that, too.
    copyNotes(MX.tracks[MX.tracks.indexOf(track) + 1]!.id, track.id);
  }),
  remove: onTrack(removeTrack),
  'undo in the mix': () => undoMix(),
  'redo in the mix': () => redoMix(),
  'look at another mix': async () => {
    const { mix } = open;
    await openMix('m1');
    await openMix(mix);
  },
  'open a track': onTrack(openTrack),
  reload,
  update,
  send,
} satisfies Record<string, (edit: Edit) => unknown>;

beforeAll(() => {
  document.body.innerHTML = `<div id="toast"><span id="toastMsg"></span><button id="toastAct"></button></div>
    <canvas id="wave"></canvas><section id="view-mix"></section><div id="mRows"></div>`;
  installEditor();
  installMixer();
  showReturnBar.provide(async () => {});
  mayReplaceClip.extend('always', () => async () => true);
  let clips = 0;
  setAudio.extend('projects', (next) => (ch, sr, name, options) => {
    // Set before `next` runs, so that anything in there that asks for the open project gets the
    // new one. `clips` counts on through all runs, so new clips don't take up the notes of old
    // ones.
    open.audio = options?.projectId ?? `a${++clips}`;
    next(ch, sr, name, options);
  });
  installClipCopies();
  installWayBack();
});

const chain = array(
  record({
    what: constantFrom(...(Object.keys(edits) as Edit['what'][])),
    which: nat(3),
    at: nat(12),
    count: nat(3).map((more) => more + 1),
  }),
  { maxLength: 14 },
);

test('what was changed in the audio editor comes back to where it was heard, and nothing else changes', () =>
  judgeEdits(
    asyncProperty(chain, async (chosen) => {
      // All of this lives longer than one run, so each chain starts by clearing it, then records
      // eight words from word 2 on and opens that track.
      endLink();
      open.mix = 'm0';
      mixes.clear();
      copies.clear();
      clearMix();
      Object.assign(MX, { sr: RATE, spp: 0.001, cursor: 0 });
      await addRecorded(soundOf(newWords(8)), RATE, 2 * WORD);
      await openTrack(MX.tracks[0]!);
      for (const edit of chosen) await edits[edit.what](edit);
    }),
    3000,
  ));

test('the voice of a song stands beside its instrumental', async () => {
  clearMix();
  // The second round replaces what the first one sent, each version in its own track; four
  // sendings leave two tracks.
  for (const vocals of ['remove', 'only', 'remove', 'only']) {
    song.vocals = vocals;
    await putIntoMix((await songToSend())!);
  }
  expect(MX.tracks.map(({ len }) => len)).toEqual([900, 500]);
});
