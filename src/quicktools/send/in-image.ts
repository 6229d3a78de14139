/** In the image editor: what other editors have put into My library, and "Send to" where the bar has no room for it. */
import { html, type TemplateResult } from 'lit-html';
import { leftSections, moreRows, renderLeftPanel } from '../../image/core';
import { type LibraryRecord, libGet, libList } from '../../library';
import { icon, onRoute, query, showToast, tileKeys } from '../../shell';
import { stOpenDialog } from './dialog';
import { addToDesign, needDesign } from './editors/image';

/**
 * `refresh` cuts the list to this length before comparing, so records past it neither show nor
 * cause a redraw.
 */
const MOST = 40;

/**
 * `null` until the first answer has come, which `list` shows as loading; an empty array brings up
 * the hint instead.
 */
let records: readonly LibraryRecord[] | null = null;

async function refresh(): Promise<void> {
  const found = (await libList()).slice(0, MOST);
  // While `records` is null its length is undefined, so even a first answer that is empty counts
  // as new and replaces the loading note. Later on, the same ids in the same order spare the panel
  // a redraw.
  const isSame = records?.length === found.length && found.every(({ id }, i) => id === records?.[i]?.id);
  if (isSame) return;
  records = found;
  renderLeftPanel();
}

async function add({ id, kind, name, credit }: LibraryRecord): Promise<void> {
  // A read that fails ends like a file that is gone, with the message below.
  const file = await libGet(id).catch(() => null);
  if (!file) {
    showToast("Couldn't find that file any more.", 'warn');
    return;
  }
  if (!(await needDesign('image', name))) return;
  // The failure is turned into `false`, so the word about music can't follow an attempt that
  // failed.
  const isThere = await addToDesign(file, kind, name, { credit }).catch(() => {
    showToast("Couldn't open that image.", 'warn');
    return false;
  });
  if (isThere && kind === 'audio') showToast('Set as the music of your design.');
}

function tile(record: LibraryRecord): TemplateResult {
  const { id, name, src, thumb, kind } = record;
  return html`<button data-stlib=${id} title=${src ? `${name} · ${src}` : name} @click=${() => add(record)}>${
    thumb
      ? html`<img src=${thumb} alt=${name} draggable="false">`
      : html`<span class="stlibau">${icon(kind === 'audio' ? 'fx_pitch' : 'film')}<span>${name}</span></span>`
  }</button>`;
}

function list(): unknown {
  if (!records) return html`<p class="note">Loading…</p>`;
  if (records.length > 0) return records.map(tile);
  return html`<p class="note">Use <b>Send to → My library</b> in any editor and it shows up here. Music and sounds become the music of your design.</p>`;
}

export function install(): void {
  leftSections.add({
    id: 'other editors',
    tab: 'photos',
    order: 300,
    title: 'From your other editors',
    body() {
      // The panel has been opened; while it shows, only a visit elsewhere brings something new.
      if (!query('#stLib')) void refresh();
      return html`<div class="imres imstock" id="stLib" @keydown=${tileKeys}>${list()}</div>`;
    },
  });
  moreRows.add({
    id: 'send',
    icon: 'sendto',
    label: 'Send to another editor',
    // `offsetParent` is null for what isn't displayed, so the row shows when the bar's own button
    // is hidden as well as when it isn't there.
    shown: () => !query('#imBar [data-stsend]')?.offsetParent,
    run: () => stOpenDialog('image'),
  });
  onRoute((view) => {
    // The panel can still be in the page on the way back, and then `body` wouldn't ask the library
    // again.
    if (view === 'image' && query('#stLib')) void refresh();
  });
}
