/** A tier list: what drops into a tier joins what is there. */
import type { TemplateText } from '../../templates/record';
import { type Drawing, oneOf, placed, type ShortsFormat } from '../format';
import { pickRandom } from '../random';
import { boxStyle, COUNTER_Y, INK, lineRoom, lineStep, secondsUntil } from '../texts';
import { ofTopics } from './of-topics';

/**
 * The order of the keys counts: it sets the rows from top to bottom, the choices, and the lines of
 * the card.
 */
const TIER_COLORS = { S: '#ff5a5f', A: '#ff9f43', B: '#ffd23f', C: '#7bd389', D: '#5aa9ff' } as const;
const TIERS = Object.keys(TIER_COLORS);
/** Most things are good. */
const DRAWN = ['S', 'A', 'A', 'B', 'B', 'C', 'D'];

/** Boxes around the letters, with a little between them. */
const STEP = 1.45;

/**
 * Letters stay for the whole video. The names of a tier are one text, and each new name replaces
 * it with a longer one.
 */
function layOut({ look, total, rows, text, cue }: Drawing): void {
  const step = STEP * lineStep('m');
  const tiers = Object.entries(TIER_COLORS).map(([letter, color], i) => {
    const y = COUNTER_Y + i * step;
    text(letter, 0, total, {
      ...boxStyle(look, color, INK),
      font: 'g:Montserrat',
      weight: 900,
      align: 'left',
      anim: 'fade',
      xf: { y },
    });
    // Kept for each tier while rows are added: the names so far, and the text that shows them now.
    return { letter, y, names: [] as string[], shown: null as TemplateText | null };
  });
  for (const { name, place, start } of rows) {
    // A place that matches no tier lands in the first one, S.
    const tier = tiers.find(({ letter }) => letter === place) ?? tiers[0]!;
    const since = start + 0.2;
    tier.names.push(name);
    // Ends the old text where the new one starts, or both would be drawn over each other. This
    // works because text() returns the very object that was put into the layout. With rows of 2
    // seconds, "Pancakes" shows from 0.2 and gives way to "Pancakes · Waffles" at 10.2.
    if (tier.shown) tier.shown.dur = secondsUntil(since, tier.shown.start);
    const middle = tier.y + lineStep('m') / 2;
    // The animation is chosen before tier.shown is set anew, so only the first name of a tier
    // pops; later ones fade in.
    tier.shown = text(tier.names.join(' · '), since, total - since, {
      size: 's',
      align: 'left',
      anim: tier.shown ? 'fade' : 'pop',
      xf: { x: 0.14, y: middle - lineStep('s') / 2 },
      room: lineRoom(middle, step),
    });
    // S and D have sounds of their own, the tiers between them share "pop".
    cue({ S: 'sparkle', D: 'bonk' }[tier.letter] ?? 'pop', since, 0.7);
  }
}

export const TIER_LIST: ShortsFormat = {
  k: 'tier',
  name: 'Tier list',
  blurb: 'S to D tiers, each clip drops into its row',
  dur: 2,
  music: 'chip-v3',
  looks: ['classic', 'clean'],
  title: 'Tier list: breakfast foods',
  cta: 'What would you move? 👇',
  ctas: ['What would you move? 👇', 'Agree with my S tier? 👇'],
  items: placed('Pancakes, Porridge, Croissants, Bacon, Cereal, Waffles, Fried eggs, Toast', [
    'S',
    'C',
    'A',
    'A',
    'D',
    'S',
    'B',
    'C',
  ]),
  limits: { min: 3, max: 12, step: 1 },
  place: {
    label: 'Tier',
    choices: () => TIERS.map((tier) => [tier, `${tier} tier`] as const),
    usual: 'B',
    // Offers the tiers as the accepted values, with B to fall back on.
    read: (given) => oneOf(given, TIERS, 'B'),
  },
  layOut,
  stillAt: 'end',
  cardLines: TIERS,
  // Tier and name are said in one go, as the name shows up in its tier at once, without a later
  // reveal.
  say: ({ name, place }) => ({ a: `${name}… ${place} tier.` }),
  rules: () => ['"Tier list: …"', 'place is one of S, A, B, C, D, spread like a real opinion'],
  ...ofTopics(
    (_, topic) => `Tier list: ${topic}`,
    (count) => Array.from({ length: count }, () => pickRandom(DRAWN)),
  ),
};
