/** Accounts: the button in the top bar, signing in, and the credits that the AI tools take. */
import { listen } from '../../base';
import css from './account.css?inline';
import { keepPlace, paint } from './button';
import { currentRecord, hasAccounts, loadMe, onRecord } from './record';
import { accountFetch, isSettled } from './requests';
import { signIn } from './sign-in';

const page = globalThis as { __wzacc?: boolean; __account?: object };

function start(): void {
  document.head.append(Object.assign(document.createElement('style'), { textContent: css }));
  onRecord(paint);
  void loadMe();
  // Somebody may have signed in or out in another tab.
  listen(document, 'visibilitychange', () => {
    if (!document.hidden && hasAccounts()) void loadMe();
  });
  new MutationObserver(keepPlace).observe(document.body, { childList: true });
}

if (!page.__wzacc) {
  page.__wzacc = true;
  window.fetch = accountFetch(window.fetch.bind(window));
  page.__account = { me: currentRecord, signIn: () => signIn(), refresh: loadMe, settled: isSettled };
  if (document.readyState === 'loading') listen(document, 'DOMContentLoaded', start, { once: true });
  else start();
}
