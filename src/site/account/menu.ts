/** The menu under the account's button: what is left this month, what it buys, and the ways out. */
import { html, render } from 'lit-html';
import { type Close, clamp, listen } from '../../base';
import { googleAccounts } from '../google';
import { showNotice } from './dialog';
import { currentRecord, loadMe, monthlyCredits, postAccount, resetDay } from './record';
import { askUsername, forgetAuthor } from './username';

const PRICES = [
  ['AI picture, fill or recolour', '1 credit'],
  ['AI edit of a picture', '2 to 3'],
  ['Writing with AI', '1 to 2'],
  ['Captions from speech', '1 per 2 min'],
  ['Everything else in Velmoran', 'free'],
] as const;

/**
 * The least distance in pixels between the menu and the right edge of the window.
 */
const EDGE = 12;

interface Menu {
  panel: HTMLElement;
  button: HTMLElement;
  /** Whether to delete the account. */
  isAsking: boolean;
  /**
   * Takes off every listener that toggleMenu has set for this menu.
   */
  stop: Close;
}

let menu: Menu | null = null;

/**
 * Runs on each new record too, by way of the button's paint, so it must do nothing while no menu
 * is open. A record that is signed out closes the menu.
 */
export function drawMenu(): void {
  const me = currentRecord();
  if (!menu) return;
  if (!me?.signedIn) {
    closeMenu();
    return;
  }
  const { panel, button, isAsking } = menu;
  const { username = '', name = '', credits = 0 } = me;
  const monthly = monthlyCredits();
  // Credits can exceed the monthly number: 60 of 50 would be 120 percent, which is held at 100 so
  // that the bar stays in its frame.
  const share = Math.round(clamp((100 * credits) / monthly, 0, 100));
  const rename = () => {
    closeMenu();
    askUsername(username || me.suggest || '', username !== '');
  };
  render(
    html`<div class="who"><b>${username ? `@${username}` : name ? `Hi, ${name}` : 'Hi'}</b>${
      username
        ? html`<button type="button" class="lnk" @click=${rename}>Change username</button>`
        : html`<button type="button" class="btn primary" @click=${rename}>Pick your username</button>`
    }</div>
    <p class="n"><b>${credits}</b>of ${monthly} AI credits left</p>
    <div class="bar"><i style="width:${share}%"></i></div>
    <p class="hint">Topped up to ${monthly} on ${resetDay()}. Free, no payment needed.</p>
    <table>${PRICES.map(([what, cost]) => html`<tr><td>${what}</td><td>${cost}</td></tr>`)}</table>
    <div class="btnrow">
      <button type="button" class="btn ghost" @click=${signOut}>Sign out</button>
      ${
        isAsking
          ? html`<button type="button" class="btn danger" @click=${deleteAccount}>Delete it for good? Click again</button>`
          : html`<button type="button" class="btn ghost danger" @click=${() => askToDelete(true)}>Delete account</button>`
      }
    </div>`,
    panel,
  );
  const place = button.getBoundingClientRect();
  panel.style.top = `${Math.round(place.bottom + 8)}px`;
  // Measured from the right, so the menu's right edge lines up with the button's. In a window 1000
  // wide, a button that ends at 995 would leave 5, and the menu keeps 12.
  panel.style.right = `${Math.max(EDGE, Math.round(document.documentElement.clientWidth - place.right))}px`;
}

/**
 * Given false it takes the question back, and since it draws again it also moves the menu to the
 * button's new place.
 */
function askToDelete(isAsking: boolean): void {
  if (menu) menu.isAsking = isAsking;
  drawMenu();
}

/**
 * Must run before the first await of a handler: the browser clears currentTarget once the event
 * has been dispatched.
 */
const disable = ({ currentTarget }: Event) => {
  (currentTarget as HTMLButtonElement).disabled = true;
};

/**
 * A request that fails is swallowed. loadMe then asks the site who is signed in, so the page shows
 * its answer and doesn't assume that signing out worked.
 */
async function signOut(event: Event): Promise<void> {
  disable(event);
  await postAccount('signout').catch(() => null);
  googleAccounts()?.id?.disableAutoSelect();
  closeMenu();
  await loadMe();
}

async function deleteAccount(event: MouseEvent): Promise<void> {
  // The second half of a double click on "Delete account": nobody has read the question yet.
  if (event.detail > 1) return;
  disable(event);
  const answer = await postAccount('delete').catch(() => null);
  closeMenu();
  await loadMe();
  // Null without a connection, not ok when the site refused: the name is then kept and no notice
  // claims a deletion.
  if (!answer?.ok) return;
  forgetAuthor();
  showNotice(
    'Your account is deleted',
    html`<p>We removed your name and credits. You can make a new account at any time.</p>`,
  );
}

export function closeMenu(): void {
  if (!menu) return;
  const { panel, button, stop } = menu;
  // Cleared and unhooked before the panel goes, since removing a focused element can fire
  // focusout, which would call this again.
  menu = null;
  stop();
  // Has to be read before the panel is removed, as the focus is lost with it. Only then does the
  // button get it, so focus that has already moved elsewhere is left alone.
  const hadFocus = panel.contains(document.activeElement);
  panel.remove();
  button.setAttribute('aria-expanded', 'false');
  if (hadFocus) button.focus({ preventScroll: true });
}

export function toggleMenu(button: HTMLElement): void {
  if (menu) {
    closeMenu();
    return;
  }
  const panel = document.createElement('div');
  panel.className = 'wza-menu';
  panel.tabIndex = -1;
  panel.setAttribute('role', 'dialog');
  panel.setAttribute('aria-label', 'Your account');
  const pressed = (event: Event) => {
    const path = event.composedPath();
    // The button is left out because its own click follows the press: closing here would make that
    // click open the menu again.
    if (!path.includes(panel) && !path.includes(button)) closeMenu();
  };
  // Set between the press and the release of Tab. Focus that goes to the browser's own controls
  // has no relatedTarget, and neither has focus lost because a redraw removed the button, so only
  // this tells them apart.
  let isTabbing = false;
  const leave = (event: KeyboardEvent) => {
    if (event.key !== 'Escape') return;
    event.stopPropagation();
    closeMenu();
  };
  const stops = [
    // Also when what had the focus in it has gone.
    listen(window, 'keydown', leave, { capture: true }),
    listen(panel, 'keydown', (event) => {
      // The editors beneath have keys of their own.
      event.stopPropagation();
      isTabbing = event.key === 'Tab';
    }),
    listen(window, 'keyup', () => {
      isTabbing = false;
    }),
    // Whoever goes on by Tab has left it, behind its last button for the browser's own.
    listen(panel, 'focusout', ({ relatedTarget }) => {
      const isLeft = relatedTarget instanceof Node ? !panel.contains(relatedTarget) : isTabbing;
      if (isLeft) closeMenu();
    }),
    listen(window, 'pointerdown', pressed, { capture: true }),
    // Its buttons may have moved.
    listen(window, 'resize', () => askToDelete(false)),
  ];
  // Has to be set before drawMenu, which returns at once without it, and the panel must be in the
  // page before it can take the focus.
  menu = {
    panel,
    button,
    isAsking: false,
    stop: () => {
      for (const stop of stops) stop();
    },
  };
  document.body.append(panel);
  button.setAttribute('aria-expanded', 'true');
  drawMenu();
  panel.focus({ preventScroll: true });
  // The menu shows the known record at once. The fresh one draws it again when it arrives.
  void loadMe();
}
