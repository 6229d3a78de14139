/** The community's buttons in the editors, beside each "Send to" and in the top bar. */
import icons from 'virtual:icons?people';
import { listen, query, queryAll } from '../../base';

const TITLE = 'Browse and share designs, sounds, beats and more from other people';
const PEOPLE = `<svg class="i" viewBox="0 0 24 24" fill="none" stroke="currentColor" stroke-width="1.8" stroke-linecap="round" stroke-linejoin="round" aria-hidden="true">${icons['people']}</svg>`;

/**
 * Makes both sorts of button. The aria-label names the button even where styles hide the visible
 * word.
 */
function makeButton(classes: string, hasLabel: boolean): HTMLButtonElement {
  const button = document.createElement('button');
  button.className = classes;
  button.title = TITLE;
  button.setAttribute('aria-label', 'Community');
  button.innerHTML = `${PEOPLE}${hasLabel ? '<span class="lbl">Community</span>' : 'Community'}`;
  return button;
}

/** Each "Send to" button with ours. The editors draw theirs anew whenever they like. */
const partners = new Map<Element, HTMLButtonElement>();

/**
 * Brings the pairs in line with the page in two passes: first it removes buttons whose partner has
 * changed, then it adds those that are lacking. On an unchanged page it does nothing, so it can
 * run as often as needed.
 */
function addButtons(): void {
  const found = new Set<Element>(queryAll('[data-stsend]'));
  for (const [sender, button] of partners) {
    // A pair holds only while the sender is still in the page with our button directly after it.
    // The next line also wants the same editor name on both.
    const isThere = found.has(sender) && sender.nextElementSibling === button;
    if (isThere && button.dataset['cmopen'] === (sender as HTMLElement).dataset['stsend']) continue;
    button.remove();
    partners.delete(sender);
  }
  for (const sender of found) {
    if (partners.has(sender)) continue;
    // Copies the sender's look without its emphasis: “btn primary lg” becomes “btn lg”.
    const classes = [...sender.classList].filter((name) => name !== 'primary').join(' ');
    const button = makeButton(classes, query('.lbl', sender) !== null);
    button.dataset['cmopen'] = (sender as HTMLElement).dataset['stsend'];
    sender.after(button);
    partners.set(sender, button);
  }
}

/** `open` gets the name of the editor, or an empty one from the top bar. */
export function addCommunityButtons(open: (ctx: string) => void): void {
  const nav = query('.topbar .nav');
  if (nav && !query('[data-cmnav]')) {
    const button = makeButton('', false);
    button.dataset['cmnav'] = '';
    nav.append(button);
  }
  let isDue = false;
  // Many changes within one frame lead to a single pass.
  const look = () => {
    if (isDue) return;
    isDue = true;
    requestAnimationFrame(() => {
      isDue = false;
      addButtons();
    });
  };
  // Our own insertions wake the observer as well. The pass that follows finds every pair intact
  // and changes nothing, so this comes to rest.
  new MutationObserver(look).observe(document.body, { childList: true, subtree: true });
  addButtons();
  // One listener on the document also serves buttons added later. The press may land on the icon
  // or the label, hence the search upwards.
  listen(document, 'click', (event) => {
    const pressed = event.target instanceof Element ? event.target : null;
    const button = pressed?.closest<HTMLElement>('[data-cmopen], [data-cmnav]');
    if (button) open(button.dataset['cmopen'] ?? '');
  });
}
