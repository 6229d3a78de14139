/** Shows one view at a time and keeps it in the address, for reload, bookmarks and the browser's Back. */
import { html, nothing, render } from 'lit-html';
import { byId, cancelled, failureCode, isCancel, listen, query, queryAll, SITE_NAME } from '../base';
import { currentView, navigationKey, tellRoute, VIEW_NAMES, VIEW_SECTIONS, type ViewKey } from './current-view';
import { type Later, LOADING_SHOWS_MS } from './later';
import { operation } from './operation';
import { isBuilt, players, views } from './views';

/** Switches to a view. Later rooms add work after it. */
export const go = operation('go', (view: string): void => {
  const shown = location.hash.slice(1) || 'home';
  if (view === shown) {
    applyRoute();
  } else if (view === 'home') {
    history.pushState(null, '', location.pathname + location.search);
    applyRoute();
  } else {
    // The change of the fragment runs the route.
    location.hash = view;
  }
});

/** The entry work of the view that shows. */
let entering: Promise<void> = Promise.resolve();

/** Switches to a view; completes when it shows and its entry work is done, so that its buttons can be pressed. */
export async function arrive(view: ViewKey): Promise<void> {
  go(view);
  // The browser tells of a new fragment a little later.
  if (document.body.dataset['view'] !== view) {
    await new Promise((resolve) => listen(window, 'hashchange', resolve, { once: true }));
  }
  await entering;
}

/** Runs a room's work so that a fault in it is reported but stops nothing after it. */
async function attempt(work: () => void | Promise<void>): Promise<void> {
  await work();
}

export function applyRoute(): void {
  document.documentElement.classList.remove('boot');
  const view = currentView();
  for (const player of players.rows()) if (!player.staysIn(view)) void attempt(() => player.stop());
  const left = document.activeElement?.closest('main > section');
  for (const section of queryAll('main > section')) section.hidden = section.id !== VIEW_SECTIONS[view];
  document.body.dataset['view'] = view;
  document.title = view === 'home' ? SITE_NAME : `${VIEW_NAMES[view]} · ${SITE_NAME}`;
  const current = navigationKey(view);
  for (const button of queryAll('.nav [data-go]')) {
    if (button.dataset['go'] === current) button.setAttribute('aria-current', 'page');
    else button.removeAttribute('aria-current');
  }
  // The link that was pressed has gone with its view: keys go on in the new one.
  if (left instanceof HTMLElement && left.hidden) byId(VIEW_SECTIONS[view]).focus({ preventScroll: true });
  const row = views.find(view);
  entering = row?.wing ? enterWing(view, row.wing) : attempt(() => row?.enter?.());
  scrollTo(0, 0);
  tellRoute(view);
}

/** Enters a view that has to be loaded first. Meanwhile, and when it can't be had, its section says so. */
function enterWing(view: ViewKey, wing: Later<unknown>): Promise<void> {
  const section = byId(VIEW_SECTIONS[view]);
  const soon = setTimeout(() => {
    // By now the wing may have begun to draw there.
    const isFree = !section.firstElementChild || query(':scope > .ed-view > .empty[role=status]', section);
    if (isFree) render(coming(view), section);
  }, LOADING_SHOWS_MS);
  const entered = (async () => {
    try {
      await wing.quietly();
    } catch (error) {
      render(missing(view), section);
      throw failureCode(error) === 'network' ? cancelled() : error;
    } finally {
      clearTimeout(soon);
    }
    if (currentView() === view) await views.find(view)?.enter?.();
    // Its work may have taken a while, too.
    if (currentView() !== view) throw cancelled();
    tellRoute(view);
  })();
  // Whoever arrives learns that the view isn't there; nobody else has to.
  entered.catch((error) => {
    if (!isCancel(error)) throw error;
  });
  return entered;
}

/** Puts the view's markup into its section, or brings it up to date; a view that nobody has built says so. */
export function drawView(key: ViewKey): void {
  const markup = isBuilt(key) ? views.find(key)?.markup?.() : notBuilt(key);
  if (markup) keepFocus(byId(VIEW_SECTIONS[key]), (section) => render(markup, section));
}

/** When the control that has the focus goes, as those of a start screen do, the view gets it. */
export function keepFocus(section: HTMLElement, draw: (section: HTMLElement) => void): void {
  const { activeElement } = document;
  const focused = section !== activeElement && section.contains(activeElement) ? activeElement : null;
  draw(section);
  if (focused && (!focused.isConnected || focused.closest('[hidden]'))) section.focus({ preventScroll: true });
}

export function fillViews(): void {
  for (const [key, id] of Object.entries(VIEW_SECTIONS) as [ViewKey, string][]) {
    const section = byId(id);
    section.tabIndex = -1;
    section.setAttribute('aria-label', VIEW_NAMES[key]);
    drawView(key);
  }
}

function notice(view: ViewKey, text: string, next: unknown = nothing) {
  return html`<div class="ed-view"><div class="pane empty" role="status">
    <h2>${VIEW_NAMES[view]}</h2>
    <p>${text}</p>
    ${next}
  </div></div>`;
}

const notBuilt = (view: ViewKey) =>
  notice(
    view,
    "This part of Velmoran isn't built yet.",
    html`<button class="btn lg" data-go="home">Go to the start page</button>`,
  );

const coming = (view: ViewKey) => notice(view, 'Loading…');

const missing = (view: ViewKey) =>
  notice(
    view,
    "This part of Velmoran couldn't be loaded. Check your connection and try again.",
    html`<div class="btnrow"><button class="btn primary lg" @click=${applyRoute}>Try again</button>
      <button class="btn lg" @click=${() => location.reload()}>Reload the page</button></div>`,
  );

/** The last thing that happens at start: from here on the address decides what shows. */
export function startRouter(): void {
  listen(document, 'click', (event) => {
    const link = event.target instanceof Element ? event.target.closest<HTMLElement>('[data-go]') : null;
    if (link?.dataset['go']) go(link.dataset['go']);
  });
  // A change of the fragment is told twice.
  let routed = '';
  listen(window, 'popstate', () => {
    routed = location.href;
    applyRoute();
  });
  listen(window, 'hashchange', () => {
    if (routed !== location.href) applyRoute();
    routed = '';
  });
  applyRoute();
}
