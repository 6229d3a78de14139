/** Things from easiest to hardest, in that order. */
import { noted } from './notation';

/**
 * The title is a finished heading, unlike the bare subject or category that the fact and guessing
 * lists start with. The items still have their bars and need readNoted before they are shown. The
 * tests reach them by position 1, so the order of the tuple matters, not its labels.
 */
export type EasyHardList = readonly [title: string, items: readonly string[]];

/**
 * The position of an item is its rank: noted keeps the order of the text, so index 0 is the
 * easiest and index 6 the hardest, and sorting or shuffling would lose the meaning.
 * 'Walking|walking park, Bowling' becomes two items, and Bowling, having no bar, is searched as
 * 'bowling'. A name cannot contain a comma followed by a space, as it would be cut there. The
 * tests expect ten lists of seven.
 */
export const EASY_HARD_LISTS: readonly EasyHardList[] = [
  [
    'Sports from easiest to hardest',
    noted(
      'Walking|walking park, Bowling, Table tennis, Swimming|swimming race, Tennis|tennis player, Ice hockey, Gymnastics',
    ),
  ],
  [
    'Instruments from easiest to learn to hardest',
    noted('Triangle|triangle instrument, Ukulele, Drums, Guitar, Piano, French horn, Violin'),
  ],
  [
    'Languages from easiest to hardest for English speakers',
    noted(
      'Dutch|amsterdam canal, Spanish|spain plaza, French|paris street, German|berlin city, Russian|moscow red square, Arabic|marrakesh market, Mandarin|shanghai street',
    ),
  ],
  [
    'Dishes from easiest to hardest',
    noted('Toast|toast bread, Fried egg, Pasta, Omelette, Risotto, Croissants, Macarons'),
  ],
  [
    'Pets from easiest to hardest',
    noted('Goldfish, Hamster, Cat|cat sofa, Rabbit, Puppy, Parrot, Horse|horse stable'),
  ],
  [
    'Dances from easiest to hardest',
    noted(
      'Line dance|line dancing, Disco|disco dancing, Waltz|waltz couple, Salsa|salsa dancing, Tango|tango couple, Breakdance|breakdancer, Ballet|ballet dancer',
    ),
  ],
  [
    'Yoga poses from easiest to hardest',
    noted(
      'Child’s pose|child pose yoga, Downward dog|downward dog yoga, Tree pose|tree pose yoga, Warrior|warrior pose yoga, Crow pose|crow pose yoga, Headstand|headstand yoga, Handstand|handstand',
    ),
  ],
  [
    'Jobs from easiest to hardest',
    noted(
      'Dog walker|dog walking, Barista, Gardener, Teacher|teacher classroom, Chef|chef kitchen, Firefighter, Surgeon',
    ),
  ],
  [
    'Tricks from easiest to hardest',
    noted(
      'Coin flip|coin toss, Card shuffle|shuffling cards, Yo-yo|yoyo, Hula hoop, Juggling, Unicycle, Backflip',
    ),
  ],
  [
    'Things to draw from easiest to hardest',
    noted(
      'Sun|drawing sun, Tree|tree sketch, House|house sketch, Cat|cat drawing, Bicycle|bicycle, Hands|hand sketch, Faces|portrait drawing',
    ),
  ],
];
