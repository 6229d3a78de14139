/** Lays clips into the slots of a template. */
import {
  defaultEffects,
  defaultGrade,
  type MainClip,
  type MediaId,
  type MediaRecord,
  newClip,
} from '../../video/core';
import { clipLengths, partThatFills } from '../lay-clips';
import type { VideoTemplate } from './record';

/** A film that was played to its end begins anew here, as a part of its length: openings are seldom the best. */
const BEGIN_ANEW = 0.15;

/** How far photos in shorts are moved in on. */
const PHOTO_ZOOM = 1.12;

/** Files fill the slots in turn. One that comes again shows what follows. */
export function mainTrack(template: VideoTemplate, files: readonly MediaRecord[]): MainClip[] {
  const { slots, vv } = template;
  const lengths = template.v === 1 ? slots.map(({ dur }) => dur) : clipLengths(slots);
  const played = new Map<MediaId, number>();
  return slots.map(({ fit = 'fill', speed = 1, fx, efx, tr }, i) => {
    const media = files[i % files.length]!;
    const length = lengths[i]!;
    const clip = newClip(media, 'v1');
    Object.assign(clip, { fit, ...structuredClone({ fx: { ...defaultGrade(), ...fx } }) });
    if (efx) clip.efx = { ...defaultEffects(), ...efx };
    if (tr) clip.tr = { ...tr };
    if (media.kind === 'image') {
      Object.assign(clip, { in: 0, out: length });
      if (vv)
        clip.kf = {
          scale: [
            { t: 0, v: 1 },
            { t: length, v: PHOTO_ZOOM },
          ],
        };
      return clip;
    }
    const next = played.get(media.id) ?? 0;
    const isOver = next + length * speed > media.duration;
    const part = partThatFills(media.duration, length, {
      speed,
      from: isOver ? media.duration * BEGIN_ANEW : next,
    });
    played.set(media.id, part.out);
    return Object.assign(clip, part);
  });
}
