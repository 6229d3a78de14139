/** The graphics library: icons, colour icons and stickers to search for, which stay drawings in a design. */
import { html, type TemplateResult } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { ref } from 'lit-html/directives/ref.js';
import { fetchIcon, type IconId, iconAddress, iconName, searchIcons } from '../../../library';
import { showToast, tileKeys } from '../../../shell';
import {
  addLayer,
  addToPage,
  centerBox,
  colorField,
  editField,
  IM,
  isDarkColor,
  type LayerOf,
  type LeftSection,
  type RightSection,
} from '../../core';
import { cleanGraphic } from './graphic-markup';
import { IconSearch } from './icon-search';

/**
 * Searches icon sets by kind and puts the chosen drawing into the design as an `svg` layer, whose
 * colour the right panel can then change. `libKind` and `libQuery` hold what the user asked for;
 * runLibSearch passes them to IconSearch, which redraws the left panel when a search starts and
 * when it ends, and results reads what it found. A search starts after a pause in typing, on
 * submit, on a change of kind, or when the section comes into sight with something not yet
 * searched for.
 */
const LIB_KINDS = {
  icons: {
    label: 'Icons',
    sets: 'mdi,ph,tabler,lucide,material-symbols,solar,mingcute,ri,heroicons,iconoir,carbon,fluent',
    suggestions: ['star', 'heart', 'arrow', 'check', 'phone', 'location', 'calendar', 'music'],
    /** Of the page's shorter side. */
    size: 0.18,
    shown: '#cbd5e1',
  },
  color: {
    label: 'Colour',
    sets: 'flat-color-icons,logos,skill-icons,emojione,fxemoji,vscode-icons,devicon,cryptocurrency-color,circle-flags',
    suggestions: ['logo', 'flag', 'weather', 'food', 'sport', 'travel'],
    size: 0.26,
    shown: '',
  },
  stickers: {
    label: 'Stickers',
    sets: 'noto,twemoji,fluent-emoji-flat,openmoji,streamline-emojis,emojione-v1,noto-v1',
    suggestions: ['smile', 'party', 'fire', 'cat', 'flower', 'sun', 'pizza', 'rocket'],
    size: 0.26,
    shown: '',
  },
} as const;
type LibKind = keyof typeof LIB_KINDS;

const MOST_RESULTS = 96;
const LONGEST_NAME = 30;
const MINUTE_MS = 60_000;
const TYPING_MS = 450;

let libKind: LibKind = 'icons';
let libQuery = '';
const search = new IconSearch();
/** What is shown, so that it isn't searched for again when the section comes back into sight. */
let searched = '';

/**
 * Goes straight to the service and leaves the panel's own search and results as they are. A
 * failure reaches the caller as a rejection.
 */
export function imLibSearch(kind: LibKind, query: string): Promise<IconId[]> {
  return searchIcons(query, LIB_KINDS[kind].sets, MOST_RESULTS);
}

/**
 * The kind only decides the size. A failed download and a drawing that cleanGraphic turns down
 * both end as an empty text, and so in the same message.
 */
export async function imLibAdd(id: IconId, kind: LibKind = 'icons'): Promise<void> {
  const { pid } = IM;
  const svg = await fetchIcon(id).then(cleanGraphic, () => '');
  if (!svg) {
    showToast("Couldn't get that one.", 'warn');
    return;
  }
  // Another design may have been opened meanwhile.
  if (IM.pid !== pid) return;
  addToPage((doc) => {
    // On a page of 1080 by 1920, an icon gets 1080 * 0.18 = 194.4, rounded to 194, and a sticker
    // 281.
    const side = Math.round(Math.min(doc.w, doc.h) * LIB_KINDS[kind].size);
    // Used only for drawings that contain currentColor, to stand out from the page. Others get
    // null, and then the colour section below stays hidden for them.
    const own = isDarkColor(doc.bg) ? '#ffffff' : '#111111';
    addLayer({
      type: 'svg',
      svg,
      color: svg.includes('currentColor') ? own : null,
      name: iconName(id).slice(0, LONGEST_NAME),
      ...centerBox(side, side, doc),
      w: side,
      h: side,
    });
  });
}

/** An empty field shows a theme, which is another one each minute. */
function wantedWords(): string {
  // The minutes since 1970 pick the word: with the eight for icons, minute 8003 leaves 3, which is
  // "check".
  const { suggestions } = LIB_KINDS[libKind];
  return libQuery.trim() || suggestions[Math.floor(Date.now() / MINUTE_MS) % suggestions.length]!;
}

async function runLibSearch(): Promise<void> {
  // A submit or a change of kind may come during the typing pause, and the waiting timer would
  // then search a second time.
  clearTimeout(typing);
  const words = wantedWords();
  // Set before the wait, because the section may come into sight while the search runs and would
  // start it again. The kind is part of it, as the same word finds other things in another kind.
  searched = `${libKind} ${words}`;
  // After one that failed, the next look at the section tries again.
  if (!(await search.run(words, LIB_KINDS[libKind].sets, MOST_RESULTS))) searched = '';
}

let typing: ReturnType<typeof setTimeout> | undefined;

/**
 * Each keystroke restarts the wait, so the search runs once the typing has paused for 450 ms.
 */
function type({ target }: Event): void {
  libQuery = (target as HTMLInputElement).value;
  clearTimeout(typing);
  typing = setTimeout(runLibSearch, TYPING_MS);
}

let inSight: IntersectionObserver | null = null;

/** Nothing is asked for before somebody gets to the section. */
function watch(results: Element | undefined): void {
  // lit calls this with undefined when the element goes away, so the old observer is dropped in
  // that case too.
  inSight?.disconnect();
  if (!results) return;
  inSight = new IntersectionObserver(([entry]) => {
    // With an empty field the wanted word changes by the minute, so coming back later can start a
    // new search.
    if (entry?.isIntersecting && searched !== `${libKind} ${wantedWords()}`) void runLibSearch();
  });
  inSight.observe(results);
}

/**
 * `found` is null before the first search, during one and after a failed one; only hasFailed tells
 * the last case apart. An empty list means that the search worked and matched nothing.
 */
function results(): TemplateResult {
  const { found } = search;
  if (!found) {
    const text = search.hasFailed ? 'The library needs an internet connection.' : 'Loading…';
    return html`<p class="note">${text}</p>`;
  }
  if (found.length === 0) return html`<p class="note">Nothing found. Try another word, in English.</p>`;
  const { shown } = LIB_KINDS[libKind];
  return html`<div class="imem imfound imlib" @keydown=${tileKeys}>${found.slice(0, MOST_RESULTS).map(
    (id) =>
      html`<button data-lib=${id} title=${iconName(id)} aria-label=${iconName(id)} @click=${() => imLibAdd(id, libKind)}>
        <img src=${iconAddress(id, shown)} width="28" height="28" loading="lazy" draggable="false" alt=""></button>`,
  )}</div>`;
}

/**
 * The words stay as they are. With an empty field, the theme now comes from the new kind's
 * suggestions.
 */
function chooseKind(kind: LibKind): void {
  libKind = kind;
  void runLibSearch();
}

const section = () =>
  html`<form id="imLibF" role="search" @submit=${(event: Event) => {
    event.preventDefault();
    void runLibSearch();
  }}>
    <input type="search" id="imLibQ" placeholder="Search icons and stickers" aria-label="Search icons and stickers"
      .value=${live(libQuery)} @input=${type}>
  </form>
  <div class="chips" role="group" aria-label="Kinds of graphics">${(Object.keys(LIB_KINDS) as LibKind[]).map(
    (kind) =>
      html`<button class="chip ${kind === libKind ? 'on' : ''}" data-libk=${kind} aria-pressed=${kind === libKind}
        @click=${() => chooseKind(kind)}>${LIB_KINDS[kind].label}</button>`,
  )}</div>
  <div id="imLibRes" aria-live="polite" ${ref(watch)}>${results()}</div>`;

export const GRAPHICS: LeftSection = {
  id: 'graphics',
  tab: 'design',
  order: 350,
  title: 'Graphics library',
  body: section,
};

export const GRAPHIC_COLOUR: RightSection = {
  id: 'graphic',
  order: 200,
  title: 'Graphic',
  // A drawing without a colour of its own to set has null here, so there would be nothing to edit.
  when: ({ layer, tool }) => layer?.type === 'svg' && Boolean(layer.color) && tool === 'move',
  body({ layer }) {
    const { id, color } = layer as LayerOf<'svg'>;
    return colorField('imSvgC', color, 'Colour', (colour) => editField(id, 'color', colour));
  },
};
