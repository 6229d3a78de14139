/** Reading files: into the project, as exact frames, as sound. */
import type { PlanarAudio } from '../../../audio/dsp';
import { operation } from '../../../shell';
import type { FrameSource, ItemRef, MediaId, MediaRecord, TimelineClip, VideoDocument } from '../types';

/**
 * Reads a file into a media record, without adding it to the project. Fails with "unsupported", "timeout" or
 * "no video". A room above converts what the platform can't read.
 */
export const importMedia = operation<(file: File, id?: MediaId) => Promise<MediaRecord>>('importMedia');

/** Puts media on the timeline: sounds on a sound lane, pictures on the main track or, as asked, over it. */
export const vAddMedia = operation<(media: MediaRecord, target?: 'ovl') => ItemRef>('vAddMedia');

export interface ImportOptions {
  /** The start page sent them: what is open is kept as a project of its own and a new one begins. */
  fresh?: boolean;
  /** The id of a `startTools` row that goes on with what was added. */
  tool?: string;
}

/** Adds files to the project and the timeline; tells once what couldn't be opened. A project's ZIP is opened. */
export const vImport =
  operation<(files: readonly File[], target?: 'ovl', options?: ImportOptions) => Promise<void>>('vImport');

/** Exact pictures of a clip, upright; none when its media is gone. Close it on every way out. */
export const openFrameSource =
  operation<(clip: TimelineClip, project?: VideoDocument) => Promise<FrameSource | null>>('openFrameSource');

/** The sound of a file between two source times, at its own rate and in at most two channels. Never fails. */
export const decodeAudioRange =
  operation<(media: MediaRecord, from: number, to: number) => Promise<PlanarAudio | null>>('decodeAudioRange');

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
