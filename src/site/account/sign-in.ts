/** Signing in with Google: in this window, or from the desktop program by the system's browser. */

import icons from 'virtual:icons?check';
import { html, type TemplateResult } from 'lit-html';
import { byId, CLOUD_KEYS, failureCode, lineIcon } from '../../base';
import { drawGoogleButton, GOOGLE_BLOCKED } from '../google';
import { closeDlg, dialogResult, openKind, showDialog } from './dialog';
import { googleLogo } from './google-logo';
import { type AccountAnswer, currentRecord, hasAccounts, loadMe, postAccount, takeRecord } from './record';
import { askUsername } from './username';

/**
 * Both methods may be missing. Whether `signIn` is there decides between the desktop way and
 * Google's button; its `code` and `verifier` are then redeemed by the site.
 */
interface DesktopBridge {
  signIn?(): Promise<{ code: string; verifier: string }>;
  cancel?(): unknown;
}
const desktop = () => (globalThis as { velmoranDesktop?: DesktopBridge }).velmoranDesktop;

const FAILED = 'Signing in didn’t work. Try again in a moment.';
const TOO_LONG = 'Signing in took too long. Try again.';

const POINTS = [
  html`<b>50 free AI credits every month.</b> One credit makes about one AI picture.`,
  'Everything else in Velmoran stays free, with no account.',
  'No password to remember, no ads.',
];

/** The system's browser is open for it. */
let desktopWaiting = false;

/**
 * Ends the wait when the dialog is closed while the browser is still out. The flag goes down
 * before `cancel` is called, so a second call does nothing.
 */
function stopWaiting(): void {
  if (!desktopWaiting) return;
  desktopWaiting = false;
  // The program may have ended it by itself.
  void Promise.resolve(desktop()?.cancel?.()).catch(() => {});
}

/**
 * Both ways of signing in end here. It throws on a refusal so that the caller's own `catch` shows
 * the text.
 */
function letIn(answer: AccountAnswer): void {
  if (!answer.ok || !answer.signedIn) throw new Error(answer.error);
  takeRecord(answer);
  // Whoever has closed the dialog meanwhile is signed in all the same.
  if (openKind() !== 'signin') return;
  // An account without a username isn't finished: the username dialog takes over and calls
  // `closeDlg(true)` itself once the name is saved.
  if (answer.needUsername) askUsername(answer.suggest ?? '', false);
  else closeDlg(true);
}

/**
 * An empty text means that nothing is shown: whoever cancelled knows it already.
 */
function failureText(error: unknown): string {
  const code = failureCode(error);
  if (code.includes('cancelled')) return '';
  return code.includes('timeout') ? TOO_LONG : FAILED;
}

function openSignIn(why?: string): void {
  let error = '';
  // `draw` gets its value further down, so this may only run after `showDialog` has returned.
  const fail = (text: string) => {
    error = text;
    draw();
  };

  const throughBrowser = async () => {
    // Set before the redraw in `fail('')`, which then disables the button and shows that it waits.
    desktopWaiting = true;
    fail('');
    try {
      const { code, verifier } = await desktop()!.signIn!();
      const answer = await postAccount('desktop/redeem', { code, verifier });
      // Lowered before `letIn` closes the dialog, or `stopWaiting` would cancel a sign-in that has
      // just succeeded.
      desktopWaiting = false;
      letIn(answer);
    } catch (reason) {
      // Lowered before `fail` redraws, so that the button can be pressed again.
      desktopWaiting = false;
      fail(failureText(reason));
    }
  };
  const onCredential = (credential: string) => {
    fail('');
    // The `catch` stands after `then`, so it also covers what `letIn` throws.
    postAccount('google', { credential })
      .then(letIn)
      .catch(() => fail(FAILED));
  };

  const isDesktop = Boolean(desktop()?.signIn);
  const area = (): TemplateResult =>
    isDesktop
      ? html`<div id="wzaG"><button type="button" class="btn primary" id="wzaDk" ?disabled=${desktopWaiting} @click=${throughBrowser}>${
          desktopWaiting ? 'Waiting for your browser…' : html`${googleLogo}Continue with Google`
        }</button><p class="hint">Your browser opens so you can sign in, then you come back here.</p></div>`
      : html`<div id="wzaG"><p class="hint">Loading Google sign-in…</p></div>`;

  const draw = showDialog('signin', () => ({
    title: why === 'ai' ? 'Sign in to use AI' : 'Sign in to Velmoran',
    body: html`<p>The AI tools need a free account, so everyone gets a fair share.</p>
      <ul>${POINTS.map((point) => html`<li>${lineIcon(icons['check']!)}<span>${point}</span></li>`)}</ul>
      ${area()}
      <p class="wrong" role="alert">${error}</p>
      <p class="hint by">By continuing you agree to the <a href="/terms" target="_blank">Terms</a> and <a href="/privacy#accounts" target="_blank">Privacy policy</a>.</p>`,
  }));
  if (isDesktop) return;
  // Only there once `showDialog` has drawn. The template has no changing part inside this element,
  // so later redraws leave Google's button in place.
  const into = byId('wzaG');
  drawGoogleButton(into, currentRecord()?.clientId ?? CLOUD_KEYS.googleClientId, onCredential).catch(() => {
    into.textContent = GOOGLE_BLOCKED;
  });
}

/**
 * Asks people to sign in; true once they are, with a username. All who ask at the same time share one dialog. A site
 * without accounts never asks.
 */
export async function signIn(why?: string): Promise<boolean> {
  if (!currentRecord()) await loadMe();
  if (!hasAccounts()) return false;
  // Whoever asks while the dialog is open waits for that one; its title stays with the reason it
  // was opened for.
  const result = dialogResult();
  if (openKind() !== 'signin') openSignIn(why);
  const isIn = await result;
  stopWaiting();
  return isIn;
}
