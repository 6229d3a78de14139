/** What the compositor and the preview draw, as far as rooms above add kinds of their own. */
import { type Row, table } from '../../../shell';
import type { Surface } from '../operations';
import { TRANSITION_ROWS, type Transition } from '../render/transitions';
import type { FrameImage, Frames, OverlayClip, VideoDocument } from '../types';

export type { Transition, TransitionMoment } from '../render/transitions';

/** The ways from one main-track clip to the next; `tr.type` names one. */
export const TRANSITIONS = table<Transition>('TRANSITIONS', TRANSITION_ROWS);

/** A kind of overlay that is drawn in its own way: pinned into perspective, made of particles. */
export interface LayerPainter extends Row {
  suits(clip: OverlayClip, project: VideoDocument): boolean;
  /** At a time counted from the clip's start. `false` leaves the clip to the next painter that suits. */
  paint(
    surface: Surface,
    width: number,
    height: number,
    clip: OverlayClip,
    local: number,
    frame: FrameImage | null | undefined,
    project: VideoDocument,
  ): boolean | undefined;
}

/** Asked in their order; the last ones draw adjustment layers and plain pictures. */
export const layerPainters = table<LayerPainter>('layerPainters');

/** The frame that the preview has just drawn. */
export interface ShownFrame {
  surface: CanvasRenderingContext2D;
  width: number;
  height: number;
  t: number;
  frames: Frames;
  playing: boolean;
}

/** What follows the picture: compare wipe, handles, scopes, meters, the word that is spoken. */
export interface PreviewLayer extends Row {
  draw(frame: ShownFrame): void;
}

/** Run after every frame of the preview, playing or not. */
export const previewLayers = table<PreviewLayer>('previewLayers');
