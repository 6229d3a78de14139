/** Listening to one row of a list at a time. */
import type { PlanarAudio } from '../../audio/dsp';
import { showFailure } from '../../shell';
import { previewFile, previewSound, stopPreview } from '../made';

/** A sound, or a file or its address. */
type Heard = PlanarAudio | Blob | string;

export interface Listening {
  /** The row that plays or will soon. */
  readonly id: string | null;
  /** It isn't there yet. */
  readonly isWaiting: boolean;
  /** Starts a row in place of the one before; the one that plays is stopped. */
  toggle(id: string, get: () => Heard | Promise<Heard>): Promise<void>;
  stop(): void;
}

export function listening(changed: () => void, failure: string): Listening {
  /** Another one for each press. */
  let now: { id: string; waiting: boolean } | null = null;
  const set = (next: typeof now) => {
    now = next;
    changed();
  };
  const stop = () => {
    stopPreview();
    if (now) set(null);
  };
  return {
    get id() {
      return now?.id ?? null;
    },
    get isWaiting() {
      return now?.waiting ?? false;
    },
    stop,
    async toggle(id, get) {
      const played = now?.id;
      stop();
      if (played === id) return;
      const own = { id, waiting: true };
      set(own);
      const ended = (failed: boolean, error?: unknown) => {
        if (now !== own) return;
        set(null);
        if (failed) showFailure(error, failure);
      };
      try {
        const heard = await get();
        if (now !== own) return;
        if (typeof heard === 'string' || heard instanceof Blob) previewFile(heard, ended);
        else previewSound(heard, ended);
        own.waiting = false;
        changed();
      } catch (error) {
        ended(true, error);
      }
    },
  };
}
