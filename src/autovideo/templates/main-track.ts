/** Lays clips into the slots of a template. */
import {
  defaultEffects,
  defaultGrade,
  emptyDocument,
  type MainClip,
  type MediaId,
  type MediaRecord,
  mainTrackEnd,
  newClip,
  v1Starts,
} from '../../video/core';
import { clipLengths, partThatFills } from '../lay-clips';
import type { TemplateText, VideoTemplate } from './record';

/** A film that was played to its end begins anew here, as a part of its length: openings are seldom the best. */
const BEGIN_ANEW = 0.15;

/** How far photos in shorts are moved in on. */
const PHOTO_ZOOM = 1.12;

/** In shorts a voice and cues go by the rows: a film of a second still fills one. */
const SLOWEST_IN_SHORTS = 0.05;

/** Those of a template that was made from a project lie as its clips did, each pulled forward by its transition. */
const lengthsOf = ({ v, slots }: VideoTemplate) => (v === 1 ? slots.map(({ dur }) => dur) : clipLengths(slots));

/** Files fill the slots in turn. One that comes again shows what follows. */
export function mainTrack(template: VideoTemplate, files: readonly MediaRecord[]): MainClip[] {
  const { slots, vv, caps } = template;
  const lengths = lengthsOf(template);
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
      // Whoever speaks isn't slowed down.
      ...(caps && { slowest: speed }),
      ...(vv && { slowest: SLOWEST_IN_SHORTS }),
      from: isOver ? media.duration * BEGIN_ANEW : next,
    });
    played.set(media.id, part.out);
    return Object.assign(clip, part);
  });
}

const SAME = 0.001;
/** What is left of a text for less than that can't be read. */
const SHORTEST_TEXT = 0.3;

/**
 * Where clips were too short for their slots, what follows comes earlier. This keeps each text on its own clip, and none
 * after the end.
 */
export function onTheirClips(template: VideoTemplate, v1: readonly MainClip[]): TemplateText[] {
  const lengths = lengthsOf(template);
  const meant = v1.map((clip, i) => ({ ...clip, in: 0, out: lengths[i]!, speed: 1 }));
  const edges = (clips: readonly MainClip[]) => {
    const laid = { ...emptyDocument(), v1: [...clips] };
    return [...v1Starts(laid), mainTrackEnd(laid)];
  };
  const [planned, real] = [edges(meant), edges(v1)];
  if (planned.every((edge, i) => Math.abs(edge - real[i]!) < SAME)) return template.texts;
  const moved = (t: number) => {
    const slot = Math.max(
      0,
      planned.findLastIndex((edge) => edge <= t + SAME),
    );
    return Math.min(real[slot]! + Math.max(0, t - planned[slot]!), real[slot + 1] ?? real.at(-1)!);
  };
  return template.texts.flatMap((text) => {
    const start = moved(text.start);
    const dur = moved(text.start + text.dur) - start;
    return dur < Math.min(text.dur, SHORTEST_TEXT) ? [] : { ...text, start, dur };
  });
}
