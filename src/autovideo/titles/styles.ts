/** Ready-made looks for titles, each with words that show what it is for. */
import { plainLetters } from '../../shell';
import type { TextItem } from '../../video/core';

/**
 * What a style may set of a text item. Everything is optional, and id and lane are left out, so
 * that one style can serve any number of items.
 */
export type TitleFields = Partial<Omit<TextItem, 'id' | 'lane'>>;

/**
 * Read by position: the dialog takes the first two entries, findTitles all three. A new entry
 * belongs at the end, or both have to change.
 */
export type TitleStyle = readonly [name: string, fields: TitleFields, category: string];

/** What most titles last, in seconds. */
const USUAL_SECONDS = 3;

/**
 * One style a line: name, font and weight, size, look with its colour, text colour, entrance, more fields, sample text with
 * " / " for a new line. Empty columns are left to the editor.
 */
const PRESETS: Readonly<Record<string, string>> = {
  'Big title | Titles': 'Anton 400 | xl | shadow | | rise | upper | Your big title',
  'Lower third | Lower thirds':
    'sans | s | box rgba(12,14,18,0.85) | | slide | pos=bottom align=left dur=5 bar=#e3c58c | Maya Chen / Ceramic artist',
  'Subscribe button | Intros': 'Poppins 700 | m | box #e62117 | #ffffff | pop | pos=bottom y=-0.06 | Subscribe',
  'Chapter title | Titles': 'Playfair Display 700 | l | shadow | | letters | | Chapter one',
  'Quote | Quotes': 'serif | m | shadow | | fade | dur=4 | “Begin anywhere.”',
  'Call to action | Social':
    'Montserrat 800 | m | box #ffd23f | #111111 | pop | pos=bottom upper | Link in bio',
  'Neon sign | Titles': 'Righteous 400 | l | neon | #5ef0ff | wave | dur=4 | Open late',
  'Hook | Social':
    'Montserrat 800 | l | box #ffffff | #111111 | bounce | pos=top dur=2.5 y=0.06 | Wait for the end',
  'Price tag | Callouts': 'Anton 400 | xl | box #e62117 | #ffffff | zoom | x=0.22 y=0.18 rot=-8 | €19',
  'Location | Lower thirds':
    'Poppins 700 | s | box rgba(12,14,18,0.8) | #ffffff | slide | pos=top align=left dur=3.5 | Porto, Portugal',
  'Breaking news | Lower thirds':
    'Oswald 700 | s | box #c8102e | #ffffff | slide | pos=bottom align=left upper dur=5 bar=#ffffff | Breaking: it’s Friday',
  'Tip number | Callouts': 'Bebas Neue 400 | xl | shadow | #ffd23f | drop | dur=2.5 | Tip 1',
  'Question | Social': 'Poppins 700 | m | box #5b4bff | #ffffff | pop | pos=bottom y=-0.1 | What would you do?',
  'Before / after | Social': 'Oswald 700 | m | box rgba(0,0,0,0.7) | #ffffff | fade | pos=top upper | Before',
  'Big glitch title | Titles': 'Archivo Black 400 | xl | neon | #ff3b6b | glitch | upper | Game on',
};

/**
 * Written in the same format as PRESETS and read by the same readStyle. The key holds name and
 * category, the value seven columns. A "|" inside a column would shift those after it, and " / "
 * in the sample text becomes a line break, while in a name it stays as it is.
 */
const STYLES: Readonly<Record<string, string>> = {
  'Bold impact | Titles': 'Anton 400 | xl | shadow | | zoom | upper | Big news',
  'Elegant serif | Titles': 'Playfair Display 700 | l | shadow | | blur | | A quiet morning',
  'Minimal | Titles': 'Inter 300 | l | plain | | letters | | less is more',
  'Retro 80s | Titles': 'Monoton 400 | xl | neon | #ff4fd8 | glitch | | 1986',
  'Handwritten | Titles': 'Caveat 700 | l | shadow | | type | | Dear diary,',
  'Script | Titles': 'Great Vibes 400 | xl | shadow | #f6e3b4 | fade | | Anna & Leo',
  'Movie trailer | Titles': 'Cinzel 700 | l | shadow | #e9e2cf | fade | upper dur=4 | This autumn',
  'Comic | Titles': 'Bangers 400 | xl | outline | #ffd23f | bounce | upper outline=#111111 | Boom!',
  'Typewriter | Titles': 'Special Elite 400 | m | shadow | | type | dur=4 | It was a dark night.',
  'Pixel game | Titles': 'Press Start 2P 400 | l | neon | #7cff6b | pop | upper | Level 1',
  'Sporty | Titles': 'Teko 700 | xl | box #ff3b30 | #ffffff | slide | upper | Match day',
  'Luxury gold | Titles': 'Cormorant Garamond 700 | l | shadow | #e3c58c | letters | | The collection',
  'Brush | Titles': 'Permanent Marker 400 | l | shadow | | rise | | Made by hand',
  'Tech | Titles': 'Orbitron 700 | m | neon | #5ef0ff | type | upper | System ready',
  'Soft rounded | Titles': 'Fredoka 700 | l | box #ffd6e8 | #7a1f4b | bounce | | Sweet dreams',
  'Horror | Titles': 'Creepster 400 | l | shadow | #d7263d | glitch | | Don’t look back',
  'Hook top | Social':
    'Montserrat 800 | m | box #ffffff | #111111 | pop | pos=top y=0.08 | I wish I’d known this sooner',
  'Follow for more | Social':
    'Poppins 700 | m | box #5b4bff | #ffffff | bounce | pos=bottom y=-0.12 | Follow for more',
  'Like and share | Social':
    'Poppins 700 | s | box rgba(12,14,18,0.8) | #ffffff | slide | pos=bottom | Like it? Share it.',
  'Sticky note | Social':
    'Caveat 700 | m | box #fff27a | #2b2b2b | drop | x=0.18 y=-0.2 rot=-4 | Buy milk. / Call Mum.',
  'POV | Social':
    'Inter 800 | m | outline | #ffffff | pop | pos=top outline=#000000 y=0.1 | POV: it’s finally Friday',
  'Countdown | Social': 'Bebas Neue 400 | xl | shadow | #ffd23f | zoom | | 3',
  'Tag a friend | Social':
    'Montserrat 700 | s | box #ffd23f | #111111 | pop | pos=bottom | Tag a friend who does this',
  'Rating | Social': 'Poppins 800 | m | box rgba(0,0,0,0.7) | #ffffff | pop | | 9 out of 10',
  'Part number | Social':
    'Archivo Black 400 | m | box #ff2d55 | #ffffff | slide | pos=top align=left x=-0.25 y=0.06 | Part 2',
  'Speech bubble | Social':
    'Comic Neue 700 | m | box #ffffff | #111111 | pop | x=0.15 y=-0.22 rot=3 | Wait, what?',
  'Name and role | Lower thirds':
    'Inter 600 | s | box rgba(12,14,18,0.85) | | slide | pos=bottom align=left dur=5 bar=#e3c58c | Daniel Okafor / Head of design',
  'News strip | Lower thirds':
    'Oswald 600 | s | box #0b3d91 | #ffffff | slide | pos=bottom align=left upper dur=5 bar=#ff3b30 | Live from the harbour',
  'Clean white | Lower thirds':
    'Poppins 600 | s | box #ffffff | #111111 | slide | pos=bottom align=left dur=5 | Sofia Marino / Pastry chef',
  'Podcast guest | Lower thirds':
    'Manrope 700 | s | box #5b4bff | #ffffff | slide | pos=bottom align=left dur=5 | Today’s guest / Tom Arden',
  'Social handle | Lower thirds':
    'Inter 700 | s | box rgba(0,0,0,0.6) | #ffffff | fade | pos=bottom align=left dur=5 | @yourname',
  'Location tag | Lower thirds':
    'Poppins 600 | s | box rgba(255,255,255,0.9) | #111111 | slide | pos=top align=left dur=4 | Lake Bled, Slovenia',
  'Date stamp | Lower thirds':
    'Space Mono 700 | s | shadow | #ffb347 | type | pos=bottom align=left dur=4 | 14.06.2026  18:42',
  'Sale badge | Callouts': 'Anton 400 | xl | box #ff3b30 | #ffffff | zoom | x=0.25 y=-0.2 rot=8 | −50%',
  'New | Callouts': 'Archivo Black 400 | m | box #00c853 | #ffffff | pop | x=-0.28 y=-0.25 rot=-8 | New',
  'Arrow note | Callouts': 'Permanent Marker 400 | m | shadow | #ffd23f | bounce | | Look here →',
  'Warning | Callouts': 'Montserrat 800 | m | box #ffcc00 | #111111 | pop | | Careful, it’s hot',
  'Tip | Callouts': 'Poppins 700 | m | box #2563eb | #ffffff | pop | | Tip: save this for later',
  'Check list | Callouts':
    'Poppins 700 | m | shadow | | letters | align=left dur=4 | ✓ Passport / ✓ Tickets / ✓ Snacks',
  'Big number | Callouts': 'Bebas Neue 400 | xl | shadow | #ffd23f | zoom | | 100 km',
  'Price | Callouts': 'Archivo Black 400 | l | box #111111 | #ffd23f | pop | | From €29',
  'Serif quote | Quotes': 'Lora 600 | m | shadow | | fade | dur=5 | “The best time to start / was yesterday.”',
  'Bold quote | Quotes':
    'Anton 400 | xl | outline | #ffffff | rise | upper dur=4 outline=#000000 | “Just keep going”',
  'Soft quote | Quotes': 'Dancing Script 700 | l | shadow | #ffe8f0 | letters | dur=4 | “Home is a feeling.”',
  'Movie line | Quotes':
    'Courier Prime 700 | m | box rgba(0,0,0,0.75) | #ffffff | type | dur=4 | “We’re not lost. / We’re early.”',
  'Channel intro | Intros': 'Archivo Black 400 | xl | neon | #ffd23f | zoom | upper | Your channel',
  'Episode | Intros': 'Oswald 700 | l | box #ffffff | #111111 | slide | upper | Episode 12',
  'Coming soon | Intros': 'Playfair Display 700 | xl | shadow | | blur | dur=4 | Coming soon',
  'The end | Intros': 'Cinzel 700 | xl | shadow | | fade | dur=4 | The end',
  'Thanks for watching | Intros': 'Fredoka 700 | l | shadow | | bounce | dur=4 | Thanks for watching',
  'Subscribe red | Intros':
    'Roboto 900 | m | box #ff0000 | #ffffff | pop | pos=bottom upper y=-0.08 | Subscribe',
};

/** The editor's own families, by their keys. */
const OWN_FONTS: ReadonlySet<string> = new Set(['sans', 'serif']);

/**
 * Splits a font column into family and weight. The pattern takes the last number as the weight, so
 * "Press Start 2P 400" becomes "g:Press Start 2P" with 400. A family that isn't in OWN_FONTS must
 * end in a weight: without one there is no match, and taking the result apart throws while the
 * module loads.
 */
function readFont(given: string): TitleFields {
  if (OWN_FONTS.has(given)) return { font: given };
  const [, family, weight] = /^(.+) (\d+)$/.exec(given)!;
  return { font: `g:${family}`, weight: Number(weight) };
}

/**
 * Keys of the further fields that go into xf as numbers instead of becoming fields of their own.
 */
const PLACES: readonly string[] = ['x', 'y', 'rot'];

/**
 * Reads the column of further fields, which are split at spaces, so no value may contain one.
 * "pos=bottom upper y=-0.08" gives pos "bottom", upper true and an xf whose y is -0.08.
 */
function readMore(given: string): TitleFields {
  const pairs = given.split(' ').map((part) => part.split('='));
  const fields: Record<string, unknown> = {};
  const place: Record<string, number> = {};
  // An empty column still yields one part with an empty key, which is skipped, so such a style
  // gets no further fields.
  for (const [key = '', value] of pairs) {
    // A key without "=" is a switch and becomes true. Of those with a value, dur is turned into a
    // number and the others stay text; another numeric field would need its own conversion here.
    if (PLACES.includes(key)) place[key] = Number(value);
    else if (key) fields[key] = value === undefined || (key === 'dur' ? Number(value) : value);
  }
  // One given place is enough to need the whole transform, so the rest is filled with values that
  // change nothing: "rot=-8" alone would give x 0, y 0, scale 1 and opacity 1. Without x, y or
  // rot, xf is left out altogether.
  const xf = { x: 0, y: 0, scale: 1, rot: 0, opacity: 1, ...place };
  return { ...fields, ...(Object.keys(place).length > 0 && { xf }) };
}

/**
 * Turns one entry of PRESETS or STYLES into a style. Spaces around the columns are trimmed, so
 * they may be set freely, and missing columns at the end count as empty.
 */
function readStyle([title, line]: [string, string]): TitleStyle {
  const parts = (given: string) => given.split('|').map((part) => part.trim());
  const [name = '', category = ''] = parts(title);
  const [font = '', size, look = '', color, anim, more = '', text = ''] = parts(line);
  // The look and its colour are parted at the first space, and anything behind a second one is
  // dropped. Colours therefore have to be written without spaces, as in "box rgba(12,14,18,0.85)".
  const [style, boxColor] = look.split(' ');
  // The order matters: further fields come last, so "dur=5" replaces the usual 3 seconds. Empty
  // colours are left out rather than set to an empty string.
  const fields = {
    dur: USUAL_SECONDS,
    text: text.replaceAll(' / ', '\n'),
    ...readFont(font),
    size,
    style,
    anim,
    ...(boxColor && { boxColor }),
    ...(color && { color }),
    ...readMore(more),
  };
  // The cast means that the type checker doesn't compare the columns with what a text item allows;
  // a misspelt size, look or entrance passes unnoticed.
  return [name, fields as TitleFields, category];
}

/**
 * Read once, when the module loads, and in the order written. USUAL_SECONDS, OWN_FONTS and PLACES
 * must be declared above this line, because readStyle needs them right here.
 */
export const TEXT_PRESETS: readonly TitleStyle[] = Object.entries(PRESETS).map(readStyle);
export const TITLE_STYLES: readonly TitleStyle[] = Object.entries(STYLES).map(readStyle);

/**
 * A new array at each call, but with the same style objects in it, the presets first. The dialog
 * shows its cards in this order.
 */
export const allTitleStyles = (): readonly TitleStyle[] => [...TEXT_PRESETS, ...TITLE_STYLES];

/**
 * The chips of the dialog, in this order. The names must match the categories in the keys above
 * letter for letter; a style with another category would show under "All" alone, which is no
 * category but turns that filter off in findTitles.
 */
export const TITLE_CATEGORIES = [
  'All',
  'Titles',
  'Social',
  'Lower thirds',
  'Callouts',
  'Quotes',
  'Intros',
] as const;

/**
 * Styles that belong to the category and contain every word typed, in any order and also as part
 * of a longer word.
 */
export function findTitles(category: string, words: string): TitleStyle[] {
  // Splitting an empty string gives one empty word, which every text contains, so an empty search
  // keeps the whole category. Spaces at either end do no harm for the same reason.
  const wanted = plainLetters(words).split(/\s+/);
  return allTitleStyles().filter(([name, { text = '' }, own]) => {
    // The search covers name, category and sample text, so a word from the sample finds its style
    // too. Both sides must go through plainLetters, or they would no longer compare alike.
    const told = plainLetters(`${name} ${own} ${text}`);
    return (category === 'All' || own === category) && wanted.every((word) => told.includes(word));
  });
}
