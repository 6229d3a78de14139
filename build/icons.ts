/**
 * Draws the icon set at build time: name to the inner markup of a line icon on a 24 x 24 grid, in the current
 * text colour. Most drawings come from Lucide (ISC licence), the others are our own.
 */
import { createRequire } from 'node:module';
import type { Plugin } from 'vite';

/**
 * Builds tables of drawings and gives them to scripts as modules and to the page as inline svg
 * elements. The interface gets markup, merged from our own drawings and the open set's; designs
 * get plain path data. A module's request first passes resolveId, which marks it as one of these,
 * and then load, which draws the table and returns it as JSON. A listed or requested icon without
 * a drawing throws, so that the gap shows at build time.
 */
interface IconData {
  icons: Record<string, { body: string }>;
  aliases: Record<string, { parent: string }>;
}

/**
 * The svg element around the icons sets no fill, so a shape that should be solid has to say so
 * itself.
 */
const FILLED = 'fill="currentColor"';

/**
 * These go out as they stand, without the clean-up that the open set's drawings get. Were a name
 * in both tables, the open set's drawing would win, since it is written later.
 */
const OWN: Record<string, string> = {
  play: `<path ${FILLED} d="M7.5 4.8v14.4L19 12z"/>`,
  pause: `<rect ${FILLED} x="6.5" y="5" width="3.6" height="14" rx=".8"/><rect ${FILLED} x="13.9" y="5" width="3.6" height="14" rx=".8"/>`,
  stop: `<rect ${FILLED} x="6" y="6" width="12" height="12" rx="1.6"/>`,
  dots: `<circle ${FILLED} cx="5" cy="12" r="1"/><circle ${FILLED} cx="12" cy="12" r="1"/><circle ${FILLED} cx="19" cy="12" r="1"/>`,
  tsel: `<path ${FILLED} d="M6 3.5v15l4.2-4 2.6 5.6 2.4-1.1-2.5-5.5H18z"/>`,
  screen: `<rect x="2.5" y="4" width="19" height="13" rx="2"/><path d="M8 21h8M12 17v4"/><circle ${FILLED} cx="12" cy="10.5" r="2"/>`,
  wave: `<path d="M2.5 10.5v3M6.3 7v10M10.1 3.5v17M13.9 8v8M17.7 5v14M21.5 10.5v3"/>`,
  spec: `<path d="M3 20h18M5 16v-3M9 16V8M13 16V4M17 16v-6M21 16v-2"/>`,
  silence: `<path d="M2.5 12h19M6 8v8M18 8v8"/>`,
  insert: `<path d="M3 8v8M6.5 5.5v13M21 8v8M17.5 5.5v13M12 9v6M9 12h6"/>`,
  fx_fadein: `<path d="M3 19 21 5v14z"/>`,
  fx_fadeout: `<path d="M21 19 3 5v14z"/>`,
  fx_echo: `<path d="M4 4v16M9 7v10M14 9.5v5M19 11v2"/>`,
  fx_reverb: `<path d="M4 9v6M8 6.5a8 8 0 0 1 0 11M12 4a12 12 0 0 1 0 16M16.5 2.5a15 15 0 0 1 0 19"/>`,
  fx_limit: `<path d="M3 5h18M5 19v-6M9 19V9M13 19V9M17 19v-4M21 19v-2"/>`,
  fx_normalize: `<path d="M3 4h18M12 20V8M7.5 12.5 12 8l4.5 4.5"/>`,
  fx_hum: `<path d="M2.5 12c2.4-8 4.7-8 7.1 0s4.8 8 7.1 0c1.6-5 3.2-6 4.8-3"/>`,
  fx_declick: `<path d="M3 13h5l2-8 3 14 2-6h6"/>`,
  troll: `<path d="M12 4v16M8.5 8.5 5 12l3.5 3.5M15.5 8.5 19 12l-3.5 3.5"/>`,
  tslip: `<rect x="3" y="6" width="18" height="12" rx="2"/><path d="M9.5 10 7.5 12l2 2M14.5 10l2 2-2 2"/>`,
  tslide: `<rect x="8" y="6" width="8" height="12" rx="1.5"/><path d="M4.5 9.5 2.5 12l2 2.5M19.5 9.5l2 2.5-2 2.5"/>`,
  gradient: `<rect x="3.5" y="3.5" width="17" height="17" rx="2"/><path ${FILLED} stroke="none" d="M4 4h5v16H4z" opacity=".9"/><path ${FILLED} stroke="none" d="M9 4h4v16H9z" opacity=".5"/><path ${FILLED} stroke="none" d="M13 4h4v16h-4z" opacity=".2"/>`,
  compare: `<rect x="3" y="4.5" width="18" height="15" rx="2"/><path d="M12 2.5v19"/><path ${FILLED} stroke="none" d="M12 5.4h7.5a.7.7 0 0 1 .7.7v11.8a.7.7 0 0 1-.7.7H12z" opacity=".35"/>`,
};

/** Icon name to the drawing's name in the open set. */
const DRAWN: Record<string, string> = {
  start: 'skip-back',
  end: 'skip-forward',
  loop: 'repeat',
  open: 'folder-open',
  mic: 'mic',
  export: 'share',
  undo: 'undo-2',
  redo: 'redo-2',
  cut: 'scissors',
  copy: 'copy',
  paste: 'clipboard-paste',
  del: 'trash-2',
  trim: 'crop',
  all: 'square-dashed',
  zin: 'zoom-in',
  zout: 'zoom-out',
  zsel: 'scan-search',
  fit: 'unfold-horizontal',
  help: 'circle-help',
  arrow: 'arrow-right',
  tts: 'message-square-text',
  star: 'star',
  lib: 'library',
  tpl: 'layout-template',
  phone: 'smartphone',
  plus: 'plus',
  imove: 'mouse-pointer-2',
  brush: 'brush',
  pen: 'pen-tool',
  eraser: 'eraser',
  bucket: 'paint-bucket',
  stamp: 'stamp',
  smudge: 'pointer',
  liquify: 'shell',
  bandage: 'bandage',
  retouch: 'droplets',
  crop: 'crop',
  drop: 'pipette',
  hand: 'hand',
  shape: 'shapes',
  image: 'image',
  x: 'x',
  up: 'arrow-up',
  down: 'arrow-down',
  keys: 'piano',
  people: 'users',
  globe: 'globe',
  film: 'film',
  check2: 'circle-check-big',
  link: 'link',
  mix: 'sliders-vertical',
  batch: 'layout-grid',
  text: 'type',
  flag: 'flag',
  insfile: 'file-plus',
  ring: 'bell-ring',
  join: 'link',
  convert: 'refresh-cw',
  resume: 'history',
  eye: 'eye',
  eyeoff: 'eye-off',
  mute: 'volume-x',
  vol: 'volume-2',
  camera: 'camera',
  freeze: 'snowflake',
  magnet: 'magnet',
  cc: 'captions',
  scope: 'activity',
  person: 'user',
  face: 'scan-face',
  target: 'target',
  frame: 'frame',
  scenes: 'clapperboard',
  clips: 'gallery-horizontal-end',
  fx_enhance: 'wand-sparkles',
  fx_ainr: 'sparkles',
  spark: 'sparkle',
  fx_nr: 'audio-lines-off',
  fx_deess: 'feather',
  fx_gate: 'door-closed',
  fx_silence: 'fold-horizontal',
  fx_loud: 'gauge',
  fx_amplify: 'volume-2',
  fx_eq: 'sliders-vertical',
  fx_filter: 'funnel',
  fx_comp: 'fold-vertical',
  fx_widen: 'unfold-horizontal',
  fx_speed: 'fast-forward',
  fx_tempo: 'metronome',
  fx_pitch: 'music-2',
  fx_tune: 'music-4',
  fx_tuneed: 'chart-gantt',
  fx_stems: 'split',
  fx_vocal: 'mic-vocal',
  fx_chorus: 'waves',
  fx_flanger: 'plane',
  fx_phaser: 'orbit',
  fx_tremolo: 'vibrate',
  fx_drive: 'flame',
  fx_crush: 'gamepad-2',
  fx_phone: 'phone',
  fx_reverse: 'rewind',
  fx_mono: 'merge',
  bolt: 'zap',
  music: 'music',
  chat: 'message-circle',
  search: 'search',
  chev: 'chevron-down',
  heart: 'heart',
  send: 'send',
  sendto: 'log-out',
  upload: 'upload',
  folder: 'folder',
  lock: 'lock',
  unlock: 'lock-open',
  turnl: 'rotate-ccw',
  turnr: 'rotate-cw',
  flipx: 'flip-horizontal-2',
  flipy: 'flip-vertical-2',
  fwd: 'bring-to-front',
  back: 'send-to-back',
  all1: 'align-start-vertical',
  alc: 'align-center-vertical',
  alr: 'align-end-vertical',
  alt: 'align-start-horizontal',
  alm: 'align-center-horizontal',
  alb: 'align-end-horizontal',
  chevl: 'chevron-left',
  chevr: 'chevron-right',
  check: 'check',
  txl: 'text-align-start',
  txc: 'text-align-center',
  txr: 'text-align-end',
  user: 'circle-user-round',
  group: 'layers',
  warn: 'triangle-alert',
  info: 'info',
};

/** The icons that designs are decorated with, in the order in which they are offered. */
const FOR_DESIGNS: Record<string, string> = {
  heart: 'heart',
  star: 'star',
  check: 'check',
  x: 'x',
  phone: 'phone',
  mail: 'mail',
  pin: 'map-pin',
  web: 'globe',
  calendar: 'calendar',
  clock: 'clock',
  user: 'user',
  home: 'house',
  cart: 'shopping-cart',
  bag: 'shopping-bag',
  tag: 'tag',
  gift: 'gift',
  music: 'music',
  camera: 'camera',
  video: 'video',
  mic: 'mic',
  bolt: 'zap',
  fire: 'flame',
  sun: 'sun',
  moon: 'moon',
  leaf: 'leaf',
  coffee: 'coffee',
  trophy: 'trophy',
  rocket: 'rocket',
  chat: 'message-circle',
  bell: 'bell',
  search: 'search',
  lock: 'lock',
  thumb: 'thumbs-up',
  smile: 'smile',
  arrowR: 'arrow-right',
  arrowUR: 'arrow-up-right',
  play: 'play',
  wifi: 'wifi',
  plane: 'plane',
  globe: 'earth',
  instagram: 'instagram',
  youtube: 'youtube',
  quote: 'quote',
  crown: 'crown',
};

/**
 * What is filled of a design's icon; all of it when it isn't named here. Either some of the drawing's shapes, by their
 * place, or a drawing of its own, whose details are holes.
 */
const SOLID: Record<string, readonly number[] | string> = {
  ...Object.fromEntries(['check', 'x', 'search', 'arrowR', 'arrowUR', 'wifi'].map((name) => [name, []])),
  music: [1, 2],
  mic: [1],
  lock: [0],
  cart: [1, 2, 3],
  gift: [1],
  calendar:
    'M8 2v3M16 2v3M5 3h14a2 2 0 0 1 2 2v14a2 2 0 0 1-2 2H5a2 2 0 0 1-2-2V5a2 2 0 0 1 2-2zM5 10.5h14v7.5a1 1 0 0 1-1 1H6a1 1 0 0 1-1-1z',
  clock: 'M2 12a10 10 0 1 0 20 0a10 10 0 1 0-20 0zM10.3 5.5h3.4v5.45l3.5 1.75l-1.5 3l-5.4-2.65z',
  smile:
    'M2 12a10 10 0 1 0 20 0a10 10 0 1 0-20 0zM7 9a1.9 1.9 0 1 0 3.8 0a1.9 1.9 0 1 0-3.8 0zM13.2 9a1.9 1.9 0 1 0 3.8 0a1.9 1.9 0 1 0-3.8 0zM6.6 13.2h10.8a5.5 5.5 0 0 1-10.8 0z',
};

/**
 * An ES module has no require of its own; this one finds the JSON by its package, starting from
 * this file. It is read once, when the plugin's module loads.
 */
const set = createRequire(import.meta.url)('@iconify-json/lucide/icons.json') as IconData;

/**
 * Follows an alias by one step: its parent must itself be a drawing, or this throws.
 */
function bodyOf(drawing: string): string {
  const found = set.icons[drawing] ?? set.icons[set.aliases[drawing]?.parent ?? ''];
  if (!found) throw new Error(`The icon set has no drawing "${drawing}".`);
  return found.body;
}

/** The shapes of a drawing as paths, which a canvas can draw as well. */
function outlinesOf(drawing: string): string[] {
  // Only these three kinds of shape are taken, so a design's drawing must consist of them. Their
  // order is kept, because the numbers in SOLID are positions in this list.
  const shapes = bodyOf(drawing).matchAll(/<(path|circle|rect) ([^>]*)>/g);
  return [...shapes].map(([, shape, attributes = '']) => {
    // A name counts only at the start or after a space. Otherwise a search for "x" would also find
    // the end of "rx".
    const text = (name: string) => new RegExp(`(?:^| )${name}="([^"]*)"`).exec(attributes)?.[1];
    // An attribute that is left out counts as 0, which is also what SVG takes for positions and
    // for a rectangle without round corners.
    const length = (name: string) => Number(text(name) ?? 0);
    // A path that begins with a relative move would go on where the one before ended.
    if (shape === 'path') return `M0 0${text('d')}`;
    if (shape === 'circle') {
      const r = length('r');
      // Two half circles from the leftmost point and back, since an arc that ends where it starts
      // draws nothing. With a centre of 12, 12 and a radius of 3, the path starts at 9, 12, goes 6
      // to the right and then 6 back.
      return `M${length('cx') - r} ${length('cy')}a${r} ${r} 0 1 0 ${2 * r} 0a${r} ${r} 0 1 0 ${-2 * r} 0z`;
    }
    // One radius serves both directions, as SVG does when only rx is given.
    const r = length('rx');
    // What stays straight between the corners: a width of 18 with a radius of 2 leaves 18 - 4 =
    // 14.
    const [across, down] = [length('width') - 2 * r, length('height') - 2 * r];
    // A quarter turn clockwise, to an end given relative to where the pen is.
    const corner = (x: number, y: number) => `a${r} ${r} 0 0 1 ${x} ${y}`;
    // Runs clockwise from just after the top left corner. With x 3, y 4, width 18, height 16 and
    // radius 2 it starts at 5, 4 and goes 14 across, round the corner, 12 down, and the same way
    // back. With a radius of 0 the arcs have no length and vanish, which leaves sharp corners.
    return `M${length('x') + r} ${length('y')}h${across}${corner(r, r)}v${down}${corner(-r, r)}h${-across}${corner(-r, -r)}v${-down}${corner(r, -r)}z`;
  });
}

/** The lines of an icon; what is filled of it, and the lines around that. */
function designIcon(name: string, drawing: string): [lines: string, filled: string, around: string] {
  // Each outline begins with an absolute move, so any choice of them can be joined without
  // shifting the rest.
  const outlines = outlinesOf(drawing);
  const lines = outlines.join('');
  const solid = SOLID[name];
  // A drawing of its own replaces the fill as well as the lines around it; the plain lines still
  // come from the set.
  if (typeof solid === 'string') return [lines, solid, solid];
  // An empty list counts as given, so "check" has nothing filled, while "star", which SOLID
  // doesn't name, is filled whole. For "music", [1, 2] fills the second and third shapes. A
  // position beyond the last shape adds nothing and raises no error, so look at these numbers when
  // a drawing in the set changes.
  return [lines, solid ? solid.map((i) => outlines[i]).join('') : lines, lines];
}

/**
 * Works on a copy, so that OWN stays as it is however often this is called.
 */
function drawIcons(): Record<string, string> {
  const drawings = { ...OWN };
  // The attributes go first, because only a group that is left without any can be unwrapped after
  // that. Removing the stroke width also lets the svg element's 1.8 take effect in place of the
  // set's 2. A fill in the current colour stays, as it isn't shared by all.
  for (const [name, drawing] of Object.entries(DRAWN)) {
    // What every icon has in common stands once, on the svg element.
    drawings[name] = bodyOf(drawing)
      .replace(
        / (fill="none"|stroke="currentColor"|stroke-linecap="round"|stroke-linejoin="round"|stroke-width="2")/g,
        '',
      )
      .replace(/^<g>(.*)<\/g>$/, '$1');
  }
  return drawings;
}

/**
 * Functions and not tables, so that drawing happens only when a module is loaded.
 */
const MODULES: Record<string, () => Record<string, unknown>> = {
  'virtual:icons': drawIcons,
  'virtual:design-icons': () =>
    Object.fromEntries(Object.entries(FOR_DESIGNS).map(([name, drawing]) => [name, designIcon(name, drawing)])),
};

/**
 * The question mark keeps this apart from the full set, whose id has none and is looked up in
 * MODULES.
 */
const SOME = 'virtual:icons?';

/** For pages that need few of them. */
function someIcons(names: string): Record<string, string> {
  // "play,x" gives an object with just these two, so the page's script doesn't carry the rest.
  // Names aren't trimmed: a space after the comma would become part of the name, and the check
  // below would throw.
  const drawings = drawIcons();
  return Object.fromEntries(
    names.split(',').map((name) => {
      if (!drawings[name]) throw new Error(`A script asks for an icon "${name}" that isn't drawn.`);
      return [name, drawings[name]];
    }),
  );
}

/** Gives modules the drawings as "virtual:icons", some of them as "virtual:icons?play,x", those for designs as "virtual:design-icons", and draws the page's `<i data-icon="name"></i>` in place. */
export function icons(): Plugin {
  return {
    name: 'icons',
    // Applies to the development server as well as to builds, since the plugin isn't limited to
    // either.
    transformIndexHtml(page) {
      const drawings = drawIcons();
      // The element must be written just so: the icon's name first, then at most a class, and
      // nothing inside. Any other form stays in the page untouched, without an error. Without a
      // class, the drawing gets the class "i".
      return page.replace(
        /<i data-icon="(\w+)"(?: class="([^"]*)")?><\/i>/g,
        (_, name: string, classes = 'i') => {
          if (!drawings[name]) throw new Error(`The page asks for an icon "${name}" that isn't drawn.`);
          return `<svg class="${classes}" viewBox="0 0 24 24" fill="none" stroke="currentColor" stroke-width="1.8" stroke-linecap="round" stroke-linejoin="round" aria-hidden="true">${drawings[name]}</svg>`;
        },
      );
    },
    // The zero byte in front is Rollup's convention for modules that are no files, and keeps other
    // plugins from looking for them on disk. Null leaves an id to the others.
    resolveId: (id) => (MODULES[id] || id.startsWith(SOME) ? `\0${id}` : null),
    load(id) {
      // Only ids that resolveId has marked can be ours.
      if (!id.startsWith('\0')) return null;
      const asked = id.slice(1);
      // For "virtual:icons?play,x" the names "play,x" remain after the prefix. Other plugins mark
      // their modules with a zero byte too; those are in neither place and end as null.
      const drawings = asked.startsWith(SOME) ? someIcons(asked.slice(SOME.length)) : MODULES[asked]?.();
      return drawings ? `export default ${JSON.stringify(drawings)}` : null;
    },
  };
}
