/**
 * The community: on pages of its own, and in the editors, which it reaches through the window alone. All but its buttons
 * is loaded when somebody opens it.
 */
import { once, query } from '../../base';
import { lutChart } from './colour-table';
import { editors, hasEditors, type SentItem } from './editors';
import { CTX_KINDS, KINDS } from './kinds';
import type { PanelOptions } from './panel';
import { SOURCES } from './sources';
import type { Use } from './use';
import { addCommunityButtons } from './wire';

const scope = globalThis as { __wzcm?: boolean; __community?: object };

const rooms = once(() => import('./rooms'));

async function open(options: PanelOptions = {}): Promise<void> {
  const { openPanel } = await rooms();
  openPanel(options);
}

/** "Send to" has nothing to add. */
async function put(item: SentItem): Promise<null> {
  const { shareItem } = await rooms();
  await shareItem(item);
  return null;
}

/** Links lead to one item, or to the form; they work once. */
function openFromAddress(): void {
  const address = new URL(location.href);
  const id = address.searchParams.get('community')?.replace(/[^a-z0-9]/g, '');
  const isSharing = address.searchParams.get('share') === '1';
  if (!id && !isSharing) return;
  address.searchParams.delete(id ? 'community' : 'share');
  history.replaceState(history.state, '', address);
  void open(id ? { open: id } : { tab: 'share' });
}

/** For scripts beside ours: what is done with an item of each kind. */
const USE = Object.fromEntries(
  KINDS.map((kind): [string, Use] => [kind, async (...given) => (await rooms()).USE[kind](...given)]),
);

function wireApp(): void {
  scope.__community = { open, USE, SOURCES, lutChart };
  editors.__studio.ST_DEST['community'] ??= {
    label: 'Share with everyone',
    icon: 'send',
    takes: ['audio', 'image'],
    sub: 'Adds it to the Velmoran community after a quick check',
    put,
  };
  addCommunityButtons((ctx) => {
    const kinds = CTX_KINDS.get(ctx);
    void open(kinds ? { ctx, kinds } : {});
  });
  openFromAddress();
}

async function start(): Promise<void> {
  const page = document.getElementById('cm-root');
  const reviewed = document.getElementById('cm-review');
  if (reviewed) (await rooms()).review(reviewed);
  else if (page) {
    query('.nav [href="/community"]')?.setAttribute('aria-current', 'page');
    (await rooms()).mount(page, false, {});
  } else if (hasEditors()) wireApp();
}

if (!scope.__wzcm) {
  scope.__wzcm = true;
  void start();
}
