/** The thumbnail last saved for each project while the page is open: platforms take it along with the video. */
import { VX } from '../../../core';

const saved = new Map<string | null, Blob>();

export function keepThumbnail(jpeg: Blob): void {
  saved.set(VX.pid, jpeg);
}

/** That of the open project, as JPEG. */
export function savedThumbnail(): Blob | null {
  return saved.get(VX.pid) ?? null;
}
