/** What a short is made of, and when its rows come. */
import type { ShortsFormat, ShortsItem } from './format';

export interface ShortsList {
  title: string;
  /** The last line on screen. */
  cta: string;
  items: readonly ShortsItem[];
  /** Seconds of each row, and from its start to its answer, where a voice needs them. */
  du?: readonly number[];
  rv?: readonly number[];
  /** What is said. */
  voice?: File;
}

export interface ShortsTiming {
  n: number;
  /** Seconds of each row. */
  du: readonly number[];
  /** When each begins. */
  st: readonly number[];
  /** From a row's start to its answer. */
  rv: readonly number[];
  total: number;
}

export function shortsTiming(
  format: ShortsFormat,
  { items, du: spoken, rv: answers }: ShortsList,
): ShortsTiming {
  const n = items.length;
  const du = spoken?.length === n ? spoken : items.map(() => format.dur);
  const rv = answers?.length === n ? answers : du.map((dur) => format.answerAfter?.(dur) ?? 0);
  const st: number[] = [];
  let total = 0;
  for (const seconds of du) {
    st.push(total);
    total += seconds;
  }
  return { n, du, st, rv, total };
}

/** What a user or an answer gave, as text. */
export const trimText = (value: unknown): string => String(value ?? '').trim();
