/** Free photos and illustrations to search for. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { openverseSearch, type StockItem, stockFailureText, stockFile, stockSearch } from '../../../library';
import { failedNote, failureCode, showToast, tileKeys, withBusy } from '../../../shell';
import { IM, imAddImageBlob, type LeftSection, renderLeftPanel } from '../../core';
import { mixed } from './mixed';

/**
 * Searches free photos and illustrations page by page and adds the chosen one to the design as an
 * image. The kind and the field's text are the user's side of the state; searchPhotos turns them
 * into `searched`, the page number and the results, and draws the panel before and after it waits.
 * `latest` marks the search in progress, so it both shuts out overtaken answers and tells the
 * drawing code what is loading. Each kind gives one promise for each of its sources, so that one
 * source can fail without the others.
 */
interface PhotoKind {
  readonly label: string;
  readonly hint: string;
  /** What an empty field searches for. */
  readonly usual: string;
  readonly from: string;
  search(words: string, page: number): readonly Promise<StockItem[]>[];
}

const PHOTO_KINDS = {
  photo: {
    label: 'Photos',
    hint: 'Search free photos',
    usual: 'nature',
    from: 'Free photos from Pixabay and Openverse.',
    // The order counts: mixed takes the first item of each source in turn, starting with the first
    // source here.
    search: (words, page) => [
      stockSearch('pixabay', 'photo', words, page),
      openverseSearch('photo', words, page),
    ],
  },
  illus: {
    label: 'Illustrations',
    hint: 'Search illustrations and clipart',
    usual: 'background',
    from: 'Free illustrations from Pixabay.',
    search: (words, page) => [stockSearch('pixabay', 'illus', words, page)],
  },
} as const satisfies Record<string, PhotoKind>;

let photoKind: keyof typeof PHOTO_KINDS = 'photo';
let photoQuery = '';
/** What the results were searched by: the field may say something else by now. */
let searched = '';
/**
 * The page to ask for next. It moves on only after an answer, so trying again after a failure asks
 * for the same page.
 */
let photoPage = 1;
/** None before the first search, and after one that failed. */
let photoResults: readonly StockItem[] | null = null;
/** Why the last search found nothing. */
let failure = '';
/** The last page brought nothing new. */
let isEnd = false;
/** A later search overtakes an earlier one. */
let latest: { readonly more: boolean } | null = null;

/**
 * With `more`, the next page of the same words is added to the results, whatever the field says by
 * now. Otherwise the words are read from the field and everything starts at page 1.
 */
async function searchPhotos(more: boolean): Promise<void> {
  // A new object for each call, so comparing it with `latest` tells apart even two searches with
  // the same `more`.
  const mine = { more };
  latest = mine;
  failure = '';
  const kind: PhotoKind = PHOTO_KINDS[photoKind];
  if (!more) {
    searched = photoQuery.trim() || kind.usual;
    photoPage = 1;
    photoResults = null;
  }
  renderLeftPanel();
  // Waits for all sources and never rejects, so the results of one still show when another fails.
  const answers = await Promise.allSettled(kind.search(searched, photoPage));
  if (latest !== mine) return;
  latest = null;
  const lists = answers.flatMap((answer) => (answer.status === 'fulfilled' ? [answer.value] : []));
  if (lists.length > 0) {
    const before = photoResults ?? [];
    photoResults = mixed(before, lists);
    // Items already held are dropped by mixed. If 40 were there and a page brings only known ones,
    // the count stays 40 and "Show more" goes away.
    isEnd = photoResults.length === before.length;
    photoPage++;
  } else {
    // Reached only when every source failed; the first failure gives the text. Results from
    // earlier pages stay as they are.
    const [failed] = answers.flatMap((answer) => (answer.status === 'rejected' ? [answer.reason] : []));
    failure =
      failureCode(failed) === 'setup'
        ? `This site has no free ${kind.label.toLowerCase()} to search.`
        : stockFailureText(failed);
  }
  renderLeftPanel();
}

/**
 * A failed download and a failure while adding the image end in the same message.
 */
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
  // Only a new search hides the tiles; while a further page loads, the earlier ones stay.
  if (latest?.more === false) return html`<p class="note">Searching…</p>`;
  // The reason is drawn by search below the results, so nothing is said here.
  if (!photoResults && failure) return html``;
  if (!photoResults) return html`<p class="note">${PHOTO_KINDS[photoKind].from} Search for anything.</p>`;
  if (photoResults.length === 0) return html`<p class="note">Nothing found. Try another word.</p>`;
  return html`${photoResults.map(
    (item, i) =>
      html`<button data-si=${i} title=${item.title} @click=${() => addPhoto(item)}><img src=${item.thumb} alt=${item.title}
        loading="lazy" draggable="false" width=${item.w || nothing} height=${item.h || nothing}></button>`,
  )}`;
}

/**
 * Searches at once, even with an empty field, which then stands for the new kind's usual word.
 */
function chooseKind(kind: keyof typeof PHOTO_KINDS): void {
  photoKind = kind;
  void searchPhotos(false);
}

const kinds = () =>
  html`<div class="chips" id="imPhT" role="group" aria-label="Kinds of pictures">${(
    Object.keys(PHOTO_KINDS) as (keyof typeof PHOTO_KINDS)[]
  ).map(
    (kind) =>
      html`<button class="chip ${kind === photoKind ? 'on' : ''}" data-pht=${kind} aria-pressed=${kind === photoKind}
        @click=${() => chooseKind(kind)}>${PHOTO_KINDS[kind].label}</button>`,
  )}</div>`;

function search(): TemplateResult {
  const { hint } = PHOTO_KINDS[photoKind];
  // No button for more after an empty result or a page without news. When a search has failed, the
  // note's retry takes its place: it asks for the next page if there are results, and starts anew
  // if there are none.
  const hasMore = photoResults && photoResults.length > 0 && !isEnd;
  return html`<form id="imSF" role="search" @submit=${(event: Event) => {
    event.preventDefault();
    void searchPhotos(false);
  }}>
    <input type="search" id="imSQ" placeholder=${hint} aria-label=${hint} .value=${live(photoQuery)}
      @input=${({ target }: Event) => {
        photoQuery = (target as HTMLInputElement).value;
      }}>
    <button class="btn">Search</button>
  </form>
  ${kinds()}
  <div id="imSR" class="imres" aria-live="polite" @keydown=${tileKeys}>${results()}</div>
  ${failure ? failedNote(failure, () => searchPhotos(photoResults !== null)) : nothing}
  ${
    hasMore && !failure
      ? html`<button class="btn imwide" id="imPhMore" ?disabled=${latest !== null}
          @click=${() => searchPhotos(true)}>${latest ? 'Loading…' : 'Show more'}</button>`
      : nothing
  }
  <p class="note">Free to use, no credit needed.</p>`;
}

export const PHOTO_SEARCH: LeftSection = { id: 'photo search', tab: 'photos', order: 200, body: search };
