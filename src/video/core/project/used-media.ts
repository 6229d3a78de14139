/** Which files a project needs. */
import type { MediaId, MediaRecord, VideoDocument, VideoProject } from '../types';
import { VX } from '../vx';
import { readState } from './decode';

/** The timeline inside a compound clip; none for other media. */
export function insideOf({ nest }: MediaRecord): Partial<VideoProject> | null {
  if (!nest) return null;
  try {
    return readState(nest).fields;
  } catch {
    return null;
  }
}

/** What the timeline shows and plays, and what its compound clips are made of: they can be opened again. */
export function usedMedia(project: VideoDocument = VX): Set<MediaId> {
  const used = new Set<MediaId>();
  const add = ({ v1 = [], ovl = [], audio = [] }: Partial<VideoDocument>): void => {
    for (const { mediaId } of [...v1, ...ovl, ...audio]) {
      if (mediaId === undefined || used.has(mediaId)) continue;
      used.add(mediaId);
      const media = project.media.get(mediaId);
      const inside = media && insideOf(media);
      if (inside) add(inside);
    }
  };
  add(project);
  return used;
}
