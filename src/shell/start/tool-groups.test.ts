import { expect, it } from 'vitest';
import { UX_TOOLS } from '../find/tool-index';
import { groupQuickTools } from './tool-groups';

const namesOf = (offered: typeof UX_TOOLS) => groupQuickTools(offered).map(({ name }) => name);

it('places every tool in one group beside the popular ones', () => {
  expect(namesOf(UX_TOOLS)).toEqual([
    'Popular',
    'Make a video',
    'Fix a video',
    'Clean up sound',
    'Edit audio',
    'Photos and design',
    'Music',
  ]);
  const [popular, ...others] = groupQuickTools(UX_TOOLS);
  expect(popular?.tools).toHaveLength(10);
  expect(others.flatMap(({ tools }) => tools).toSorted()).toEqual(UX_TOOLS.toSorted());
});

it('fills the popular row and leaves out groups without a tool on offer', () => {
  const offered = UX_TOOLS.filter(([, , category]) => category === 'image').filter(([id]) => id !== 'design');
  const stranger = ['new', 'Something new', 'audio', ''] as const;
  const groups = groupQuickTools([...offered, stranger]);
  expect(groups.map(({ name }) => name)).toEqual(['Popular', 'Photos and design', 'More']);
  expect(groups[0]?.tools.map(([id]) => id)).toEqual(['imbg', 'new', 'aiimg', 'imedit', 'resize']);
});

it('needs no groups for a few tools', () => {
  const few = UX_TOOLS.filter(([id]) => ['cut', 'nr', 'tuner'].includes(id));
  expect(groupQuickTools(few)).toEqual([{ name: 'Free tools', tools: [few[0], few[1], few[2]] }]);
  expect(groupQuickTools([])).toEqual([]);
});
