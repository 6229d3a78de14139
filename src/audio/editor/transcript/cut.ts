/** Cuts the sound by its words. */
import { counted, formatTime, showToast, withBusy } from '../../../shell';
import { type Channels, fillersIn, newChannels, SampleCopier, type SampleRange } from '../../dsp';
import { carryMarkers, noteChange } from '../clip';
import { inTurn, isStillOpen } from '../edit';
import { undoToastAction } from '../history';
import { commitEdit } from '../operations';
import { waysOfKept } from '../remap-markers';
import { A } from '../state';
import { renderTranscriptPanel } from './operations';
import { ATR, atrSample, atrWordRange, keepWords, mergeRanges, type TimeRange, timeAfter } from './state';

/** Each piece comes in and goes out so fast that nobody hears it, in seconds. */
const FADE_SECONDS = 0.008;
const SHOW_BUSY_MS = 300;

function fadeEdges(piece: Float32Array, samples: number, isFirst: boolean, isLast: boolean): void {
  const steps = Math.min(samples, piece.length);
  for (let i = 0; i < steps; i++) {
    const end = piece.length - 1 - i;
    if (!isFirst) piece[i] = (piece[i]! * i) / steps;
    if (!isLast) piece[end] = (piece[end]! * i) / steps;
  }
}

/** What lies between these cuts, and before and after them; some of it may be empty. */
function between(cuts: readonly TimeRange[], length: number): SampleRange[] {
  const edges = [0, ...cuts.flat().map(atrSample), length];
  return [0, ...cuts].map((_, i) => ({ a: edges[2 * i]!, b: edges[2 * i + 1]! }));
}

/** Only these ranges, end to end. */
async function joined(ch: Channels, kept: readonly SampleRange[], sr: number): Promise<Channels> {
  const length = ch[0]!.length;
  const total = kept.reduce((sum, { a, b }) => sum + b - a, 0);
  const made = await newChannels(ch.length, total);
  const fade = Math.round(FADE_SECONDS * sr);
  const copier = new SampleCopier();
  for (const [c, channel] of ch.entries()) {
    let at = 0;
    for (const { a, b } of kept) {
      await copier.copy(made[c]!, at, channel, a, b);
      fadeEdges(made[c]!.subarray(at, at + b - a), fade, a === 0, b === length);
      at += b - a;
    }
  }
  const a = Math.max(0, kept[0]!.b - fade);
  const b = Math.min(length, kept.at(-1)!.a + fade);
  noteChange(made, ch, a, b, total - a - (length - b));
  return made;
}

/** Cuts ranges, in seconds, out of the clip as one step. */
export function cut(ranges: readonly TimeRange[], label: string): Promise<void> {
  const meant = A.ch;
  return inTurn(async () => {
    const { ch, sr, len } = A;
    // Pressed again while the first cut ran, the same times would take what has moved up to them.
    if (!ch || ch !== meant) return;
    const cuts = mergeRanges(ranges, len / sr);
    if (cuts.length === 0) return;
    const words = ATR.words ?? [];
    const stays = between(cuts, len);
    const kept = await withBusy(label, () => joined(ch, stays, sr), { after: SHOW_BUSY_MS });
    if (!isStillOpen(ch)) return;
    const length = kept[0]?.length ?? 0;
    carryMarkers(kept, waysOfKept(stays));
    const isInPlace = ATR.ch === ch;
    keepWords(A.version, isInPlace);
    // The words behind the cut move up before anybody can ask whether they still fit.
    ATR.words = words.flatMap(({ w, s, e }) => {
      const left = { w, s: timeAfter(cuts, s), e: timeAfter(cuts, e) };
      // A word whose neighbours touch it leaves a little of its sound behind.
      return left.e - left.s < (e - s) / 2 ? [] : [left];
    });
    // Words that were out of place before stay so.
    ATR.ch = isInPlace ? kept : null;
    ATR.sel = ATR.anchor = null;
    commitEdit(kept, label, null);
    keepWords(A.version, isInPlace);
    renderTranscriptPanel();
    showToast(`${label}: ${formatTime((len - length) / sr, 1)} shorter`, '', undoToastAction);
  });
}

export async function atrDeleteSelection(): Promise<void> {
  if (!ATR.sel) return;
  const [i, j] = ATR.sel;
  const count = Math.abs(j - i) + 1;
  await cut([atrWordRange(i, j)], count === 1 ? 'Deleted a word' : `Deleted ${count} words`);
}

export const fillerWords = () => fillersIn(ATR.words ?? []);

export async function atrRemoveFillers(): Promise<void> {
  const fillers = fillerWords();
  if (fillers.size === 0) {
    showToast('No filler words found.');
    return;
  }
  const ranges = [...fillers].map((i) => atrWordRange(i, i));
  await cut(ranges, `Removed ${counted(fillers.size, 'filler word')}`);
}

/** In seconds: a pause that is too long, and what stays after one word and before the next. */
const LONG_PAUSE = 0.9;
const AFTER_WORD = 0.35;
const BEFORE_WORD = 0.25;

export async function atrShortenPauses(): Promise<void> {
  const words = ATR.words ?? [];
  const ranges: TimeRange[] = [];
  const [first] = words;
  if (first && first.s > 1) ranges.push([0.15, first.s - 0.3]);
  for (const [i, { e }] of words.entries()) {
    const next = words[i + 1];
    if (next && next.s - e > LONG_PAUSE) ranges.push([e + AFTER_WORD, next.s - BEFORE_WORD]);
  }
  if (ranges.length === 0) {
    showToast('No long pauses found.');
    return;
  }
  await cut(ranges, `Shortened ${counted(ranges.length, 'pause')}`);
}
