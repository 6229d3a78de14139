/** Finding what others have shared. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import { joined, KIND_NAMES, KINDS, type Kind, lengthText } from './kinds';
import type { Browsing, Panel } from './panel-state';
import { errorNote, icon, kindIcon, spinner } from './parts';
import { api, type CommunityItem, readItems, soundOf, thumbOf } from './service';

/**
 * Builds a new object with its own array and map on each call, so no two panels share results.
 * Non-empty `kinds` limits the list to those kinds while `kind` is empty.
 */
export const newBrowsing = (kinds: readonly Kind[] = []): Browsing => ({
  kinds,
  kind: '',
  q: '',
  sort: 'top',
  page: 0,
  items: [],
  counts: new Map(),
  more: false,
  loading: false,
  isLoaded: false,
  error: '',
  asked: 0,
  typing: undefined,
});

const TYPING_MS = 300;

/** From the first page, or the next one as well. */
export async function loadItems(panel: Panel, next = false): Promise<void> {
  const state = panel.browsing;
  const { kind, kinds, q, sort } = state;
  // Goes into the state only with a good answer. If page 2 fails to load, `state.page` stays 1 and
  // the next press asks for page 2 again.
  const page = next ? state.page + 1 : 0;
  // Numbers the requests so that the last one asked wins, whatever order the answers come in: when
  // 5 answers after 6 was asked, 5 no longer equals `state.asked` and is dropped.
  const asked = ++state.asked;
  // Emptied before the draw below, so that `results` shows the spinner instead of cards from the
  // former search.
  if (!next) state.items = [];
  Object.assign(state, { loading: true, isLoaded: true, error: '' });
  panel.draw();
  const query = new URLSearchParams({ sort, page: String(page) });
  if (kind) query.set('kind', kind);
  else if (kinds.length > 0) query.set('kinds', kinds.join(','));
  if (q) query.set('q', q);
  try {
    const answer = await api(`list?${query}`);
    // Leaves `loading` alone, because the newer request has set it and will clear it itself.
    if (asked !== state.asked) return;
    // Something new at the top moves the others to the next page.
    const known = new Set(state.items.map(({ id }) => id));
    const found = readItems(answer['items']).filter(({ id }) => !known.has(id));
    // Without counts in the answer the map is empty. The values aren't checked here; `chip` shows
    // only numbers above zero.
    const counts = new Map(Object.entries((answer['counts'] as object | undefined) ?? {}));
    Object.assign(state, { page, items: [...state.items, ...found], more: answer['more'] === true, counts });
  } catch {
    if (asked !== state.asked) return;
    // The items stay, so after a failed "Show more" this stands below the cards already loaded.
    state.error = 'The community couldn’t be loaded. Check your connection and try again.';
  }
  state.loading = false;
  panel.draw();
}

function search(panel: Panel, text: string): void {
  const state = panel.browsing;
  clearTimeout(state.typing);
  // Each keystroke restarts the wait, so a word typed without a pause of 300 ms costs one request.
  state.typing = setTimeout(() => {
    // Compares trimmed text, so a space at the end, or a change taken back in time, loads nothing.
    if (text.trim() === state.q) return;
    state.q = text.trim();
    void loadItems(panel);
  }, TYPING_MS);
}

function chips(panel: Panel): TemplateResult {
  const state = panel.browsing;
  // Returns the click handler for a chip. Search text and order survive the change, but the list
  // starts again at the first page.
  const choose = (change: Partial<Browsing>) => () => {
    Object.assign(state, change);
    void loadItems(panel);
  };
  const chip = (label: string, pressed: boolean, run: () => void, count?: unknown) =>
    html`<button class="chip" aria-pressed=${pressed} @click=${run}>${label}${typeof count === 'number' && count > 0 ? html` <small>${count}</small>` : nothing}</button>`;
  // The last chip, "Everything", empties `kinds`. From then on this is false, that chip is gone
  // and the row offers all of KINDS.
  const isLimited = state.kinds.length > 0;
  return html`<div class="chips" role="group" aria-label="Kinds">
    ${chip(isLimited ? 'All for this editor' : 'Everything', state.kind === '', choose({ kind: '' }))}
    ${(isLimited ? state.kinds : KINDS).map((kind) =>
      chip(KIND_NAMES[kind][1], state.kind === kind, choose({ kind }), state.counts.get(kind)),
    )}
    ${isLimited ? chip('Everything', false, choose({ kind: '', kinds: [] })) : nothing}
  </div>`;
}

export function playButton(panel: Panel, item: CommunityItem): TemplateResult | typeof nothing {
  if (!soundOf(item)) return nothing;
  const plays = panel.player.plays(item);
  const press = (event: Event) => {
    // The button sits inside a card whose own click opens the item, so without this, playing would
    // open it too.
    event.stopPropagation();
    panel.player.toggle(item);
  };
  const label = plays ? 'Pause' : 'Play';
  return html`<button class="pl" aria-label=${label} title=${label} @click=${press}>${icon(plays ? 'pause' : 'play')}</button>`;
}

/**
 * HTML allows no button within a button, and the card holds the play button. It is therefore a div
 * with a button's role, which needs its own focus and key handling.
 */
function card(panel: Panel, item: CommunityItem): TemplateResult {
  const { author, kind, meta, title } = item;
  const thumb = thumbOf(item);
  const [one] = KIND_NAMES[kind];
  const open = () => void panel.show(item.id);
  const onKey = (event: KeyboardEvent) => {
    // Key presses on the play button bubble up to here; the check of the target leaves them to
    // that button.
    if (event.target !== event.currentTarget || (event.key !== 'Enter' && event.key !== ' ')) return;
    // Keeps the space bar from scrolling the page.
    event.preventDefault();
    open();
  };
  return html`<div class="card" role="button" tabindex="0" data-item=${item.id} aria-label="${title}, ${one.toLowerCase()}" @click=${open} @keydown=${onKey}>
    <div class="thumb ${kind} ${kind === 'image' ? 'see' : ''}">${thumb ? html`<img src=${thumb} alt="" loading="lazy" decoding="async">` : kindIcon(kind)}${playButton(panel, item)}</div>
    <b>${title}</b><small>${joined(one, lengthText(meta.dur), meta.bpm ? `${meta.bpm} BPM` : '', author)}</small></div>`;
}

function results(panel: Panel): TemplateResult {
  const { error, items, loading, more, q } = panel.browsing;
  // The order matters: `loading` comes before the rest, since an empty list says nothing until the
  // answer is in.
  if (items.length === 0) {
    if (loading) return html`<div class="cmwait">${spinner}</div>`;
    if (error) {
      return html`${errorNote(error)}<button class="btn" @click=${() => loadItems(panel)}>Try again</button>`;
    }
    if (q) return html`<div class="empty"><h3>Nothing matches that yet</h3><p>Try another word.</p></div>`;
    return html`<div class="empty"><h3>Nothing here yet</h3><p>Be the first: share something you made.</p>
      <div class="ways"><button class="btn primary lg" @click=${() => panel.choose('share')}>Share yours</button></div></div>`;
  }
  // Keyed by id, so cards keep their elements when more are added; `loadItems` filters out known
  // ids to keep the keys unique.
  return html`<div class="cmcards">${repeat(
    items,
    ({ id }) => id,
    (item) => card(panel, item),
  )}</div>
    ${errorNote(error)}${more ? html`<div class="cmmore"><button class="btn lg" ?disabled=${loading} @click=${() => loadItems(panel, true)}>${loading ? spinner : nothing}Show more</button></div>` : nothing}`;
}

export function browseView(panel: Panel): TemplateResult {
  const state = panel.browsing;
  const what = state.kind ? KIND_NAMES[state.kind][1].toLowerCase() : 'the community';
  const sort = (event: Event) => {
    state.sort = (event.target as HTMLSelectElement).value === 'new' ? 'new' : 'top';
    void loadItems(panel);
  };
  return html`<div class="cmfind">
      <label>${icon('search')}<input type="search" aria-label="Search" placeholder="Search ${what}" maxlength="200" autocomplete="off" .value=${state.q}
        @input=${(event: Event) => search(panel, (event.target as HTMLInputElement).value)}></label>
      <select aria-label="Sort" .value=${state.sort} @change=${sort}><option value="top">Most used</option><option value="new">Newest</option></select></div>
    ${chips(panel)}${results(panel)}`;
}
