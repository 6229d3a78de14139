/** The project's sound. */
import type { PlanarAudio } from '../../../audio/dsp';
import { operation } from '../../../shell';
import type { AudioPlanEntry, SoundItem, TimelineClip, VideoDocument } from '../types';

/** Seconds counted from an item's start on the timeline. */
export interface ItemPart {
  from: number;
  to: number;
}

/** An item's sound, or a part of it; `from` says where in the item it begins. */
export interface ClipSound extends PlanarAudio {
  from: number;
}

/**
 * The node into which an item plays: the destination itself. The mixer puts each track's strip in between. Asked
 * anew for every sound that starts, so that a clip that was moved to another lane is heard there; `from` and `to`
 * say which part of the timeline is played. The document is the one that is heard, with its own mix.
 */
export const soundInput = operation(
  'soundInput',
  (
    _context: BaseAudioContext,
    destination: AudioNode,
    _item: TimelineClip | SoundItem,
    _from: number,
    _to: number,
    _project: VideoDocument,
  ): AudioNode => destination,
);

/**
 * With which others an item is mixed for a file. Groups are computed side by side, which pays where each has much to
 * do. Null for what this document's mix leaves silent, and what therefore needn't be rendered.
 */
export const mixGroup = operation(
  'mixGroup',
  (_item: TimelineClip | SoundItem, _project: VideoDocument): string | null => '',
);

/**
 * A part of a project, which began there at this time, with the mix that it needs when it becomes a clip: what the mixer
 * does to that clip must not be done twice.
 */
export const mixedLater = operation('mixedLater', (part: VideoDocument, _began: number): VideoDocument => part);

/** Parts of the timeline have gone or come in: what was recorded over it goes where its moments lie. */
export const moveMix = operation(
  'moveMix',
  (_after: (t: number) => number, _project: VideoDocument): void => {},
);

/**
 * Starts a rendered sound with its gain over time, for the part of the timeline between two times. `start` is the
 * context's time for `from`, `duck` a factor by timeline time. None when nothing of it falls into that part.
 */
export const scheduleSound =
  operation<
    (
      context: BaseAudioContext,
      destination: AudioNode,
      sound: ClipSound,
      entry: AudioPlanEntry,
      from: number,
      to: number,
      duck?: ((t: number) => number) | null,
      start?: number,
      project?: VideoDocument,
    ) => AudioBufferSourceNode | null
  >('scheduleSound');

/** The project's sound between two times, left and right. */
export const vMixAudio =
  operation<
    (
      rate: number,
      onProgress?: (fraction: number) => void,
      from?: number,
      to?: number,
      project?: VideoDocument,
    ) => Promise<[Float32Array, Float32Array]>
  >('vMixAudio');
