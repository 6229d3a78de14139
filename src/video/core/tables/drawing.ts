/** What the compositor and the preview draw, as far as rooms above add kinds of their own. */
import { type Row, table } from '../../../shell';
import type { Surface } from '../operations';
import { TRANSITION_ROWS } from '../render/transitions';
import type { ClipAtTime } from '../time';
import type { FrameImage, Frames, OverlayClip, VideoDocument } from '../types';

/** One moment of a transition. */
export interface TransitionMoment {
  surface: Surface;
  width: number;
  height: number;
  /** Timeline seconds. */
  t: number;
  /** The outgoing and the incoming clip. */
  a: ClipAtTime;
  b: ClipAtTime;
  /** Progress, 0 to 1, and the same eased at both ends. */
  p: number;
  e: number;
  frames: Frames;
  project: VideoDocument;
}

export interface Transition extends Row {
  readonly label: string;
  /** Draws both clips with `drawClip`; a kind that can't draw itself is a crossfade. */
  draw?(moment: TransitionMoment): void;
}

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
