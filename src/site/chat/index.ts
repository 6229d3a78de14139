/** Public chat rooms, on the start page and on the site's other pages. */
import { listen } from '../../base';
import { Chat } from './chat';

const page = globalThis as { __wzChat?: boolean };

if (!page.__wzChat && window.top === window && !location.pathname.startsWith('/embed')) {
  page.__wzChat = true;
  const start = () => new Chat().start();
  if (document.readyState === 'loading') listen(document, 'DOMContentLoaded', start, { once: true });
  else start();
}
