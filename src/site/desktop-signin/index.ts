/**
 * Where the desktop program sends people to sign in. What was asked for goes back by a link of the program's own scheme,
 * and only after a press: any website can lead here.
 */
import { html, nothing, render, type TemplateResult } from 'lit-html';
import { byId, CLOUD_KEYS, listen } from '../../base';
import { drawGoogleButton, GOOGLE_BLOCKED, loadGoogle } from '../google';

interface Visitor {
  signedIn?: boolean;
  clientId?: string;
  username?: string;
  name?: string;
}

const asked = new URLSearchParams(location.search);
const given = (name: string) => asked.get(name) ?? '';
/**
 * Decides the whole course of the page: an access token from Google, or otherwise a code from this
 * site's own account service.
 */
const isToken = given('mode') === 'token';
const state = given('state');

/**
 * Any answer outside the 200 range throws, so callers have one failure path for refusals and lost
 * connections alike.
 */
const post = async (path: string, body: object): Promise<Record<string, unknown>> => {
  const answer = await fetch(`/api/account/${path}`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(body),
  });
  if (!answer.ok) throw new Error(`The site answers ${answer.status}.`);
  return (await answer.json()) as Record<string, unknown>;
};

/**
 * Draws the entire card anew on each call. Leaving out the error therefore also clears the one
 * shown before.
 */
function show(title: string, words: string, more: TemplateResult | typeof nothing = nothing, error = ''): void {
  const card = html`<h1>${title}</h1><p>${words}</p>${more}<p class="wrong" role="alert">${error}</p>`;
  render(html`<div class="card">${card}</div>`, byId('handoff'));
}

/** Everything is encoded: what came in by the address mustn't add to the link. */
function goBack(result: Record<string, string>): void {
  // The state goes back with every result, errors included, just as it came in. A token result
  // follows a # and a code result follows a ?.
  const told = new URLSearchParams({ state, ...result });
  const link = isToken ? `velmoran://token#${told}` : `velmoran://signin?${told}`;
  show(
    'Back to Velmoran',
    'Your browser may ask whether it may open the program. After that you can close this page.',
    html`<a class="btn lg" href=${link}>Open Velmoran</a>`,
  );
  // The card is drawn first because the browser may ask about the link or not follow it; the
  // button then remains as a second way.
  location.href = link;
}

const TITLE = 'Sign in to the Velmoran program';
const FAILED = 'Signing in didn’t work. Try again in a moment.';

/**
 * The code is requested only after the press on Continue. The challenge from the address goes
 * along with the request, and a failure leads back to the same offer with an error.
 */
async function letIn(visitor: Visitor): Promise<void> {
  try {
    const { code } = await post('desktop/code', { challenge: given('challenge') });
    goBack({ code: String(code) });
  } catch {
    offer(visitor, FAILED);
  }
}

function offer(visitor: Visitor, error = ''): void {
  // Takes the first that isn't empty: the username with an @, then the name, then “yourself”.
  const who = visitor.username ? `@${visitor.username}` : visitor.name || 'yourself';
  show(
    TITLE,
    'Go on only if you have just chosen to sign in there.',
    html`<button class="btn primary lg" @click=${() => letIn(visitor)}>Continue as ${who}</button>
      <button class="btn ghost" @click=${() => askWho(visitor)}>Use another account</button>`,
    error,
  );
}

/**
 * Asks for an account and, once Google has answered, goes on to offer(), so signing in here still
 * doesn't hand anything to the program without another press.
 */
async function askWho(visitor: Visitor, error = ''): Promise<void> {
  show(
    TITLE,
    'The AI tools need a free account, so everyone gets a fair share.',
    html`<div id="handoffGoogle">Loading Google sign-in…</div>
      <p class="hint">By continuing you agree to the <a href="/terms" target="_blank">Terms</a> and
        <a href="/privacy#accounts" target="_blank">Privacy policy</a>.</p>`,
    error,
  );
  // On success the service's answer takes the place of the visitor; on failure the card is drawn
  // again with a fresh Google button.
  const signedIn = (credential: string) =>
    void post('google', { credential }).then(
      (answer) => offer(answer as Visitor),
      () => askWho(visitor, FAILED),
    );
  // Must follow show(), which creates the element that the button is drawn into. If it can't be
  // drawn, the card says that Google is blocked.
  await drawGoogleButton(byId('handoffGoogle'), visitor.clientId ?? '', signedIn).catch(() =>
    show(TITLE, GOOGLE_BLOCKED),
  );
}

/** Google asks in a window of its own, which opens only after a press. */
async function offerToken(clientId: string): Promise<void> {
  const title = 'Connect Velmoran with Google';
  const google = await loadGoogle().catch(() => null);
  if (!google) return show(title, GOOGLE_BLOCKED);
  // The click handler names client before its declaration below. That works because ask() first
  // runs at the end, when client has its value.
  const ask = (error = '') =>
    show(
      title,
      'Google asks you next what the program may do. Go on only if you have just chosen that there.',
      html`<button class="btn primary lg" @click=${() => client.requestAccessToken()}>Continue with Google</button>`,
      error,
    );
  const client = google.oauth2.initTokenClient({
    client_id: clientId,
    scope: given('scope'),
    hint: given('hint'),
    // Three ways out: a token goes to the program, a refusal by the person goes there as
    // cancelled, and anything else shows the button again with an error.
    callback: ({ access_token, expires_in = '', scope = '', error }) => {
      if (access_token) goBack({ access_token, expires_in: String(expires_in), scope });
      else if (error === 'access_denied') goBack({ error: 'cancelled' });
      else ask(FAILED);
    },
    // The window was closed, or never opened: there is still the button.
    error_callback: ({ type }) => ask(type === 'popup_closed' ? '' : FAILED),
  });
  ask();
}

async function start(): Promise<void> {
  // Checked before any request. The state needs 1 to 100 letters, digits, underscores or hyphens.
  // A challenge of exactly 43 such characters is required as well, except in token mode, where a
  // state of “abc” alone is enough.
  const isWhole = /^[\w-]{1,100}$/.test(state) && (isToken || /^[\w-]{43}$/.test(given('challenge')));
  if (!isWhole) {
    show('This link isn’t whole', 'Go back to the program and choose to sign in again.');
    return;
  }
  // Asks past the browser's cache, since an old answer could name somebody who has signed out
  // since. A failed request and a reply that isn't JSON both end as null and give the same
  // message.
  const answer = await fetch('/api/account/me', { cache: 'no-store' }).catch(() => null);
  const visitor = (await answer?.json().catch(() => null)) as Visitor | null;
  if (!visitor) {
    show(TITLE, 'The site can’t be reached. Check your connection and load this page again.');
    return;
  }
  // Only token mode falls back to the client id built into the site. Without any id neither way
  // can work, so the program is told that signing in is unavailable.
  const clientId = visitor.clientId || (isToken ? CLOUD_KEYS.googleClientId : '');
  if (!clientId) goBack({ error: 'unavailable' });
  else if (isToken) await offerToken(clientId);
  else if (visitor.signedIn) offer(visitor);
  else await askWho(visitor);
}

// Leaving for the program's link before that would leave the page half loaded.
if (document.readyState === 'complete') void start();
else listen(window, 'load', () => void start(), { once: true });
