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

type Timeline = Pick<Partial<VideoDocument>, 'v1' | 'ovl' | 'audio'>;

const idsIn = ({ v1 = [], ovl = [], audio = [] }: Timeline): MediaId[] =>
  [...v1, ...ovl, ...audio].flatMap(({ mediaId }) => mediaId ?? []);

/** What each compound clip is made of directly: it is asked for at every change, and a long one takes long to read. */
const insides = new WeakMap<MediaRecord, { nest: string | undefined; ids: readonly MediaId[] }>();

function idsInside(media: MediaRecord): readonly MediaId[] {
  const known = insides.get(media);
  if (known && known.nest === media.nest) return known.ids;
  const ids = idsIn(insideOf(media) ?? {});
  insides.set(media, { nest: media.nest, ids });
  return ids;
}

/** What the timeline shows and plays, and what its compound clips are made of: they can be opened again. */
export function usedMedia(project: VideoDocument = VX): Set<MediaId> {
  const used = new Set<MediaId>();
  const add = (ids: readonly MediaId[]): void => {
    for (const id of ids) {
      if (used.has(id)) continue;
      used.add(id);
      const media = project.media.get(id);
      if (media?.nest) add(idsInside(media));
    }
  };
  add(idsIn(project));
  return used;
}
