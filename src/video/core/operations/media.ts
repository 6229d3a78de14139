/** Reading files: into the project, as exact frames, as sound. */
import { operation } from '../../../shell';
import type { MediaId, MediaRecord } from '../types';

/**
 * Reads a file into a media record, without adding it to the project. Fails with "unsupported", "timeout" or
 * "no video". A room above converts what the platform can't read.
 */
export const importMedia = operation<(file: File, id?: MediaId) => Promise<MediaRecord>>('importMedia');

export interface ImportOptions {
  /** The start page sent them: what is open is kept as a project of its own and a new one begins. */
  fresh?: boolean;
  /** The id of a `startTools` row that goes on with what was added. */
  tool?: string;
}

/** Adds files to the project and the timeline; tells once what couldn't be opened. A project's ZIP is opened. */
export const vImport =
  operation<(files: readonly File[], target?: 'ovl', options?: ImportOptions) => Promise<void>>('vImport');

/** One value per sample of a video, and the times at which the shot changes. */
export interface VideoSeries {
  t: number[];
  /** Change of colours since the sample before, 0 to 1. */
  diff: number[];
  motion: number[];
  /** Where it moves, as a fraction of the width, and how much of the picture does. */
  motX: number[];
  motM: number[];
  /** The same for skin. */
  skinX: number[];
  skinM: number[];
  cuts: number[];
}

/** Looks through a part of a video, so many times a second. Fails with "cancel" when it is stopped. */
export const sampleVideo =
  operation<
    (
      media: MediaRecord,
      from: number,
      to: number,
      rate: number,
      onProgress?: (fraction: number) => void,
      isCancelled?: () => boolean,
      refine?: boolean,
    ) => Promise<VideoSeries>
  >('sampleVideo');
