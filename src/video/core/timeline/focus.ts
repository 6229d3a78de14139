/** Where keys go on: the box of an item on the timeline, if it is drawn. */
import { query } from '../../../shell';
import type { ItemRef } from '../types';

export function focusItem({ kind, id }: ItemRef): void {
  query(`.vitem[data-kind="${kind}"][data-id="${id}"]`)?.focus({ preventScroll: true });
}
