/** The bar over every music tool: the way to the others, the document's name, and what can be done with it. */
import { html, nothing, type TemplateResult } from 'lit-html';
import {
  byId,
  currentView,
  isBuilt,
  isCovered,
  isSaveKey,
  listen,
  MUSIC_VIEWS,
  partsAt,
  query,
  VIEW_NAMES,
  type ViewKey,
} from '../shell';

export interface MusicBar {
  /** What stands for the name when nobody puts one there. */
  title?: TemplateResult | string;
  /** Facts beside the name. */
  meta?: TemplateResult | string;
  /** At the right. */
  actions?: TemplateResult;
  /** The one brass button; what others add stands before it. */
  primary?: TemplateResult;
}

/** Ctrl+S presses the brass button, as in the other editors. */
export function installMusicBar(): void {
  listen(document, 'keydown', (event) => {
    const primary = query('.musicbar .btn.primary', byId(`view-${currentView()}`));
    if (!primary || isCovered() || !isSaveKey(event)) return;
    event.preventDefault();
    primary.click();
  });
}

export function musicBar(view: ViewKey, { title, meta, actions, primary }: MusicBar = {}): TemplateResult {
  const tabs = MUSIC_VIEWS.filter(isBuilt).map(
    (key) =>
      html`<button data-go=${key} aria-current=${key === view ? 'page' : nothing}>${VIEW_NAMES[key]}</button>`,
  );
  return html`<div class="filebar musicbar">
    <div class="seg subtabs">${tabs}</div><span class="sep"></span>
    <div class="fname">${partsAt(view, 'name')}${title ? html`<span class="vtitle">${title}</span>` : nothing}</div>
    <span class="meta">${meta}</span>
    <span class="grow"></span>${actions}${partsAt(view, 'export')}${primary}
  </div>`;
}
