/** Finds the ranges of a long video that make the best clips. */
import { endsSentence } from '../../audio/dsp';
import { anyWord, clamp, firstPlace, formatTime, joinWords } from '../../shell';
import { speechThreshold } from '../../video/core';
import { betweenWords, type SpeechSegment, speechSegments } from './segments';
import type { ClipAnalysis, ClipOptions, ClipRecord, Feature, Features } from './types';

/** Seconds: shortest, longest, best. */
export const CLIP_LENGTHS: Readonly<Record<ClipOptions['len'], readonly [number, number, number]>> = {
  auto: [18, 60, 35],
  short: [12, 30, 22],
  mid: [30, 60, 45],
  long: [60, 90, 75],
};

/**
 * Lists are written with spaces for reading; 'how why' reaches `anyWord` as 'how|why'.
 */
const anyOf = (words: string) => anyWord(words.replaceAll(' ', '|'));

/**
 * Spelt with straight apostrophes, so text has to pass through `plain` before it is tested, or
 * "don’t" would not match.
 */
export const HOOK_WORDS = anyOf(
  "how why what secret never always best worst mistake truth stop imagine here's nobody everyone actually literally money free biggest you your don't can't need must",
);
export const EMOTION_WORDS = anyOf(
  'love hate amazing incredible crazy insane wow omg scary funny hilarious shocking wild unbelievable perfect terrible awesome huge epic',
);

/** Recognised speech may have either sign. */
const plain = (text: string) => text.replaceAll('’', "'");

// ---------------------------------------------------------------- What every range is measured by

/** Windows without sound count as this. */
const SILENT_SCORE = -1.5;
/**
 * Levels at or below this are left out of the mean and spread in `measure`, so long silence
 * doesn't make ordinary speech look loud.
 */
const SILENT_DB = -95;

/** Running sums, so that a range of any length is measured at once. */
class Sums {
  /**
   * One longer than the values: entry i is the sum of the first i, so entry 0 is 0.
   */
  private readonly upTo: Float64Array;

  constructor(values: ArrayLike<number>) {
    this.upTo = new Float64Array(values.length + 1);
    for (let i = 0; i < values.length; i++) this.upTo[i + 1] = this.upTo[i]! + values[i]!;
  }

  /**
   * Includes `from` and excludes `to`. The values 2, 3, 4 are stored as 0, 2, 5, 9, so `total(1,
   * 3)` is 9 - 2 = 7.
   */
  total(from: number, to: number): number {
    return this.upTo[to]! - this.upTo[from]!;
  }

  /**
   * An empty range gives 0, because the divisor is at least 1.
   */
  mean(from: number, to: number): number {
    return this.total(from, to) / Math.max(1, to - from);
  }
}

/**
 * The result is divided by `sd`, so a spread of 0 is returned as 1. Without values there is no
 * mean, and callers supply their own defaults.
 */
function spread(values: ArrayLike<number>): { mean: number; sd: number } | null {
  const count = values.length;
  if (count === 0) return null;
  let sum = 0;
  for (let i = 0; i < count; i++) sum += values[i]!;
  const mean = sum / count;
  let squares = 0;
  for (let i = 0; i < count; i++) squares += (values[i]! - mean) ** 2;
  return { mean, sd: Math.sqrt(squares / count) || 1 };
}

/**
 * Indexed by window of `db`, `rate` of them to the second, except `emotions`, which is indexed by
 * segment. Mixing the two gives wrong sums without an error.
 */
interface Measures {
  readonly count: number;
  readonly level: Sums;
  readonly speech: Sums;
  readonly motion: Sums;
  /** The mean level of the second up to each window. */
  readonly second: Float32Array;
  readonly isSpeech: Uint8Array;
  /** How many segments before each have a strong word. */
  readonly emotions: Sums;
}

function measure({ db, rate, S }: ClipAnalysis, segments: readonly SpeechSegment[]): Measures {
  const heard = spread(db.filter((level) => level > SILENT_DB)) ?? { mean: -60, sd: 1 };
  // Loudness relative to this film: with a mean of -30 and a spread of 10, a level of -20 scores
  // 1. The limits keep single extremes from ruling a mean.
  const score = (level: number) => clamp((level - heard.mean) / heard.sd, -3, 3);
  const levels = Float64Array.from(db, (level) => (level > SILENT_DB ? score(level) : SILENT_SCORE));
  const level = new Sums(levels);
  const { thr } = speechThreshold(db);
  const isSpeech = Uint8Array.from(db, (value) => (value > thr ? 1 : 0));
  const moved = spread(S.motion) ?? { mean: 0, sd: 1 };
  let at = 0;
  // Motion has its own sample times. Each window takes the latest sample that is not after it;
  // `at` only moves forward, which relies on `S.t` being in ascending order.
  const motion = Float64Array.from(db, (_, i) => {
    while (at + 1 < S.t.length && S.t[at + 1]! <= i / rate) at++;
    return clamp(((S.motion[at] ?? 0) - moved.mean) / moved.sd, -2, 3);
  });
  return {
    count: db.length,
    level,
    speech: new Sums(isSpeech),
    motion: new Sums(motion),
    second: Float32Array.from(db, (_, i) => level.mean(Math.max(0, i + 1 - rate), i + 1)),
    isSpeech,
    emotions: new Sums(segments.map(({ text = '' }) => Number(EMOTION_WORDS.test(plain(text))))),
  };
}

/** The loudest second and the longest pause of a range whose end only moves on: each window is looked at once. */
class Reach {
  /**
   * Below the lowest possible score of -3, so the first window looked at replaces it.
   */
  peak = -9;
  quiet = 0;
  private run = 0;

  constructor(
    private readonly of: Measures,
    private at: number,
  ) {}

  /**
   * Goes on from where the last call stopped, so ends must not go back between calls on one
   * instance. `quiet` counts windows, not seconds: speech flags 1, 0, 0, 1, 0 give 2.
   */
  to(end: number): this {
    for (; this.at < end; this.at++) {
      this.peak = Math.max(this.peak, this.of.second[this.at]!);
      this.run = this.of.isSpeech[this.at] ? 0 : this.run + 1;
      this.quiet = Math.max(this.quiet, this.run);
    }
    return this;
  }
}

// ---------------------------------------------------------------- Ranges

export interface Candidate {
  s: number;
  e: number;
  /**
   * A raw sum that may be negative and only serves for comparison within one film; `pickClips`
   * turns it into the number shown.
   */
  score: number;
  f?: Features;
  /** How it begins. */
  text: string;
  reasons: string[];
}

/** Room before the first and after the last word. */
const BEFORE = 0.12;
const AFTER = 0.3;

/** So near to a cut, an edge would show a few frames of another shot. */
const FLASH = 0.25;

/** The range with some room around it, as far as that shows nothing of another shot and holds nothing of another sentence. */
function withRoom(
  an: ClipAnalysis,
  segments: readonly SpeechSegment[],
  i: number,
  j: number,
): [number, number] {
  const [s, e] = [segments[i]!.s, Math.min(an.dur, segments[j]!.e)];
  // A cut just inside either edge becomes the new edge: with a start at 10 and a cut at 10.1, the
  // clip begins at 10.1.
  const begun = an.cuts.find((t) => t > s && t <= s + FLASH);
  const ended = an.cuts.findLast((t) => t < e && t >= e - FLASH);
  const next = firstPlace(an.cuts.length, (k) => an.cuts[k]! > s);
  const cutBefore = an.cuts[next - 1] ?? 0;
  const cutAfter = an.cuts[firstPlace(an.cuts.length, (k) => an.cuts[k]! >= e)] ?? an.dur;
  const from = Math.max(0, s - BEFORE, segments[i - 1]?.e ?? 0, cutBefore);
  const to = Math.min(an.dur, e + AFTER, segments[j + 1]?.s ?? an.dur, cutAfter);
  // `from` can lie after `s` when the segment before overlaps this one. The minimum then keeps the
  // original start, so room never cuts into the range; the end works likewise.
  return [begun ?? Math.min(s, from), ended ?? Math.max(e, to)];
}

interface Range {
  s: number;
  e: number;
  text: string;
  /** How many of its segments have a strong word. */
  emotions: number;
}

function scoreRange(
  an: ClipAnalysis,
  all: Measures,
  [shortest, longest, best]: readonly [number, number, number],
  { s, e, text, emotions }: Range,
  reach?: Reach,
): Candidate | null {
  const length = e - s;
  // Some tolerance, since added room and cuts shift the edges after `rankRanges` has checked the
  // span: 'auto' accepts 14.4 to 69 seconds.
  if (length < 0.8 * shortest || length > 1.15 * longest) return null;
  const from = clamp(Math.round(s * an.rate), 0, all.count - 1);
  const to = clamp(Math.round(e * an.rate), from + 1, all.count);
  const { peak, quiet } = (reach ?? new Reach(all, from)).to(to);
  const eMean = all.level.mean(from, to);
  const motion = all.motion.mean(from, to);
  // Compares the first three seconds with the range's own mean, so a range that is loud throughout
  // gains nothing here.
  const hookE = all.level.mean(from, Math.min(to, from + 3 * an.rate)) - eMean;
  const cutsUpTo = (t: number) => firstPlace(an.cuts.length, (k) => an.cuts[k]! >= t);
  const firstCut = firstPlace(an.cuts.length, (k) => an.cuts[k]! > s);
  const cutsPerMinute = (60 * Math.max(0, cutsUpTo(e) - firstCut)) / length;
  const said = plain(text);
  const isQuestion = said.includes('?');
  // Only the opening text counts: "so why 3?" gets 0.8 + 0.6 + 0.3 = 1.7.
  const hookT = (isQuestion ? 0.8 : 0) + (HOOK_WORDS.test(said) ? 0.6 : 0) + (/\d/.test(said) ? 0.3 : 0);
  // Strong segments per 30 seconds, at most 1.5, so long ranges don't win by length: one in 60
  // seconds gives 0.5.
  const emotion = Math.min(1.5, emotions / (length / 30));
  const peakF = Math.max(0, peak - eMean);
  const pause = Math.max(0, quiet / an.rate - 1.5);
  const f: Features = {
    hook: 0.5 * hookE + 0.8 * hookT,
    energy: 0.9 * eMean,
    reaction: 0.5 * Math.min(3, peakF),
    speech: 0.8 * all.speech.mean(from, to),
    action: 0.45 * motion,
    pace: 0.06 * Math.min(cutsPerMinute, 20),
    emo: 0.4 * emotion,
  };
  const sum = Object.values(f).reduce((total, value) => total + value, 0);
  // Only pause time beyond 1.5 seconds costs: 3.5 seconds take off 0.7. Distance from the best
  // length is measured against the allowed span: for 'auto', 56 seconds lose 0.6 * 21 / 42 = 0.3.
  const score = sum - 0.35 * pause - (0.6 * Math.abs(length - best)) / (longest - shortest);
  // These weights only order the reasons and don't touch the score. 'Complete thought' has the
  // smallest, so it is the first to go when more than three apply.
  const weighed: [reason: string, weight: number, applies: boolean][] = [
    ['Strong hook', 2 + hookT, hookT >= 0.6 || hookE > 0.6],
    ['High energy', 2 * eMean, eMean > 0.35],
    ['Big reaction', peakF, peakF > 1.2],
    ['Lots of action', 2 * motion, motion > 0.45],
    ['Fast pacing', cutsPerMinute / 10, cutsPerMinute > 12],
    ['Asks a question', 1.5, isQuestion],
    ['Complete thought', 0.3, an.words !== null],
  ];
  const reasons = weighed.filter(([, , applies]) => applies).sort((a, b) => b[1] - a[1]);
  const usual = f.speech > 0.5 ? 'Steady talking' : 'Good flow';
  return {
    s,
    e,
    score,
    f,
    text,
    reasons: reasons.length > 0 ? reasons.slice(0, 3).map(([reason]) => reason) : [usual],
  };
}

/** With fewer ranges that follow speech, others are looked at as well. */
const FEWEST = 6;
const STEP = 2;

/** All ranges of an allowed length, the best first. */
export function rankRanges(an: ClipAnalysis, len: ClipOptions['len']): Candidate[] {
  const lengths = CLIP_LENGTHS[len];
  const [shortest, longest, best] = lengths;
  const segments = speechSegments(an);
  const all = measure(an, segments);
  const found: Candidate[] = [];
  const consider = (range: Range, reach?: Reach) => {
    const candidate = scoreRange(an, all, lengths, range, reach);
    if (candidate) found.push(candidate);
  };
  for (const [i, { s: start, text = '' }] of segments.entries()) {
    let reach: Reach | undefined;
    for (let j = i; j < segments.length; j++) {
      const span = segments[j]!.e - start;
      if (span > longest) break;
      if (span < shortest) continue;
      const [s, e] = withRoom(an, segments, i, j);
      // One `Reach` serves all ends of this start. That works because the `s` from `withRoom`
      // depends on `i` alone, not on `j`.
      reach ??= new Reach(all, clamp(Math.round(s * an.rate), 0, all.count - 1));
      consider({ s, e, text, emotions: all.emotions.total(i, j + 1) }, reach);
    }
  }
  const within = (s: number, e: number): Range => {
    const first = firstPlace(segments.length, (k) => segments[k]!.e > s);
    const after = firstPlace(segments.length, (k) => segments[k]!.s >= e);
    return { s, e, text: beginning(an, s, e), emotions: all.emotions.total(first, Math.max(first, after)) };
  };
  // Adds windows of the best length, two seconds apart, with edges moved by `betweenWords`. A film
  // of 41 seconds on 'auto' is tried from 0, 2, 4 and 6.
  if (found.length < FEWEST) {
    for (let s = 0; s + best <= an.dur + 0.01; s += STEP) {
      consider(within(betweenWords(an, s), betweenWords(an, Math.min(an.dur, s + best))));
    }
  }
  if (found.length === 0) consider(within(0, an.dur));
  // The whole film may also fail the length check, so it is added unscored. The list is therefore
  // never empty, which `pickClips` relies on.
  if (found.length === 0) {
    found.push({ s: 0, e: an.dur, score: 0, text: beginning(an, 0, an.dur), reasons: ['Good flow'] });
  }
  return found.sort((a, b) => b.score - a.score);
}

/** What is said first between two times, up to the end of its sentence. */
function beginning({ words }: ClipAnalysis, s: number, e: number): string {
  if (!words) return '';
  const first = firstPlace(words.length, (i) => words[i]!.s >= s - 0.01);
  const said: string[] = [];
  for (let i = first; i < words.length && words[i]!.s < e; i++) {
    said.push(words[i]!.w);
    // Stops at 20 words even in mid-sentence, for speech recognised without punctuation.
    if (endsSentence(words[i]!.w, words[i + 1]?.w) || said.length >= 20) break;
  }
  return joinWords(said);
}

// ---------------------------------------------------------------- Picking

const LONGEST_TITLE = 64;

/** Cut after a whole word, with "…" for the rest. */
export function shortened(text: string, most: number): string {
  if (text.length <= most) return text;
  // The last piece goes even if it was whole, as the slice can't tell: 'one two three four' with
  // 12 becomes 'one two…'. A text without spaces is cut inside the word.
  return `${text.slice(0, most - 2).replace(/\s+\S*$/, '')}…`;
}

/**
 * Keys must match the reasons in `scoreRange` letter for letter; one that isn't listed gives
 * 'Highlight'.
 */
const TITLES: Readonly<Record<string, string>> = {
  'Strong hook': 'Strong opening',
  'High energy': 'High-energy moment',
  'Big reaction': 'Big reaction',
  'Lots of action': 'Action',
  'Fast pacing': 'Fast-paced part',
  'Asks a question': 'Question',
};

function titleOf({ s, text, reasons }: Candidate): string {
  if (text) return shortened(text, LONGEST_TITLE);
  return `${TITLES[reasons[0]!] ?? 'Highlight'} at ${formatTime(s, 0)}`;
}

/** Two clips may share so much of the shorter one. */
const MOST_SHARED = 0.2;

function overlaps(a: Candidate, b: Candidate): boolean {
  const shared = Math.min(a.e, b.e) - Math.max(a.s, b.s);
  // Sharing exactly a fifth already counts: clips of 20 and 40 seconds clash from 4 shared
  // seconds. The tiny allowance keeps rounding from deciding that case.
  return shared > 0 && shared >= MOST_SHARED * Math.min(a.e - a.s, b.e - b.s) - 1e-9;
}

/** The best moments as clips, the best first; their ids are still to come. */
export function pickClips(
  an: ClipAnalysis,
  { len, n }: Pick<ClipOptions, 'len' | 'n'>,
): Omit<ClipRecord, 'id'>[] {
  const ranked = rankRanges(an, len);
  // 'auto' aims at one clip per minute, so ten minutes give 10, within 3 to 20. Fewer come out
  // when the rest overlap better ones.
  const most = n === 'auto' ? clamp(Math.round(an.dur / 60), 3, 20) : Number(n);
  const taken: Candidate[] = [];
  for (const candidate of ranked) {
    if (taken.length >= most) break;
    if (!taken.some((other) => overlaps(candidate, other))) taken.push(candidate);
  }
  const best = taken[0]!.score;
  const middle = ranked[Math.floor(ranked.length / 2)]!.score;
  // The median candidate maps to 70 and the best to 96, so a score halfway between shows 83. When
  // both are equal, the division would be by zero, hence the fixed 90.
  const shown = (score: number) =>
    best === middle ? 90 : Math.round(clamp(70 + (26 * (score - middle)) / (best - middle), 41, 97));
  return taken.map((candidate) => ({
    s: candidate.s,
    e: candidate.e,
    score: shown(candidate.score),
    reasons: candidate.reasons,
    title: titleOf(candidate),
    ...(candidate.f && { f: candidate.f }),
  }));
}

/** In the order in which they are shown. */
export const FEATURE_LABELS: Readonly<Record<Feature, string>> = {
  hook: 'Hook',
  energy: 'Energy',
  reaction: 'Reactions',
  speech: 'Talking',
  action: 'Action',
  pace: 'Pace',
  emo: 'Emotion',
};
