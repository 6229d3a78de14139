/*
 * Sets a saying, or another topic's headline, in the middle of the page, with a sign above it and
 * a short line and a caption below. Whether the topic counts as a quotation decides the sign and
 * the largest size of the words; the text itself is chosen separately by `quoteOf`.
 */
import type { DesignLayout, DesignTopic } from '../../core';
import { legible, READABLE } from './kit/colours';
import { below, placeGroups } from './kit/groups';
import { iconLayer, layoutUnit, letterUnit, shapeLayer } from './kit/layers';
import { lettering } from './kit/lettering';

/** Posters' letters, which whole sentences can't be read in. */
const LOUD = /Anton|Bebas|Archivo Black|Oswald/;

/** Of other topics, `q` holds what photos are searched by. */
const quoteOf = ({ q, t, a }: DesignTopic) => (a === undefined ? t : q || t);

/**
 * An `a` that is there but empty still makes a quotation. Without `a`, the title must open with a
 * curly mark; a straight one doesn't count.
 */
const isQuote = ({ t, a }: DesignTopic) => a !== undefined || t.startsWith('“');

export const quote: DesignLayout = (W, H, { bg, fg, ac, mu }, fonts, topic) => {
  const unit = layoutUnit(W, H);
  const margin = 0.1 * unit;
  const isWide = W / H > 1.6;
  const w = isWide ? 0.75 * W : W - 2 * margin;
  const box = { w, x: (W - w) / 2 };
  const color = legible(bg, ac, fg, READABLE);
  const sign = isQuote(topic) ? 'quote' : topic.ic;
  const { title, caps } = lettering(fonts);
  // A headline of a few words is larger than a sentence.
  const largest = isQuote(topic) ? [0.14 * H, 0.075 * unit] : [0.18 * H, 0.115 * unit];
  // The replacement is for the words only; the caption goes through `caps` with no font of its
  // own.
  const font = LOUD.test(fonts[0]) ? 'Playfair Display' : fonts[0];
  const { layers } = placeGroups({ y: margin, h: H - 2 * margin }, (factor) => {
    const size = factor * unit;
    const small = factor * letterUnit(W, H);
    const gap = 0.045 * size;
    const words = { font, weight: 700, italic: true, lh: 1.25, color: fg };
    // The stroke never gets thinner than 2: at a size of 300, 0.005 × 300 = 1.5 is raised to 2.
    const line = shapeLayer('line', [W / 2 - 0.05 * size, 0, 0.1 * size, 0.01 * size], null, {
      stroke: { w: Math.max(2, 0.005 * size), c: color },
    });
    return [
      below(0, iconLayer(sign, (W - 0.14 * size) / 2, 0, 0.14 * size, color, isQuote(topic))),
      below(
        gap,
        title(quoteOf(topic), { ...box, ...words, size: factor * largest[isWide ? 0 : 1]! }, isWide ? 2 : 5),
      ),
      below(gap, line),
      below(
        gap,
        caps(topic.a || topic.d, { ...box, weight: 600, size: 0.03 * small, ls: 0.006 * small, color: mu }, 1),
      ),
    ];
  });
  return { bg, layers };
};
