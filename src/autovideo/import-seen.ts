import { Failure } from '../shell';
import { importMade, type MediaRecord, releaseMedia } from '../video/core';

/** `importMade` for what is to be seen. Fails with "unseen" when there is only sound, as in some MP4 files. */
export async function importSeen(file: File, signal: AbortSignal): Promise<MediaRecord> {
  const media = await importMade(file, signal);
  if (media.kind !== 'audio') return media;
  releaseMedia(media);
  throw new Failure('unseen');
}
