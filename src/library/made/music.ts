/** The free music: 31 styles that are played by the program itself, and seven more pieces in each. */
import type { MadeMusic, MusicEntry } from './entries';
import { variantsOf } from './variants';

/** `k` is what templates and saved work know a piece by. */
const BASE_STYLES: readonly MadeMusic[] = [
  { k: 'lofi', name: 'Lo-fi study', mood: 'Chill', bpm: 80, bars: 16, grp: 'Chill' },
  { k: 'pop', name: 'Sunny pop', mood: 'Happy', bpm: 116, bars: 16, grp: 'Upbeat' },
  { k: 'bright', name: 'Bright ideas', mood: 'Upbeat', bpm: 108, bars: 16, grp: 'Upbeat' },
  { k: 'hiphop', name: 'Night drive', mood: 'Hip hop', bpm: 88, bars: 16, grp: 'Hip hop' },
  { k: 'edm', name: 'Full energy', mood: 'Dance', bpm: 126, bars: 16, grp: 'Electronic' },
  { k: 'cine', name: 'Big reveal', mood: 'Cinematic', bpm: 72, bars: 12, grp: 'Cinematic' },
  { k: 'ambient', name: 'Calm water', mood: 'Ambient', bpm: 60, bars: 10, grp: 'Chill' },
  { k: 'house', name: 'Late night club', mood: 'House', bpm: 124, bars: 16, grp: 'Electronic' },
  { k: 'acoustic', name: 'Back porch', mood: 'Acoustic', bpm: 96, bars: 16, grp: 'Acoustic' },
  { k: 'piano', name: 'Quiet morning', mood: 'Piano', bpm: 72, bars: 12, grp: 'Chill' },
  { k: 'funk', name: 'Groove machine', mood: 'Funk', bpm: 104, bars: 16, grp: 'Upbeat' },
  { k: 'trap', name: 'Heavy steps', mood: 'Trap', bpm: 140, bars: 16, grp: 'Hip hop' },
];

/**
 * Styles whose chords and parts stand in `EXTRA_CHORDS` and `EXTRA_PARTS`. `arrangeExtraStyle`
 * looks there first and takes a key it doesn't find for a base style, so a new entry needs both,
 * or its rendering throws. Tempo and bars give the length: `zen` has bars of 240 / 60 = 4 seconds,
 * thus 40 for its ten bars, and 3 more to ring out. A key may also be that of an effect, as
 * `suspense` is, because the cache puts "music:" or "sfx:" in front.
 */
const EXTRA_STYLES: readonly MadeMusic[] = [
  { k: 'synthwave', name: 'Neon highway', mood: 'Synthwave', bpm: 104, bars: 16, grp: 'Electronic' },
  { k: 'future', name: 'Colour burst', mood: 'Future bass', bpm: 150, bars: 16, grp: 'Electronic' },
  { k: 'tropical', name: 'Island hopping', mood: 'Tropical house', bpm: 108, bars: 16, grp: 'Electronic' },
  { k: 'chip', name: 'Pixel quest', mood: '8-bit', bpm: 140, bars: 16, grp: 'Fun' },
  { k: 'phonk', name: 'Drift mode', mood: 'Phonk', bpm: 130, bars: 16, grp: 'Hip hop' },
  { k: 'drill', name: 'Cold streets', mood: 'Drill', bpm: 142, bars: 16, grp: 'Hip hop' },
  { k: 'reggaeton', name: 'Calor', mood: 'Reggaeton', bpm: 94, bars: 16, grp: 'World' },
  { k: 'afro', name: 'Golden hour', mood: 'Afrobeats', bpm: 106, bars: 16, grp: 'World' },
  { k: 'bossa', name: 'Café de manhã', mood: 'Bossa nova', bpm: 128, bars: 16, grp: 'World' },
  { k: 'jazz', name: 'Smoky lounge', mood: 'Jazz', bpm: 96, bars: 16, grp: 'Chill' },
  { k: 'rock', name: 'Turn it up', mood: 'Rock', bpm: 122, bars: 16, grp: 'Upbeat' },
  { k: 'corporate', name: 'Moving forward', mood: 'Corporate', bpm: 112, bars: 16, grp: 'Upbeat' },
  { k: 'kids', name: 'Sunny playground', mood: 'Playful', bpm: 118, bars: 16, grp: 'Fun' },
  { k: 'country', name: 'Dusty road', mood: 'Country', bpm: 104, bars: 16, grp: 'Acoustic' },
  { k: 'romantic', name: 'First dance', mood: 'Romantic', bpm: 68, bars: 12, grp: 'Cinematic' },
  { k: 'epic', name: 'Rise of heroes', mood: 'Epic', bpm: 84, bars: 16, grp: 'Cinematic' },
  { k: 'suspense', name: 'Something is wrong', mood: 'Suspense', bpm: 72, bars: 12, grp: 'Cinematic' },
  { k: 'xmas', name: 'Snow day', mood: 'Christmas', bpm: 124, bars: 16, grp: 'Fun' },
  { k: 'zen', name: 'Deep breath', mood: 'Meditation', bpm: 60, bars: 10, grp: 'Chill' },
];

/**
 * The variants are derived from both lists, so a style added to either gets its own as well, and
 * they stand behind all styles: 31 entries, then 217. Keys have to be unique over the whole list,
 * since `libRender` takes the first entry that matches and would never reach a second one. Names
 * have to be unique too and free of digits, or the tests fail.
 */
const styles = [...BASE_STYLES, ...EXTRA_STYLES];

/** In the order in which lists show it. What comes as files is appended. */
export const MUSIC: MusicEntry[] = [...styles, ...variantsOf(styles)];
