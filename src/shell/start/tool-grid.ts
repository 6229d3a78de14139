/** The start page's grid of tools, a tab for each group. */
import { html, nothing, render } from 'lit-html';
import { listen, query, queryAll } from '../../base';
import { offeredTools } from '../find/offered';
import { runQuickTool } from '../find/run-tool';
import { toolIcon } from '../find/tool-index';
import { icon } from '../icons';
import { groupQuickTools, type ToolGroup } from './tool-groups';

/**
 * Index of the group on show, read by the tab bar and the grid alike. It starts at 0, which also
 * shows the only group when there are no tabs.
 */
let shown = 0;

/**
 * Draws every group and hides all but one, so the panel that a tab names in `aria-controls` is in
 * the document even while unselected.
 */
function drawGrid(grid: HTMLElement, groups: readonly ToolGroup[]): void {
  // A single group has no tab to take its label from: `nothing` drops the tab panel role and
  // `aria-labelledby`, and the name goes into `aria-label` instead.
  const many = groups.length > 1;
  render(
    groups.map(
      (
        { name, tools },
        at,
      ) => html`<div id="uxGroup${at}" ?hidden=${at !== shown} role=${many ? 'tabpanel' : nothing}
        aria-labelledby=${many ? `uxTab${at}` : nothing} aria-label=${many ? nothing : name}>
        ${tools.map(
          (tool) =>
            html`<button data-tool=${tool.id}>${icon(toolIcon(tool), 'i qi')}<span>${tool.short ?? tool.title}</span>${icon('arrow', 'i qa')}</button>`,
        )}</div>`,
    ),
    grid,
  );
}

/** The tab bar over the grid; one stop for the Tab key, moved through by the arrow keys. */
function makeToolTabs(grid: HTMLElement, groups: readonly ToolGroup[]): void {
  const bar = document.createElement('div');
  bar.id = 'uxTabs';
  bar.className = 'tabs';
  bar.setAttribute('role', 'tablist');
  bar.setAttribute('aria-label', 'Tool categories');
  grid.before(bar);
  // Bar and grid are drawn together from the same `shown`, so the selected tab and the visible
  // panel can't disagree.
  const draw = () => {
    render(
      groups.map(
        ({ name }, at) =>
          html`<button role="tab" id="uxTab${at}" aria-controls="uxGroup${at}" aria-selected=${String(at === shown)}
            tabindex=${at === shown ? 0 : -1} @click=${() => choose(at)}>${name}</button>`,
      ),
      bar,
    );
    drawGrid(grid, groups);
  };
  const choose = (at: number) => {
    shown = at;
    draw();
    // The render above is synchronous, so the button is already up to date; `nearest` scrolls only
    // when it is partly or wholly out of view.
    queryAll('button', bar)[at]?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  };
  draw();
}

export function installToolGrid(): void {
  const grid = query('#quick');
  if (!grid) return;
  const groups = groupQuickTools(offeredTools());
  const section = query('#uxTools');
  if (section) section.hidden = groups.length === 0;
  if (groups.length > 1) makeToolTabs(grid, groups);
  else drawGrid(grid, groups);
  // One listener on the grid serves every tool button and stays valid through each redraw.
  listen(grid, 'click', (event) => runQuickTool(event));
}
