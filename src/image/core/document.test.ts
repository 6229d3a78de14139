/*
 * Checks that followPage recognises the open page by its id, not by its position in the list.
 */
import { expect, test } from 'vitest';
import { followPage, newDesignDocument } from './document';
import { IM } from './state';
import type { DesignPage } from './types';

test('work on a page goes on when others put one before it, and ends when they take it away', () => {
  const pages = ['a', 'b'].map((id): DesignPage => ({ id, layers: [], bg: null }));
  const doc = Object.assign(newDesignDocument(100, 100), { pages, cur: 1 });
  IM.doc = doc;
  const isSamePage = followPage();
  pages.unshift({ id: 'new', layers: [], bg: null });
  doc.cur = 2;
  expect(isSamePage()).toBe(true);
  // All three pages go; position 1 now holds "y", while the check remembers "b".
  pages.splice(0, 3, { id: 'x', layers: [], bg: null }, { id: 'y', layers: [], bg: null });
  doc.cur = 1;
  expect(isSamePage()).toBe(false);
});
