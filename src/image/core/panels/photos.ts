/** The tab "Photos": the user's own, and free ones to search. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { type StockItem, stockFile, stockSearch } from '../../../library';
import { icon, showToast, withBusy } from '../../../shell';
import { imAddImageBlob, renderLeftPanel } from '../operations';
import { IM } from '../state';
import { pickPhotos } from '../store/pick-photos';
import type { LeftSection } from '../tables/panels';

const MOST_RESULTS = 40;
/** What an empty field searches for. */
const USUAL_SEARCH = 'nature';

let photoQuery = '';
let photoResults: readonly StockItem[] = [];
/** A later search overtakes an earlier one. */
let latest: object | null = null;

async function search(event: SubmitEvent): Promise<void> {
  event.preventDefault();
  const mine = {};
  latest = mine;
  photoQuery = (event.target as HTMLFormElement).querySelector('input')!.value.trim();
  renderLeftPanel();
  const found = await stockSearch('pixabay', 'photo', photoQuery || USUAL_SEARCH).catch(() => null);
  if (latest !== mine) return;
  latest = null;
  photoResults = found?.slice(0, MOST_RESULTS) ?? [];
  if (!found) showToast('Photo search is not available right now.', 'warn');
  renderLeftPanel();
}

async function addPhoto(item: StockItem): Promise<void> {
  const { pid } = IM;
  try {
    await withBusy('Adding the photo', async (job) => {
      const file = await stockFile(item, job.progress);
      // Another design may have been opened meanwhile.
      if (IM.pid === pid) await imAddImageBlob(file, item.title);
    });
  } catch {
    showToast("Couldn't download that photo.", 'warn');
  }
}

function results(): TemplateResult {
  if (latest) return html`<p class="note">Searching…</p>`;
  if (photoResults.length === 0) {
    return html`<p class="note">Free photos from Pixabay. Search for anything.</p>`;
  }
  return html`${photoResults.map(
    (item, i) =>
      html`<button data-si=${i} title=${item.title} @click=${() => addPhoto(item)}><img src=${item.thumb} alt=${item.title}
        loading="lazy" draggable="false" width=${item.w || nothing} height=${item.h || nothing}></button>`,
  )}`;
}

const photos =
  () => html`<button class="btn primary imwide" id="imUp" @click=${pickPhotos}>${icon('open')}Upload photos</button>
  <form id="imSF" role="search" @submit=${search}>
    <input type="search" id="imSQ" placeholder="Search free photos" aria-label="Search free photos" .value=${live(photoQuery)}>
    <button class="btn">Search</button>
  </form>
  <div id="imSR" class="imres" aria-live="polite">${results()}</div>
  <p class="note">Free to use, no credit needed.</p>`;

export const PHOTOS: LeftSection = { id: 'photos', tab: 'photos', order: 100, body: photos };
