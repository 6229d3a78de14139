/** The project's sound. */
import type { TemplateResult } from 'lit-html';
import type { PlanarAudio } from '../../../audio/dsp';
import { operation, optionalOperation } from '../../../shell';
import type {
  AudioPlanEntry,
  DuckActivity,
  ItemKind,
  MediaRecord,
  SoundItem,
  SoundShape,
  TimelineClip,
  VideoDocument,
} from '../types';
import type { TimelineGesture } from './timeline';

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
 * An item's sound as it plays: speed, ramp, reverse, cleaning, EQ. At the source's own rate, which is in the
 * answer; none when there is nothing to hear. Of long items ask only for the part that is needed now: an hour of
 * stereo takes 1.4 GB.
 */
export const renderClipSound =
  operation<
    (item: TimelineClip | SoundItem, part?: ItemPart, project?: VideoDocument) => Promise<ClipSound | null>
  >('renderClipSound');

/** When the clips' own sounds play, and how loud. */
export const clipAudioPlan = operation<(project?: VideoDocument) => AudioPlanEntry[]>('clipAudioPlan');
/** The same for the sound items that begin before `end`, which is where the project ends. */
export const audioPlan = operation<(end: number, project?: VideoDocument) => AudioPlanEntry[]>('audioPlan');

/**
 * The node into which an item plays: the destination itself. The mixer puts each track's strip in between. Asked
 * anew for every sound that starts, so that a clip that was moved to another lane is heard there; `from` and `to`
 * say which part of the timeline is played.
 */
export const soundInput = operation(
  'soundInput',
  (
    _context: BaseAudioContext,
    destination: AudioNode,
    _item: TimelineClip | SoundItem,
    _from: number,
    _to: number,
  ): AudioNode => destination,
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
    ) => AudioBufferSourceNode | null
  >('scheduleSound');

/** When somebody speaks in the project. `onProgress` may throw to stop the work. */
export const duckEnvelope =
  operation<(project?: VideoDocument, onProgress?: (fraction: number) => void) => Promise<DuckActivity>>(
    'duckEnvelope',
  );
/** How far a sound steps back at each timeline time; none when nobody speaks. */
export const duckGain =
  operation<(activity: DuckActivity | null, item: SoundItem) => ((t: number) => number) | null>('duckGain');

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

/** Computes the peaks of a media's sound in the background, once. */
export const loadPeaks = optionalOperation<(media: MediaRecord) => void>('loadPeaks');

/** Whether an item's EQ or compressor changes anything, so that its rendered sound must be played. */
export const hasEqOrComp = operation<(item: SoundShape) => boolean>('hasEqOrComp');

/** The volume line over an item's box of this size; `offset` is the item's time at the left edge. */
export const volumeLineSvg =
  operation<
    (
      kind: ItemKind,
      item: TimelineClip | SoundItem,
      width: number,
      height: number,
      offset?: number,
    ) => TemplateResult | null
  >('volumeLineSvg');

/** Takes a press on the volume line or one of its points; none when the press was elsewhere. */
export const volumeDragStart =
  operation<(event: PointerEvent, kind: ItemKind, item: TimelineClip | SoundItem) => TimelineGesture | null>(
    'volumeDragStart',
  );

/** Makes sure that the music's beat is known, for effects that follow it. */
export const ensureBeats = operation<() => Promise<void>>('ensureBeats');
