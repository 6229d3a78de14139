/** Icons and emoji to search for, which become pictures in a design. */
import { html, type TemplateResult } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { type IconId, iconAddress, iconName, iconPicture, isEmojiIcon } from '../../../library';
import { showToast, tileKeys, withBusy } from '../../../shell';
import {
  centerBox,
  IM,
  imAddImageBlob,
  imAll,
  isDarkColor,
  type LeftSection,
  refreshAfterStep,
} from '../../core';
import { IconSearch } from './icon-search';

/**
 * Searches icons and emoji and adds the chosen one to the design as an image of fixed pixels, not
 * as a drawing. `iconQuery` and `iconSet` hold the request, and runIconSearch gives them to
 * IconSearch, which redraws the panel around each search. Typing only updates `iconQuery`; a
 * search waits for a submit, a suggestion or a change of set.
 */
const ICON_PREFIXES = 'material-symbols,mdi,tabler,ph,lucide,fluent,ri,carbon,bi,noto,fluent-emoji-flat';
/**
 * Each value is a comma-separated list of sets, handed to the search as it is. The first one makes
 * runIconSearch fall back to ICON_PREFIXES.
 */
const ICON_SET_CHIPS = [
  ['', 'All'],
  ['fluent-emoji-flat,noto', 'Colour emoji'],
  ['ph,tabler,lucide', 'Line'],
  ['material-symbols,mdi,fluent', 'Solid'],
  ['carbon,ri,bi', 'Business'],
] as const;
const SUGGESTIONS = [
  ...['star', 'heart', 'arrow', 'check', 'phone', 'mail'],
  ...['home', 'music', 'camera', 'gift', 'fire', 'sun'],
];

const MOST_RESULTS = 120;
const SHOWN_COLOUR = '#c9ced6';
/**
 * Side of the picture that is asked for. The size of the layer is worked out from the page
 * instead.
 */
const PIXELS = 1024;
/** Of the page's shorter side. */
const SIZE = 0.25;

let iconQuery = '';
let iconSet = '';
const search = new IconSearch();

/**
 * Storing the words puts a clicked suggestion into the field at the next render. Without words,
 * run just forgets the old results and returns true, so the suggestions come back and no message
 * shows. An overtaken search returns true as well, so it can't raise a message about a search that
 * no longer matters.
 */
async function runIconSearch(words: string): Promise<void> {
  iconQuery = words;
  if (!(await search.run(words, iconSet || ICON_PREFIXES, MOST_RESULTS))) {
    showToast("Couldn't search icons right now.", 'warn');
  }
}

async function addIconLayer(id: IconId): Promise<void> {
  const { doc, pid } = IM;
  if (!doc) return;
  const name = `${isEmojiIcon(id) ? 'Emoji' : 'Icon'} ${iconName(id)}`;
  // The colour is fixed in the picture when it is made, so it has to be chosen by the page's
  // background beforehand.
  const colour = isDarkColor(doc.bg) ? '#ffffff' : '#111827';
  try {
    await withBusy('Adding the icon', async () => {
      const picture = await iconPicture(id, name, PIXELS, colour);
      // Another design may have been opened meanwhile.
      const layer = IM.pid === pid && (await imAddImageBlob(picture, name, { noFrame: true }));
      // `layer` is false when the design changed. The document is read from IM again, since the
      // one from before the waits may be out of date.
      if (!layer || !IM.doc) return;
      // Still part of the step that added it.
      const side = Math.min(IM.doc.w, IM.doc.h) * SIZE;
      // Replaces the size and place that the layer got when it was added. A page of 1080 by 1350
      // gives a square of 270 in its centre.
      Object.assign(layer, { w: side, h: side, ...centerBox(side, side, IM.doc) });
      refreshAfterStep();
      imAll();
    });
  } catch {
    showToast("Couldn't add that icon. Check your connection.", 'warn');
  }
}

/**
 * Busy is asked first, because `found` is null during a search as well. An empty list still counts
 * as found, so it gets the note, while null shows the suggestions alone.
 */
function results(): TemplateResult {
  if (search.isBusy) return html`<p class="note">Searching…</p>`;
  if (search.found?.length) {
    return html`<div class="imem imfound" @keydown=${tileKeys}>${search.found.map(
      (id) =>
        html`<button data-icon=${id} title=${iconName(id)} aria-label=${iconName(id)} @click=${() => addIconLayer(id)}>
          <img src=${iconAddress(id, SHOWN_COLOUR)} width="28" height="28" loading="lazy" draggable="false" alt=""></button>`,
    )}</div>`;
  }
  return html`${search.found ? html`<p class="note">Nothing found. Try another word.</p>` : ''}
    <div class="chips">${SUGGESTIONS.map(
      (word) =>
        html`<button class="chip" data-icq=${word} @click=${() => runIconSearch(word)}>${word}</button>`,
    )}</div>`;
}

/**
 * Searches again for what the field holds now, submitted or not. An empty field clears the results
 * of the previous set.
 */
function chooseSet(set: string): void {
  iconSet = set;
  void runIconSearch(iconQuery.trim());
}

const iconsSection = () =>
  html`<form id="imIconF" role="search" @submit=${(event: Event) => {
    event.preventDefault();
    void runIconSearch(iconQuery.trim());
  }}>
    <input type="search" id="imIcQ" placeholder="Search icons and emoji" aria-label="Search icons and emoji"
      .value=${live(iconQuery)} @input=${({ target }: Event) => {
        iconQuery = (target as HTMLInputElement).value;
      }}>
    <button class="btn">Search</button>
  </form>
  <div class="chips" role="group" aria-label="Kinds of icons">${ICON_SET_CHIPS.map(
    ([set, label]) =>
      html`<button class="chip ${set === iconSet ? 'on' : ''}" data-icset=${set} aria-pressed=${set === iconSet}
        @click=${() => chooseSet(set)}>${label}</button>`,
  )}</div>
  <div id="imIcR" aria-live="polite">${results()}</div>`;

export const ICONS_AND_EMOJI: LeftSection = {
  id: 'icons and emoji',
  tab: 'design',
  order: 250,
  title: 'Icons and emoji',
  body: iconsSection,
};
