/** What the search looks through: the tools on offer, the views, and every button of the editors. */

import { query, queryAll, yieldToEventLoop } from '../../base';
import { currentView, isViewKey, VIEW_NAMES, VIEW_SECTIONS, type ViewKey } from '../current-view';
import { arrive, go } from '../router';
import { showToast } from '../toast';
import { isBuilt, views } from '../views';
import { offeredTools } from './offered';
import { uxRunTool } from './run-tool';
import { normalise, type SearchItem, tokens } from './search';
import { TOOL_CATEGORIES, toolIcon } from './tool-index';

type Found = Omit<SearchItem, 'lw' | 'kw' | 'd' | 'boost'> & { kws: string; boost?: number };

function item({ kws, boost = 0, ...rest }: Found): SearchItem {
  return { ...rest, boost, lw: tokens(rest.label), kw: tokens(kws), d: normalise(rest.desc) };
}

/** Reading the page takes some milliseconds; what was read serves for the next keystrokes. */
const FRESH_MS = 1500;
let read: { at: number; items: readonly SearchItem[] } | null = null;

/** Has the page read anew for the next search, so that buttons that appeared since are found. */
export function forgetSearchIndex(): void {
  read = null;
}

/**
 * Rooms that nobody has opened yet are loaded when somebody searches, so that their buttons are found, too: one after the
 * other, since whoever types would notice if all were set up at the same moment.
 */
export async function readWings(more: () => void): Promise<void> {
  for (const wing of new Set(views.rows().flatMap((row) => row.wing ?? []))) {
    try {
      await wing.quietly();
    } catch {
      // Without a connection, what is there is searched.
      continue;
    }
    forgetSearchIndex();
    more();
    await yieldToEventLoop();
  }
}

export function buildSearchIndex(): readonly SearchItem[] {
  if (read && Date.now() - read.at < FRESH_MS) return read.items;
  const items = [...toolItems()];
  const labels = new Set(items.map(({ label }) => label.toLowerCase()));
  for (const view of viewItems()) if (!labels.has(view.label.toLowerCase())) items.push(view);
  items.push(...buttonItems(new Set(items.map(({ label }) => label.toLowerCase()))));
  read = { at: Date.now(), items };
  return items;
}

function toolItems(): SearchItem[] {
  return offeredTools().map((tool) =>
    item({
      type: 'tool',
      key: tool.id,
      label: tool.title,
      kws: tool.words,
      desc: `${TOOL_CATEGORIES[tool.category].name} tool`,
      cat: tool.category,
      icon: toolIcon(tool),
      boost: tool.popular ? 1 : 0,
      run: () => uxRunTool(tool.id),
    }),
  );
}

function viewItems(): SearchItem[] {
  return (Object.keys(VIEW_NAMES) as ViewKey[]).flatMap((view) => {
    const row = views.find(view);
    if (!row) return [];
    const whole = item({
      type: 'view',
      key: `v:${view}`,
      label: VIEW_NAMES[view],
      kws: `open go to ${view} ${row.words ?? ''}`,
      desc: 'Open',
      icon: 'arrow',
      run: () => go(view),
    });
    const pages = (row.pages?.() ?? []).map(({ id, label, words, text, icon, show }) =>
      item({
        type: 'view',
        key: `v:${id}`,
        label,
        kws: words,
        desc: text,
        icon,
        run: async () => {
          await arrive(view);
          await show();
        },
      }),
    );
    return [whole, ...pages];
  });
}

/** Parts of a view whose buttons lead elsewhere or belong to something that is open just now. */
const NOT_SEARCHED = '.subtabs,nav,.ctx,.uxpop,.overlay,[data-go],[data-tool]';
/** "Split (S)", "Undo (Ctrl+Z)": the shortcut is no part of the name. */
const SHORTCUT = /\s*\((?:[A-Z]|Ctrl|Shift|Cmd|Space|Home|End|Up|Down|Delete|[?+\-0])[^)]*\)$/;
/** Squares of a beat and keys of a piano. */
const GRID_CELL = /step \d+$|^(?:bar|beat|note|key) \d+/i;

function labelOf(button: HTMLElement): string {
  const text = (button.textContent ?? '').replace(/\s+/g, ' ').trim();
  const label =
    text.length >= 3 && text.length <= 40 && !/^\d/.test(text)
      ? text
      : (button.getAttribute('aria-label') ?? '');
  return label.replace(SHORTCUT, '').trim();
}

/** Whether the button can't be reached in its view, other than by the menu that a toolbar keeps it in. */
function isAway(button: HTMLElement, section: HTMLElement): boolean {
  for (
    let element: HTMLElement | null = button;
    element && element !== section;
    element = element.parentElement
  ) {
    if (element.hidden && !element.classList.contains('uxmenu-src')) return true;
  }
  return false;
}

function buttonItems(taken: ReadonlySet<string>): SearchItem[] {
  const found: SearchItem[] = [];
  const seen = new Set<string>();
  for (const [view, id] of Object.entries(VIEW_SECTIONS) as [ViewKey, string][]) {
    const section = document.getElementById(id);
    if (!section || view === 'home' || !isBuilt(view)) continue;
    for (const button of queryAll('button', section)) {
      if (button.closest(NOT_SEARCHED) || isAway(button, section)) continue;
      const label = labelOf(button);
      if (label.length < 3 || label.length > 44 || GRID_CELL.test(label)) continue;
      const pair = `${label}|${view}`.toLowerCase();
      if (seen.has(pair) || (taken.has(label.toLowerCase()) && !button.title)) continue;
      seen.add(pair);
      const where = VIEW_NAMES[view];
      const title = button.title.replace(SHORTCUT, '');
      found.push(
        item({
          type: 'cmd',
          view,
          label,
          kws: `${button.getAttribute('aria-label') ?? ''} ${button.dataset['fx'] ?? ''} ${where}`,
          desc: title && title.toLowerCase() !== label.toLowerCase() ? button.title : where,
          icon: query('svg', button) ?? 'arrow',
          run: () => void runEditorButton(view, button),
        }),
      );
    }
  }
  return found;
}

/** Shows the button's view and presses it there. */
export async function runEditorButton(view: string, button: HTMLElement): Promise<void> {
  if (isViewKey(view) && currentView() !== view) await arrive(view);
  if (!button.isConnected) showToast("That isn't available right now.", 'warn');
  else if (button.matches(':disabled')) showToast('Open a file first, then try that again.');
  else button.click();
}
