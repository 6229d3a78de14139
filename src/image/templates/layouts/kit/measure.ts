/** How wide words are. In most fonts each is measured once: its width grows with its size. */
import { textRuns, upperCase } from '../../../../shell';
import { fontCss, measuringContext, type TextLayer } from '../../../core';

/** So large that rounded widths are right. */
const SIZE = 1000;
/** Fonts whose letters are the wider, for their size, the smaller they are: by a seventh, from 12 to 96 pixels. */
const WIDER_WHEN_SMALL = new Set(['Bricolage Grotesque']);
const LARGE = 96;
/** Between two sizes at which they are measured. */
const STEP = 1.1;

/** The size at which a text is measured: that in which it is drawn, or a little less, where that matters. */
function measuringSize({ font = '', size }: Pick<TextLayer, 'font' | 'size'>): number {
  if (!WIDER_WHEN_SMALL.has(font) || size >= LARGE) return SIZE;
  return LARGE / STEP ** Math.ceil(Math.log(LARGE / size) / Math.log(STEP));
}

/** Keeps what was measured as long as the page is being laid out: after that, fonts may arrive. */
export function keptWhileLaidOut<T>(measure: (key: string) => T): (key: string) => T {
  let kept: Map<string, T> | null = null;
  return (key) => {
    if (!kept) {
      kept = new Map();
      queueMicrotask(() => {
        kept = null;
      });
    }
    let value = kept.get(key);
    if (value === undefined) kept.set(key, (value = measure(key)));
    return value;
  };
}

/** A word, or the space between two. */
interface Run {
  readonly text: string;
  /** With letters one pixel high. */
  readonly width: number;
  readonly letters: number;
}

/** Between the parts of a key: no font's name and no text has it. */
const AND = '\u0000';

const widthOf = keptWhileLaidOut((key) => {
  const [font = '', size, text = ''] = key.split(AND);
  const context = measuringContext();
  context.font = font;
  context.letterSpacing = '0px';
  return context.measureText(text).width / Number(size);
});

/** For each paragraph. */
const runsOf = keptWhileLaidOut((key): Run[][] => {
  const [font, size, text = ''] = key.split(AND);
  return text.split('\n').map((paragraph) =>
    textRuns(paragraph).map((run) => ({
      text: run,
      width: widthOf([font, size, run].join(AND)),
      letters: run.length,
    })),
  );
});

export interface Line {
  readonly width: number;
  readonly first: string;
  readonly words: number;
}

/** Some systems draw small letters up to this much wider than they are, in pixels for each of their height. */
const ROUNDING = 0.7;

type Measured = Pick<TextLayer, 'text' | 'size' | 'w' | 'pad' | 'font' | 'weight' | 'italic' | 'upper' | 'ls'>;

/** The lines as they will be drawn, paragraph by paragraph. */
export function measuredLines(layer: Measured): Line[][] {
  const { size, w, pad = 0, ls = 0, upper, text } = layer;
  const room = w - 2 * pad;
  const measured = measuringSize(layer);
  const key = [fontCss({ ...layer, size: measured }), measured, upper ? upperCase(text) : text].join(AND);
  const factor = size + ROUNDING;
  return runsOf(key).map((runs) => {
    const lines: Line[] = [];
    let [line, width, words, first] = [0, 0, 0, ''];
    for (const run of runs) {
      const own = run.width * factor + run.letters * ls;
      const isWord = run.text.trim() !== '';
      if (words > 0 && isWord && line + own > room) {
        lines.push({ width, words, first });
        [line, words, first] = [0, 0, ''];
      }
      line += own;
      if (!isWord) continue;
      width = line;
      words++;
      first ||= run.text;
    }
    return [...lines, { width: words > 0 ? width : 0, words, first }];
  });
}

export const widest = (lines: readonly Line[]): number => Math.max(...lines.map(({ width }) => width));
