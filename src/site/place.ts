/**
 * Where page scripts draw: a shadow root of its own, so that no style of the page reaches what they show, and nothing
 * that is typed or dropped there reaches the editors.
 */

import { type Close, listen, query, queryAll } from '../base';
import controls from '../shell/theme.css?inline';

/** An editor beneath would take them for its own: its shortcuts, what is pasted, files that are dropped. */
const OWN_EVENTS = ['keydown', 'keyup', 'keypress', 'copy', 'cut', 'paste'];
const DRAGS = ['dragenter', 'dragover', 'dragleave', 'drop'];

/** What text has of the page's body, without its background. */
const TEXT = ':host{color:var(--fg);font:450 var(--t-13)/1.45 var(--sans)}[hidden]{display:none!important}';

let sheet: CSSStyleSheet | undefined;
function sheetOf(css: string): CSSStyleSheet {
  const made = new CSSStyleSheet();
  made.replaceSync(css);
  return made;
}

/** Gives a new element, or one of the page, a root with the shared controls and these styles. */
export function ownPlace(css: string, host: HTMLElement = document.createElement('div')): ShadowRoot {
  const root = host.shadowRoot ?? host.attachShadow({ mode: 'open' });
  // The fonts are the page's: a root can't bring any.
  sheet ??= sheetOf(controls.replace(/@font-face\s*\{[^}]*\}/g, '') + TEXT);
  root.adoptedStyleSheets = [sheet, sheetOf(css)];
  for (const type of OWN_EVENTS) listen(host, type, (event) => event.stopPropagation());
  for (const type of DRAGS) {
    listen(host, type, (event) => {
      event.stopPropagation();
      // Nobody takes a file here, and the browser would leave the page for it.
      if ((event as DragEvent).dataTransfer?.types.includes('Files')) event.preventDefault();
    });
  }
  return root;
}

export type PageLayer = 'community' | 'account';
type CoverPage = (layer: PageLayer, host: HTMLElement, leave: () => void) => Close;

/** The site's other pages have no layers but this one, and the chat, which lies above it. */
const coverSitePage: CoverPage = (_, host, leave) => {
  const opener = document.activeElement;
  const others = queryAll('body > :is(header, main, footer)');
  for (const part of others) part.inert = true;
  document.body.append(host);
  const isBeside = (event: Event) => event.composedPath()[0] === host;
  let began = false;
  const stopListening = [
    listen(host, 'pointerdown', (event) => {
      began = isBeside(event);
    }),
    // Not before: a finger's press goes on as a click, which would follow a link beneath.
    listen(host, 'click', (event) => {
      if (began && isBeside(event) && event.detail < 2) leave();
    }),
  ];
  return () => {
    for (const stop of stopListening) stop();
    host.remove();
    for (const part of others) part.inert = false;
    if (opener instanceof HTMLElement) opener.focus({ preventScroll: true });
  };
};

/**
 * Lays the host over the page, which is dimmed, and puts the focus into it: `leave` is asked when somebody presses
 * beside its window or goes back, `stepBack` when they press Escape. What this returns takes it away.
 */
export function layOver(layer: PageLayer, host: HTMLElement, leave: () => void, stepBack = leave): Close {
  const editor = (globalThis as { __velmoranAudio?: { coverPage?: CoverPage } }).__velmoranAudio;
  const uncover = (editor?.coverPage ?? coverSitePage)(layer, host, leave);
  const stopListening = listen(
    window,
    'keydown',
    (event) => {
      if (event.key !== 'Escape' || host.inert || event.isComposing) return;
      // What lies above has its own way out.
      const [pressed] = event.composedPath();
      if (pressed !== document.body && !event.composedPath().includes(host)) return;
      event.preventDefault();
      event.stopImmediatePropagation();
      stepBack();
    },
    { capture: true },
  );
  if (host.shadowRoot) query('[autofocus], [tabindex="-1"]', host.shadowRoot)?.focus({ preventScroll: true });
  return () => {
    stopListening();
    uncover();
  };
}
