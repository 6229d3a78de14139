/** What people do, and what that says about them. Half of each list is good. */

export type FlagStatement = readonly [text: string, flag: 'red' | 'green', search: string];
/**
 * The situation names the list, and the scene is a broader word for its setting, such as 'couple'
 * for 'dating'. The statements keep text, flag and search as separate fields, so readNoted is not
 * needed for them, and each must state its search words because there is no fallback to the text.
 */
export type FlagList = readonly [situation: string, scene: string, statements: readonly FlagStatement[]];

/**
 * In each list red and green take turns, beginning with red, so an even index is red and an odd
 * one green. Statements should be added or removed in twos, one of each colour: the tests compare
 * the number of reds with half the length, and an odd length such as 7 would ask for 3.5 and fail.
 * They also fix the lengths at 10, 8, 8, 8, 8 and 6, in this order. Commas are harmless here, as
 * in 'Replies to all, always', because nothing splits these texts.
 */
export const FLAG_LISTS: readonly FlagList[] = [
  [
    'dating',
    'couple',
    [
      ['Is rude to the waiter', 'red', 'restaurant waiter'],
      ['Remembers your coffee order', 'green', 'coffee couple'],
      ['Talks only about their ex', 'red', 'couple argument'],
      ['Texts when they get home', 'green', 'texting phone'],
      ['Is always an hour late', 'red', 'wrist watch'],
      ['Laughs at your worst jokes', 'green', 'couple laughing'],
      ['Reads your messages', 'red', 'phone screen hand'],
      ['Gets on with your dog', 'green', 'couple dog'],
      ['Never says sorry', 'red', 'arms crossed'],
      ['Cooks when you are ill', 'green', 'soup bowl'],
    ],
  ],
  [
    'roommates',
    'shared flat',
    [
      ['Eats your leftovers', 'red', 'fridge food'],
      ['Waters your plants', 'green', 'watering plants'],
      ['Plays drums at midnight', 'red', 'drums'],
      ['Replaces the toilet paper', 'green', 'toilet paper'],
      ['Leaves dishes for a week', 'red', 'dirty dishes'],
      ['Bakes on Sundays', 'green', 'baking cookies'],
      ['“Borrows” your clothes', 'red', 'clothes wardrobe'],
      ['Pays rent on time', 'green', 'counting money'],
    ],
  ],
  [
    'at work',
    'office',
    [
      ['Emails at midnight', 'red', 'night laptop'],
      ['Brings cake on Mondays', 'green', 'cake office'],
      ['Microwaves fish', 'red', 'microwave'],
      ['Shares the credit', 'green', 'team high five'],
      ['Calls a meeting about meetings', 'red', 'office meeting'],
      ['Says thank you', 'green', 'handshake office'],
      ['Replies to all, always', 'red', 'laptop email'],
      ['Helps on your first day', 'green', 'colleagues laptop'],
    ],
  ],
  [
    'friends',
    'people',
    [
      ['Only calls for favours', 'red', 'phone call'],
      ['Remembers your birthday', 'green', 'birthday cake'],
      ['Cancels at the last minute', 'red', 'waiting bench alone'],
      ['Helps you move house', 'green', 'moving boxes'],
      ['Tells everybody your secrets', 'red', 'whispering ear'],
      ['Is happy when you win', 'green', 'friends celebrating'],
      ['Never pays you back', 'red', 'empty wallet'],
      ['Saves you a seat', 'green', 'cinema seats'],
    ],
  ],
  [
    'first dates',
    'restaurant',
    [
      ['Scrolls through the whole dinner', 'red', 'phone restaurant'],
      ['Asks you questions, too', 'green', 'couple talking cafe'],
      ['Brings their mum', 'red', 'mother son'],
      ['Walks you to the station', 'green', 'couple walking night'],
      ['Orders for you', 'red', 'restaurant menu'],
      ['Shares the dessert', 'green', 'sharing dessert'],
      ['Forgets your name', 'red', 'confused man'],
      ['Plans a second date', 'green', 'couple picnic'],
    ],
  ],
  [
    'on holiday',
    'travel',
    [
      ['Packs five minutes before', 'red', 'messy suitcase'],
      ['Carries the heavy bag', 'green', 'travel backpack'],
      ['Reserves sunbeds at 6 am', 'red', 'sunbeds pool'],
      ['Learns to say thank you', 'green', 'local market smile'],
      ['Claps when the plane lands', 'red', 'airplane cabin'],
      ['Finds the best bakery', 'green', 'bakery bread'],
    ],
  ],
];
