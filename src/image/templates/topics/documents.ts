/** The people, brands and letters that cards, logos and documents begin with. Nobody has these addresses and numbers. */
import type { Brand, ContactCard } from '../layouts';

/**
 * Fields are told apart by their place alone. All are strings, so two that are swapped still pass
 * the type check.
 */
export const SAMPLE_PEOPLE: readonly ContactCard[] = [
  ['Lina Ferro', 'Photographer', 'hello@linaferro.example', '+44 7700 900142', 'linaferro.example'],
  ['Ida Holmen', 'Interior designer', 'ida@holmenrooms.example', '+46 70 174 06 12', 'holmenrooms.example'],
  ['Marcus Obi', 'Personal trainer', 'marcus@obimoves.example', '+44 7700 900375', 'obimoves.example'],
  ['Claire Vasseur', 'Copywriter', 'claire@vasseur.example', '+33 6 39 98 01 27', 'vasseur.example'],
  ['Rosa Montalban', 'Chef & owner', 'rosa@casamontal.example', '+33 6 39 98 05 64', 'casamontal.example'],
  ['Jonas Adler', 'Architect', 'studio@jonasadler.example', '+49 171 3920042', 'jonasadler.example'],
];

/**
 * genLogo reads these as name, tagline and icon, so the third must be a name that iconLayer takes.
 * Names should stay short: on a badge they have half the page's width.
 */
export const SAMPLE_BRANDS: readonly Brand[] = [
  ['Fernfell', 'Outdoor gear', 'leaf'],
  ['Mira Bloom', 'Flower studio', 'heart'],
  ['KILOWAY', 'Electric bikes', 'bolt'],
  ['Early Crow', 'Coffee roasters', 'coffee'],
  ['PIXELMOTH', 'Game studio', 'rocket'],
  ['Oakling', 'Home & living', 'home'],
  ['LATE TRAM', 'Records', 'music'],
  ['Soft Focus', 'Photography', 'camera'],
  ['HEAVY MILE', 'Training club', 'trophy'],
  ['Slow Atlas', 'Travel agency', 'plane'],
  ['Emberwick', 'Candles', 'fire'],
  ['Plainbyte', 'Tech consulting', 'globe'],
  ['Warm Crumb', 'Fresh every morning', 'sun'],
  ['NIGHT DESK', 'Podcast network', 'moon'],
];

/**
 * Prices are texts with their currency sign, not numbers to sort or add up.
 */
export const MENU_DISHES: readonly (readonly [name: string, price: string])[] = [
  ['Leek and potato soup', '€8'],
  ['Baked goat’s cheese', '€11'],
  ['Mushroom ravioli', '€15'],
  ['Trout with almonds', '€21'],
  ['Lemon tart', '€7'],
  ['Warm plum crumble', '€7'],
];
export const DISH_NOTE = 'Seasonal, made in our kitchen';

/**
 * With `as const` this is a tuple of exactly two strings, the name and one line of contact
 * details, so that reading either by its place can't give undefined.
 */
export const COMPANY = [
  'Your Company',
  '12 Linden Road, Bristol · +44 117 496 0123 · hello@yourcompany.example',
] as const;

/**
 * Line breaks in the template literal are part of the text, and the blank lines separate the
 * paragraphs. Indenting these lines would put the spaces into the letter.
 */
export const LETTER = `Dear Ms Lindqvist,

This is the place for your letter. Click it and type: say in the first line what it is about, then what you would like to happen, and by when you hope to hear back. The colours and fonts stay as they are, and the text flows down the page as you write.

Kind regards,

Your name`;

export const CERTIFICATE_NAME = 'Amelia Brandt';
