/** Compressed pictures and sounds on their way into the platform's decoders, from whatever file they lie in. */
import type { Mp4TrackTable } from '../../types';
import type { Turn } from '../frames/upright';

export interface SoundPacket {
  /** Seconds, as the media element counts them. */
  readonly time: number;
  readonly data: Uint8Array;
}

export interface SoundPackets {
  readonly config: AudioDecoderConfig;
  /** When the first packet plays, in files that round their times to milliseconds. */
  readonly origin?: number;
  /** The file and its track, where tables say where the packets lie. */
  readonly listed?: { readonly file: Blob; readonly track: Mp4TrackTable };
  /** The packets of a stretch, in order; the first one begins at or right before `from`. */
  between(from: number, to: number): AsyncGenerator<SoundPacket, void, undefined>;
}

export interface VideoPacket extends SoundPacket {
  /** Can be decoded without those before it. */
  readonly key: boolean;
  /** Seconds. */
  readonly duration: number;
}

export interface VideoPackets {
  readonly config: VideoDecoderConfig;
  /** How players turn the pictures. */
  readonly turn: Turn;
  /** When the last key picture up to a moment shows: to see the moment, decoding has to begin there. */
  keyTime(t: number): Promise<number>;
  /** All from that key picture on, in the order of decoding. */
  from(t: number): AsyncGenerator<VideoPacket, void, undefined>;
  /**
   * Called when decoding failed. Cameras and discs call pictures keys whose followers lean on what came before; from now
   * on only those count that any decoder can begin with.
   */
  distrustKeys(): void;
}
