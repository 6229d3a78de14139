/** What the tabs of the library say and suggest. */
import { html, type TemplateResult } from 'lit-html';
import { MUSIC_COMPOSER, outsideLink, SITE_NAME } from '../../shell';
import type { LibraryTab } from '../choice';
import type { MusicOrder, Orient, StockItem } from '../stock';

/**
 * The order of the bar, and also the order in which tabs are tried when one turns out to have no
 * service. The first one that the caller allows is where the dialog opens unless told otherwise.
 */
export const LIBRARY_TABS: readonly (readonly [LibraryTab, string])[] = [
  ['video', 'Videos'],
  ['photo', 'Photos'],
  ['illus', 'Illustrations'],
  ['music', 'Music'],
  ['sfx', 'Sound effects'],
  ['mine', 'My library'],
];

/**
 * Splits at a comma with a space, so a suggestion may have several words: "City at night" stays
 * one chip.
 */
const words = (list: string) => list.split(', ');

/**
 * Each name is both the label of a chip and the value that goes to the search of the site's songs,
 * so rewording one changes what is asked.
 */
export const MOODS = words(
  'Bright, Uplifting, Calming, Relaxed, Grooving, Bouncy, Driving, Action, Epic, Intense, Dark, Mysterious, Suspenseful, Somber, Humorous, Eerie',
);
export const GENRES = words(
  'Cinematic, Electronic, Pop, Rock, Jazz, Classical, Funk, Latin, World, Contemporary, Horror, Holiday',
);

/**
 * The empty value is what a new dialog starts with, so its entry is the one shown as chosen at
 * first.
 */
export const ORDERS: readonly (readonly [MusicOrder, string])[] = [
  ['', 'Most relevant'],
  ['new', 'Newest'],
  ['short', 'Shortest'],
  ['long', 'Longest'],
];

/**
 * Offered for videos and photos only. The empty value leaves the shape open.
 */
export const SHAPES: readonly (readonly [Orient, string])[] = [
  ['', 'Any shape'],
  ['landscape', 'Wide'],
  ['portrait', 'Tall'],
  ['square', 'Square'],
];

const PIXABAY = () => outsideLink('https://pixabay.com', 'Pixabay');
const OPENVERSE = () => outsideLink('https://openverse.org', 'Openverse');
const FREESOUND = () => outsideLink('https://freesound.org', 'Freesound');

/** Whether results are the site's own, of which the notes about those services would say what isn't so. */
export function isOwnMedia(found: readonly StockItem[]): boolean {
  // Compared letter for letter with `src`, so these have to be spelled as the items spell them.
  const elsewhere = ['Pixabay', 'Openverse', 'Freesound'];
  // An empty list counts as not the site's own, though `every` would be true for it. One item from
  // Pixabay among ten is enough for the usual note.
  return found.length > 0 && found.every(({ src, kind0 }) => !kind0 && !elsewhere.includes(src));
}
/**
 * Takes the place of a tab's note while `isOwnMedia` holds for all that was found.
 */
export const OWN_MEDIA = 'Offered by this site for everybody to use.';

export const FREESOUND_NOTE = () =>
  html`Sounds from ${FREESOUND()}, shared as public domain (CC0): free to use anywhere, no credit needed.`;

interface Texts {
  /**
   * Also read out as the name of the search field, which has no other label.
   */
  placeholder: string;
  /** Words to search for. */
  chips: readonly string[];
  /**
   * Made anew for each drawing. It stands below the list even before anything is found.
   */
  note(): TemplateResult;
}

/**
 * Leaving out My library in the type makes the compiler ask for an entry here for each tab that
 * searches.
 */
export const TEXTS: Readonly<Record<Exclude<LibraryTab, 'mine'>, Texts>> = {
  video: {
    placeholder: 'Search free videos, e.g. ocean, city at night, coffee',
    chips: words(
      'Nature, City at night, Ocean, People, Business, Food, Technology, Sky, Travel, Sports, Abstract, Fire, Snow, Coffee, Aerial',
    ),
    note: () => html`Videos from ${PIXABAY()}. Free to use, also in monetised videos, no credit needed.`,
  },
  photo: {
    placeholder: 'Search free photos, e.g. mountains, office, food',
    chips: words(
      'Mountains, Office, Food, Portrait, Beach, Texture, Flowers, Workout, Coffee, City, Space, Pets, Wedding, Interior, Autumn',
    ),
    note: () =>
      html`Photos from ${PIXABAY()} and public-domain photos from ${OPENVERSE()}. Free to use, no credit needed.`,
  },
  illus: {
    placeholder: 'Search illustrations and clipart, e.g. heart, frame, arrow',
    chips: words(
      'Arrow, Heart, Star, Frame, Flower, Background, Pattern, Animal, Food, Business, Icon, Cartoon, Christmas, Halloween, Badge',
    ),
    note: () =>
      html`Illustrations and vector art from ${PIXABAY()}. Free to use, no credit needed. Many have see-through backgrounds.`,
  },
  music: {
    placeholder: 'Search music, e.g. piano, guitar, upbeat, trailer',
    chips: [],
    // Unlike the notes of the other tabs this one asks for credit, since songs may come with a
    // credit line that has to be kept.
    note: () =>
      html`Music by ${outsideLink(MUSIC_COMPOSER.page, MUSIC_COMPOSER.name)} and from ${OPENVERSE()}. Free to use, also in monetised videos,
        as long as you give credit. ${SITE_NAME} keeps the credit line for you and shows it when you export.`,
  },
  sfx: {
    placeholder: 'Search sound effects, e.g. whoosh, door, applause',
    chips: words(
      'Whoosh, Swoosh, Pop, Click, Ding, Notification, Riser, Boom, Glitch, Camera shutter, Typing, Cash register, Applause, Laugh, Crowd, Footsteps, Heartbeat, Explosion, Rain, Wind, Birds, Ocean waves, Door, Phone ring, Record scratch',
    ),
    note: () => html`Sound effects from ${FREESOUND()}, public domain (CC0). Free to use, no credit needed.`,
  },
};

/**
 * Plurals that fit into the sentence of `lackingText`. Its parameter takes its type from these
 * keys.
 */
const KINDS = {
  video: 'videos',
  photo: 'photos',
  illus: 'illustrations',
  music: 'music',
  sfx: 'sound effects',
} as const;

/** Where the site's owner has set up no search for them. */
export const lackingText = (type: keyof typeof KINDS): string =>
  `This site has no free ${KINDS[type]} to search.`;

/**
 * For a music tab that is empty before anything is asked, when the caller names no other place to
 * look; otherwise `musicThere` is shown.
 */
export const NO_OWN_MUSIC =
  'This site has no music of its own. Search for some from elsewhere, like piano or guitar.';
/** Where that lies in the dialog of sounds. */
export const musicThere = (label: string, open: () => void): TemplateResult =>
  html`This site's own music is in <button class="lnk" @click=${open}>${label}</button>. Search here for more from elsewhere, like
    piano or guitar.`;

/**
 * Shown whenever the shelf has no records to list: before they are loaded, and also when none of
 * those saved fits this dialog.
 */
export const NOTHING_SAVED =
  'Save logos, intros, music and clips here to reuse them in every project. Press the star on any stock item or on a file in your media, or add files from your device.';
