/** Drawing frames. */
import { operation, optionalOperation } from '../../../shell';
import type {
  CubeLut,
  FrameImage,
  Frames,
  Picture,
  TextItem,
  TextTransform,
  TimelineClip,
  VideoDocument,
} from '../types';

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

/** Whether a clip's picture must go through the grading pass. */
export const needsGrade = operation<(clip: TimelineClip, project?: VideoDocument) => boolean>('needsGrade');

/**
 * A clip's picture after its grade, key, colour table and shader effects, no larger than `largest` on its longer
 * side; `local` is the time in the clip, which moving effects follow. None when the pass can't run: the picture is
 * then drawn as it is. The canvas is shared: draw it before the next call.
 */
export const colorPass =
  operation<
    (
      picture: Picture,
      width: number,
      height: number,
      clip: TimelineClip,
      largest?: number,
      local?: number,
      project?: VideoDocument,
    ) => HTMLCanvasElement | OffscreenCanvas | null
  >('colorPass');

/** Reads a 3D colour table; fails for anything else. */
export const parseCube = operation<(text: string) => Omit<CubeLut, 'name'>>('parseCube');

/** Where a text or shape stands in a frame of this size, in pixels. */
export interface TextLayout {
  /** Font size. */
  fs: number;
  lines: string[];
  /** Height of a line, of the whole block, and width of the widest line. */
  lh: number;
  total: number;
  wmax: number;
  /** The block's centre. */
  cx: number;
  cy: number;
  xf: TextTransform;
  shape?: boolean;
}

export const layoutText =
  operation<(surface: Surface, width: number, height: number, item: TextItem, local: number) => TextLayout>(
    'layoutText',
  );
