/** Facts, one for each clip. */
import type { Drawing, Ideas, ShortsFormat } from '../format';
import { pickRandom, shuffled } from '../random';
import { numberWord, spokenSentence } from '../speakable';
import { accentOf, boxStyle, COUNTER_Y, WHITE } from '../texts';
import { keyWords } from '../words';

/**
 * Times are in seconds on the whole video's timeline, so what is placed within a clip is counted
 * from the row's `start`. The number stays for the full clip.
 */
function layOut({ look, rows, text, cue }: Drawing): void {
  for (const { i, name, start, dur } of rows) {
    text(`#${i + 1}`, start, dur, {
      ...boxStyle(look, accentOf(look), look.accInk),
      size: 'l',
      align: 'left',
      anim: 'slide',
      xf: { y: COUNTER_Y },
    });
    // The fact comes a moment after its number and leaves just before the cut: in a clip of 3.8
    // seconds it shows from 0.25 to 3.75. `dur` must stay above 0.3, or no time is left for it.
    text(name, start + 0.25, dur - 0.3, {
      ...boxStyle(look, 'rgba(12,14,18,0.85)', WHITE),
      font: 'g:Poppins',
      weight: 700,
      size: 's',
      pos: 'bottom',
      anim: 'rise',
      xf: { y: -0.14 },
      room: { top: 0.3, bottom: 0.65, hold: 'bottom' },
    });
    cue('whoosh', start, 0.55);
  }
}

type Subject = Ideas['FACT_LISTS'][number];
/**
 * Serves both as the key of a drawn list and as the end of its title, so new wording here changes
 * the keys too.
 */
const keyOf = ([subject]: Subject) => `facts about ${subject}`;

/**
 * The title counts what was really taken: asked for 5 from a list of 4, it says "4 facts about …".
 * `readNoted` is taken out of the bank and handed to `map`, so it can't depend on `this`.
 */
function someOf(list: Subject, count: number, { readNoted }: Ideas) {
  const items = shuffled(list[1]).slice(0, count).map(readNoted);
  return { title: `${items.length} ${keyOf(list)}`, items };
}

export const FACTS: ShortsFormat = {
  k: 'facts',
  name: 'Facts you didn’t know',
  blurb: 'One numbered fact per clip',
  dur: 3.8,
  music: 'ambient-v2',
  looks: ['classic', 'clean'],
  title: '5 facts about space',
  cta: 'Follow for part 2',
  ctas: ['Follow for part 2', 'Which one surprised you? 👇', 'Did you know these? 👇'],
  items: [
    { name: 'A day on Venus is longer than its year', q: 'venus planet' },
    { name: 'Sunsets on Mars are blue', q: 'mars surface' },
    { name: 'Footprints on the Moon can last millions of years', q: 'moon surface' },
    { name: 'Astronauts grow taller in space', q: 'astronaut' },
    { name: 'Jupiter has a storm wider than the Earth', q: 'jupiter' },
  ],
  limits: { min: 2, max: 10, step: 1 },
  nameLabel: 'Fact',
  isLong: true,
  layOut,
  say: ({ name, i }) => ({ a: `Number ${numberWord(i + 1)}. ${spokenSentence(name)}` }),
  queries: ({ name, topic }) => [keyWords(name), topic],
  rules: (count) => [
    `"${count} facts about …" with the topic`,
    'name is one true, surprising fact of at most 14 words that can be checked',
  ],
  // When `draw` finds no list, its empty result is passed on and no idea is made.
  idea(ideas, { count, draw }) {
    const list = draw(ideas.FACT_LISTS, keyOf);
    return list && { ...someOf(list, count, ideas), key: keyOf(list) };
  },
  // Picks among the first four lists, so the order of the bank matters: a list put in front
  // becomes a possible surprise.
  surprise: (ideas, count) => someOf(pickRandom(ideas.FACT_LISTS.slice(0, 4)), count, ideas),
};
