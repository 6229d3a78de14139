/** Files that the program makes itself, and what is let go of again. */
import { releaseAddress } from '../../../../shell';
import { importMedia } from '../../operations';
import type { MediaRecord } from '../../types';

/** Gives back what a record that isn't in a project, or no longer, holds of its file. */
export function releaseMedia(media: MediaRecord): void {
  for (const address of [media.url, media.proxyUrl]) if (address) releaseAddress(address);
  media.url = '';
  media.bitmap?.close();
}

/** `importMedia` for a file that was made under a Cancel button: pressed while it is read, nothing of it stays. */
export async function importMade(file: File, signal: AbortSignal): Promise<MediaRecord> {
  const media = await importMedia(file);
  if (signal.aborted) releaseMedia(media);
  signal.throwIfAborted();
  return media;
}
