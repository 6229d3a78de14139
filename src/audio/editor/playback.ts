/** Plays the clip. */
import { stopPlayback } from './operations';
import { A } from './state';

export function isPlaying(): boolean {
  return false;
}

/** Where the playhead is, in samples; the cursor when nothing plays. */
export function playPosition(): number {
  return A.cursor;
}

export function installPlayback(): void {
  stopPlayback.provide(() => {});
}
