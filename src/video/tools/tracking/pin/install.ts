/*
 * Hooks the corner pin into the shared registries of the core: its stored fields, its behaviour
 * when the time or frame of a clip changes, its painter and its settings. They all work on one
 * object, `clip.pin`, which may hold fixed corners in `p` and a track in `trk`. Nothing is
 * registered until `installCornerPin` is called.
 */
import * as v from 'valibot';
import {
  clipTimes,
  inspectorSections,
  itemFields,
  layerPainters,
  likeDefaults,
  type OverlayClip,
  plainNumber,
  series,
} from '../../../core';
import { defaultPin, movePin, pinCornersAt, retimePin } from './corners';
import { addPinHandles } from './handles';
import { pinnedPainter } from './layer';
import './pin.css';
import { pinSection } from './section';

const corner = v.tuple([plainNumber, plainNumber]);
const corners = v.tuple([corner, corner, corner, corner]);

export function installCornerPin(): void {
  itemFields.add({
    id: 'pin',
    schema: v.object({
      ...likeDefaults(defaultPin()),
      p: v.optional(corners),
      trk: v.optional(series),
      from: v.optional(plainNumber),
      off: v.optional(corners),
    }),
  });
  clipTimes.add({
    id: 'pin',
    // Freezes a tracked pin at time `t`. The corners are worked out first, because the new pin
    // drops `trk`, `from` and `off` and keeps only the result as `p`.
    hold(clip, t) {
      const { pin } = clip as OverlayClip;
      const corners = pinCornersAt(clip as OverlayClip, t);
      if (!pin?.trk || !corners) return;
      const { on, feather } = pin;
      (clip as OverlayClip).pin = { on, feather, p: corners };
    },
    followsBelow: (clip) => (clip as OverlayClip).pin?.on === true,
    hasPath: (clip) => (clip as OverlayClip).pin?.trk !== undefined,
    retimePath: (clip, at) => retimePin(clip as OverlayClip, at),
    moveInFrame: (clip, way) => movePin(clip as OverlayClip, way),
    shift(clip, cut) {
      const { pin } = clip as OverlayClip;
      // The track stays whole and only the point from which it is read moves: cutting off 1 second
      // and then 1 more takes `from` from 0 to 1 to 2.
      if (pin?.trk) (clip as OverlayClip).pin = { ...pin, from: (pin.from ?? 0) + cut };
    },
  });
  layerPainters.add(pinnedPainter);
  inspectorSections.add({
    id: 'pin',
    order: 150,
    panels: ['video', 'photo'],
    title: 'Corner pin',
    open: true,
    shown: ({ ref }) => ref?.kind === 'ovl',
    body: pinSection,
  });
  addPinHandles();
}
