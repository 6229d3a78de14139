/** Ratings: a name, then its score. */
import { clamp } from '../../../shell';
import { type Drawing, placed, type ShortsFormat } from '../format';
import { ANSWER_Y, boxStyle, COUNTER_Y, DARK_BOX, LARGE, RED, WHITE } from '../texts';
import { ofTopics } from './of-topics';

/**
 * Both the score a new row starts with and the one that unreadable input falls back to.
 */
const USUAL = '7';
const BEST = 10;

/**
 * Number('') is 0, so the empty text has to be ruled out first, or it would pass as a score.
 * Infinity and NaN fail as well.
 */
const isNumber = (text: string) => text !== '' && Number.isFinite(Number(text));

/**
 * Each row stands alone: its name slides in, the score joins it at the reveal, and both end 0.05
 * seconds before the row does.
 */
function layOut({ look, rows, text, cue }: Drawing): void {
  for (const { name, place, start, dur, reveal } of rows) {
    // What isn't a number is drawn as 0, and anything outside 0 to 10 is drawn as the nearer end.
    const score = isNumber(place) ? clamp(Number(place), 0, BEST) : 0;
    text(name, start + 0.1, dur - 0.15, {
      ...boxStyle(look, DARK_BOX, WHITE),
      anim: 'slide',
      xf: { y: COUNTER_Y },
      room: { top: 0.18, bottom: 0.48, hold: 'top' },
    });
    text(`${score}/10`, start + reveal, dur - reveal - 0.05, {
      size: 'xl',
      pos: 'middle',
      anim: 'zoom',
      style: look.style === 'neon' ? 'neon' : 'outline',
      outline: '#000000',
      color: score >= 8 ? '#4cd964' : score >= 5 ? '#ffd23f' : RED,
      xf: { y: ANSWER_Y, scale: LARGE },
    });
    cue('whoosh', start, 0.5);
    // The same limits as for the colour: from 8 green with "success", from 5 yellow with "ding",
    // below that red with "wrong". Change them together.
    cue(score >= 8 ? 'success' : score >= 5 ? 'ding' : 'wrong', start + reveal, 0.75);
  }
}

export const RATING: ShortsFormat = {
  k: 'rate',
  name: 'Rating out of 10',
  blurb: 'Each clip gets a score, green to red',
  dur: 3,
  music: 'lofi-v4',
  looks: ['classic', 'clean'],
  title: 'Rating airport food',
  cta: 'What would you give it? 👇',
  ctas: ['What would you give it? 👇', 'Fair scores? 👇'],
  items: placed('Soggy sandwich, Noodle soup, Fresh croissant, Slice of pizza, Fruit cup', [4, 7, 9, 6, 3]),
  limits: { min: 2, max: 10, step: 1 },
  place: {
    label: 'Score',
    // Eleven choices, from 10 down to 0.
    choices: () => Array.from({ length: BEST + 1 }, (_, i) => [BEST - i, `${BEST - i}/10`] as const),
    usual: USUAL,
    // The empty text becomes NaN, which fails both comparisons. "7.6" is rounded to "8", while
    // "11" is out of range and gives "7".
    read(given) {
      const score = given === '' ? Number.NaN : Number(given);
      return score >= 0 && score <= BEST ? String(Math.round(score)) : USUAL;
    },
  },
  // With the usual 3 seconds the score comes after 1.35.
  answerAfter: (dur) => dur * 0.45,
  layOut,
  // The name is said first; the score is a part of its own, for the reveal.
  say: ({ name, place }) => ({ a: `${name}.`, b: `${place} out of 10.` }),
  rules: () => [
    '"Rating …"',
    'place is an honest whole score from 1 to 10; varied, at least one low and one high',
  ],
  ...ofTopics(
    (_, topic) => `Rating ${topic}`,
    (count, worst) =>
      Array.from({ length: count }, () => worst + Math.floor(Math.random() * (BEST + 1 - worst))),
  ),
};
