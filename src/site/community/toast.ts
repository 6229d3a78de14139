/** One small message on top of everything, with the community's window open or closed. */
import { html, render } from 'lit-html';
import { ownPlace } from '../place';

const SHOWN_MS = 4200;
/** Its own root has the looks of the editors' messages, which lie where no button is needed next. */
const STYLE = '.toast{animation:fade var(--mid)}';

let root: ShadowRoot | undefined;
let timer: ReturnType<typeof setTimeout> | undefined;

export function toast(text: string, look: '' | 'warn' = ''): void {
  if (!root) {
    root = ownPlace(STYLE);
    root.host.setAttribute('role', 'status');
  }
  if (!root.host.isConnected) document.body.append(root.host);
  render(text ? html`<p class="toast show ${look}">${text}</p>` : '', root);
  clearTimeout(timer);
  if (text) timer = setTimeout(() => toast(''), SHOWN_MS);
}
