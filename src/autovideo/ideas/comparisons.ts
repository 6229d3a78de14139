/** Titles for two pictures side by side in time, each with what both of them show. */

export const EXPECT_REAL_LIST: readonly string[] = [
  'My first time baking|cake',
  'Cutting my own hair|haircut',
  'Assembling furniture|furniture',
  'My morning routine|morning',
  'Cooking a fancy dinner|dinner',
  'Walking my dog|dog',
  'Learning to ski|skiing',
  'A relaxing camping trip|camping',
  'Doing yoga at home|yoga',
  'Painting my room|painting',
  'Studying all night|studying',
  'A day at the beach|beach',
  'Growing my own vegetables|garden',
  'Taking a family photo|family',
  'Packing for a trip|suitcase',
];

/**
 * Each title is its own string because it contains a comma and a space, the very mark at which
 * noted splits: 'Phones, then and now|phone' would fall into two items. The entries are exported
 * with their bar, so a user has to run readNoted to get the title 'Phones, then and now' and the
 * search 'phone'.
 */
export const THEN_NOW_LIST: readonly string[] = [
  'Phones, then and now|phone',
  'Cars, then and now|car',
  'Televisions, then and now|television',
  'Computers, then and now|computer',
  'Kitchens, then and now|kitchen',
  'Cameras, then and now|camera',
  'Trains, then and now|train',
  'Games consoles, then and now|console',
  'Bicycles, then and now|bicycle',
  'Classrooms, then and now|classroom',
  'Headphones, then and now|headphones',
  'Planes, then and now|airplane',
];

/**
 * The part behind the bar keeps the number of days out of the search: without it readNoted would
 * search for '100 days of guitar' instead of 'guitar'. As in the other lists here, the bar is
 * still in the exported text, and the tests expect exactly 12 entries.
 */
export const DAY100_LIST: readonly string[] = [
  '100 days of guitar|guitar',
  '100 days of drawing|drawing',
  '100 days of running|running',
  '100 days of piano|piano',
  '100 days of skateboarding|skateboard',
  '100 days of yoga|yoga',
  '100 days of baking|baking',
  '100 days of boxing|boxing',
  '100 days of dancing|dance',
  '100 days of photography|photographer',
  '100 days of surfing|surfing',
  '100 days of juggling|juggling',
];
