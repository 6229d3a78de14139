// @vitest-environment happy-dom
import { array, asyncProperty, constantFrom, integer, tuple } from 'fast-check';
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
  Object.defineProperty(byId('wave'), 'clientWidth', { value: WIDTH });
  byId('wave').getBoundingClientRect = () => new DOMRect(0, 0, WIDTH, 100);
});

/** All sound is one running number, so that each sample tells where it came from. */
let last = 0;
const newSound = (length: number) => Float32Array.from({ length }, () => ++last);
const clip = () => [...(A.ch?.[0] ?? [])];
const sampleAt = (place: number) => A.ch?.[0]?.[place] ?? 0;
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
async function takesOut(work: () => unknown, { a, b }: SampleRange = A.sel ?? place(0)): Promise<void> {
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
    await press(' ');
    const { from, to, end } = page.played;
    if (y < 0.3) {
      end();
      return;
    }
    const heard = Math.round(x * (to - from));
    page.clock.currentTime += heard / RATE;
    await press(' ');
    if (!byHand()) here = sampleAt(from + heard - 1);
  },
  async mark() {
    await press('m');
    expect(A.markers).toContain(A.cursor);
  },
  click: (x: number) => moves(() => drag(x * WIDTH, x * WIDTH + 1)),
  select: (x: number, y: number) => moves(() => drag(x * WIDTH, y * WIDTH), x !== y),
  selectAll: () => moves(() => press('a', true), true),
  arrow: (x: number) => moves(() => nudge((x < 0.5 ? -1 : 1) / RATE)),
  escape: () => press('Escape'),
  copy: () => press('c', true),
  cut: () => takesOut(() => press('x', true)),
  delete: () => takesOut(() => press('Delete')),
  async trim() {
    if (!A.sel) return;
    const kept = clip().slice(A.sel.a, A.sel.b);
    await press('t');
    expect(clip()).toEqual(kept);
    here = 0;
  },
  async silence() {
    if (!A.sel) return;
    const { a, b } = A.sel;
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
  async deleteWords(x: number, y: number) {
    const lastWord = (ATR.words?.length ?? 0) - 1;
    if (lastWord < 0) return;
    ATR.sel = [Math.round(x * lastWord), Math.round(y * lastWord)];
    const [a, b] = atrWordRange(...ATR.sel);
    await takesOut(atrDeleteSelection, { a: atrSample(a), b: atrSample(b) });
  },
  undo: () => press('z', true),
  redo: () => press('y', true),
  nextDay() {
    const { ch, name, markers, mnames } = A;
    setAudio(ch!, RATE, name, { markers, mnames, projectId: '1' });
    here = sampleAt(A.len - 1);
  },
};

type StepName = keyof typeof steps;

/** What can be done when nothing is left of the clip. */
const WITHOUT_SOUND: readonly StepName[] = ['record', 'undo', 'redo'];

/** Names tell between which samples a marker was set. */
function watchMarkers(): void {
  const names: Record<number, string> = {};
  for (const marker of A.markers) {
    const around = [sampleAt(marker - 1), sampleAt(marker)];
    const [left = 0, right = 0] = A.mnames[marker]?.split(' ').map(Number) ?? around;
    const isBetween = marker === behind(left) || sampleAt(marker) === right;
    if (behind(left) || behind(right)) expect([marker, isBetween]).toEqual([marker, true]);
    // It goes along with what comes behind it by now.
    names[marker] = `${left} ${behind(right) ? right : around[1]}`;
  }
  A.mnames = names;
}

interface Known {
  sound: readonly number[];
  words?: readonly string[];
}

/** The clip as it was in each of its versions. */
const versions = new Map<ClipVersion, Known>();

function watchWords(): string[] | undefined {
  const words = ATR.words?.map(({ w }) => w);
  const known = versions.get(A.version)?.words;
  if (known) expect([isStale(), words]).toEqual([false, known]);
  if (!words || isStale()) return undefined;
  expect(ATR.words!.map(({ s, e }) => `${sampleAt(atrSample(s))} ${sampleAt(atrSample(e) - 1)}`)).toEqual(
    words,
  );
  return words;
}

async function watch(): Promise<void> {
  expect(A.cursor).toBe(behind(here));
  watchMarkers();
  const words = watchWords();
  const sound = clip();
  expect(sound).toEqual(versions.get(A.version)?.sound ?? sound);
  versions.set(A.version, { sound, ...(words && { words }) });
  await openAudioExportDialog();
  expect(page.exported?.sel ?? null).toBe(byHand());
}

test('whatever is done one after another, only what was deleted is gone, and markers and words stay at their sound', () => {
  const one = tuple(
    constantFrom(...(Object.keys(steps) as StepName[])),
    ...[0, 1].map(() => integer({ min: 0, max: 20 }).map((twentieth) => twentieth / 20)),
  );
  const chain = array(one, { maxLength: 12 });
  return judgeEdits(
    asyncProperty(chain, async (edits) => {
      clearClip();
      A.clip = null;
      here = 0;
      isChosen = false;
      versions.clear();
      /** The two as they were when each version was left. */
      const left = new Map<ClipVersion, [number, boolean]>();
      await steps.record(0.5);
      for (const [name, x, y] of edits as [StepName, number, number][]) {
        if (A.len === 0 && !WITHOUT_SOUND.includes(name)) continue;
        left.set(A.version, [here, isChosen]);
        await steps[name](x, y);
        if (name === 'undo' || name === 'redo') [here, isChosen] = left.get(A.version)!;
        await watch();
      }
    }),
    700,
  );
});
