/** The pictures along a clip. */
import { mediaOf } from '../items';
import { srcTime } from '../time';
import type { FilmstripPicture, TimelineClip } from '../types';
import { VX } from '../vx';

const NARROWEST = 24;
const MOST_TILES = 60;
const USUAL_SHAPE = 1.6;

/** The picture nearest in time, the first one of two. They stand in the order of time. */
function nearest(strip: readonly FilmstripPicture[], t: number): FilmstripPicture {
  let best = strip[0];
  for (const picture of strip) if (Math.abs(picture.t - t) < Math.abs(best.t - t)) best = picture;
  return best;
}

/** The address of a small picture of a clip, as it is near a time counted from its start. */
export function smallPictureOf(clip: TimelineClip, local: number): string | undefined {
  const media = mediaOf(clip);
  return media?.strip?.length ? nearest(media.strip, srcTime(clip, local)).url : media?.thumb;
}

/**
 * The background of a clip's box of this size, as style text. `offset` is the clip's time at its left edge; of wide
 * boxes only what lies from `from` on is covered.
 */
export function filmstripStyle(
  clip: TimelineClip,
  width: number,
  height: number,
  offset = 0,
  from = 0,
): string {
  const media = mediaOf(clip);
  const strip = media?.strip;
  if (!strip?.length) return '';
  const shape = media && media.width > 0 && media.height > 0 ? media.width / media.height : USUAL_SHAPE;
  const tile = Math.max(NARROWEST, height * shape);
  const first = Math.max(0, Math.floor(from / tile));
  const last = Math.min(first + MOST_TILES, Math.ceil(width / tile));
  const size = `${tile.toFixed(1)}px ${height}px`;
  const tiles: string[] = [];
  for (let k = first; k < last; k++) {
    const { url } = nearest(strip, srcTime(clip, offset + ((k + 0.5) * tile) / VX.pps));
    tiles.push(`url("${url}") ${(k * tile).toFixed(1)}px 0/${size} no-repeat`);
  }
  return tiles.length > 0 ? `background:${tiles.join(',')}` : '';
}
