/** True things that few people know, each short enough to be read while its clip shows. */

export type FactList = readonly [subject: string, facts: readonly string[]];

/**
 * Facts are written as separate strings, not through noted, because some contain a comma and a
 * space: 'Babies have about 300 bones, adults 206|baby feet' would be cut in two. Each needs its
 * bar, since the fallback would search for the whole sentence in small letters, and the tests
 * accept at most 40 characters there and no signs such as the '%' in '99.8%'. The part before the
 * bar may have up to 90 characters, more than the 40 for names in other lists. The tests expect
 * eight subjects with seven facts each, so adding one means changing that number too.
 */
export const FACT_LISTS: readonly FactList[] = [
  [
    'space',
    [
      'A day on Venus is longer than its year|venus planet',
      'Sunsets on Mars are blue|mars surface',
      'The Sun holds 99.8% of the solar system’s mass|sun surface',
      'Footprints on the Moon can last millions of years|moon footprint',
      'Saturn would float in a big enough bath|saturn rings',
      'Astronauts grow taller in space|astronaut',
      'Jupiter has a storm wider than the Earth|jupiter storm',
    ],
  ],
  [
    'the ocean',
    [
      'An octopus has three hearts|octopus',
      'About half of our oxygen comes from the sea|ocean waves',
      'The longest mountain range lies under water|underwater mountain',
      'Sea otters hold hands while they sleep|sea otters',
      'A blue whale’s heart is as heavy as a big motorbike|blue whale',
      'Some jellyfish can become young again|jellyfish',
      'There are lakes at the bottom of the sea|deep sea',
    ],
  ],
  [
    'animals',
    [
      'Wombats make cube-shaped poo|wombat',
      'Flamingos are born grey|flamingo chick',
      'Cows have best friends|cows field',
      'A hummingbird can fly backwards|hummingbird',
      'Sloths can hold their breath for 40 minutes|sloth',
      'Penguins give each other pebbles|penguin pebbles',
      'Every zebra has its own stripes|zebra stripes',
    ],
  ],
  [
    'your body',
    [
      'You get a whole new skin about once a month|skin hand',
      'You are taller in the morning|morning stretch',
      'Weight for weight, bone is stronger than steel|skeleton bones',
      'Babies have about 300 bones, adults 206|baby feet',
      'Your brain runs on the power of a small bulb|light bulb',
      'You blink about 15 times a minute|eye blinking',
      'Fingernails grow faster than toenails|fingernails',
    ],
  ],
  [
    'food',
    [
      'Honey can last for thousands of years|honey jar',
      'Bananas are berries, strawberries aren’t|bananas strawberries',
      'Carrots were once purple|purple carrots',
      'Apples float because they are a quarter air|apples water',
      'Ketchup was once sold as medicine|ketchup',
      'Pineapples take two years to grow|pineapple plant',
      'White chocolate has no cocoa solids|white chocolate',
    ],
  ],
  [
    'history',
    [
      'Cleopatra lived closer to the Moon landing than to the pyramids|pyramids giza',
      'Oxford University is older than the Aztec Empire|oxford university',
      'The shortest war lasted about 40 minutes|old cannon',
      'Vikings took a bath every Saturday|viking',
      'Romans used ash to whiten their teeth|roman statue',
      'The Eiffel Tower was meant to stand for 20 years|eiffel tower',
      'People were once paid to wake others by tapping on windows|old window',
    ],
  ],
  [
    'cats',
    [
      'Cats can’t taste sweet things|cat eating',
      'Every cat’s nose has its own pattern|cat nose',
      'Cats sleep for up to 16 hours a day|cat sleeping',
      'A group of cats is called a clowder|cats group',
      'Cats have 32 muscles in each ear|cat ears',
      'Most ginger cats are male|ginger cat',
      'Adult cats meow mostly at people|cat meowing',
    ],
  ],
  [
    'the Earth',
    [
      'Lightning is hotter than the Sun’s surface|lightning storm',
      'Antarctica is the largest desert|antarctica ice',
      'Russia has eleven time zones|world clocks',
      'Canada has more lakes than any other country|canada lake',
      'The Sahara was once green|sahara desert',
      'The highest waterfall lies under water|underwater waterfall',
      'Mount Everest still grows a little every year|mount everest',
    ],
  ],
];
