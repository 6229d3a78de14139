/** The copy that is being changed in another editor than the one that shows it. Kept small: the page has it from its start. */
import { operation, queryAll } from '../../shell';
import type { ReturnLink } from './types';

export const stLink: { ret: ReturnLink | null } = { ret: null };

/** Over the editor that works for another one, wherever it has to be by now. */
export const showReturnBar = operation<() => Promise<void>>('showReturnBar');

export function setLink(link: ReturnLink): void {
  stLink.ret = link;
  void showReturnBar();
}

export function endLink(): void {
  stLink.ret = null;
  for (const shown of queryAll('.stret')) shown.remove();
}

/** Once the editor holds something else, that must not take the copy's place. */
export function endStaleLink(): void {
  if (stLink.ret && !stLink.ret.isOpen()) endLink();
}

export function redrawLink(): void {
  endStaleLink();
  if (stLink.ret) void showReturnBar();
}
