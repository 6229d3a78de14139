import { expect, it } from 'vitest';
import { UX_TOOLS } from '../find/tool-index';
import { groupQuickTools } from './tool-groups';

it('places every tool in one group beside the popular ones', () => {
  const groups = groupQuickTools(UX_TOOLS);
  expect(groups.map(({ name }) => name)).toEqual([
    'Popular',
    'Make a video',
    'Fix a video',
    'Clean up sound',
    'Edit audio',
    'Photos and design',
    'Music',
  ]);
  const placed = groups.slice(1).flatMap(({ tools }) => tools);
  expect(placed.toSorted()).toEqual(UX_TOOLS.toSorted());
});

it('leaves out groups without a tool on offer, and keeps strangers', () => {
  const offered = UX_TOOLS.filter(([id]) => id === 'cut' || id === 'tuner');
  const stranger = ['new', 'Something new', 'audio', ''] as const;
  const groups = groupQuickTools([...offered, stranger]);
  expect(groups.map(({ name, tools }) => [name, ...tools.map(([id]) => id)])).toEqual([
    ['Edit audio', 'cut'],
    ['Music', 'tuner'],
    ['More', 'new'],
  ]);
});
