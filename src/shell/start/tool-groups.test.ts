/*
 * Checks the three outcomes of `groupQuickTools`: tabs for the full list, fewer tabs for a
 * narrowed one, and a single group or none for a short one.
 */
import { expect, it } from 'vitest';
import { TOOL_TABS, TOOLS } from '../find/tool-index';
import { groupQuickTools } from './tool-groups';

it('places every tool in one group beside the popular ones', () => {
  const [popular, ...others] = groupQuickTools(TOOLS);
  expect(popular?.tools).toHaveLength(10);
  expect(others.map(({ name }) => name)).toEqual(Object.values(TOOL_TABS));
  // Two tools with one place would change places whenever the list is written anew.
  const places = TOOLS.map(({ tab, place }) => `${tab} ${place}`);
  expect(new Set(places).size).toBe(TOOLS.length);
});

it('fills the popular row and leaves out groups without a tool on offer', () => {
  // More than 15 tools must remain after this filter and the added one, or a single "Free tools"
  // group would come back.
  const offered = TOOLS.filter(({ id, category }) => category === 'image' && id !== 'design');
  const groups = groupQuickTools([...offered, TOOLS.find(({ id }) => id === 'noise')!]);
  expect(groups.map(({ name }) => name)).toEqual(['Popular', 'Edit audio', 'Photos and design']);
  // Popular tools on offer come first; the row is then filled to five with the first tool of each
  // group, then the second of each, skipping those already in it.
  expect(groups[0]?.tools.map(({ id }) => id)).toEqual(['imbg', 'noise', 'aiimg', 'imedit', 'resize']);
});

it('needs no groups for a few tools', () => {
  const few = TOOLS.filter(({ id }) => ['cut', 'nr', 'tuner'].includes(id));
  expect(groupQuickTools(few)).toEqual([{ name: 'Free tools', tools: [few[0], few[1], few[2]] }]);
  expect(groupQuickTools([])).toEqual([]);
});
