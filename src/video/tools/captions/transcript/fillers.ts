/** Cuts what people say while they think: "um", words that mean nothing, and sounds that aren't even words. */
import { html } from 'lit-html';
import { fillersIn, type TimedWord } from '../../../../audio/dsp';
import { isCancel, openDialog, orCancelled, showToast, tickRow, withBusy } from '../../../../shell';
import {
  type CutPlan,
  canBeCut,
  LEAST_SPEECH_RANGE,
  levelsOf,
  type MainClip,
  speechThreshold,
  type TimelineClip,
  timeOfSource,
  VX,
  v1Starts,
  vPause,
} from '../../../core';
import { cutAndTell } from './cut';
import { trEntries, wordCutPlan, wordsOf } from './words';

const FILLER_WORDS_RE = /^(like|basically|actually|literally|so|right|okay)[.,!?…]*$/i;

/** Levels per second. */
const FPS = 100;
/** Seconds. A word's own end and start may reach so far into the gap behind and before it. */
const WORD_EDGE = 0.04;
const LEAST_GAP = 0.2;
/** Where nobody speaks for longer there is music, say, whose beats are no hesitation. */
const MOST_GAP = 4;
const HESITATION = { least: 0.15, most: 1 } as const;
const AROUND = 0.05;

type Range = readonly [from: number, to: number];

/** The sounds between words that last as long as an "um"; words and levels by the time inside one clip. */
export function voicedGaps(words: readonly Pick<TimedWord, 's' | 'e'>[], levels: Float32Array): Range[] {
  const { thr, range } = speechThreshold(levels);
  // Music or noise throughout: all of it would count as a voice.
  if (range < LEAST_SPEECH_RANGE) return [];
  const found: Range[] = [];
  for (const [i, word] of words.slice(0, -1).entries()) {
    const from = word.e + WORD_EDGE;
    const to = words[i + 1].s - WORD_EDGE;
    if (to - from < LEAST_GAP || to - from > MOST_GAP) continue;
    const end = Math.min(levels.length, Math.ceil(to * FPS));
    for (let first = Math.max(0, Math.floor(from * FPS)); first < end; first++) {
      let after = first;
      while (after < end && levels[after] > thr) after++;
      const length = (after - first) / FPS;
      if (length >= HESITATION.least && length <= HESITATION.most) {
        found.push([Math.max(from, first / FPS - AROUND), Math.min(to, after / FPS + AROUND)]);
      }
      first = after;
    }
  }
  return found;
}

async function gapsOf(clip: MainClip): Promise<Range[]> {
  const words = wordsOf(clip)?.filter(({ s, e }) => e > clip.in && s < clip.out) ?? [];
  if (words.length < 2) return [];
  const local = words.map(({ s, e }) => ({ s: timeOfSource(clip, s), e: timeOfSource(clip, e) }));
  return voicedGaps(local, await levelsOf(clip));
}

export async function hesitationRanges(
  onProgress: (fraction: number) => void = () => {},
  signal?: AbortSignal,
): Promise<CutPlan[]> {
  const plans: CutPlan[] = [];
  const starts = v1Starts();
  for (const [i, it] of VX.v1.entries()) {
    signal?.throwIfAborted();
    const r = canBeCut(it) ? await gapsOf(it) : [];
    if (r.length > 0) plans.push({ it, start: starts[i], r });
    onProgress((i + 1) / VX.v1.length);
  }
  return plans;
}

/** One plan for each clip, since each is cut once. */
function together(...plans: readonly CutPlan[]): CutPlan[] {
  const byClip = new Map<TimelineClip, CutPlan>();
  for (const plan of plans) {
    byClip.set(plan.it, { ...plan, r: [...(byClip.get(plan.it)?.r ?? []), ...plan.r] });
  }
  return [...byClip.values()];
}

async function removeFillers(withWords: boolean, withSounds: boolean): Promise<void> {
  vPause();
  try {
    const sounds = withSounds
      ? await withBusy(
          'Removing fillers',
          // One long clip is listened to in one go, which nobody should have to wait for.
          ({ progress }, signal) => orCancelled(hesitationRanges(progress, signal), signal),
          { cancellable: true },
        )
      : [];
    const entries = trEntries();
    const fillers = fillersIn(entries, withWords ? FILLER_WORDS_RE : undefined);
    const plans = together(...wordCutPlan([...fillers], entries), ...sounds);
    if (!cutAndTell(plans, 'Fillers removed')) showToast('No fillers to remove.');
  } catch (error) {
    if (!isCancel(error)) showToast("Couldn't remove the fillers.", 'warn');
  }
}

export function vRemoveFillers(): void {
  const entries = trEntries();
  const sounds = fillersIn(entries).size;
  const words = fillersIn(entries, FILLER_WORDS_RE).size - sounds;
  const settings = { words: false, sounds: true };
  const box = (key: keyof typeof settings, label: string) =>
    tickRow(`vFillers-${key}`, label, settings[key], (isOn) => {
      settings[key] = isOn;
    });
  openDialog({
    title: 'Remove fillers',
    body: html`<p>${sounds} “um”, “uh” and similar found.</p>
      ${box('words', `Also cut “like”, “basically”, “actually”, “literally”, “so”, “right” (${words})`)}
      ${box('sounds', 'Also cut short hesitation sounds between words')}
      <p class="hint">Speech recognition sometimes leaves out “um”, so the last option listens for them too.</p>`,
    buttons: [
      { label: 'Cancel', onClick: (close) => close() },
      {
        label: 'Remove',
        cls: 'primary',
        onClick(close) {
          close();
          void removeFillers(settings.words, settings.sounds);
        },
      },
    ],
  });
}
