/** Counts visits, without cookies. `?qj-ignore=1` switches that off for this browser, `?qj-ignore=0` on again. */
import { listen, query } from '../../base';
import { type Surroundings, shortSearch, Visit } from './visit';

const IGNORE = 'qj-ignore';

const script = query<HTMLScriptElement>('script[src$="/visits.js"]');
const env: Partial<Record<string, string>> = import.meta.env ?? {};
const to = script?.dataset['to'] || env['VITE_VISITS'] || '/api/v';
/** Of these sites, it also counts which of their pages is visited. */
const knownSites = new Set(env['VITE_VISITS_PATHS']?.split(/[\s,]+/).filter(Boolean));

const openedWith = location.search;
const flag = (is: boolean) => (is ? 1 : 0);

function isIgnored(): boolean {
  const asked = new URLSearchParams(location.search).get(IGNORE);
  if (asked === '1') localStorage.setItem(IGNORE, '1');
  if (asked === '0') localStorage.removeItem(IGNORE);
  return localStorage.getItem(IGNORE) === '1';
}

const surroundings = (): Surroundings => ({
  p: location.pathname,
  q: location.search || openedWith,
  r: document.referrer,
  w: innerWidth,
  l: navigator.language || '',
  b: flag(navigator.webdriver),
  m: flag(navigator.maxTouchPoints > 1),
  g: flag(script?.dataset['nf'] !== undefined),
});

/** Where a link leads, if that is another site. */
function outside({ protocol, host, pathname }: HTMLAnchorElement): string {
  if (protocol === 'mailto:') return 'email';
  if (!/^https?:$/.test(protocol) || host === location.host) return '';
  const site = host.replace(/^www\./, '');
  const parts = pathname.split('/').filter(Boolean).slice(0, 2);
  return knownSites.has(site) && parts.length > 0 ? `${site}/${parts.join('/')}` : site;
}

const isSearch = (target: EventTarget | null): target is HTMLInputElement =>
  target instanceof HTMLInputElement && (target.type === 'search' || target.name === 'q');

function start(): void {
  let visit = new Visit(Date.now(), !document.hidden);
  /** Whatever happens here, the page goes on. */
  const on = <E extends Event>(target: EventTarget, type: string, run: (event: E) => void) =>
    listen(
      target,
      type,
      (event: Event) => {
        try {
          run(event as E);
        } catch {
          // A visit that isn't counted harms nobody.
        }
      },
      { capture: true, passive: true },
    );

  for (const type of ['pointerdown', 'keydown', 'touchstart', 'wheel', 'mousemove', 'scroll']) {
    on(window, type, () => visit.activity(Date.now(), type === 'mousemove'));
  }

  let isMeasuring = false;
  const measure = () => {
    isMeasuring = false;
    const { scrollHeight } = document.documentElement;
    const share = scrollHeight > 0 ? Math.min(1, (scrollY + innerHeight) / scrollHeight) : 1;
    visit.reach(Math.round(100 * share));
  };
  const measureSoon = () => {
    if (!isMeasuring) requestAnimationFrame(measure);
    isMeasuring = true;
  };
  // What scrolls within the page doesn't get here, since the window is asked without its parts.
  on(document, 'scroll', ({ target }) => {
    if (target === document) measureSoon();
  });
  measureSoon();

  on(document, 'click', (event) => {
    const link = event.composedPath().find((part) => part instanceof HTMLAnchorElement);
    const label = link && outside(link);
    if (label) visit.act('out', label);
  });
  on(document, 'play', ({ target }) => {
    if (!(target instanceof HTMLMediaElement)) return;
    const address = target.currentSrc || target.src;
    // The visitor's own files are nobody's business.
    if (/^(?:blob|data):/.test(address) || target.srcObject) return;
    visit.act('play', URL.parse(address, location.href)?.pathname.split('/').pop() || 'video');
  });
  on(document, 'submit', ({ target }) => {
    if (!(target instanceof HTMLFormElement)) return;
    const search = [...target.elements].find(isSearch)?.value ?? '';
    if (shortSearch(search)) visit.submitSearch(search);
    else visit.act('form', target.id || target.getAttribute('action') || 'form');
  });
  on(document, 'input', ({ target }) => {
    if (isSearch(target)) visit.typeSearch(target.value);
  });

  const send = () => {
    const record = visit.hide(Date.now(), surroundings());
    if (record) navigator.sendBeacon(to, JSON.stringify(record));
  };
  on(document, 'visibilitychange', () => {
    if (document.hidden) send();
    else visit.show(Date.now());
  });
  on(window, 'pagehide', send);
  // Out of the browser's memory of pages: somebody has come back.
  on<PageTransitionEvent>(window, 'pageshow', ({ persisted }) => {
    if (!persisted) return;
    visit = new Visit(Date.now(), !document.hidden);
    measureSoon();
  });
}

/** The page on which people choose says how it stands. */
function tell(isCounted: boolean): void {
  const state = query('#visits-state');
  if (state) state.textContent = isCounted ? 'This browser is counted.' : "This browser isn't counted.";
}

try {
  const isCounted = 'sendBeacon' in navigator && !isIgnored();
  tell(isCounted);
  if (isCounted) start();
} catch {
  // Storage may be blocked; then nobody could say no.
}
