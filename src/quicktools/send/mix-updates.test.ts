// @vitest-environment happy-dom
import { asyncProperty } from 'fast-check';
import { beforeAll, expect, test, vi } from 'vitest';
import { A, mayReplaceClip, setAudio } from '../../audio/editor';
import { installEditor } from '../../audio/editor/test-kit';
import {
  clearMix,
  type MixTrack,
  MX,
  mixEdited,
  mixSnapshot,
  mxAdd,
  openTrackInEditor,
  readMix,
  restoreMix,
  useTake,
} from '../../audio/mix';
import {
  addEditorClipToMix,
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
} from '../../audio/mix/test-kit';
import { judgeEdits } from '../../base/test-kit';
import { clipToSend, install as installClipCopies } from './editors/audio';
import { forgetOpened, install as installWayBack, putIntoMix } from './editors/mix';
import { songToSend } from './editors/music';
import { endLink, endStaleLink, showReturnBar, stLink } from './link';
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

/** The projects that are open. */
const open = { audio: 'a0', mix: 'm0' };
/**
 * `vi.mock` runs before the imports, so an object that its factory reads at once must be hoisted
 * too. `open` and `openMix` needn't be: they are touched only when the mocked functions are
 * called. Tests set `vocals` to choose what the song gives out next.
 */
const song = vi.hoisted(() => ({ ch: [new Float32Array(900).fill(0.1)], name: 'Song', vocals: 'normal' }));

vi.mock('../../music', () => ({
  SG: song,
  songSound: async () => ({ ch: [new Float32Array(song.vocals === 'only' ? 500 : 900)], sr: 3000 }),
  openProjectId: (kind: keyof typeof open) => open[kind],
  pjIdNow: async (kind: keyof typeof open) => open[kind],
  pjSaveNow: async (kind: keyof typeof open) => open[kind],
  pjOpen: async (_: string, project: string) => openMix(project),
}));

/** One take of a track. */
interface HeardTake extends Heard {
  track: number;
  isUsed: boolean;
  /** All of its sound. */
  whole: Words;
}

/**
 * Reads a take without choosing it: `useTake` works on a shallow copy, so the track in the mix
 * keeps the one it has. Places are counted in words, so an offset of `2 * WORD` gives 2.
 */
function heardFrom(track: MixTrack, take = track.take): HeardTake {
  const used = { ...track };
  if (take !== track.take) useTake(used, take);
  const { id, offset, ch, in: from, out: to } = used;
  const isUsed = take === track.take;
  return { track: id, isUsed, at: offset / WORD, words: wordsIn(ch, from, to), whole: wordsIn(ch) };
}

/**
 * A track without `takes` counts as having the single take 0. Keys look like `7/0`, track before
 * take, and `targetsOf` and `update` rely on that prefix.
 */
const heardNow = () =>
  new Map(
    MX.tracks.flatMap((track) =>
      (track.takes ?? [0]).map((_, take): [string, HeardTake] => [
        `${track.id}/${take}`,
        heardFrom(track, take),
      ]),
    ),
  );

/** What a sound in the mix holds of a clip. */
interface Copy {
  /**
   * The id in `open.audio` when the sound was opened or sent. It is empty once linking was
   * stopped, and then matches no clip.
   */
  clip: string;
  /**
   * What both sides had when they last met. `changed` compares this with the clip of now to tell
   * what must happen to the take.
   */
  words: Words;
  visit: number;
  /** It came as a track of its own. */
  isSent: boolean;
}
/** Days of work, and what the clip was at the beginning of this one. */
let visit = 0;
/**
 * Also set whenever a track is opened. A copy from an earlier visit can be followed only if it
 * holds exactly these words.
 */
let opened: Words = [];
/** By the track and all words of the sound. */
const copies = new Map<string, Copy>();
/** The clip that had been opened from the same take before. */
const openedBefore = new Map<string, { track: number; clip: string }>();

/**
 * Named by content, as the number of a take can shift when others are dropped. Notes of earlier
 * sounds stay in the map during a chain, so after Undo the old sound finds its old note again.
 */
const copyName = ({ track, whole }: HeardTake) => `${track}: ${whole.join()}`;
const copyIn = (heard: HeardTake) => copies.get(copyName(heard));
/** Its cuts can't be known any more. */
const isForgotten = ({ clip, words, visit: then }: Copy) =>
  clip !== open.audio || (then !== visit && words.join() !== opened.join());

/** Another track has what that one has. */
function copyNotes(track: number, of: number): void {
  // With track 3 copied to 5, `3: 1,2` gives `5: 1,2`; the space stays in `words`, so the key
  // matches `copyName`. Entries that are added meanwhile are visited too, but bear the new id and
  // add nothing further.
  for (const [name, copy] of copies) {
    const [id, words] = name.split(':');
    if (Number(id) === of) copies.set(`${track}:${words}`, copy);
  }
}

const mixes = new Map<string, { ids: number[]; mix: ReturnType<typeof mixSnapshot> }>();

/** As if it had been stored, and read again. */
async function openMix(project: string): Promise<boolean> {
  // Must come before `open.mix` changes, as it stores under the id that is being left. Opening the
  // same project again therefore reads back what was stored just now.
  mixes.set(open.mix, { ids: MX.tracks.map(({ id }) => id), mix: structuredClone(mixSnapshot()) });
  // Its steps go, and Undo brings nothing of before back.
  openedBefore.clear();
  open.mix = project;
  const stored = mixes.get(project);
  if (stored) restoreMix(readMix(stored.mix));
  else clearMix();
  // Tracks that are read again may have other ids, so old and new are paired by their order. A mix
  // that was cleared has no tracks, and `stored` isn't touched.
  for (const [at, { id }] of MX.tracks.entries()) copyNotes(id, stored!.ids[at]!);
  return true;
}

/**
 * Keys of the takes that hold this clip. If none does, the clip that was opened from the same
 * track before stands in, and so on backwards: when Undo brings back the sound that belonged to
 * `a1`, a later `a2` from that track still finds it.
 */
function targetsOf(heard: ReturnType<typeof heardNow>, clip = open.audio): string[] {
  const found = [...heard].filter(([, one]) => copyIn(one)?.clip === clip).map(([key]) => key);
  const before = openedBefore.get(clip);
  if (found.length > 0 || !before) return found;
  return targetsOf(heard, before.clip).filter((key) => key.startsWith(`${before.track}/`));
}

/** Where the clip that was opened begins in the mix: there it comes back if its take has been deleted. */
let linked: Heard | null = null;

function followClip({ at, words, whole }: HeardTake, clip: Words): void {
  // The place of the clip's first word, even if that isn't heard at present. Say the sound is 1 to
  // 10, heard from 3 on at place 4: a clip that begins with 5 starts at 4 + 4 - 2 = 6.
  const start = at + whole.indexOf(clip[0]!) - whole.indexOf(words[0]!);
  linked = words.length > 0 ? { at: start, words: clip } : null;
}

/** Sends the clip on, which must change these takes and nothing else, or else add a track. */
async function sendTo(
  choose: (all: string[]) => string[],
  put: () => Promise<string | null>,
  isUpdate = false,
): Promise<void> {
  const now = wordsIn(A.ch!);
  const before = heardNow();
  // The choice is made on the state before sending, since `put` changes the mix and all checks
  // below compare the two states.
  const targets = choose(targetsOf(before));
  // Sounds are told apart by their words, so none may come a second time.
  if (targets.some((key) => copyIn(before.get(key)!)!.words.join() === now.join())) return;
  const told = await put();
  const after = heardNow();
  const isSeen = targets.some((key) => before.get(key)!.isUsed);
  // The message is due exactly when there are targets and none of them is the take in use.
  expect(told?.includes('another take is heard')).toBe(targets.length > 0 && !isSeen);
  for (const [key, heard] of before) {
    const copy = targets.includes(key) ? copyIn(heard)! : null;
    // Of a take that was cut out as a whole, something new may be heard.
    if (copy && heard.words.length === 0) continue;
    // No exact result is expected of a copy whose cuts are forgotten. The message must warn only
    // where its length differs from that of `opened`.
    if (copy && isForgotten(copy)) {
      if (copy.words.length !== opened.length) expect(told).toMatch(/listen whether|another take/);
      continue;
    }
    // Takes that aren't targets must come out just as they were, which is how changes in the wrong
    // place are found.
    const wanted = copy ? changed(heard, copy.words, now) : heard;
    const { at, words, isUsed } = after.get(key)!;
    // Nothing begins before zero, so a wanted place of -1 is expected at 0. Where no words are
    // left there is no place to compare, and the actual one is accepted.
    const start = words.length > 0 ? Math.max(0, wanted.at) : at;
    expect({ key, at, words, isUsed }).toEqual({
      key,
      at: start,
      words: wanted.words,
      isUsed: heard.isUsed,
    });
  }
  const added = [...after].filter(([key]) => !before.has(key));
  // With targets, no take may be added; without, exactly one must be, and it plays the whole clip.
  expect(added.map(([, { words }]) => words)).toEqual(targets.length > 0 ? [] : [now]);
  // Only an update has a place to return to. That place moves along with what was changed at the
  // beginning of the clip.
  if (linked && isUpdate) {
    const start = Math.max(0, changed(linked, linked.words, now).at);
    for (const [, { at }] of added) expect(at).toBe(start);
  }
  for (const key of [...targets, ...added.map(([name]) => name)]) {
    // A take that came as a track of its own keeps that mark through later updates; 'stop linking'
    // depends on it.
    const isSent = !before.has(key) || copyIn(before.get(key)!)!.isSent;
    copies.set(copyName(after.get(key)!), { clip: open.audio, words: now, visit, isSent });
    if (isUpdate) followClip(after.get(key)!, now);
  }
  // Checked before the filter below drops tracks that are shorter than a word.
  for (const { in: from, out, len } of MX.tracks) expect(from < out && out <= len).toBe(true);
  // Of some, nothing is left to be heard.
  MX.tracks = MX.tracks.filter((track) => track.out - track.in >= WORD);
}

/**
 * Lets an edit work on one of the tracks, with `which` wrapping around: 5 of three tracks is index
 * 2. With no tracks the remainder is NaN, nothing is found and the edit does nothing.
 */
const onTrack = (work: (track: MixTrack, edit: Edit) => unknown) => async (edit: Edit) => {
  const track = MX.tracks[edit.which % MX.tracks.length];
  if (track) await work(track, edit);
};

const trim = (edge: 'in' | 'out') =>
  onTrack((track, { at }) => {
    const most = track.out - track.in - WORD;
    // An `at` of 8 trims two words inwards, 0 asks for six outwards, and at least one word is
    // left. The sign turns for the end, where inwards means to the left.
    const inwards = Math.min((at - 6) * WORD, most);
    // Serves as the state from which the trim starts, and to take it back below.
    const before = { ...track };
    trimClip(track, edge, before, edge === 'in' ? inwards : -inwards);
    // The silence before some takes has no words that could be told apart.
    if (heardFrom(track).words.includes(0)) Object.assign(track, before);
    mixEdited();
  });

async function openTrack(track: MixTrack): Promise<void> {
  const heard = heardFrom(track);
  const { words } = heard;
  await openTrackInEditor(track);
  expect(wordsIn(A.ch!)).toEqual(words);
  const before = copyIn(heard);
  // Has to be read before the next line, which overwrites the note of this very sound with the new
  // clip.
  if (before?.clip) openedBefore.set(open.audio, { track: track.id, clip: before.clip });
  copies.set(copyName(heard), { clip: open.audio, words, visit, isSent: false });
  opened = words;
  followClip(heard, words);
}

const edits = {
  ...clipEdits,
  'trim the start': trim('in'),
  'trim the end': trim('out'),
  move: onTrack((track, { at }) => {
    moveClip(track, { ...track }, (at - 6) * WORD);
    mixEdited();
  }),
  // `at` puts the recording at word 0 to 3, and with a `count` of 1 it is four words long.
  record: ({ at, count }: Edit) => addRecorded(soundOf(newWords(3 + count)), RATE, (at % 4) * WORD),
  'choose a take': onTrack((track, { at }) => chooseTake(track, at % (track.takes?.length ?? 1))),
  'keep one take': onTrack(dropOtherTakes),
  duplicate: onTrack(async (track) => {
    await duplicateTrack(track);
    // The copy is looked for directly behind its original. Its sounds belong to the same clips, so
    // it needs the notes as well.
    copyNotes(MX.tracks[MX.tracks.indexOf(track) + 1]!.id, track.id);
  }),
  remove: onTrack(removeTrack),
  'add the clip by hand': () => addEditorClipToMix(),
  'undo in the mix': () => undoMix(),
  'redo in the mix': () => redoMix(),
  'look at another mix': async () => {
    // Read first, because `openMix` changes `open.mix`. Going there and back makes the tracks pass
    // through storage once.
    const { mix } = open;
    await openMix('m1');
    await openMix(mix);
  },
  'open a track': onTrack(openTrack),
  'open another clip': () => setAudio(soundOf(newWords(6)), RATE, 'Another one'),
  /** The editor and the mix have what was stored. */
  'go on the next day': async () => {
    endLink();
    visit++;
    opened = wordsIn(A.ch!);
    // The id is handed over so that this stays the same clip; without it the `setAudio` extension
    // in `beforeAll` would count a new one.
    setAudio(structuredClone([...A.ch!]), A.sr, A.name, { projectId: open.audio });
    await openMix(open.mix);
  },
  'stop linking': async () => {
    const { ret } = stLink;
    if (ret?.to !== 'mix' || ret.pid !== open.mix) return;
    endLink();
    const heard = heardNow();
    for (const key of targetsOf(heard)) {
      const copy = copyIn(heard.get(key)!)!;
      // Only copies that were opened from the mix lose their clip. What was sent as a track of its
      // own still follows it.
      if (!copy.isSent) copies.set(copyName(heard.get(key)!), { ...copy, clip: '' });
    }
    openedBefore.delete(open.audio);
    await forgetOpened(ret);
  },
  update: async () => {
    // If the editor holds something else by now, the link ends here and the update does nothing.
    endStaleLink();
    const { ret } = stLink;
    if (ret?.to !== 'mix') return;
    // `sendTo` reads the mix before it sends, so the one that the link belongs to must be open
    // already.
    if (ret.pid !== open.mix) await openMix(ret.pid!);
    const item = (await clipToSend())!;
    const isLinked = (key: string) => key.startsWith(`${ret.trackId}/`);
    // At most one take is meant: one on the linked track if there is any, otherwise the first that
    // holds the clip. A plain `send` reaches all of them.
    await sendTo(
      (all) => [...all.filter(isLinked), ...all].slice(0, 1),
      () => putIntoMix(item, { ret }),
      true,
    );
  },
  send: async () => {
    const item = (await clipToSend())!;
    await sendTo(
      (all) => all,
      () => putIntoMix(item),
    );
  },
};

beforeAll(() => {
  document.body.innerHTML = `<div id="toast"><span id="toastMsg"></span><button id="toastAct"></button></div>
    <canvas id="wave"></canvas><section id="view-mix"></section><div id="mRows"></div>`;
  installEditor();
  installMixer();
  showReturnBar.provide(async () => {});
  mayReplaceClip.extend('always', () => async () => true);
  let clips = 0;
  // Stands in for the projects: a clip without an id gets the next one, `a1`, `a2` and so on. The
  // count goes on from chain to chain, so no id comes twice.
  setAudio.extend('projects', (next) => (ch, sr, name, options) => {
    open.audio = options?.projectId ?? `a${++clips}`;
    next(ch, sr, name, options);
  });
  installClipCopies();
  installWayBack();
});

const often = ['cut out of the clip', 'trim the start', 'trim the end', 'record', 'update'] as const;

/** A trimmed track has been opened in the audio editor. */
async function follow(chain: Parameters<typeof play>[1]): Promise<void> {
  endLink();
  open.mix = 'm0';
  // `visit`, `opened` and `linked` aren't reset: visits are only compared for equality, and
  // `openTrack` sets the other two below.
  for (const notes of [mixes, copies, openedBefore]) notes.clear();
  clearMix();
  Object.assign(MX, { sr: RATE, spp: 0.001, cursor: 0 });
  await addRecorded(soundOf(newWords(10)), RATE, 2 * WORD);
  const [track] = MX.tracks;
  // Of ten words the six from index 2 to 7 are heard, so there is hidden sound at both ends for
  // trims to bring back.
  Object.assign(track!, { in: 2 * WORD, out: 8 * WORD });
  mixEdited();
  await openTrack(track!);
  await play(edits, chain);
  // Whatever the chain did last is checked as well, unless the link has ended.
  await edits.update();
}

test('what was changed in the audio editor comes back to where it was heard, and nothing else changes', () =>
  judgeEdits(asyncProperty(chainsOf(edits, often), follow), 1500));

type Step = keyof typeof edits | readonly [what: keyof typeof edits, at: number];

/** Too many steps for chance. */
test.each<[string, Step[]]>([
  [
    'a clip that was added by hand stays as it is',
    ['remove', 'send', 'cut out of the clip', 'send', 'add the clip by hand', 'cut out of the clip', 'send'],
  ],
  [
    'also when it is a whole track',
    ['remove', 'send', 'open a track', 'add the clip by hand', 'cut out of the clip', 'send'],
  ],
  ['takes begin together when one begins earlier', [['record', 2], 'put into the clip', 'update']],
  [
    'and when one has lost what was trimmed',
    [
      ['record', 2],
      'choose a take',
      ['trim the start', 8],
      'cut out of the clip',
      'update',
      'cut out of the clip',
      'update',
    ],
  ],
  [
    'what lies behind a part that was cut out is heard alone',
    [
      ['cut out of the clip', 5],
      'trim the end',
      'update',
      'undo in the editor',
      ['trim the start', 7],
      ...Array.from({ length: 4 }, (): Step => ['cut out of the clip', 1]),
    ],
  ],
  [
    'a take is changed twice',
    [['record', 2], 'choose a take', 'cut out of the clip', 'update', 'cut out of the clip', 'update'],
  ],
  [
    'Undo brings back what was opened before',
    ['cut out of the clip', 'update', 'open a track', 'undo in the mix', 'put into the clip', 'send'],
  ],
  ['but not in a copy of the track', ['duplicate', 'open a track', 'remove', 'cut out of the clip', 'send']],
  ['a copy of the track stays as it is', ['duplicate', 'open a track', 'cut out of the clip', 'send']],
  [
    'cuts of yesterday are forgotten',
    ['cut out of the clip', 'go on the next day', 'cut out of the clip', 'send'],
  ],
  ['but not those behind an effect', ['clean the clip', 'go on the next day', 'cut out of the clip', 'send']],
  [
    'what was deleted comes back to where it was moved',
    [['move', 9], 'cut out of the clip', 'update', 'remove', 'cut out of the clip', 'update'],
  ],
  ['who stops linking means something new', ['remove', 'send', 'open a track', 'stop linking', 'send']],
  ['another clip is for no track', ['open another clip', 'update', 'send']],
])('%s', (_, steps) =>
  follow(
    steps.map((step) => {
      // A bare name means `at` 0, which makes a trim ask for six words outwards; a pair is needed
      // for one that goes inwards. All steps take the first track.
      const [what, at] = typeof step === 'string' ? [step, 0] : step;
      return { what, at, which: 0, count: 1 };
    }),
  ),
);

test('the voice of a song stands beside its instrumental, which takes the place of that of an earlier release', async () => {
  clearMix();
  // Stands for the track of an earlier release, recognizable by its 700 samples.
  await mxAdd([new Float32Array(700)], RATE, 'Song', { from: { key: 'song:Song', src: 'song', name: 'Song' } });
  // Each kind is sent twice, so the second round must replace what the first one left.
  for (const vocals of ['remove', 'only', 'remove', 'only']) {
    song.vocals = vocals;
    await putIntoMix((await songToSend())!);
  }
  // The instrumental has taken the first place from the 700 samples, and the voice has one track
  // beside it, not two.
  expect(MX.tracks.map(({ len }) => len)).toEqual([900, 500]);
});
