/*
 * Checks how pages without ids get one from the last shared copy, by their layers first and then
 * by their place, and how the page of a comment is found again. Each test starts with the open
 * design and the shared copy alike, then shows other pages and calls namePages.
 */
import { beforeEach, expect, test } from 'vitest';
import { type DesignDocument, type DesignPage, IM, sharedPart } from '../../core';
import { IMC, namePages, pageOf } from './collab';
import { SharedCopy } from './shared-copy';

const page = (id: string | undefined, ...layers: string[]) =>
  ({
    ...(id ? { id } : {}),
    bg: null,
    layers: layers.map((one) => ({ id: one, type: 'shape' })),
  }) as DesignPage;

function show(...pages: DesignPage[]): void {
  const { layers, bg } = pages[0]!;
  IM.doc = { name: 'Menu', w: 10, h: 10, v: 1, cur: 0, layers, bg, pages } as DesignDocument;
}
const ids = () => IM.doc!.pages!.map(({ id }) => (/^p[1-9]$/.test(id!) ? id : 'new'));

beforeEach(() => {
  show(page('p1', 'a'), page('p2', 'b'), page('p3'));
  IMC.copy = new SharedCopy(sharedPart(IM.doc!), null);
});

test('an older version without ids takes the place of the pages that it shows', () => {
  // The layer "a" gives p1 to the second page. So p1 is no longer free for the first, which gets a
  // new id, while the empty third one takes p3 by its place.
  show(page(undefined, 'gone'), page(undefined, 'a'), page(undefined));
  namePages();
  expect(ids()).toEqual(['new', 'p1', 'p3']);
});

test('a new page is none that has just been deleted, and comments tell them apart', () => {
  show(page('p1', 'a'), page(undefined, 'c'), page('p3'));
  namePages();
  expect(ids()).toEqual(['p1', 'new', 'p3']);
  expect([{ page: 1, pageId: 'p2' }, { page: 1, pageId: 'p3' }, { page: 1 }].map(pageOf)).toEqual([-1, 2, 1]);
});
