/** The products that a design can be put on. The lines are drawn on a grid of 24. */
export const MOCKUP_KINDS = [
  ['phone', 'Phone', 'M8.5 2.5h7a2 2 0 0 1 2 2v15a2 2 0 0 1-2 2h-7a2 2 0 0 1-2-2v-15a2 2 0 0 1 2-2zM10.5 5h3'],
  [
    'laptop',
    'Laptop',
    'M5.5 5h13a1 1 0 0 1 1 1v10h-15V6a1 1 0 0 1 1-1zM2 16h20v1a2 2 0 0 1-2 2H4a2 2 0 0 1-2-2z',
  ],
  ['poster', 'Poster on a wall', 'M6 5h12v16H6zM12 2v3M9 16l3-4 3 4z'],
  ['frame', 'Framed print', 'M3 3h18v18H3zM7 7h10v10H7z'],
  ['shirt', 'T-shirt', 'M8.5 3 3 6l2 4.5 2-.8V21h10V9.7l2 .8L21 6l-5.5-3a3.5 3.5 0 0 1-7 0z'],
  ['mug', 'Mug', 'M4 5h12v12a3 3 0 0 1-3 3H7a3 3 0 0 1-3-3zM16 8h2a3 3 0 0 1 3 3v1a3 3 0 0 1-3 3h-2'],
  ['book', 'Book', 'M6 3h13v18H6a2 2 0 0 1-2-2V5a2 2 0 0 1 2-2zM8 3v18'],
  ['tote', 'Tote bag', 'M5 9h14l1 12H4zM8.5 12V6.5a3.5 3.5 0 0 1 7 0V12'],
  ['billboard', 'Billboard', 'M2.5 4h19v10h-19zM8 14v7M16 14v7'],
  ['cards', 'Business cards', 'M2.5 9h15v10h-15zM6.5 9V5h15v10h-4M5.5 15.5h5'],
  ['tablet', 'Tablet', 'M6 2.5h12a2 2 0 0 1 2 2v15a2 2 0 0 1-2 2H6a2 2 0 0 1-2-2v-15a2 2 0 0 1 2-2zM11 18.5h2'],
  ['sign', 'Shop sign', 'M6 3v4M18 3v4M3 7h18v9H3zM7 11.5h10'],
] as const;

/**
 * Taken from the first column of the list, so a new row is a new kind. MAKERS then doesn't compile
 * until it has a builder for it, while SCREENS may go without an entry. This depends on the list's
 * "as const": without it the ids would be plain strings and any text would pass for a kind.
 */
export type MockupKind = (typeof MOCKUP_KINDS)[number][0];
