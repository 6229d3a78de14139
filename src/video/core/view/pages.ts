/** Opening and closing the pages that take the place of parts of the editor. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { repeat } from 'lit-html/directives/repeat.js';
import { vRefresh } from '../operations';
import { type WorkArea, type WorkPage, workPages } from '../tables';

const open = new Set<WorkPage>();

export function isPageOpen(id: string): boolean {
  return [...open].some((page) => page.id === id);
}

function leave(page: WorkPage): void {
  page.leave?.();
  open.delete(page);
}

/** Shows a page. Others that want the same place leave. */
export function openPage(id: string): void {
  const page = workPages.find(id);
  if (!page) throw new Error(`There is no work page "${id}".`);
  if (open.has(page)) return;
  for (const other of [...open]) if (other.covers.some((area) => page.covers.includes(area))) leave(other);
  open.add(page);
  vRefresh();
  page.enter?.();
}

export function closePage(id: string): void {
  const page = workPages.find(id);
  if (!page || !open.has(page)) return;
  leave(page);
  vRefresh();
}

export function togglePage(id: string): void {
  if (isPageOpen(id)) closePage(id);
  else openPage(id);
}

/** For the markup: whether something else stands there now. */
export function isCoveredByPage(area: WorkArea): boolean {
  return [...open].some(({ covers }) => covers.includes(area));
}

/** Whether the picture gets a neighbour. */
export function hasPageBeside(): boolean {
  return [...open].some(({ covers }) => covers.length === 1 && covers[0] === 'beside');
}

export const openPageIds = () => [...open].map(({ id }) => id).join(' ');

export function openPages(): unknown {
  return repeat(
    open,
    ({ id }) => id,
    ({ id, label, covers, markup }) =>
      html`<section class=${covers.length === 1 ? `pane vpage at-${covers[0]}` : 'vpages'} id=${id}
        aria-label=${label}>${markup()}</section>`,
  );
}

const withTab = () => workPages.rows().filter(({ tab }) => tab);

/** "Editor" leads back from them. */
export function closeTabbedPages(): void {
  for (const { id } of withTab()) closePage(id);
}

export function pageTabs(): TemplateResult[] {
  return withTab().map(
    ({ id, label, tab }) =>
      html`<button id=${tab!.id} title=${tab!.title} aria-current=${isPageOpen(id) ? 'page' : nothing}
        @click=${() => openPage(id)}>${label}</button>`,
  );
}
