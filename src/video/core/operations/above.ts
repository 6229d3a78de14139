/**
 * What this room asks of rooms above it. A control that needs one shows only once it is provided; whatever else
 * they bring comes as rows of the tables.
 */
import type { LibraryTab, StockItem } from '../../../library';
import { operation, optionalOperation } from '../../../shell';
import type { GradeNode, MediaRecord, Picture, TextItem, TimelineClip, VideoDocument } from '../types';

/** Makes a small copy of a large video that plays smoothly while editing. */
export const vMakeProxy = operation<(media: MediaRecord) => Promise<void>>('vMakeProxy');
/** Keeps a file on this device for other projects. */
export const libSaveMedia = operation<(media: MediaRecord) => Promise<void>>('libSaveMedia');
export interface StockChoice {
  /** The tabs that are offered; all by default. */
  only?: readonly LibraryTab[];
  title?: string;
  /** Gets the chosen file, which else comes into the video. */
  onPick?(file: File, found: Partial<StockItem>): void;
}

/** Opens the library of free media and the user's own files; what is chosen is imported. */
export const vStock = operation<(tab?: LibraryTab, choice?: StockChoice) => void | Promise<void>>('vStock');
/** Lays the user's logo, intro and fonts over a project that has just begun, if they want that. */
export const applyBrandToNewProject = optionalOperation<() => Promise<void>>('applyBrandToNewProject');

/** Gives captions that were just made for the open video the look of its brand. */
export const brandCaptions = operation('brandCaptions', (_captions: readonly TextItem[]): void => {});

/** Lines the selected clips up by their sound, to switch between them as camera angles. */
export const vMulticam = operation<() => Promise<void>>('vMulticam');

/** The project's sound between two times in six channels: left, right, centre, the low one, and both at the back. */
export const mix51 =
  operation<
    (
      rate: number,
      onProgress?: (fraction: number) => void,
      from?: number,
      to?: number,
      project?: VideoDocument,
    ) => Promise<Float32Array[]>
  >('mix51');

/** Whether the mix was brought to the loudness that its user wants: exports leave it as it is, unless told otherwise. */
export const isLoudnessSet = operation('isLoudnessSet', (_project: VideoDocument): boolean => false);

/**
 * Where people are in a clip's picture: a mask that is opaque there, or none while it can't be told. With the time counted
 * from the clip's start, its edges keep still from frame to frame.
 */
export const segMaskFor =
  operation<
    (
      clip: TimelineClip,
      picture: Picture,
      width: number,
      height: number,
      local?: number,
    ) => HTMLCanvasElement | OffscreenCanvas | null
  >('segMaskFor');

/** The box in which a clip's picture was drawn: centre and size in pixels, `rot` in degrees. */
export interface DrawnBox {
  cx: number;
  cy: number;
  w: number;
  h: number;
  rot: number;
}

/** Makes the faces unrecognisable in a clip's picture, which fills the whole surface as it was filmed. */
export const drawFaceBlur =
  operation<
    (
      surface: OffscreenCanvasRenderingContext2D,
      clip: TimelineClip,
      sourceTime: number,
      project: VideoDocument,
    ) => void
  >('drawFaceBlur');

/** A clip's colour nodes that are on and change its picture, or show what they select. */
export const nodesAtWork =
  operation<(clip: TimelineClip, project: VideoDocument) => readonly GradeNode[]>('nodesAtWork');
/** Makes the colour nodes' program ready for pictures of this size; false when it can't be. */
export const prepareNodeProgram = operation<(width: number, height: number) => boolean>('prepareNodeProgram');
/** Runs a clip's colour nodes over what the grading pass has drawn into the first of their framebuffers. */
export const runNodeChain =
  operation<
    (
      nodes: readonly GradeNode[],
      width: number,
      height: number,
      clip: TimelineClip,
      project?: VideoDocument,
    ) => void
  >('runNodeChain');
