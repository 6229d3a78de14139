/** How the record of the page that is edited keeps up with the document, and what of it is written down. */
import { IM } from './state';
import type { DesignDocument } from './types';

/** Every design has a list from here on, with the page that is edited as it stands. Other fields of a page stay. */
export function imSyncPage(doc: DesignDocument | null = IM.doc): void {
  if (!doc) return;
  const { layers, bg, cur = 0, pages = [] } = doc;
  doc.cur = cur;
  doc.pages = pages;
  pages[cur] = { ...pages[cur], layers, bg };
}

/**
 * The document with that page only once, for texts of it. So a text is the same whether or not the list has followed
 * already.
 */
export function withPageOnce(doc: DesignDocument): DesignDocument {
  const { cur = 0, pages = [] } = doc;
  const others = [...pages];
  others[cur] = { ...pages[cur], layers: [], bg: null };
  return { ...doc, cur, pages: others };
}
