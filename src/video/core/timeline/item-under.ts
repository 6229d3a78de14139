import { vFind } from '../items';
import type { ItemOnlyRef } from '../selection';
import type { AnyItem, ItemKind } from '../types';

export type FoundItem = ItemOnlyRef & { readonly item: AnyItem };

/** The item whose box this element is, or is part of. */
export function itemUnder(target: EventTarget | null): FoundItem | null {
  const box = target instanceof Element ? target.closest<HTMLElement>('.vitem') : null;
  if (!box) return null;
  const ref = { kind: box.dataset['kind'] as ItemKind, id: Number(box.dataset['id']) };
  const item = vFind(ref);
  return item && { ...ref, item };
}
