/** Drawing frames. */
import { operation, optionalOperation } from '../../../shell';
import type { FrameImage, Frames, TimelineClip, VideoDocument } from '../types';

export type Surface = CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D;

/**
 * Draws the whole frame at a timeline time: the one way in which a picture of a project is made. It decodes
 * nothing; the pictures of the visible clips are given.
 */
export const compose =
  operation<
    (
      surface: Surface,
      width: number,
      height: number,
      t: number,
      frames: Frames,
      project?: VideoDocument,
    ) => void
  >('compose');

/** What a transition or another room changes about a clip while it is drawn. */
export interface DrawOptions {
  /** Factor on its opacity. */
  alpha?: number;
  /** Adds a path; nothing is drawn outside it. */
  clip?(surface: Surface): void;
  /** It lies on the main track, where the blurred fill is drawn. */
  isV1?: boolean;
  /** It gives way to another clip, or comes after one: the frame round its picture goes along. */
  isFramed?: boolean;
  /** Added to its position, in fractions of the frame. */
  dx?: number;
  dy?: number;
  /** Degrees. */
  dr?: number;
  /** Factor on its size. */
  ds?: number;
  blurPx?: number;
}

/** Draws one clip at a time counted from its start: its transform, grade, effects, mask and fades. */
export const drawClip =
  operation<
    (
      surface: Surface,
      width: number,
      height: number,
      clip: TimelineClip,
      local: number,
      frame: FrameImage | null | undefined,
      options?: DrawOptions,
      project?: VideoDocument,
    ) => void
  >('drawClip');

/**
 * Loads whatever the project's pictures need before they are exact: fonts, models. Awaited before anything is
 * rendered to be kept. Rooms add what they draw with.
 */
export const prepareRender = optionalOperation<(project: VideoDocument) => Promise<void>>('prepareRender');
