/** Who would win? Round by round, with a running score. */
import { type Asked, type Drawing, oneOf, placed, type ShortsFormat } from '../format';
import { pickRandom } from '../random';
import { numberWord, speakable } from '../speakable';
import {
  ANSWER_ROOM,
  ANSWER_Y,
  accentOf,
  boxStyle,
  COUNTER_Y,
  DARK_BOX,
  INK,
  SAYING_ROOM,
  type TextRoom,
  WHITE,
} from '../texts';

const LEFT = 'Left';
const RIGHT = 'Right';

/** The two in "Lion vs Tiger?". */
export function versusNames(title: string): [string, string] {
  // "vs" needs space on both sides and may have a dot or capitals: "Lion vs. Tiger?" gives Lion
  // and Tiger. A title without it gives the whole title and "Right". Pieces after a second "vs"
  // are ignored.
  const [a = LEFT, b = RIGHT] = title.split(/\s+vs\.?\s+/i);
  // Takes punctuation off the end only, so a dot inside a name stays.
  const bare = (name: string) => name.replace(/[?!.…\s]+$/, '').trim() || LEFT;
  return [bare(a), bare(b)];
}

const SCORE_ROOM: TextRoom = { top: 0.18, bottom: 0.262, hold: 'top' };

/**
 * Each round has two halves. Until the reveal it shows the old score and the round's name, then
 * the winner and the new score.
 */
function layOut({ look, title, rows, text, cue }: Drawing): void {
  const [a, b] = versusNames(title);
  const score = [0, 0] as [number, number];
  // Reads the score at the moment it is called, so where a call stands among the increments
  // decides what it shows.
  const scoreLine = (start: number, dur: number, anim: 'fade' | 'pop') =>
    text(`${a} ${score[0]} – ${score[1]} ${b}`, start, dur, {
      ...boxStyle(look, DARK_BOX, WHITE),
      size: 's',
      anim,
      xf: { y: COUNTER_Y },
      room: SCORE_ROOM,
    });
  for (const { name, place, start, dur, reveal } of rows) {
    const isDraw = place === 'draw';
    // Has to come before the score changes, or the result would be told before the reveal.
    scoreLine(start, reveal, 'fade');
    text(name, start + 0.1, reveal - 0.15, {
      ...boxStyle(look, WHITE, INK),
      size: 'l',
      pos: 'middle',
      anim: 'slide',
      xf: { y: -0.1 },
      room: SAYING_ROOM,
    });
    // A draw gives both a point, and any place other than "b" or "draw" counts for the first name.
    // The starting rounds b, a, b, a, a run 0–1, 1–1, 1–2, 2–2, 3–2.
    if (isDraw || place !== 'b') score[0]++;
    if (isDraw || place === 'b') score[1]++;
    // What is left of the round after the reveal, less a short gap before the next.
    const rest = dur - reveal - 0.05;
    text(isDraw ? 'Draw 🤝' : `🏆 ${place === 'b' ? b : a}`, start + reveal, rest, {
      ...boxStyle(look, accentOf(look), look.accInk),
      size: 'l',
      pos: 'middle',
      anim: 'zoom',
      xf: { y: ANSWER_Y },
      room: ANSWER_ROOM,
    });
    scoreLine(start + reveal, rest, 'pop');
    cue('whoosh', start, 0.5);
    cue(isDraw ? 'ding' : 'success', start + reveal, 0.75);
  }
}

/**
 * Searches for the winner with the round first, then for the winner alone: "tiger size", then
 * "tiger". In a draw, rounds with an even index show the first name and odd ones the second, so
 * that both get seen.
 */
function queries({ title, name, place, i }: Asked): string[] {
  const [a, b] = versusNames(title);
  const winner = (place === 'b' || (place === 'draw' && i % 2 === 1) ? b : a).toLowerCase();
  return [`${winner} ${name.toLowerCase()}`, winner];
}

/**
 * Drawn from for surprises. "a" and "b" stand here twice and "draw" once, which makes draws rarer.
 */
const WINNERS = ['a', 'b', 'a', 'b', 'draw'];

export const VERSUS: ShortsFormat = {
  k: 'versus',
  name: 'Who would win?',
  blurb: 'Round by round with a running score',
  dur: 3.6,
  music: 'epic-v1',
  looks: ['bold', 'neon'],
  title: 'Lion vs Tiger',
  cta: 'Who wins? 👇',
  ctas: ['Who wins? 👇'],
  items: placed('Size, Roar, Swimming, Teamwork, Hairstyle', ['b', 'a', 'b', 'a', 'a']),
  limits: { min: 2, max: 7, step: 1 },
  nameLabel: 'Round',
  place: {
    label: 'Winner',
    choices: () => [
      ['a', 'First name wins'],
      ['b', 'Second name wins'],
      ['draw', 'Draw'],
    ],
    usual: 'a',
    // Falls back to "a", as layOut also does with a place it doesn't know.
    read: (given) => oneOf(given, ['a', 'b', 'draw'], 'a'),
  },
  // With the usual 3.6 seconds the winner shows after 1.98.
  answerAfter: (dur) => dur * 0.55,
  layOut,
  stillAt: 1.8,
  // The round is said first and the result apart from it. Rows count from 0, spoken rounds from 1.
  say({ title, name, place, i }) {
    const [a, b] = versusNames(title).map(speakable);
    const result = place === 'draw' ? "It's a draw!" : `${place === 'b' ? b : a} wins!`;
    return { a: `Round ${numberWord(i + 1)}: ${name}.`, b: result };
  },
  queries,
  rules: () => [
    '"X vs Y" with two things that could compete, never real people',
    'items are rounds named by a category of 1 to 3 words; place is "a" when the first in the title wins, "b" for the second, or "draw"; search shows the winner of the round',
  ],
  // Takes the first rounds of a drawn list, up to count, with their own winners and search words.
  // Without a list there is no idea.
  idea({ VS_ROUNDS }, { count, draw }) {
    const list = draw(VS_ROUNDS, ([title]) => title);
    const items = list?.[1].slice(0, count).map(([name, place, search]) => ({ name, place, search }));
    return list && { title: list[0], key: list[0], items: items! };
  },
  // Keeps the title and round names of one of the first five lists, but draws the winners anew;
  // search words are left out.
  surprise({ VS_ROUNDS }, count) {
    const [title, rounds] = pickRandom(VS_ROUNDS.slice(0, 5));
    return { title, items: rounds.slice(0, count).map(([name]) => ({ name, place: pickRandom(WINNERS) })) };
  },
};
