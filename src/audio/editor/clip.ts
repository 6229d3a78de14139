/** The clip itself: setting it, selecting in it, taking parts out of it and putting others in. */
import { Store } from '../../shell';
import { type Channels, noteCopied, SampleCopier } from '../dsp';
import { scheduleSave, setAudio, updateUI } from './operations';
import { freeHistory } from './parked-history';
import { stopPlayback } from './playback';
import { type MarkerWays, waysOver } from './remap-markers';
import { A } from './state';
import { clampSample, clampView, fitAudioView, fitWhenShown, showsWholeClip } from './zoom';

/** How channels came from others: there, the samples [a, b) were replaced by `n` new ones. */
export interface ClipChange {
  /** Held loosely, so that a step which the history has dropped leaves memory. */
  readonly from: WeakRef<Channels>;
  readonly a: number;
  readonly b: number;
  readonly n: number;
}

const changes = new WeakMap<Channels, ClipChange>();
const carried = new WeakMap<Channels, MarkerWays>();

/** What an edit changed, for whoever keeps something worked out from the samples before it (peaks, a backup). */
export function changeOf(ch: Channels): ClipChange | undefined {
  return changes.get(ch);
}

/** Tells that these channels are others in which [a, b) was replaced by `n` samples. */
export function noteChange(ch: Channels, from: Channels, a: number, b: number, n: number): void {
  changes.set(ch, { from: new WeakRef(from), a, b, n });
  for (const [c, samples] of ch.entries()) Store.noteEdit(samples, from[c]!, a, b, n);
}

/** Tells where the markers lie in channels that are about to be committed. */
export function carryMarkers(ch: Channels, ways: MarkerWays): void {
  carried.set(ch, ways);
}

/** Where markers go when these channels take the clip's place; spread over the new length when nobody told. */
export function markerWays(ch: Channels): MarkerWays {
  const length = ch[0]?.length ?? 0;
  return carried.get(ch) ?? waysOver(A.len, 0, A.len, length);
}

/** After any change of `ch`. */
export function audioChanged(): void {
  // Who saw the whole clip before the change sees the whole clip after it.
  const showedAll = showsWholeClip();
  A.len = A.ch?.[0]?.length ?? 0;
  if (showedAll) fitAudioView();
  if (A.sel) {
    const a = clampSample(A.sel.a);
    const b = clampSample(A.sel.b);
    if (b - a < 1) A.sel = null;
    else if (a !== A.sel.a || b !== A.sel.b) A.sel = { a, b };
  }
  A.cursor = clampSample(A.cursor);
  clampView();
}

/** Selects between two samples in any order; without a length, only the cursor moves there. */
export function setSel(a: number, b: number): void {
  const from = clampSample(Math.min(a, b));
  const to = clampSample(Math.max(a, b));
  A.sel = to - from >= 1 ? { a: from, b: to } : null;
  A.cursor = A.sel ? from : clampSample(a);
}

export function selectAll(): void {
  if (!A.ch) return;
  setSel(0, A.len);
  updateUI();
}

/** Whether the spectrogram's box counts: it belongs to the very selection that it was drawn with. */
export function fselOn(): boolean {
  return A.view === 'spec' && A.sel !== null && A.fsel !== null && A.fselFor === A.sel;
}

/** Copies of [a, b) of every channel. */
export async function sliceAudio(
  a: number,
  b: number,
  ch: Channels = A.ch ?? [],
  onProgress: (fraction: number) => void = () => {},
): Promise<Float32Array[]> {
  let copied = 0;
  const copier = new SampleCopier((samples) => onProgress((copied += samples) / (ch.length * (b - a))));
  const copies = ch.map(() => new Float32Array(b - a));
  for (const [index, samples] of ch.entries()) await copier.copy(copies[index]!, 0, samples, a, b);
  noteCopied(copies, ch);
  return copies;
}

/**
 * New channels in which [a, b) is replaced (`null` removes it; a == b inserts). The replacement has the clip's
 * channel count. Markers go along when the result is committed.
 */
export async function spliceAudio(
  a: number,
  b: number,
  replacement: Channels | null,
  onProgress: (fraction: number) => void = () => {},
): Promise<Channels> {
  const from = A.ch ?? [];
  const length = from[0]?.length ?? 0;
  const n = replacement?.[0]?.length ?? 0;
  const total = from.length * (length - (b - a) + n);
  let copied = 0;
  const copier = new SampleCopier((samples) => onProgress((copied += samples) / total));
  const result: Float32Array[] = [];
  for (const [index, samples] of from.entries()) {
    const spliced = new Float32Array(length - (b - a) + n);
    const inserted = replacement?.[index];
    await copier.copy(spliced, 0, samples, 0, a);
    if (inserted) await copier.copy(spliced, a, inserted);
    await copier.copy(spliced, a + n, samples, b);
    result.push(spliced);
  }
  noteCopied(result, from, replacement ?? []);
  noteChange(result, from, a, b, n);
  carryMarkers(result, waysOver(length, a, b, n));
  return result;
}

/** Empties the editor; the clip's history goes with it. */
export function clearClip(): void {
  stopPlayback();
  freeHistory();
  Object.assign(A, {
    ch: null,
    version: {},
    name: 'Untitled',
    sel: null,
    cursor: 0,
    markers: [],
    mnames: {},
    dirty: false,
    isExample: false,
    nrProfile: null,
  } satisfies Partial<typeof A>);
  audioChanged();
  updateUI();
}

export function installClip(): void {
  setAudio.provide((ch, sr, name, options = {}) => {
    stopPlayback();
    freeHistory();
    Object.assign(A, {
      ch,
      sr,
      version: {},
      name: name || 'Untitled',
      sel: null,
      // What is recorded the next day follows what was said before.
      cursor: options.projectId === undefined ? 0 : (ch[0]?.length ?? 0),
      undoWarned: false,
      saveWarned: false,
      dirty: false,
      isExample: options.example ?? false,
      nrProfile: null,
      markers: [...(options.markers ?? [])],
      mnames: { ...options.mnames },
      credits: options.credits ?? [],
    } satisfies Partial<typeof A>);
    audioChanged();
    fitWhenShown();
    updateUI();
    scheduleSave();
  });
}
