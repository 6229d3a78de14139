/** The list of results under a search field, moved through by keys and pointer. */
import { html, nothing, render, type TemplateResult } from 'lit-html';
import { listen, queryAll } from '../../base';
import { currentView, VIEW_NAMES } from '../current-view';
import { icon } from '../icons';
import { exampleWords } from './offered';
import { buildSearchIndex, readWings } from './page-index';
import { type SearchItem, searchItems } from './search';
import { POPULAR_TOOLS, TOOL_CATEGORIES } from './tool-index';

/**
 * Applied to each group after the split, so a long run of tools can't push the buttons out. The
 * lists of an empty field are not cut.
 */
const MOST_PER_GROUP = 12;

interface Group {
  title: string;
  items: readonly SearchItem[];
}

/** At most 40 answers, best first; `null` when the query asks for nothing. */
export function uxSearch(query: string): readonly SearchItem[] | null {
  return searchItems(buildSearchIndex(), query, currentView());
}

/**
 * Splits one ranked list into up to three groups. Filtering keeps the order, so each group still
 * has its best answer first, though the first group comes before a better match in a later one.
 */
function groupsFor(query: string): Group[] {
  const found = uxSearch(query);
  if (!found) return everything();
  const view = currentView();
  const of = (test: (item: SearchItem) => boolean) => found.filter(test).slice(0, MOST_PER_GROUP);
  // Everything that isn't a button counts as a tool here, so views and their pages land in this
  // group as well.
  return [
    { title: 'Tools', items: of(({ type }) => type !== 'cmd') },
    {
      title: view === 'home' ? 'In the editors' : 'In this editor',
      items: of((item) => item.type === 'cmd' && item.view === view),
    },
    { title: 'In other editors', items: of((item) => item.type === 'cmd' && item.view !== view) },
  ];
}

/** What an empty field offers: the popular tools, then the others by category. */
function everything(): Group[] {
  // Views and buttons are left out, as an empty field would otherwise list every button of every
  // editor that is built.
  const tools = buildSearchIndex().filter(({ type }) => type === 'tool');
  // The order is that of `POPULAR_TOOLS`, not of the index. An id whose tool isn't on offer finds
  // nothing and drops out through the empty array.
  const popular = POPULAR_TOOLS.flatMap((id) => tools.find(({ key }) => key === id) ?? []);
  return [
    { title: 'Popular', items: popular },
    ...Object.entries(TOOL_CATEGORIES).map(([category, { name }]) => ({
      title: name,
      items: tools.filter((item) => item.cat === category && !popular.includes(item)),
    })),
  ];
}

function secondLine(item: SearchItem): string {
  if (item.type === 'tool') return item.desc;
  if (item.type === 'view') return item.desc === 'Open' ? `Open the ${item.label.toLowerCase()}` : item.desc;
  const where = item.view ? VIEW_NAMES[item.view] : '';
  // The index gives a button without a telling title the name of its view as description.
  // Repeating that would say nothing, so a general text takes its place.
  const text = item.desc === where ? 'Button in the editor' : item.desc;
  return item.view === currentView() ? text : `${where} · ${text}`;
}

function drawing(item: SearchItem): TemplateResult | Node {
  if (typeof item.icon === 'string') return icon(item.icon);
  // The icon of a button is the very element that sits in the editor. Putting it into the list
  // would take it out of its button, so a copy is drawn, without the id, which must stay unique in
  // the page.
  const copy = item.icon.cloneNode(true) as Element;
  copy.setAttribute('class', 'i');
  copy.removeAttribute('id');
  return copy;
}

function nothingFound(query: string): TemplateResult {
  const words = exampleWords().map(({ word }) => html`<i>${word}</i>`);
  // Three words read "noise, subtitles or compress": the first stands bare, the middle one gets a
  // comma, the last gets "or". With two, the second is also the last, which gives "noise or
  // subtitles".
  const listed = words.map((word, at) =>
    at === 0 ? word : html`${at === words.length - 1 ? ' or ' : ', '}${word}`,
  );
  return html`<p class="none">No tool matches “${query}”. ${words.length > 0 ? html`Try other words, like ${listed}.` : nothing}</p>`;
}

/** Draws the answers to a query into the list; returns them in the order in which they show. */
export function renderSearchResults(list: HTMLElement, query: string): readonly SearchItem[] {
  const groups = groupsFor(query).filter(({ items }) => items.length > 0);
  const shown = groups.flatMap(({ items }) => items);
  // Counts on across the groups while the rows are built, in the same order as `shown`. With three
  // tools and two buttons, the buttons get 3 and 4, which are their places in `shown`. Keys and
  // clicks rely on this match.
  let at = 0;
  const row = (item: SearchItem) => {
    const number = at++;
    return html`<div class="hit" role="option" id="${list.id}-${number}" data-at=${number} aria-selected="false">
      ${drawing(item)}<span><b>${item.label}</b><small>${secondLine(item)}</small></span><kbd class="cap" aria-hidden="true">Enter</kbd>
    </div>`;
  };
  render(
    shown.length === 0
      ? nothingFound(query.trim())
      : groups.map(
          ({ title, items }) =>
            html`<div role="group" aria-label=${title}><h4 aria-hidden="true">${title}</h4>${items.map(row)}</div>`,
        ),
    list,
  );
  list.scrollTop = 0;
  return shown;
}

/** Ties a field to its list; the returned function draws the list anew. */
export function bindSearchInput(
  input: HTMLInputElement,
  list: HTMLElement,
  onPick: (item: SearchItem) => void,
): () => void {
  let shown: readonly SearchItem[] = [];
  let active = 0;

  // The focus stays in the field; the chosen row is only named by `aria-activedescendant`, which
  // must go when there are no rows to point at. `reveal` is for the keys, since the row under a
  // pointer is in sight already.
  const mark = (at: number, reveal = false) => {
    active = at;
    for (const row of queryAll('.hit', list)) {
      const on = row.dataset['at'] === String(at);
      row.setAttribute('aria-selected', String(on));
      if (on && reveal) row.scrollIntoView({ block: 'nearest' });
    }
    if (shown.length > 0) input.setAttribute('aria-activedescendant', `${list.id}-${at}`);
    else input.removeAttribute('aria-activedescendant');
  };
  // New answers make the old choice meaningless, so the first row is chosen again and Enter takes
  // the best one.
  const draw = () => {
    shown = renderSearchResults(list, input.value);
    mark(0);
  };
  const rowAt = (event: Event) =>
    event.target instanceof Element ? event.target.closest<HTMLElement>('.hit') : null;

  input.setAttribute('role', 'combobox');
  input.setAttribute('aria-controls', list.id);
  input.setAttribute('aria-autocomplete', 'list');
  listen(input, 'input', draw);
  const drawMore = () => {
    // Whoever has begun to choose keeps the list as it is.
    if (active === 0 && input.isConnected && input.value.trim() !== '') draw();
  };
  // Once per field is enough, as `readWings` goes through all the rooms. It comes after the
  // listener that draws, so the first letter is answered before any loading starts.
  listen(input, 'input', () => void readWings(drawMore), { once: true });
  listen(input, 'keydown', (event) => {
    // While an input method is composing, Enter confirms the characters and must not open a
    // result. A hidden list keeps its rows, so it has to be checked as well.
    if (event.isComposing || shown.length === 0 || list.hidden) return;
    // Both directions wrap round. With five rows, down from 4 gives 5 % 5 = 0, and up from 0 gives
    // (0 - 1 + 5) % 5 = 4; without the added length it would be -1.
    if (event.key === 'ArrowDown') mark((active + 1) % shown.length, true);
    else if (event.key === 'ArrowUp') mark((active - 1 + shown.length) % shown.length, true);
    else if (event.key === 'Enter') onPick(shown[active]!);
    else return;
    event.preventDefault();
  });
  listen(list, 'click', (event) => {
    // A click on a heading or a gap has no row: the number becomes NaN, which finds no item, and
    // nothing happens.
    const item = shown[Number(rowAt(event)?.dataset['at'])];
    if (item) onPick(item);
  });
  // Only a moving pointer chooses: rows that scroll under a resting one don't.
  listen(list, 'pointermove', (event) => {
    const at = Number(rowAt(event)?.dataset['at'] ?? Number.NaN);
    if (!Number.isNaN(at) && at !== active) mark(at);
  });
  return draw;
}
