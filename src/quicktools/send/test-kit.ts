/** For judges of what is sent on: clips of words that tell where they came from, and how copies of them must sound. */
import { array, constantFrom, nat, record } from 'fast-check';
import { A } from '../../audio/editor';
import { redo, replaceRange, undo } from '../../audio/editor/test-kit';

export const RATE = 3000;
/** Samples. All edits are made between words. */
export const WORD = 300;
/** Each word is a number of its own, which all of its samples tell. */
export type Words = readonly number[];

const LOUDNESS = 2 ** -22;
let lastWord = 0;

export const newWords = (count: number): Words => Array.from({ length: count }, () => ++lastWord);

export const soundOf = (words: Words) => [
  Float32Array.from({ length: words.length * WORD }, (_, i) => words[Math.floor(i / WORD)]! * LOUDNESS),
];

export const wordsIn = (ch: readonly Float32Array[], from = 0, to = ch[0]!.length): Words =>
  Array.from(
    { length: Math.floor((to - from) / WORD) },
    (_, i) => ch[0]![from + i * WORD + WORD / 2]! / LOUDNESS,
  );

/** What a track or an item plays, and from which word of the timeline on. */
export interface Heard {
  at: number;
  words: Words;
}

/** How it sounds once `copy`, which is a part of it, has become `now`. */
export function changed({ at, words }: Heard, copy: Words, now: Words): Heard {
  const own = words.filter((word) => copy.includes(word));
  if (own.length === 0) return { at, words };
  const before = words.slice(0, words.indexOf(own[0]!));
  const after = words.slice(before.length + own.length);
  const left = own.filter((word) => now.includes(word));
  const isFirst = own[0] === copy[0];
  const isLast = own.at(-1) === copy.at(-1);
  const from = isFirst ? 0 : now.indexOf(left[0]!);
  const to = isLast ? now.length : now.indexOf(left.at(-1)!) + 1;
  const isGone = left.length === 0 && !(isFirst && isLast);
  const whole = [...before, ...(isGone ? [] : now.slice(from, to)), ...after];
  // What is left stays where it was; what is all new begins where the old did.
  const kept = isFirst && left.length === 0 ? before[0] : words.find((word) => whole.includes(word));
  return { at: kept === undefined ? at : at + words.indexOf(kept) - whole.indexOf(kept), words: whole };
}

export interface Edit {
  which: number;
  at: number;
  count: number;
}

type Edits = Readonly<Record<string, (edit: Edit) => unknown>>;

const clipRange = ({ at, count }: Edit) => {
  const length = A.len / WORD;
  const a = at % length;
  return { a: a * WORD, b: Math.min(length, a + count) * WORD };
};

export const clipEdits = {
  async 'cut out of the clip'(edit) {
    const { a, b } = clipRange(edit);
    if (b - a < A.len) await replaceRange(A.ch!, { a, b }, null, 'Delete');
  },
  async 'put into the clip'(edit) {
    const { a } = clipRange(edit);
    await replaceRange(A.ch!, { a, b: a }, soundOf(newWords(edit.count)), 'Paste');
  },
  /** Other samples, but the same words. */
  async 'clean the clip'() {
    const cleaned = A.ch!.map((samples) =>
      samples.map((sample, i) => (i % WORD < WORD / 3 ? -sample : sample)),
    );
    await replaceRange(A.ch!, { a: 0, b: A.len }, cleaned, 'Clean');
  },
  'undo in the editor': () => undo(),
  'redo in the editor': () => redo(),
} satisfies Edits;

/** Chains of these, as fast-check makes them up; most of them are of those that come `often`. */
export const chainsOf = <E extends Edits>(edits: E, often: readonly (keyof E & string)[]) =>
  array(
    record({
      what: constantFrom(...Object.keys(edits), ...Array.from({ length: 3 }, () => often).flat()),
      which: nat(3),
      at: nat(12),
      count: nat(3).map((more) => more + 1),
    }),
    { maxLength: 14 },
  );

export async function play(edits: Edits, chain: readonly (Edit & { what: string })[]): Promise<void> {
  for (const { what, ...edit } of chain) await edits[what]!(edit);
}
