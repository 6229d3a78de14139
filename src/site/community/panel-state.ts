/** What the community's screen shows just now, and what its parts can ask of it. */

import type { ShareDraft } from './drafts';
import type { Kind } from './kinds';
import type { Player } from './player';
import type { CommunityItem, UploadStatus } from './service';

export type Tab = 'browse' | 'share' | 'mine';

export interface Browsing {
  /** Those of the editor; all where there are none. */
  kinds: readonly Kind[];
  /** The chip that is pressed. */
  kind: Kind | '';
  q: string;
  sort: 'top' | 'new';
  page: number;
  items: CommunityItem[];
  counts: ReadonlyMap<string, unknown>;
  more: boolean;
  loading: boolean;
  /** A first page has been asked for since the panel opened. */
  isLoaded: boolean;
  error: string;
  /** An answer to an earlier question comes too late. */
  asked: number;
  typing: ReturnType<typeof setTimeout> | undefined;
}

export interface Sharing {
  draft: ShareDraft | null;
  /** A draft is being made or sent. */
  busy: boolean;
  error: string;
  /** The id of what has just been shared. */
  done: string;
}

export interface Panel {
  /** Lies over the editors, and closes. */
  readonly isWindow: boolean;
  readonly isOpen: boolean;
  readonly ctx: string;
  tab: Tab;
  readonly browsing: Browsing;
  readonly sharing: Sharing;
  item: CommunityItem | null;
  /** What happened after an item was used, where the panel stays. */
  note: string;
  statuses: Map<string, UploadStatus>;
  readonly player: Player;
  draw(): void;
  /** Puts the focus into what has just been drawn. */
  focus(selector: string): void;
  choose(tab: Tab): void;
  show(id: string): Promise<void>;
  back(): void;
  close(): void;
}
