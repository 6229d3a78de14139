// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { toolRunners } from '../tool-runners';
import { openToolFromUrl, takeFromAddress, uxRunTool } from './run-tool';

it('follows a link once, with all it says, and asks the rooms that have links of their own', () => {
  const run = vi.fn();
  const convert = vi.fn();
  toolRunners.add({ id: 'shorts', run, link: false });
  // Only ids that begin with "cv-" are kept here. The link to "shorts" goes on to `next`, the
  // handler that looks up the runners.
  openToolFromUrl.extend('conversions', (next) => (target) => {
    if (!target.get('tool')?.startsWith('cv-')) return next(target);
    takeFromAddress(target);
    convert(target.get('tool'));
  });

  history.replaceState(null, '', '/?tool=shorts&f=quiz#video');
  openToolFromUrl(new URLSearchParams(location.search));
  expect(run.mock.lastCall?.[0].get('f')).toBe('quiz');
  // Both parameters were in the target, so both are gone; the hash stays.
  expect(location.search + location.hash).toBe('#video');

  // Pressed on the page: what else the address says stays.
  history.replaceState(null, '', '/?edit=abc');
  // No runner has this id, so the press takes the way of links, with a target that holds nothing
  // but the tool.
  uxRunTool('cv-mov-mp4');
  expect(convert).toHaveBeenCalledExactlyOnceWith('cv-mov-mp4');
  expect(location.search).toBe('?edit=abc');
});
