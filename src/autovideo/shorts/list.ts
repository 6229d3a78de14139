/** What a short is made of, and when its rows come. */
import type { ShortsFormat, ShortsItem } from './formats';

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

/** The countdown of a quiz needs so long before its answer. */
export const GUESSING = 2.85;

/** From a row's start to its answer when nobody speaks. */
export function revealAfter({ fmt, dur }: Pick<ShortsFormat, 'fmt' | 'dur'>): number {
  if (fmt === 'guess') return GUESSING;
  return dur * ({ score: 0.45, flag: 0.5, vs: 0.55 }[fmt as string] ?? 0);
}

export function shortsTiming(
  format: ShortsFormat,
  { items, du: spoken, rv: answers }: ShortsList,
): ShortsTiming {
  const n = items.length;
  const du = spoken?.length === n ? spoken : items.map(() => format.dur);
  const rv = answers?.length === n ? answers : du.map((dur) => revealAfter({ fmt: format.fmt, dur }));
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

const LEFT = 'Left';
const RIGHT = 'Right';

/** The two in "Lion vs Tiger?". */
export function versusNames(title: string): [string, string] {
  const [a = LEFT, b = RIGHT] = title.split(/\s+vs\.?\s+/i);
  const bare = (name: string) => name.replace(/[?!.…\s]+$/, '').trim() || LEFT;
  return [bare(a), bare(b)];
}
