/** Putting imported files on the timeline. */
import { appendClip } from '../../edit/move-with-clips';
import { freeLane, itemLength, newClip } from '../../items';
import type { ItemRef, MediaRecord } from '../../types';
import { nextItemId, normItem, VX } from '../../vx';

/** Puts media on the timeline: sounds on a sound lane, pictures on the main track or, as asked, over it. */
export function vAddMedia(media: MediaRecord, target?: 'ovl'): ItemRef {
  if (media.kind === 'audio') return placeSound(media);
  if (target !== 'ovl') {
    const clip = newClip(media, 'v1');
    appendClip(clip);
    return { kind: 'v1', id: clip.id };
  }
  const clip = newClip(media, 'ovl');
  clip.lane = freeLane('ovl', clip.start, clip.start + itemLength('ovl', clip));
  VX.ovl.push(clip);
  return { kind: 'ovl', id: clip.id };
}

/** The first sound starts with the video: it is the music. Others come in at the playhead. */
function placeSound({ id: mediaId, duration }: MediaRecord): ItemRef {
  const start = VX.audio.length > 0 ? VX.time : 0;
  const lane = freeLane('audio', start, start + duration);
  const sound = normItem({ id: nextItemId(), mediaId, start, in: 0, out: duration, lane }, 'audio');
  VX.audio.push(sound);
  return { kind: 'audio', id: sound.id };
}
