/** What the library is opened with. */
import { operation } from '../shell';
import type { Orient, StockItem } from './stock';

export type LibraryTab = 'video' | 'photo' | 'illus' | 'music' | 'sfx' | 'mine';

export interface LibraryChoice {
  /** What shows first. */
  tab?: LibraryTab;
  /** All by default. */
  tabs?: readonly LibraryTab[] | undefined;
  title?: string | undefined;
  /** The shape of pictures that is looked for at first. */
  orient?: Orient;
  /** A side road to the sounds that are made here, for which the dialog makes room; "music" for those first. */
  aside?: { label: string; open(tab?: 'music'): void } | undefined;
  /** Gets the chosen file when it is there and the dialog has closed; `found` for one that came from elsewhere, `credit` for what must be written under a work that uses it. */
  onPick(file: File, found: StockItem | null, credit: string): void;
}

/** Opens the brand kit: the library's dialog leads there once somebody has it. */
export const openBrandKit = operation<() => void>('openBrandKit');
