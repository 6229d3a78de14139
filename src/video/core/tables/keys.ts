/** The editor's keyboard, and the list that explains it. */
import { type Row, table } from '../../../shell';
import type { WorkArea } from './pages';

export interface VideoKey extends Row {
  /**
   * "s", "arrowleft", "ctrl+d", "shift+f", "alt+s". Ctrl is Command on Apple's keyboards. Without "shift+" the key counts with
   * Shift and without.
   */
  readonly keys: readonly string[];
  /** `false` leaves the key to the next row that has it, and then to the browser. */
  press?(event: KeyboardEvent): unknown;
  /** Whether it counts now. What counts only at times, on a page of its own say, stands before the rest (`order` -1). */
  when?(): boolean;
  /** Where one sees what it does. While pages stand in place of all of these, nothing happens. */
  readonly shownIn?: readonly WorkArea[];
  /** Its line in the list of shortcuts: under which heading, the keys as people call them, what they do. */
  readonly help?: readonly [heading: string, keys: string, meaning: string];
}

export const videoKeys = table<VideoKey>('videoKeys');
