/** Two things to choose between. */
import { readNoted } from './notation';

/**
 * Both halves are plain text, and the type does not say which notation they use: in
 * WOULD_YOU_RATHER each half still carries its search words behind a bar, while the two exported
 * lists of pairs hold just what is read.
 */
type Pair = readonly [string, string];

/**
 * The one source for WYR_PAIRS and WYR_SEARCH, so an edit here reaches both and they cannot drift
 * apart. 'Live on Mars|mars surface' gives the name 'Live on Mars' to the pairs and the entry
 * 'live on mars' with 'mars surface' to the search table. The choices must stay distinct even in
 * small letters, since they become keys there and a later one would replace an earlier one.
 */
const WOULD_YOU_RATHER: readonly Pair[] = [
  ['Live on Mars|mars surface', 'Live under the sea|underwater coral'],
  ['Fly like a bird|eagle flying', 'Swim like a fish|tropical fish'],
  ['Have a pet dragon|dragon statue', 'Have a pet penguin|penguin'],
  ['Always be too hot|desert sun', 'Always be too cold|frozen face winter'],
  ['Never eat pizza again|pizza', 'Never eat chocolate again|chocolate'],
  ['See the future|crystal ball', 'Change the past|old photographs'],
  ['Live in a castle|castle', 'Live in a tree house|tree house'],
  ['Talk to cats|cat face', 'Talk to dogs|dog face'],
  ['Lose your phone|smartphone', 'Lose your keys|house keys'],
  ['Eat only breakfast|breakfast table', 'Eat only dinner|dinner table'],
  ['Be a famous singer|singer stage', 'Be a famous chef|chef kitchen'],
  ['Have a private jet|private jet', 'Have a private island|tropical island'],
  ['Explore a jungle|jungle', 'Explore a cave|cave'],
  ['Camp in the snow|tent snow', 'Camp in the desert|desert camp'],
  ['Be invisible|empty chair', 'Be super fast|running sprinter'],
  ['Live without music|headphones', 'Live without films|cinema screen'],
  ['Meet a dinosaur|dinosaur', 'Meet an alien|ufo'],
  ['Have summer all year|summer beach', 'Have winter all year|snowy forest'],
  ['Travel by train forever|train landscape', 'Travel by boat forever|sailing boat'],
  ['Get up at 5 every day|sunrise alarm clock', 'Go to bed at 7 every day|sleeping bed'],
];

/**
 * Keeps the order of the pairs and of the two sides but drops the search words, so a reader of
 * this list gets clean text and has to look the clip up in WYR_SEARCH.
 */
export const WYR_PAIRS: readonly Pair[] = WOULD_YOU_RATHER.map(([a, b]) => [
  readNoted(a).name,
  readNoted(b).name,
]);

/** By the choice in small letters. */
export const WYR_SEARCH: Readonly<Record<string, string>> = Object.fromEntries(
  WOULD_YOU_RATHER.flat().map((choice) => {
    // A choice without a bar would still get an entry, because readNoted then falls back to the
    // name in small letters.
    const { name, search } = readNoted(choice);
    // Just the key is put in small letters, so a lookup has to do the same with the name: 'Camp in
    // the snow' is found under 'camp in the snow' and gives 'tent snow'.
    return [name.toLowerCase(), search];
  }),
);

/**
 * These words have no bar and do not pass through readNoted here, so a bar would stay visible in
 * the text. Search words stand apart in THIS_THAT_SEARCH, keyed in small letters and given for
 * some words: 'Tea' has 'cup of tea' under 'tea', while 'Coffee' has no entry. Whoever renames a
 * word that has an entry must rename its key too.
 */
export const THIS_THAT_PAIRS: readonly Pair[] = [
  ['Coffee', 'Tea'],
  ['Beach', 'Mountains'],
  ['Cats', 'Dogs'],
  ['Pizza', 'Burgers'],
  ['Summer', 'Winter'],
  ['Sweet', 'Salty'],
  ['Morning', 'Night'],
  ['Books', 'Films'],
  ['City', 'Countryside'],
  ['Train', 'Plane'],
  ['Pancakes', 'Waffles'],
  ['Sunrise', 'Sunset'],
  ['Football', 'Basketball'],
  ['Sneakers', 'Boots'],
  ['Tacos', 'Sushi'],
  ['Call', 'Text'],
  ['Tent', 'Hotel'],
  ['Guitar', 'Piano'],
  ['Apples', 'Oranges'],
  ['Rain', 'Snow'],
  ['Cake', 'Ice cream'],
  ['Pool', 'Sea'],
  ['Bicycle', 'Skateboard'],
  ['Roses', 'Sunflowers'],
];

/** Where the word alone would find something else. */
export const THIS_THAT_SEARCH: Readonly<Record<string, string>> = {
  tea: 'cup of tea',
  sweet: 'candy',
  salty: 'potato chips',
  morning: 'morning coffee window',
  night: 'night city',
  films: 'cinema',
  football: 'soccer',
  call: 'phone call',
  text: 'texting phone',
  train: 'train landscape',
  plane: 'airplane',
  pool: 'swimming pool',
};
