/** The start page: the page's own markup, brought in line with what the program can do. */

import { listen, query, queryAll, SITE_HOST, SUPPORT_URL } from '../../base';
import { isViewKey } from '../current-view';
import { fileTakers, openFiles, pickFiles } from '../files-in';
import { runQuickTool } from '../find/run-tool';
import { openLinkDialog } from '../links/dialog';
import { showToast } from '../toast';
import { toolRunners } from '../tool-runners';
import { isBuilt } from '../views';
import { installAppOffer } from './app-offer';
import { installSampleFilm } from './sample-film';
import { canOpenSample, SAMPLE_CREDIT, SAMPLES } from './samples';
import { installToolGrid } from './tool-grid';

/** Popular tools under the search box. */
const CHIPS = 6;
const COPIED_MS = 1800;
/** At most this wide, the site map's columns can be folded. */
const FOLDING = '40rem';

/** Hides what leads to a view or a tool that isn't there, in the top bar and on the start page. */
function offerWhatWorks(): void {
  for (const link of queryAll('.topbar [data-go],#view-home [data-go],#view-home a[href^="#"]')) {
    const view = link.dataset['go'] ?? link.getAttribute('href')?.slice(1) ?? '';
    link.hidden = !isViewKey(view) || !isBuilt(view);
  }
  for (const link of queryAll('#view-home [data-tool]')) {
    link.hidden = !toolRunners.find(link.dataset['tool'] ?? '');
  }
  // The page names more popular tools than the row holds, so that it is full as long as some aren't there yet.
  for (const chip of queryAll('.popular .chip:not([hidden])').slice(CHIPS)) chip.hidden = true;
}

function installWaysIn(): void {
  const open = query<HTMLButtonElement>('#hOpen');
  const link = query<HTMLButtonElement>('#hLink');
  if (open) {
    open.hidden = fileTakers.rows().length === 0;
    listen(open, 'click', async () => {
      const files = await pickFiles();
      if (files.length > 0 && !(await openFiles(files, 'picked'))) {
        showToast("Velmoran can't open that kind of file.", 'warn');
      }
    });
  }
  if (link) listen(link, 'click', () => openLinkDialog('open'));
}

function installSamples(): void {
  const buttons = [
    ['#uxDemoV', 'video'],
    ['#uxDemoA', 'audio'],
    ['#uxDemoI', 'image'],
  ] as const;
  for (const [selector, editor] of buttons) {
    const button = query(selector);
    if (!button) continue;
    button.hidden = !canOpenSample(editor);
    listen(button, 'click', () => void SAMPLES[editor].open());
  }
  const what = query('#uxDemo .about b');
  const more = query('#uxDemoMore');
  if (what && more && canOpenSample('video')) {
    what.textContent = 'Edited in Velmoran:';
    more.hidden = false;
  }
  const credit = query('#uxCredit');
  if (credit) credit.textContent = `${SAMPLE_CREDIT} Music made in Velmoran.`;
}

function installShareBox(): void {
  const box = query('#homeShare');
  if (!box) return;
  const url = box.dataset['u'] ?? `https://${SITE_HOST}/`;
  const title = box.dataset['t'] ?? document.title;
  const native = query('[data-native]', box);
  if (native) {
    native.hidden = !('share' in navigator);
    listen(native, 'click', () => {
      // A share sheet that was dismissed is no failure.
      navigator.share({ title, text: title, url }).catch(() => {});
    });
  }
  const copy = query('[data-copy]', box);
  const label = copy && query('span', copy);
  if (!copy || !label) return;
  const usual = label.textContent;
  let timer = 0;
  listen(copy, 'click', async () => {
    try {
      await navigator.clipboard.writeText(url);
    } catch {
      showToast(url);
      return;
    }
    label.textContent = copy.dataset['ok'] ?? usual;
    clearTimeout(timer);
    timer = window.setTimeout(() => {
      label.textContent = usual;
    }, COPIED_MS);
  });
}

/** On phones the site map's columns fold; where there is room they stand open and their heads are plain text. */
function installSiteMap(): void {
  const columns = queryAll<HTMLDetailsElement>('.foot details');
  const folding = matchMedia(`(max-width: ${FOLDING})`);
  const update = () => {
    for (const column of columns) {
      column.open = !folding.matches;
      const head = query('summary', column);
      if (head) head.tabIndex = folding.matches ? 0 : -1;
    }
  };
  for (const column of columns) {
    listen(column, 'click', (event) => {
      const onHead = event.target instanceof Element && event.target.closest('summary');
      if (onHead && !folding.matches) event.preventDefault();
    });
  }
  listen(folding, 'change', update);
  update();
}

/** Runs when every room has been installed. */
export function installStartPage(): void {
  offerWhatWorks();
  installWaysIn();
  installSamples();
  installToolGrid();
  installSampleFilm();
  installShareBox();
  installSiteMap();
  installAppOffer();
  const support = query<HTMLAnchorElement>('.topbar .support');
  // In a tab of its own: whoever presses it has work open.
  if (support) Object.assign(support, { href: SUPPORT_URL, target: '_blank', rel: 'noopener' });
  for (const links of queryAll('.popular,.foot')) listen(links, 'click', (event) => runQuickTool(event));
}
