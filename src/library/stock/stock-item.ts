/** What searches for free pictures, videos, sounds and music find. */
import * as v from 'valibot';
import { address, amount, fileAddress, identity, readAll, text } from './answers';

export type Orient = '' | 'landscape' | 'portrait' | 'square';

export interface StockItem {
  /** Unique among the results of one source. */
  id: string;
  /** The source, as people are told. */
  src: string;
  title: string;
  /** Empty when unknown, as every text here. */
  author: string;
  /** Where it is shown at its source. */
  page: string;
  /** `stockFile` gets it. */
  file: string;
  /** A picture's address. */
  thumb: string;
  /** A short video's address. */
  preview: string;
  /** Pixels; 0 when unknown, as every number here. */
  w: number;
  h: number;
  /** Seconds. */
  dur: number;
  kind0: '' | 'music';
  genre: string;
  moods: readonly string[];
  /** What it shows or sounds like, in the words that searches find it by. */
  tags: readonly string[];
  /** Beats a minute. */
  bpm: number;
  /** Instruments. */
  instr: string;
  desc: string;
  /** When it was uploaded, in a form that sorts by time. */
  up: string;
  /** "CC0" or "CC BY 4.0", say. */
  lic: string;
  /** What must be written under a work that uses it; empty when nothing has to be. */
  credit: string;
}

const Item: v.GenericSchema<unknown, StockItem> = v.object({
  id: identity,
  src: text,
  title: text,
  author: text,
  page: address,
  file: fileAddress,
  thumb: address,
  preview: address,
  w: amount,
  h: amount,
  dur: amount,
  kind0: v.fallback(v.picklist(['', 'music']), ''),
  genre: text,
  moods: v.fallback(v.array(v.string()), []),
  tags: v.fallback(v.array(v.string()), []),
  bpm: amount,
  instr: text,
  desc: text,
  up: text,
  lic: text,
  credit: text,
});

export const readItems = (list: unknown): StockItem[] => readAll(Item, list);

/** Of a result that tells no more than it must. */
export const NO_DETAILS = {
  page: '',
  thumb: '',
  preview: '',
  w: 0,
  h: 0,
  dur: 0,
  kind0: '',
  genre: '',
  moods: [],
  tags: [],
  bpm: 0,
  instr: '',
  desc: '',
  up: '',
  lic: '',
  credit: '',
} as const satisfies Partial<StockItem>;
