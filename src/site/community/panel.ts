/** The community's one screen: a window over the editors, or the content of the site's page. */
import { html, nothing, render, type TemplateResult } from 'lit-html';
import { type Close, isUnreachable, listen, query } from '../../base';
import { layOver, ownPlace } from '../place';
import { browseView, loadItems, newBrowsing } from './browse';
import css from './community.css?inline';
import { beginForm } from './draft-words';
import { fromAsset, type ShareDraft } from './drafts';
import { hasEditors, type SentItem, shownEditor } from './editors';
import { isBeingUsed, itemView } from './item-view';
import type { Kind } from './kinds';
import type { Panel, Tab } from './panel-state';
import { icon, oncePressed } from './parts';
import { Player } from './player';
import { adminKey, api, fetchItem, refusalText } from './service';
import { failureText, shareView } from './share-view';
import { toast } from './toast';
import { loadStatuses, uploadsView } from './uploads';

const TABS: readonly (readonly [Tab, string])[] = [
  ['browse', 'Browse'],
  ['share', 'Share yours'],
  ['mine', 'My uploads'],
];

/**
 * Told both when a sound fails to play and when an item can't be fetched although the service
 * could be reached.
 */
const GONE = 'That isn’t available any more.';

export interface PanelOptions {
  /**
   * Left aside when `prep` is given, since a prepared draft opens on the share tab.
   */
  tab?: Tab;
  /** The editor that it was opened from. */
  ctx?: string;
  /**
   * Go straight to newBrowsing(), which makes the list's first state from them.
   */
  kinds?: readonly Kind[];
  /** An item to show at once. */
  open?: string;
  prep?: ShareDraft;
  /**
   * Called at most once, after the window has been uncovered. A panel that is the page's content
   * doesn't call it, because its close() does nothing.
   */
  onClose?(): void;
}

/**
 * Builds the panel's state, draws it once, then lays the window over the editors if there is one
 * and starts the first load. The returned object is the one the views change: they set its fields
 * and call draw(), which renders everything from them again.
 */
export function mount(host: HTMLElement, isWindow: boolean, options: PanelOptions): Panel {
  const root = ownPlace(css, host);
  // Does nothing until the window has been laid over the editors below, so close() can call it
  // without a check.
  let uncover: Close = () => {};
  let isClosed = false;
  let hidden = 0;
  /** Counts where people have gone: an item that comes late stays away. */
  let moves = 0;
  /** Where the list was left for an item. */
  let left = { top: 0, id: '' };

  // Looked up at each call, since `.cmbody` exists only once draw() has run. On the page, the
  // document itself scrolls.
  const scroller = () => (isWindow ? query('.cmbody', root) : document.scrollingElement);

  const panel: Panel = {
    isWindow,
    // A getter, so that whoever holds the panel while waiting for an answer sees the present state
    // and not the one at mounting.
    get isOpen() {
      return !isClosed;
    },
    ctx: options.ctx ?? (hasEditors() ? shownEditor() : ''),
    tab: options.prep ? 'share' : (options.tab ?? 'browse'),
    browsing: newBrowsing(options.kinds),
    sharing: {
      draft: options.prep ? beginForm(options.prep) : null,
      busy: false,
      error: '',
      done: '',
    },
    item: null,
    note: '',
    statuses: new Map(),
    player: new Player(draw, () => toast(GONE, 'warn')),
    draw,
    // The callers here set the scroll position first; a focus that scrolled would undo it.
    focus: (selector) => query(selector, root)?.focus({ preventScroll: true }),
    choose(tab) {
      moves++;
      panel.tab = tab;
      panel.item = null;
      panel.sharing.error = '';
      // The thanks for the last upload go when somebody comes back to share again.
      if (tab === 'share') panel.sharing.done = '';
      if (tab === 'mine') void loadStatuses(panel);
      // A list that has been asked for once is kept, so changing tabs doesn't fetch it again.
      if (tab === 'browse' && !panel.browsing.isLoaded) void loadItems(panel);
      draw();
      scroller()?.scrollTo({ top: 0 });
    },
    // An item already in the list is shown without a request; others are fetched, and the answer
    // counts only if `moves` is still what it was at the start.
    async show(id) {
      const move = ++moves;
      try {
        const item = panel.browsing.items.find((one) => one.id === id) ?? (await fetchItem(id));
        if (move !== moves || isClosed) return;
        // Read before draw(), which puts the item in place of the list and so loses its scroll
        // position.
        left = { top: scroller()?.scrollTop ?? 0, id };
        Object.assign(panel, { tab: 'browse', item, note: '' });
        draw();
        scroller()?.scrollTo({ top: 0 });
        panel.focus('.cmback');
      } catch (error) {
        toast(isUnreachable(error) ? refusalText(error) : GONE, 'warn');
        // An item opened at once has no list behind it. If it can't be shown, the list is loaded
        // so that the panel isn't left empty.
        if (!panel.browsing.isLoaded) panel.choose('browse');
      }
    },
    back() {
      panel.item = null;
      // When the panel was opened on an item, the list is first loaded here.
      if (!panel.browsing.isLoaded) void loadItems(panel);
      draw();
      // After draw(), since the list must be there again before it can be scrolled or its entry
      // focused.
      scroller()?.scrollTo({ top: left.top });
      panel.focus(`[data-item="${left.id}"]`);
    },
    close() {
      // A second call does nothing, so openPanel() may close a panel that people have closed
      // themselves.
      if (!isWindow || isClosed) return;
      // Set before the player stops: its pause event calls draw(), which then leaves the closed
      // panel alone.
      isClosed = true;
      panel.player.stop();
      uncover();
      options.onClose?.();
    },
  };

  // An item shows only under the browse tab; the other two tabs win over it.
  function body(): TemplateResult {
    if (panel.tab === 'share') return shareView(panel);
    if (panel.tab === 'mine') return uploadsView(panel);
    return panel.item ? itemView(panel, panel.item) : browseView(panel);
  }

  function draw(): void {
    if (isClosed) return;
    const tabs = TABS.map(
      ([id, label]) =>
        html`<button role="tab" aria-selected=${panel.tab === id} @click=${() => panel.choose(id)}>${label}</button>`,
    );
    const moderate = adminKey.get()
      ? html`<a class="btn ghost" href="/community-review" target="_blank" rel="noopener">Moderate${hidden > 0 ? ` (${hidden} hidden)` : ''}</a>`
      : nothing;
    // Double presses are held back in the body alone; the tabs and the close button lie outside
    // it.
    const content = html`<header class="cmhead"><h2>${icon('people')}Community</h2><div class="tabs" role="tablist">${tabs}</div>
        <span class="end">${moderate}${isWindow ? html`<button class="btn ghost icon x" title="Close (Esc)" aria-label="Close" @click=${panel.close}>${icon('x')}</button>` : nothing}</span></header>
      <div class="cmbody" @click=${oncePressed} data-tab=${panel.item && panel.tab === 'browse' ? 'item' : panel.tab}>${body()}</div>`;
    render(
      isWindow
        ? html`<section class="cm cmwin" role="dialog" aria-modal="true" aria-label="Community" tabindex="-1">${content}</section>`
        : html`<div class="cm cmpage">${content}</div>`,
      root,
    );
  }

  draw();
  if (isWindow) {
    host.className = 'cmover';
    // The last callback goes one step back, from an item to the list, and closes the panel only
    // from elsewhere.
    const takeAway = layOver('community', host, panel.close, () => {
      if (panel.tab === 'browse' && panel.item) panel.back();
      else panel.close();
    });
    // Back leaves the view that it was opened over.
    const stopListening = listen(window, 'popstate', () => {
      // While an item is being used, a change of history leaves the panel open.
      if (!isBeingUsed()) panel.close();
    });
    uncover = () => {
      stopListening();
      takeAway();
    };
  }
  // The form's field exists only after the draw() above.
  if (options.prep) panel.focus('[name=title]');
  // An item to open comes before the tab's own list, which back() loads when it is needed.
  if (options.open) void panel.show(options.open);
  else if (panel.tab === 'browse') void loadItems(panel);
  else if (panel.tab === 'mine') void loadStatuses(panel);
  // Only asked with a key. The count comes later and needs its own draw(); if the request fails,
  // the link stays without a number.
  if (adminKey.get()) {
    api('admin/waiting', {}).then(
      ({ n }) => {
        hidden = Number(n) || 0;
        draw();
      },
      () => {},
    );
  }
  return panel;
}

/**
 * Keeps pointing to a panel after it closes, which is harmless because close() can be repeated.
 */
let opened: Panel | null = null;

/** Over the editors. One that is open already makes room. */
export function openPanel(options: PanelOptions = {}): Panel {
  opened?.close();
  opened = mount(document.createElement('div'), true, options);
  return opened;
}

/** What an editor sends to everybody. The form that opens says all there is to say. */
export async function shareItem(item: SentItem): Promise<void> {
  try {
    // Without a draft, nothing opens and nothing is said; an error is told in a toast over the
    // editor.
    const prep = await fromAsset(item);
    if (prep) openPanel({ prep });
  } catch (error) {
    toast(failureText(error), 'warn');
  }
}
