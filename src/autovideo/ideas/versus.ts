/** Two that could compete, and who wins at what. */

export type Round = readonly [quality: string, winner: 'a' | 'b' | 'draw', search: string];
/**
 * The title has the form "A vs B", and the winners in its rounds go by that order: 'a' is the side
 * named first, 'b' the one named second. In 'Lion vs Tiger' the round 'Size' has 'b', so it goes
 * to the tiger. The type can't check this link, so turning a title round means swapping 'a' and
 * 'b' in all its rounds as well.
 */
export type MatchUp = readonly [title: string, rounds: readonly Round[]];

/**
 * Each match-up has seven rounds, and after six of them both sides have three wins, so the seventh
 * settles it. 'Robot vs Human' goes a, b, a, b, a, b and then 'a' for chess, which makes 4 to 3,
 * while 'Lion vs Tiger' ends 3 to 3 because its last round is a draw. A draw stands nowhere but in
 * last place. Whoever changes a winner or adds a round has to count again, or the match is decided
 * too early. In a round with a winner, the search words are about the winning side; in a draw they
 * may fit one side, both or neither.
 */
export const VS_ROUNDS: readonly MatchUp[] = [
  [
    'Lion vs Tiger',
    [
      ['Size', 'b', 'tiger walking'],
      ['Roar', 'a', 'lion roaring'],
      ['Swimming', 'b', 'tiger water'],
      ['Teamwork', 'a', 'lion pride'],
      ['Hairstyle', 'a', 'lion mane'],
      ['Stealth', 'b', 'tiger grass'],
      ['Naps', 'draw', 'lion sleeping'],
    ],
  ],
  [
    'Cats vs Dogs',
    [
      ['Cuddles', 'b', 'dog hug'],
      ['Jumping', 'a', 'cat jumping'],
      ['Loyalty', 'b', 'dog waiting'],
      ['Cleanliness', 'a', 'cat licking'],
      ['Tricks', 'b', 'dog trick'],
      ['Quiet nights', 'a', 'cat sleeping'],
      ['Cute babies', 'draw', 'kitten puppy'],
    ],
  ],
  [
    'Pizza vs Burger',
    [
      ['Sharing', 'a', 'pizza friends'],
      ['Eating on the go', 'b', 'eating burger'],
      ['Cold the next day', 'a', 'pizza slice'],
      ['Juiciness', 'b', 'cheeseburger'],
      ['Choice of toppings', 'a', 'pizza toppings'],
      ['Best side dish', 'b', 'burger fries'],
      ['Late at night', 'draw', 'street food night'],
    ],
  ],
  [
    'Summer vs Winter',
    [
      ['Long days', 'a', 'summer sunset'],
      ['Cosy evenings', 'b', 'fireplace'],
      ['Swimming', 'a', 'people swimming lake'],
      ['Holidays', 'b', 'christmas tree'],
      ['Food', 'a', 'barbecue'],
      ['Sleeping well', 'b', 'snow window bedroom'],
      ['Photos', 'draw', 'photographer landscape'],
    ],
  ],
  [
    'Shark vs Crocodile',
    [
      ['Speed in water', 'a', 'shark swimming'],
      ['Bite', 'b', 'crocodile teeth'],
      ['Sense of smell', 'a', 'shark close up'],
      ['On land', 'b', 'crocodile river bank'],
      ['Number of teeth', 'a', 'shark teeth'],
      ['Patience', 'b', 'crocodile water'],
      ['Scary smile', 'draw', 'crocodile mouth'],
    ],
  ],
  [
    'Beach vs Mountains',
    [
      ['Sunsets', 'a', 'beach sunset'],
      ['Fresh air', 'b', 'mountain hiker'],
      ['Doing nothing', 'a', 'beach hammock'],
      ['Views', 'b', 'mountain view'],
      ['Ice cream', 'a', 'beach ice cream'],
      ['Adventures', 'b', 'mountain climbing'],
      ['Sore legs', 'draw', 'hiking boots'],
    ],
  ],
  [
    'Robot vs Human',
    [
      ['Maths', 'a', 'robot'],
      ['Jokes', 'b', 'people laughing'],
      ['Never tired', 'a', 'robot arm factory'],
      ['Dancing', 'b', 'dancer'],
      ['Lifting things', 'a', 'industrial robot'],
      ['Hugs', 'b', 'people hugging'],
      ['Chess', 'a', 'robot chess'],
    ],
  ],
  [
    'Bicycle vs Car',
    [
      ['Price', 'a', 'bicycle street'],
      ['Long trips', 'b', 'car highway'],
      ['Parking', 'a', 'bicycle parking'],
      ['Rainy days', 'b', 'car rain'],
      ['Staying fit', 'a', 'cyclist'],
      ['Carrying a sofa', 'b', 'car trunk'],
      ['Rush hour', 'a', 'bicycle lane'],
    ],
  ],
  [
    'Coffee vs Tea',
    [
      ['Waking up', 'a', 'morning coffee'],
      ['Calming down', 'b', 'cup of tea'],
      ['Smell', 'a', 'coffee beans'],
      ['Kinds to choose from', 'b', 'tea leaves'],
      ['With cake', 'a', 'coffee cake'],
      ['When you are ill', 'b', 'tea lemon'],
      ['On a rainy day', 'draw', 'hot drink window rain'],
    ],
  ],
  [
    'Hare vs Tortoise',
    [
      ['Speed', 'a', 'hare running'],
      ['Long life', 'b', 'tortoise'],
      ['Jumping', 'a', 'hare jumping'],
      ['Armour', 'b', 'tortoise shell'],
      ['Ears', 'a', 'hare ears'],
      ['Staying calm', 'b', 'tortoise eating'],
      ['The famous race', 'b', 'tortoise walking'],
    ],
  ],
];
