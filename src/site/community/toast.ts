/** One small message on top of everything, with the community's window open or closed. */
import { html, render } from 'lit-html';
import { ownPlace } from '../place';

const SHOWN_MS = 4200;
const STYLE = `
:host { position: fixed; inset: auto 0 calc(24px + env(safe-area-inset-bottom)); z-index: var(--z-toast); display: grid; place-items: center; padding: 0 12px; pointer-events: none; }
p { padding: 11px 18px; border-radius: 12px; background: #e9edf2; color: #161b21; font-weight: 550; box-shadow: var(--sh2); animation: rise var(--slow) var(--ease); }
p.warn { background: #f6cf8d; color: #241803; }`;

let root: ShadowRoot | undefined;
let timer: ReturnType<typeof setTimeout> | undefined;

export function toast(text: string, look: '' | 'warn' = ''): void {
  if (!root) {
    root = ownPlace(STYLE);
    root.host.setAttribute('role', 'status');
  }
  if (!root.host.isConnected) document.body.append(root.host);
  render(text ? html`<p class=${look}>${text}</p>` : '', root);
  clearTimeout(timer);
  if (text) timer = setTimeout(() => toast(''), SHOWN_MS);
}
