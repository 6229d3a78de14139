/** Things to guess from their pictures, and what things cost. */
import { noted } from './notation';

/**
 * The name in an item is the answer and its search finds the picture, so the two must be kept
 * together after readNoted has separated them. The category is a singular noun, as in 'country' or
 * 'dish'.
 */
export type GuessList = readonly [category: string, items: readonly string[]];

/**
 * Search words often describe something typical instead of repeating the answer: 'France|eiffel
 * tower' shows the tower and has France as its solution. Where the plain word finds the thing
 * itself, the bar is left out, so 'Chameleon' is searched as 'chameleon'. Within one list no two
 * items may share their search words, or one picture would have two answers; the tests compare the
 * searches for this. The same words may return in another list. Each of the eight categories has
 * 16 items.
 */
export const GUESS_LISTS: readonly GuessList[] = [
  [
    'country',
    noted(
      'Japan|mount fuji, France|eiffel tower, Egypt|pyramids giza, Italy|venice canal, Brazil|rio de janeiro, India|taj mahal, Greece|santorini, Australia|sydney opera house, Peru|machu picchu, China|great wall china, Netherlands|windmill tulips, Jordan|petra jordan, Kenya|kenya safari, Iceland|iceland geyser, Switzerland|matterhorn, Cambodia|angkor wat',
    ),
  ],
  [
    'animal',
    noted(
      'Zebra|zebra stripes, Giraffe|giraffe neck, Flamingo|flamingo feathers, Elephant|elephant trunk, Chameleon, Owl|owl eyes, Octopus|octopus tentacles, Peacock|peacock feathers, Hedgehog, Tiger|tiger fur, Crocodile|crocodile eye, Koala|koala tree, Sloth|sloth tree, Camel|camel desert, Seahorse, Llama',
    ),
  ],
  [
    'city',
    noted(
      'London|big ben, New York|times square, Paris|paris rooftops, Rome|colosseum, Dubai|burj khalifa, San Francisco|golden gate bridge, Venice|gondola, Sydney|sydney harbour, Berlin|brandenburg gate, Istanbul|hagia sophia, Barcelona|sagrada familia, Rio|christ the redeemer, Tokyo|shibuya crossing, Amsterdam|amsterdam canal, Prague|charles bridge, Singapore|marina bay sands',
    ),
  ],
  [
    'dish',
    noted(
      'Sushi, Paella, Tacos, Ramen, Pizza, Fondue|cheese fondue, Dim sum, Falafel, Lasagne|lasagna, Pancakes, Kebab|doner kebab, Curry|indian curry, Pretzel, Ceviche, Goulash, Croissant',
    ),
  ],
  [
    'sport',
    noted(
      'Curling|curling stone, Fencing|fencing sport, Surfing, Archery, Judo, Golf|golf ball, Rowing|rowing boat race, Polo|polo horse, Sumo|sumo wrestling, Bowling|bowling pins, Badminton, Climbing|climbing wall, Rugby, Cricket|cricket bat, Baseball, Ice hockey',
    ),
  ],
  [
    'fruit',
    noted(
      'Kiwi|kiwi slice, Dragon fruit, Pomegranate, Fig|fig fruit, Papaya, Lychee, Coconut, Starfruit|carambola, Passion fruit, Watermelon|watermelon slice, Avocado, Grapefruit, Blueberry|blueberries, Pineapple, Persimmon, Cherry|cherries',
    ),
  ],
  [
    'job',
    noted(
      'Pilot|airplane cockpit, Baker|baker dough, Beekeeper, Barber, Welder, Dentist, Astronaut, Fisherman, Tailor|sewing machine tailor, Potter|pottery wheel, Florist|florist flowers, Judge|judge gavel, Surgeon, Shepherd|shepherd sheep, Lifeguard, Conductor|orchestra conductor',
    ),
  ],
  [
    'instrument',
    noted(
      'Harp, Saxophone, Accordion, Violin|violin strings, Trumpet, Piano|piano keys, Bagpipes, Cello, Banjo, Drums|drum kit, Flute, Ukulele, Xylophone, Tuba, Harmonica, Triangle|triangle instrument',
    ),
  ],
];

/**
 * The price is text ready to be shown, with the euro sign, a comma between thousands and a point
 * before cents. It cannot be used as a number as it stands: Number('€1,500') is NaN, and compared
 * as text '€1,500' comes before '€1.20', because a comma sorts before a point. Comparing two
 * prices means removing the sign and the commas first.
 */
export type PricedThing = readonly [name: string, price: string, search: string];

/**
 * Quantities belong to the name, since the price holds for just that amount: 'Saffron, 1 kilo'
 * costs '€6,000' and 'White truffle, 100 g' costs '€400'. Such names contain a comma and a space,
 * which separate fields keep whole where noted would cut them. Cheap and expensive things are
 * mixed, so the position says nothing about the price. The tests expect exactly 48 entries.
 */
export const PRICE_LIST: readonly PricedThing[] = [
  ['Espresso in Rome', '€1.20', 'espresso cup'],
  ['Wedding dress', '€1,500', 'wedding dress'],
  ['Grand piano', '€85,000', 'grand piano'],
  ['Rubber duck', '€3.50', 'rubber duck'],
  ['Hot air balloon', '€35,000', 'hot air balloon'],
  ['Saffron, 1 kilo', '€6,000', 'saffron'],
  ['Skateboard', '€70', 'skateboard'],
  ['Electric scooter', '€450', 'electric scooter'],
  ['White truffle, 100 g', '€400', 'truffle mushroom'],
  ['Garden gnome', '€19', 'garden gnome'],
  ['Racing bike', '€2,800', 'road bike'],
  ['Cinema popcorn', '€6.50', 'popcorn'],
  ['Sailing yacht', '€180,000', 'sailing yacht'],
  ['Drone with camera', '€760', 'drone flying'],
  ['Street food taco', '€2.50', 'taco'],
  ['Violin for beginners', '€150', 'violin'],
  ['Robot vacuum', '€299', 'robot vacuum'],
  ['Bunch of red roses', '€35', 'red roses'],
  ['Ski pass for a day', '€65', 'ski lift'],
  ['Helicopter', '€450,000', 'helicopter'],
  ['Christmas tree', '€45', 'christmas tree'],
  ['Telescope', '€320', 'telescope'],
  ['Saddle for a horse', '€900', 'horse saddle'],
  ['Sushi for two', '€48', 'sushi platter'],
  ['Mechanical keyboard', '€110', 'mechanical keyboard'],
  ['Leather sofa', '€2,200', 'leather sofa'],
  ['Tractor', '€75,000', 'tractor'],
  ['Bubble tea', '€5.50', 'bubble tea'],
  ['Surfboard', '€480', 'surfboard'],
  ['Haircut in a barber shop', '€28', 'barber haircut'],
  ['Camper van', '€65,000', 'camper van'],
  ['Wheel of Parmesan', '€700', 'parmesan wheel'],
  ['Acoustic guitar', '€250', 'acoustic guitar'],
  ['Bonsai tree', '€60', 'bonsai'],
  ['Pinball machine', '€7,500', 'pinball machine'],
  ['Pair of hiking boots', '€160', 'hiking boots'],
  ['Three-tier cake', '€380', 'wedding cake'],
  ['Kayak', '€550', 'kayak'],
  ['Vinyl record', '€27', 'vinyl record'],
  ['Hot tub', '€5,900', 'hot tub'],
  ['Umbrella', '€15', 'umbrella rain'],
  ['Drum kit', '€650', 'drum kit'],
  ['Jar of honey', '€7.50', 'honey jar'],
  ['Snow globe', '€12', 'snow globe'],
  ['Digital camera', '€1,100', 'digital camera'],
  ['Tent for four', '€240', 'camping tent'],
  ['Fresh baguette', '€1.30', 'baguette'],
  ['Diamond ring', '€3,900', 'diamond ring'],
];
