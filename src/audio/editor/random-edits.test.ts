// @vitest-environment happy-dom
import { array, asyncProperty, integer, nat, subarray, tuple } from 'fast-check';
import { beforeAll, expect, test, vi } from 'vitest';
import { judgeEdits } from '../../base/test-kit';
import { byId } from '../../shell';
import { type AudioExportSource, type EffectDef, openAudioExportDialog, type SampleRange } from '../dsp';
import { clearClip } from './clip';
import { inTurn } from './edit';
import { insertFiles } from './open';
import { scheduleSave, setAudio } from './operations';
import { applyFx } from './rack/apply';
import { recordMic } from './record';
import { nudge } from './selection-keys';
import { A } from './state';
import { atrDeleteSelection } from './transcript/cut';
import { toggleTranscript } from './transcript/panel';
import { read } from './transcript/read';
import { ATR, atrSample, atrWordRange, isStale } from './transcript/state';
import type { ClipVersion } from './versions';
import { install } from './wing';

/** So few samples a second that words and cuts end on whole ones, and that no fade lasts as long as one. */
const RATE = 50;
const WIDTH = 400;

/** A stand-in for what only a page has: microphone, loudspeakers, and models that listen. */
const page = vi.hoisted(() => ({
  clock: { currentTime: 0 },
  played: { from: 0, to: 0, end() {} },
  said: new Float32Array(),
  words: [] as { w: string; s: number; e: number }[],
  exported: null as AudioExportSource | null | undefined,
}));

vi.mock('./draw/install', () => ({ installDrawing() {} }));

vi.mock('../dsp', async (original) => {
  const clean: EffectDef['run'] = async (ch) => ch.map((samples) => samples.slice());
  /** Cuts the second quarter out. */
  const pauses: EffectDef['run'] = async ([samples], _sr, _values, _progress, job) => {
    const quarter = Math.floor(samples!.length / 4);
    const kept = [
      { a: 0, b: quarter },
      { a: 2 * quarter, b: samples!.length },
    ];
    job!.kept = kept;
    return [Float32Array.from(kept.flatMap(({ a, b }) => [...samples!.subarray(a, b)]))];
  };
  const effects: Record<string, Partial<EffectDef>> = {
    clean: { label: 'Clean', run: clean },
    mono: { label: 'Mono', whole: true, run: clean },
    pauses: { label: 'Pauses', run: pauses },
  };
  return {
    ...(await original<typeof import('../dsp')>()),
    effectOf: (id: string) => effects[id],
    getAudioContext: () => page.clock,
    masterOutput: () => null,
    playSamples(_: object, { from, to }: { from: number; to: number }, _output: null, end: () => void) {
      page.played = { from, to, end };
      return { startTime: page.clock.currentTime, stop() {} };
    },
    decodeAudioFile: async () => ({ ch: [page.said], sr: RATE }),
    pcm16k: async () => new Float32Array(1),
    transcribe: async () => page.words,
  };
});

beforeAll(() => {
  document.body.innerHTML = `<div id="toast"><span id="toastMsg"></span><button id="toastAct"></button></div>
    <section id="view-audio"></section>`;
  vi.stubGlobal('requestAnimationFrame', () => 0);
  vi.stubGlobal(
    'MediaRecorder',
    class {
      ondataavailable = (_: object) => {};
      onstop = () => {};
      start() {}
      stop() {
        this.ondataavailable({ data: new Blob(['sound']) });
        this.onstop();
      }
    },
  );
  const getUserMedia = async () => ({ getTracks: () => [] });
  Object.defineProperty(navigator, 'mediaDevices', { value: { getUserMedia } });
  scheduleSave.provide(() => {});
  openAudioExportDialog.provide(async (_, source) => {
    page.exported = source;
  });
  install();
  toggleTranscript(true);
  Object.defineProperty(byId('wave'), 'clientWidth', { value: WIDTH });
  byId('wave').getBoundingClientRect = () => new DOMRect(0, 0, WIDTH, 100);
});

/** All sound is one running number, so that each sample tells where it came from. */
let last = 0;
const newSound = (length: number) => Float32Array.from({ length }, () => ++last);
const clip = () => [...(A.ch?.[0] ?? [])];
const sampleAt = (place: number) => A.ch?.[0]?.[place] ?? 0;
const wordsNow = () => ATR.words?.map(({ w }) => w);
const behind = (sample: number) => clip().indexOf(sample) + 1;

/** The sample behind which somebody works. */
let here = 0;
/** Whether they have selected by hand what is selected, if anything. */
let isChosen = false;
const byHand = () => (isChosen ? A.sel : null);

const place = (at: number): SampleRange => ({ a: at, b: at });

/** It is sound of its own, too. */
function numberSilence(a: number, b: number): void {
  expect(clip().slice(a, b)).toEqual(Array(b - a).fill(0));
  A.ch![0]!.set(newSound(b - a), a);
}

const press = (key: string, ctrlKey = false) => {
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key, ctrlKey, bubbles: true }));
  return inTurn(async () => {});
};

function drag(from: number, to: number): void {
  for (const [type, clientX] of [
    ['pointerdown', from],
    ['pointermove', to],
    ['pointerup', to],
  ] as const) {
    const pointer = { pointerId: 1, pointerType: 'mouse', button: 0, clientX };
    byId('wave').dispatchEvent(new PointerEvent(type, pointer));
  }
}

/** What is selected after this was chosen by hand, or else nothing is. */
async function moves(work: () => unknown, isChoosing = false): Promise<void> {
  isChosen = isChoosing || byHand() !== null;
  await work();
  expect(A.sel).toBe(byHand());
  here = sampleAt(A.cursor - 1);
}

/** What is new stands in place of what was selected by hand, or else where somebody works; nothing more goes. */
async function putsIn(add: () => unknown, { a, b } = byHand() ?? place(behind(here))): Promise<void> {
  const old = clip();
  const first = last + 1;
  await add();
  const added = Array.from({ length: last + 1 - first }, (_, i) => first + i);
  expect(clip()).toEqual([...old.slice(0, a), ...added, ...old.slice(b)]);
  here = last;
  isChosen = false;
}

/** Only the samples [a, b) go. */
async function takesOut(work: () => unknown, { a, b }: SampleRange = A.sel!): Promise<void> {
  const old = clip();
  const stays = (_: number, at: number) => at < a || at >= b;
  const before = old.slice(0, behind(here));
  await work();
  expect(clip()).toEqual(old.filter(stays));
  here = before.findLast(stays) ?? 0;
}

/** What somebody does, at places that go from 0 to 1. */
const steps = {
  async record(x: number) {
    const record = async () => {
      page.said = newSound(3 + Math.round(9 * x));
      await recordMic();
      await recordMic();
      await inTurn(async () => {});
    };
    // One sentence follows the other, wherever somebody has listened meanwhile.
    await putsIn(record, A.sel && !byHand() ? place(A.sel.b) : undefined);
  },
  async listen(x: number, y: number) {
    const { cursor, len, sel } = A;
    await press(' ');
    const { from, to, end } = page.played;
    // It goes on where it was stopped.
    if (!byHand() && cursor < (sel?.b ?? len) - 1) expect(from).toBe(cursor);
    if (y < 0.3) {
      end();
      return;
    }
    const heard = Math.round(x * (to - from));
    page.clock.currentTime += heard / RATE;
    await press(' ');
    if (!byHand()) here = sampleAt(from + heard - 1);
  },
  mark: () => press('m'),
  click: (x: number) => moves(() => drag(x * WIDTH, x * WIDTH + 3)),
  select: (x: number, y: number) => moves(() => drag(x * WIDTH, y * WIDTH), x !== y),
  selectAll: () => moves(() => press('a', true), true),
  arrow: (x: number) => moves(() => nudge((x < 0.5 ? -1 : 1) / RATE)),
  escape: () => press('Escape'),
  copy: () => press('c', true),
  cut: () => takesOut(() => press('x', true)),
  delete: () => takesOut(() => press('Delete')),
  async trim() {
    const kept = clip().slice(A.sel!.a, A.sel!.b);
    await press('t');
    expect(clip()).toEqual(kept);
    here = 0;
  },
  async silence() {
    const { a, b } = A.sel!;
    const at = behind(here);
    byId('bSilence').click();
    await inTurn(async () => {});
    numberSilence(a, b);
    here = sampleAt(at - 1);
  },
  async paste() {
    const length = A.clip?.ch[0]?.length;
    if (!length) return;
    await putsIn(async () => {
      // A copy is sound of its own.
      A.clip = { ch: [newSound(length)], sr: RATE };
      await press('v', true);
    });
  },
  insertFile: (x: number) =>
    putsIn(() => insertFiles([{ name: 'Jingle', ch: [newSound(1 + Math.round(5 * x))], sr: RATE }])),
  addSilence: () =>
    putsIn(
      async () => {
        A.fxMem['ins'] = { secs: 0.1 };
        byId('bInsert').click();
        document.querySelector<HTMLElement>('.mfoot .primary')!.click();
        await inTurn(async () => {});
        const at = clip().indexOf(0);
        numberSilence(at, at + 5);
      },
      place(byHand()?.a ?? behind(here)),
    ),
  clean: () => applyFx('clean', {}),
  mono: () => applyFx('mono', {}),
  pauses() {
    const { a, b } = A.sel ?? { a: 0, b: A.len };
    const quarter = Math.floor((b - a) / 4);
    return takesOut(() => applyFx('pauses', {}), { a: a + quarter, b: a + 2 * quarter });
  },
  read() {
    const said = clip();
    page.words = said.flatMap((first, i) =>
      i % 4 || i + 3 > said.length ? [] : [{ w: `${first} ${said[i + 2]}`, s: i / RATE, e: (i + 3) / RATE }],
    );
    versions.delete(A.version);
    return read();
  },
  async selectWords(x: number, y: number) {
    if (!ATR.words) await steps.read();
    const words = document.querySelectorAll('.tw');
    if (words.length === 0) return;
    const choose = (share: number, shiftKey: boolean) =>
      words[Math.round(share * (words.length - 1))]!.dispatchEvent(
        new MouseEvent('click', { shiftKey, bubbles: true }),
      );
    await moves(() => {
      choose(x, false);
      choose(y, true);
      expect(ATR.sel).not.toBeNull();
    }, true);
  },
  async deleteWords() {
    if (!ATR.sel) return;
    const [a, b] = atrWordRange(...ATR.sel).map(atrSample);
    await takesOut(atrDeleteSelection, { a: a!, b: b! });
  },
  undo: () => press('z', true),
  redo: () => press('y', true),
  nextDay() {
    const { ch, name, markers, mnames } = A;
    const stored = ch!.map((samples) => samples.slice());
    setAudio(stored, RATE, name, { markers, mnames, projectId: '1' });
    expect(ATR.words).toBeNull();
    here = sampleAt(A.len - 1);
  },
};

type StepName = keyof typeof steps;

/** What can be done when nothing is left of the clip. */
const WITHOUT_SOUND: readonly StepName[] = ['record', 'undo', 'redo'];
const WITH_SELECTION: readonly StepName[] = ['copy', 'cut', 'delete', 'trim', 'silence'];

/** What becomes of a marker whose sound was taken out: it goes, too, or to where the sound around it meets. */
const LOST: Partial<Record<StepName, 'goes' | 'meets'>> = {
  cut: 'goes',
  delete: 'goes',
  pauses: 'meets',
  deleteWords: 'meets',
};

/** Where a marker of `old` must be by now; `null` when something else has taken the place of its sound. */
function placeOf(marker: number, old: readonly number[], name: StepName): number | null | undefined {
  const sample = old[marker];
  // At the clip's end it stays behind what was last.
  const place = sample ? behind(sample) - 1 : old.length > 0 ? behind(old.at(-1)!) || A.len : 0;
  // Who trims the clip cuts at its new ends.
  if (name === 'trim') return place > 0 && place < A.len ? place : undefined;
  if (place >= 0) return place;
  if (LOST[name] === 'goes') return undefined;
  return LOST[name] ? behind(old.slice(0, marker).findLast(behind) ?? 0) : null;
}

/** A version of the clip, as it was when somebody went on from there. */
interface Left {
  here: number;
  isChosen: boolean;
  words: readonly string[] | undefined;
  markers: readonly number[];
  /** Where these were after the next step. */
  places: readonly number[];
}

const left = new Map<ClipVersion, Left>();
/** What made each version: Redo does it again. */
const made = new Map<ClipVersion, StepName>();

/** Undo and Redo bring back the markers of `before`; those that were set since then stay at their sound. */
function watchMarkers(name: StepName, markers: readonly number[], old: readonly number[], before?: Left): void {
  const later = markers.filter((marker) => !before?.places.includes(marker));
  const places = [...(before?.markers ?? []), ...later.map((marker) => placeOf(marker, old, name))];
  const known = [...new Set(places)].filter((place) => typeof place === 'number').sort((a, b) => a - b);
  expect(A.markers).toEqual(places.includes(null) ? expect.arrayContaining(known) : known);
}

interface Known {
  sound: readonly number[];
  /** When they lay at their sound. */
  words?: readonly string[] | undefined;
}

/** The clip as it was in each of its versions. */
const versions = new Map<ClipVersion, Known>();

async function watch(): Promise<void> {
  expect(A.cursor).toBe(behind(here));
  const sound = clip();
  const isInPlace = ATR.ch === A.ch;
  const known = versions.get(A.version) ?? { sound };
  expect(sound).toEqual(known.sound);
  if (known.words) expect([isInPlace, wordsNow()]).toEqual([true, known.words]);
  versions.set(A.version, { sound, words: isInPlace ? wordsNow() : undefined });
  const heard = ATR.words?.map(({ s, e }) => `${sampleAt(atrSample(s))} ${sampleAt(atrSample(e) - 1)}`);
  if (!isStale()) expect(heard).toEqual(wordsNow());
  await openAudioExportDialog();
  expect(page.exported?.sel ?? null).toBe(byHand());
}

type Edit = readonly [name: StepName, x: number, y: number];

async function act(...[name, x, y]: Edit): Promise<void> {
  if (A.len === 0 && !WITHOUT_SOUND.includes(name)) return;
  if (name === 'mark' && y < 0.5) await act('click', x, y);
  if (name === 'deleteWords') await act('selectWords', x, y);
  if (!A.sel && WITH_SELECTION.includes(name)) await act('select', x, y);
  if (!A.sel && WITH_SELECTION.includes(name)) return;
  const old = clip();
  const { version } = A;
  const markers = name === 'mark' ? [...A.markers, A.cursor] : A.markers;
  const from = { here, isChosen, words: wordsNow(), markers };
  await steps[name](x, y);
  const before = A.version === version ? undefined : left.get(A.version);
  if (before) ({ here, isChosen } = before);
  else if (A.version !== version) {
    if (name !== 'nextDay') expect(A.undo.at(-1)!.version).toBe(version);
    made.set(A.version, name);
  }
  // Also when they were out of place before.
  if (before && made.get(version) === 'deleteWords' && name === 'undo')
    expect(wordsNow()).toEqual(before.words);
  watchMarkers(before && name === 'redo' ? made.get(A.version)! : name, markers, old, before);
  left.set(version, { ...from, places: A.markers });
  await watch();
}

const share = integer({ min: 0, max: 20 }).map((twentieth) => twentieth / 20);

/** Faults show where few kinds of steps follow each other often. */
const chains = tuple(
  subarray(Object.keys(steps) as StepName[], { minLength: 1, maxLength: 4 }),
  array(tuple(nat(), share, share), { maxLength: 16, size: 'max' }),
).map(([some, edits]) => {
  const kinds: readonly StepName[] = ['record', 'mark', 'undo', 'redo', ...some];
  return edits.map(([kind, x, y]): Edit => [kinds[kind % kinds.length]!, x, y]);
});

async function judge(edits: readonly Edit[]): Promise<void> {
  clearClip();
  A.clip = null;
  here = 0;
  isChosen = false;
  for (const known of [versions, left, made]) known.clear();
  await steps.record(0.5);
  for (const edit of edits) await act(...edit);
}

test('whatever is done one after another, only what was deleted is gone, and markers and words stay at their sound', () =>
  judgeEdits(asyncProperty(chains, judge), 400));

/** These would hardly ever come by chance; all at one place. */
test.each<[string, number, StepName[]]>([
  [
    'words deleted while they are out of place',
    0,
    ['read', 'click', 'record', 'deleteWords', 'undo', 'undo', 'redo', 'redo'],
  ],
  ['speech read again between Undo and Redo', 0, ['deleteWords', 'undo', 'read', 'redo']],
  [
    'a recording within the clip deleted by who has listened to half of it',
    0.5,
    ['click', 'record', 'listen', 'delete'],
  ],
])('%s', (_, at, names) => judge(names.map((name) => [name, at, at])));
