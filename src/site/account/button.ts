/** The account's button in the top bar. */

import icons from 'virtual:icons?spark';
import { html, render } from 'lit-html';
import { lineIcon, query } from '../../base';
import { googleLogo } from './google-logo';
import { drawMenu, toggleMenu } from './menu';
import { currentRecord, hasAccounts, monthlyCredits } from './record';
import { signIn } from './sign-in';

/**
 * The highest balance that is shown as low: 5 is low, 6 is not, and 0 has a state of its own.
 */
const FEW = 5;

let button: HTMLButtonElement | null = null;

/** Puts the button into the bar, once it is known that this site has accounts. */
function place(): HTMLButtonElement | null {
  // A button that is still in the page stays where it is. One that was taken out is kept in the
  // variable and put back below, so its click handler is not made twice.
  if (button?.isConnected) return button;
  const bar = query('.topbar .wrap');
  // The record is checked as well, because hasAccounts also answers true before the first one has
  // arrived.
  if (!bar || !currentRecord() || !hasAccounts()) return null;
  button ??= Object.assign(document.createElement('button'), {
    type: 'button',
    id: 'wzaBtn',
    onclick(event: MouseEvent) {
      event.stopPropagation();
      // A double click opens the menu once.
      if (event.detail > 1) return;
      if (currentRecord()?.signedIn) toggleMenu(event.currentTarget as HTMLElement);
      else void signIn();
    },
  });
  const support = query('.support', bar);
  if (support) support.after(button);
  else bar.append(button);
  return button;
}

/** Puts it back where something else has taken it away. */
export function keepPlace(): void {
  // paint goes through place, which puts the button back in. While it is connected nothing
  // happens, so the observer that calls this on changes to the body costs little.
  if (!button?.isConnected) paint();
}

export function paint(): void {
  const target = place();
  const me = currentRecord();
  if (!target || !me) return;
  const isIn = me.signedIn;
  target.className = `btn ghost wza-btn ${isIn ? '' : 'out'}`;
  if (isIn) target.setAttribute('aria-haspopup', 'dialog');
  else target.removeAttribute('aria-haspopup');
  if (!isIn) {
    target.ariaLabel = 'Sign in to use the AI tools';
    target.title = 'Sign in to use the AI tools: 50 free AI credits every month';
    render(html`${googleLogo}<span class="lbl">Sign in</span>`, target);
    // Closes a menu that is still open from before the sign-out.
    drawMenu();
    return;
  }
  const { credits = 0 } = me;
  // Spreading splits by code points, so a name that begins with an emoji isn't cut in half. Empty
  // names are passed over too, which leaves the question mark.
  const letter = [...(me.username || me.name || '?')][0]!.toUpperCase();
  const state = credits <= 0 ? 'none' : credits <= FEW ? 'low' : '';
  target.ariaLabel = `Your account: ${credits} AI credits left`;
  target.title = `${credits} of ${monthlyCredits()} AI credits left this month`;
  render(
    html`<span class="ava">${letter}</span><span class="cr ${state}">${lineIcon(icons['spark']!)}${credits}</span><span class="lbl">\u00a0credits</span>`,
    target,
  );
  drawMenu();
}
