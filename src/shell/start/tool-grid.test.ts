// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { TOOLS } from '../find/tool-index';
import { installTabKeys } from '../tab-keys';
import { toolRunners } from '../tool-runners';
import { installToolGrid } from './tool-grid';

it('shows a tab for each group, moved through by the arrow keys, and starts what is pressed', () => {
  const run = vi.fn();
  // The runner of each tool hands its id to one shared spy, so the last line can tell which tool a
  // press started and that no other ran.
  toolRunners.add(...TOOLS.map(({ id }) => ({ id, run: () => run(id) })));
  document.body.innerHTML = '<div id="uxTools"><div id="quick"></div></div>';
  installTabKeys();
  installToolGrid();

  const tab = () => document.querySelector<HTMLElement>('[role=tab][aria-selected=true]')!;
  // Panels of unselected tabs stay in the document with `hidden` set, so they have to be left out
  // of the count.
  const shown = () => [...document.querySelectorAll<HTMLElement>('[role=tabpanel]:not([hidden]) button')];
  expect(tab().textContent).toBe('Popular');
  expect(shown()).toHaveLength(10);
  // From the first tab, the left arrow goes round to Music.
  tab().dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowLeft', bubbles: true }));
  expect(tab().textContent).toBe('Music');
  expect(document.activeElement).toBe(tab());
  shown()[0]!.click();
  expect(run).toHaveBeenCalledExactlyOnceWith('beats');
});
