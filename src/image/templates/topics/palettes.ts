/** Colours that go together, with the words to find them by and the moods they suit. Designs pick them by their place. */
import { BASE_PALETTES, type DesignPalette, type GradientFill } from '../../core';

/**
 * A palette with two separate sets of words. `w` says what it looks like, while `m` says what it
 * suits and is what moods.ts compares with a topic's mood. Neither holds the palette's identity:
 * the `pals` of a topic are places in PAL26.
 */
export interface WordedPalette extends DesignPalette {
  /** Words for its colours, with a blank before the first. */
  readonly w: string;
  /**
   * Moods separated by blanks, named as in MOOD_RULES and in the font pairs. They are matched by
   * `includes`, so part of a longer word counts too: a mood called 'marigold' would also be found
   * as 'gold'. An empty text is found by no mood.
   */
  readonly m: string;
}

/**
 * One flat row of seven: five colours, then the words and the moods. Only the order tells the
 * fields apart, and the last four colours are all strings, so the compiler won't notice two that
 * are swapped. The first can be a plain colour or a gradient. An accent may equal the text colour,
 * as in the cream and black row; `split` checks for that and takes `mu` for its small capitals
 * instead.
 */
type PaletteRow = readonly [
  ...colours: [bg: GradientFill, fg: string, ac: string, ac2: string, mu: string],
  words: string,
  moods: string,
];

/**
 * Lets a palette with a gradient stay on one row like the others. It is called while the table is
 * built, so it has to be defined above it.
 */
const gradient = (a: string, b: string, ang: number): GradientFill => ({ a, b, ang });

// biome-ignore format: one row for each palette, so that colours can be compared
const MORE_PALETTES: readonly PaletteRow[] = [
  ['#f6efe6', '#3b2a22', '#c0714f', '#e8b48f', '#6b5547', 'beige neutral cream warm boho aesthetic', 'soft earthy lux'],
  ['#fde8ec', '#4a1f2d', '#b93c63', '#f4a9ba', '#7a4757', 'pink blush pastel soft feminine', 'soft love fun'],
  ['#e8ede1', '#26332a', '#4b6f51', '#a9bf9b', '#526157', 'green sage natural calm', 'soft earthy'],
  ['#efe8fb', '#2f2350', '#7448c4', '#c3aef0', '#5f5383', 'purple lilac lavender pastel', 'soft fun corp'],
  ['#fff3c4', '#3d2c05', '#a64b06', '#f6c445', '#6b5320', 'yellow butter warm sunny', 'fun earthy'],
  ['#e3f2fd', '#0d2b45', '#0b63ad', '#7cc0f2', '#456079', 'blue sky light clean', 'corp soft'],
  ['#ffe5d6', '#45200f', '#bd3c1b', '#ff9e78', '#7c4a35', 'peach orange coral warm', 'fun earthy'],
  ['#dcf7ea', '#0b3b2e', '#0a7355', '#7edcb6', '#38614f', 'mint green fresh', 'corp earthy soft'],
  ['#f7f3ea', '#151515', '#151515', '#c9a14a', '#4a4640', 'cream black minimal classic', 'lux corp bold'],
  ['#f8efe0', '#241a17', '#c4271f', '#e9a23b', '#63524a', 'cream red editorial retro', 'bold fun earthy'],
  ['#ebe2d6', '#33281f', '#7a5334', '#c9ab8c', '#64564a', 'brown oat neutral beige minimal', 'lux earthy soft'],
  ['#f9e9e4', '#46282a', '#a2524a', '#dba694', '#785552', 'rose gold blush elegant', 'lux love soft'],
  ['#ffffff', '#10213d', '#1d5fd6', '#8fb7f7', '#50607a', 'white blue clean professional', 'corp'],
  ['#ffffff', '#12281d', '#15803d', '#8fd3a6', '#4f6358', 'white green clean professional', 'corp earthy'],
  ['#ffffff', '#1b1918', '#cf4409', '#ffb27a', '#5f5a57', 'white orange modern', 'corp fun bold'],
  ['#2e3236', '#f4f6f7', '#c6f135', '#8fa31e', '#b9bfc5', 'grey lime modern minimal', 'bold corp neon'],
  ['#0e1a33', '#f7f1e3', '#d4af62', '#8c6f36', '#b3b8c6', 'navy gold dark luxury elegant', 'lux gold'],
  ['#121110', '#f5efe4', '#c9a35a', '#7d6638', '#b5ab9c', 'black gold dark luxury elegant', 'lux gold'],
  ['#12322a', '#f4f0e1', '#d9b35c', '#4f8a6b', '#b5c7bb', 'dark green forest gold', 'earthy lux xmas'],
  ['#14213d', '#fff5f0', '#ff8870', '#4d7cc7', '#b9c3d9', 'navy coral blue', 'corp bold'],
  ['#3a1238', '#fdeef8', '#ff8ac4', '#9c4dcc', '#d5b3cf', 'plum purple dark pink', 'love neon lux'],
  ['#2b1b14', '#f8ecdf', '#dba36a', '#8a5a3c', '#c9b3a2', 'brown coffee espresso dark warm', 'earthy lux'],
  ['#0f0e0e', '#ffffff', '#e0212b', '#7d0f15', '#b8b3b1', 'black red bold dark', 'bold neon'],
  ['#0c0d0a', '#f7fbe9', '#c8ff2e', '#5f7a12', '#aab39a', 'black lime neon dark sport', 'bold neon'],
  ['#150b2e', '#f3edff', '#b388ff', '#5b2be0', '#b3a5d6', 'dark purple violet neon tech', 'neon corp'],
  ['#061826', '#e6fbff', '#00e0ff', '#ff2bd6', '#8fb8c9', 'dark cyan neon gaming', 'neon'],
  ['#1c0718', '#fff0f9', '#ff6fbf', '#7a3cff', '#d9a9c8', 'dark pink neon party night', 'neon fun'],
  ['#0b3b40', '#f1fbfa', '#ffd24a', '#2f8f8f', '#b3d1d1', 'teal dark yellow', 'earthy corp'],
  ['#26282b', '#faf7f3', '#ff9142', '#a3501a', '#bdbfc2', 'charcoal orange dark', 'bold neon halloween'],
  ['#451020', '#fdf3ea', '#e0b566', '#8f2d43', '#dcbfc0', 'burgundy wine red dark gold', 'lux love xmas'],
  ['#c51a22', '#ffffff', '#ffe878', '#7d0d14', '#ffe6e1', 'red bright bold', 'bold fun xmas love'],
  ['#ffd60a', '#1a1600', '#b80c26', '#ffffff', '#4d4200', 'yellow bright bold fun', 'fun bold'],
  ['#1f46d8', '#ffffff', '#ffe14d', '#0f2a94', '#dde5ff', 'blue bright bold cobalt', 'bold fun corp'],
  ['#ff8420', '#1f0f02', '#43107a', '#ffe3c2', '#3f1f05', 'orange bright bold', 'bold fun halloween'],
  ['#0a7a36', '#ffffff', '#ffec85', '#7fe39b', '#e3f8e8', 'green bright bold', 'fun bold earthy'],
  ['#cf0e69', '#ffffff', '#ffef9a', '#ff9bd0', '#ffe8f3', 'pink hot bright', 'fun love bold'],
  [gradient('#ff9a3c', '#ff2e63', 160), '#ffffff', '#ffe066', '#2b0a3d', '#fff1e6', 'gradient orange pink sunset', 'fun bold neon'],
  [gradient('#5b21b6', '#db2777', 135), '#ffffff', '#fde047', '#22d3ee', '#fae8ff', 'gradient purple pink', 'neon fun'],
  [gradient('#0ea5e9', '#1e3a8a', 160), '#ffffff', '#fde68a', '#a5f3fc', '#e0f2fe', 'gradient blue ocean', 'corp neon'],
  [gradient('#ffd1b3', '#ff8fa3', 160), '#4a1d2a', '#ffffff', '#7a2a44', '#6e3446', 'gradient peach pink pastel', 'soft love fun'],
  [gradient('#a8edea', '#fed6e3', 160), '#33304a', '#6c5ce7', '#ff7aa2', '#55516e', 'gradient pastel mint pink dreamy', 'soft fun'],
  [gradient('#0f0c29', '#302b63', 160), '#ffffff', '#f5c542', '#a78bfa', '#c7c3e8', 'gradient dark night purple', 'neon gold'],
  ['#b3202a', '#fff6e9', '#e8c46b', '#1f5135', '#f6d6c8', 'red christmas festive', 'xmas'],
  ['#14492f', '#fff8ec', '#ecc35f', '#c4283a', '#cfe0d2', 'green christmas festive', 'xmas'],
  ['#fbf3e4', '#3b1512', '#b5202b', '#2f6b45', '#6e4a42', 'cream red christmas festive', 'xmas'],
  ['#17111f', '#ff8a1f', '#ff8a1f', '#8a4fff', '#d9c8ef', 'black orange purple halloween spooky', 'halloween'],
  ['#ff8a1f', '#160b02', '#37105c', '#fff0d9', '#3a1c04', 'orange black halloween', 'halloween'],
  ['#0d0c12', '#fff9ea', '#f0c75e', '#9c7a2e', '#c2bba8', 'black gold new year party', 'gold lux'],
  ['#a8141c', '#fff4dc', '#ffcf5c', '#e0533a', '#ffdcc4', 'red gold lunar new year', 'gold'],
  ['#0c2340', '#f8f4e6', '#e2bd62', '#2b8c8c', '#b4c3d1', 'navy gold teal eid', 'gold lux'],
  ['#4a1466', '#fff3e0', '#ffab3d', '#e0368c', '#dfc4ea', 'purple orange diwali festive', 'gold fun'],
  ['#e9f6e4', '#35304a', '#8245ab', '#ffc9dd', '#5a5570', 'pastel easter spring', 'soft fun'],
  ['#0d6b3a', '#fdfbea', '#ffd75a', '#57b97c', '#dcf2e2', 'green st patrick', 'fun'],
  ['#ffe3e8', '#8e1238', '#e5194b', '#ff8fab', '#a8445f', 'pink red valentine love', 'love'],
  ['#5a0a1e', '#ffeef0', '#ff9aa9', '#b8203f', '#eebcc4', 'dark red valentine love', 'love lux'],
  ['#f6e3c9', '#3b2112', '#a63f0c', '#e0a03a', '#6b472e', 'autumn fall orange brown thanksgiving', 'earthy'],
  ['#e4ecd6', '#22321c', '#38712b', '#b08d57', '#4f5f47', 'green earth eco nature', 'earthy'],
  ['#123a7c', '#ffffff', '#f2cd6b', '#6fa3e8', '#cfdcf2', 'blue gold hanukkah', 'gold corp'],
  ['#ffe169', '#16233f', '#174fb5', '#e8442e', '#4a4526', 'yellow school kids primary', 'fun'],
  ['#e6e0ff', '#2a1f4f', '#b82069', '#ffc53d', '#554d7c', 'lavender colorful playful', 'fun soft'],
  ['#dcdad3', '#23303f', '#ad370a', '#3b7ea1', '#50555a', 'grey retro orange blue', 'bold corp'],
  ['#0f2a1c', '#f2f9e9', '#b7ec4a', '#3f8f56', '#afc4b1', 'dark green lime', 'neon earthy'],
];

/** They say when to use a palette, not what it looks like. */
const OCCASIONS =
  /\b(christmas|halloween|spooky|new year|party|lunar|eid|diwali|easter|spring|st patrick|valentine|love|thanksgiving|hanukkah|school|kids|sport|gaming|night|tech)\b/g;

/** Words and moods of the palettes that designs in words use, too. */
const PALETTE_WORDS: readonly (readonly [words: string, moods: string])[] = [
  ['navy dark amber', 'corp gold'],
  ['yellow cream red', 'fun bold'],
  ['gradient purple pink', 'neon fun'],
  ['mint green', 'earthy corp'],
  ['black gold dark luxury', 'lux gold'],
  ['pink rose', 'love soft'],
  ['gradient blue', 'corp neon'],
  ['white blue clean', 'corp'],
  ['black lime dark', 'neon bold'],
  ['orange peach', 'earthy fun'],
  ['gradient orange yellow', 'fun bold'],
  ['lavender blue purple', 'corp soft'],
  ['dark green yellow', 'earthy xmas'],
  ['pink purple', 'love fun'],
];

/**
 * The one list that places refer to. The 62 rows of MORE_PALETTES take places 0 to 61 and the base
 * palettes follow from 62, so a row added to the table moves every base palette by one. Both parts
 * end up in the same shape, but their words arrive differently: the table's are stripped of
 * occasions here, and the base palettes' are taken as they stand in PALETTE_WORDS.
 */
export const PAL26: readonly WordedPalette[] = [
  ...MORE_PALETTES.map(([bg, fg, ac, ac2, mu, words, m]) => {
    // 'black gold new year party' loses 'new year' and 'party', which leaves blanks behind;
    // splitting and filtering drops them, and 'black' and 'gold' remain. The pattern needs its `g`
    // flag, or only the first occasion in a row would go. It matches whole words from its list and
    // nothing else, so 'red christmas festive' keeps 'festive'. `replace` starts at the beginning
    // of each text, whereas `test` on this shared global pattern would carry its position over to
    // the next one.
    const colours = words.replace(OCCASIONS, '').split(/\s+/).filter(Boolean);
    // The blank in front makes every word start after a blank, the first one included. A search
    // for ' gold' can then find a word by its beginning, while ' old' isn't found inside 'gold',
    // and the text can be appended to another without two words running together. The moods are
    // passed on unfiltered, so a Christmas palette is still found by 'xmas' although its words no
    // longer mention the feast.
    return { bg, fg, ac, ac2, mu, w: ` ${colours.join(' ')}`, m };
  }),
  ...BASE_PALETTES.map((palette, i) => {
    // Words are matched to base palettes by place, so PALETTE_WORDS must follow the order of
    // BASE_PALETTES. A palette inserted there without a row here shifts the words of those after
    // it, with no error. One beyond the end of the list falls back to `[]` and the two defaults:
    // its `w` is a single blank and its `m` is empty, so neither a colour word nor a mood finds
    // it. Rows left over are ignored.
    const [words = '', m = ''] = PALETTE_WORDS[i] ?? [];
    // The spread makes a new object, so the palettes in BASE_PALETTES themselves gain no fields.
    // OCCASIONS isn't applied to these words: an occasion written into PALETTE_WORDS would stay in
    // `w`.
    return { ...palette, w: ` ${words}`, m };
  }),
];
