/*
 * Registers three pages whose covered areas partly overlap, logs redraws and departures in one
 * list, and compares that list as a whole, so the order of the steps counts too.
 */
import { nothing } from 'lit-html';
import { expect, it, vi } from 'vitest';

it('lets pages stand side by side, and has those leave whose place another one takes', async () => {
  // The open pages live in a module-level set, so the modules are reset here and imported only
  // afterwards.
  vi.resetModules();
  const { vRefresh } = await import('../operations');
  const { workPages } = await import('../tables');
  const { closePage, isCoveredByPage, openPage, openPageIds, togglePage } = await import('./pages');
  const steps: string[] = [];
  vRefresh.provide(() => void steps.push(`drawn: ${openPageIds()}`));
  for (const [id, covers] of [
    ['mixer', ['tl']],
    ['source', ['beside']],
    ['colour', ['bin', 'props', 'tl', 'beside']],
  ] as const) {
    const markup = () => nothing as never;
    workPages.add({ id, label: id, covers, markup, leave: () => steps.push(`${id} leaves`) });
  }
  openPage('mixer');
  togglePage('source');
  openPage('colour');
  expect(isCoveredByPage('bin')).toBe(true);
  closePage('colour');
  // The second close finds the page no longer open and returns before it logs or draws anything.
  closePage('colour');
  expect(isCoveredByPage('bin')).toBe(false);
  expect(steps).toEqual([
    'drawn: mixer',
    'drawn: mixer source',
    'mixer leaves',
    'source leaves',
    'drawn: colour',
    'colour leaves',
    'drawn: ',
  ]);
});
