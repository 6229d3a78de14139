/** What both dialogs are made of. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { live } from 'lit-html/directives/live.js';
import { failedNote, icon } from '../../shell';
import type { Listening } from './listening';
import type { Results } from './results';

/**
 * Keeps no state: the caller holds the chosen id and draws again after `choose`. An id that is
 * never passed as `chosen` works as a plain button in the bar.
 */
export function tabBar<T extends string>(
  tabs: readonly (readonly [id: T, label: string])[],
  chosen: T,
  choose: (id: T) => void,
): TemplateResult {
  return html`<div class="tabs" role="tablist">${tabs.map(
    ([id, label]) =>
      html`<button role="tab" data-tab=${id} aria-selected=${id === chosen ? 'true' : 'false'}
        @click=${() => choose(id)}>${label}</button>`,
  )}</div>`;
}

/**
 * `choose` is called for a chip that is on as well, so whether a second press takes it back is up
 * to the caller.
 */
export function chipRow(
  label: string,
  names: readonly string[],
  isOn: (name: string) => boolean,
  choose: (name: string) => void,
): TemplateResult {
  return html`<div class="chips" role="group" aria-label=${label}>${names.map(
    (name) =>
      html`<button class="chip" aria-pressed=${isOn(name) ? 'true' : 'false'} @click=${() => choose(name)}>${name}</button>`,
  )}</div>`;
}

export function searchForm(
  query: string,
  placeholder: string,
  search: (query: string) => void,
  more: TemplateResult | typeof nothing = nothing,
): TemplateResult {
  const submit = (event: Event) => {
    // Otherwise the browser would send the form and load the page anew.
    event.preventDefault();
    // Read from the field, because `query` is only what was last searched for. Spaces around it
    // go: "  cat " searches for "cat", and spaces alone for nothing.
    search((event.currentTarget as HTMLFormElement).querySelector('input')!.value.trim());
  };
  // The dialog's own Enter would press its next step.
  const enter = (event: KeyboardEvent) => {
    // While a word is being composed, as in Japanese, Enter accepts it and must not search yet.
    if (event.key !== 'Enter' || event.isComposing) return;
    event.preventDefault();
    // Unlike `submit()`, this raises the submit event, so Enter and the button take the same way
    // through `submit`.
    (event.currentTarget as HTMLInputElement).form?.requestSubmit();
  };
  // lit-html sets `.value` only when `query` differs from the last drawing, so redraws while
  // results arrive leave alone what somebody is typing.
  return html`<form class="lbsearch" role="search" @submit=${submit}>
    <input type="search" .value=${query} placeholder=${placeholder} aria-label=${placeholder} autocomplete="off" @keydown=${enter}>
    ${more}<button class="btn">Search</button></form>`;
}

/** Stands below what was found: why there is no more, or the way to it. */
export function resultsEnd(
  { found, isRunning, delay, failure, hasMore, more }: Results,
  nothingFound: string | TemplateResult,
  whyNot: (failure: unknown) => string,
): TemplateResult | typeof nothing {
  // Comes before the rest: with 40 songs in the list and a failed next page, the note with its way
  // to try again replaces "Show more".
  if (failure) return html`<div class="lbempty">${failedNote(whyNot(failure), more)}</div>`;
  if (found.length === 0) {
    const told = isRunning ? delay || 'Searching…' : nothingFound;
    return told ? html`<p class="lbempty">${told}</p>` : nothing;
  }
  // `more` can be handed over without its object because it is an arrow function of `Results`.
  return hasMore
    ? html`<button class="btn lbmore" ?disabled=${isRunning} @click=${more}>${isRunning ? delay || 'Loading…' : 'Show more'}</button>`
    : nothing;
}

/** A sound that can be heard and taken. */
export interface Row {
  /**
   * Compared with the id of what is heard and of what is being added, so it has to be unique
   * within the list.
   */
  id: string;
  name: string;
  /** The second line. */
  about: string;
  /**
   * Ready to be shown, and empty where the length isn't known.
   */
  time: string;
  badge?: TemplateResult | typeof nothing;
  /** Stands in place of the time while its sound isn't there yet. */
  waiting: string;
  hear(): void;
  /** A star or a bin. */
  own?: TemplateResult | typeof nothing;
  add(): void;
}

export function soundRow(row: Row, heard: Listening, adding: string | null): TemplateResult {
  const isOn = heard.id === row.id;
  const isAdding = adding === row.id;
  // Both waits share one sign: the sound is still being fetched to be heard, or the file to be
  // added. Any `adding` disables Add in all rows, but only its own row shows the dots.
  const isWaiting = (isOn && heard.isWaiting) || isAdding;
  // Whatever begins to play takes the mark from all rows, so it has to be set anew.
  return html`<div class=${live(isOn ? 'lbrow playing' : 'lbrow')} data-id=${row.id}>
    <button class="btn icon lbplay" aria-label="${isOn ? 'Stop' : 'Play'} ${row.name}" title=${isOn ? 'Stop' : 'Listen'}
      @click=${row.hear}>${icon(isOn ? 'stop' : 'play')}</button>
    <span class="lbname"><b title=${row.name}>${row.name}</b>${row.about ? html`<small>${row.about}</small>` : nothing}</span>
    ${row.badge ?? nothing}<span class="lbtime">${isWaiting ? row.waiting : row.time}</span>
    ${row.own ?? nothing}<button class="btn lbadd" aria-label="Add ${row.name}" ?disabled=${adding !== null}
      @click=${row.add}>${isAdding ? '…' : 'Add'}</button>
  </div>`;
}

/**
 * Disabled for good once saved, so a second press can't store the same thing twice. Taking it out
 * is left to `removeButton`.
 */
export function starButton(isSaved: boolean, isBusy: boolean, save: () => void): TemplateResult {
  const label = isSaved ? 'Saved to My library' : 'Save to My library';
  return html`<button class="btn ghost icon lbstar ${isSaved ? 'on' : ''}" title=${label} aria-label=${label}
    ?disabled=${isSaved || isBusy} @click=${save}>${icon('star')}</button>`;
}

export function removeButton(remove: () => void): TemplateResult {
  return html`<button class="btn ghost icon" title="Remove from My library" aria-label="Remove from My library"
    @click=${remove}>${icon('del')}</button>`;
}

/**
 * Always the English way, whatever the language of the device: 1234 becomes "1,234".
 */
export const grouped = (count: number): string => count.toLocaleString('en');
