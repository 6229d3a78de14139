/** MP4 files as decoders want them: their tables say where each packet lies. */
import type { Mp4TrackTable } from '../../types';
import { decodeFrames, isDecodable } from '../frames/decode-video';
import type { VideoPackets } from './packets';
import { keySampleBefore, pictureSamples, sampleTime, sureKeyBefore } from './track-samples';

const HD_HEIGHT = 720;

/**
 * How colours are meant where the video doesn't say: as the media element takes them, so that the preview and the
 * export look the same. What the video itself says goes before this.
 */
function assumedColours({ codec = '', height }: Mp4TrackTable): VideoColorSpaceInit {
  if (/^(vp|av01)/.test(codec)) return { fullRange: false };
  const norm = height < HD_HEIGHT ? 'smpte170m' : 'bt709';
  return { fullRange: false, matrix: norm, primaries: norm, transfer: norm };
}

function configOf(track: Mp4TrackTable): VideoDecoderConfig {
  const { codec = '', width, height, description, pixelAspect } = track;
  return {
    codec,
    codedWidth: width,
    codedHeight: height,
    colorSpace: assumedColours(track),
    ...(description && { description }),
    ...(pixelAspect && { displayAspectWidth: Math.round(width * pixelAspect), displayAspectHeight: height }),
  };
}

/** Tracks whose key pictures have to be looked at before they are believed. */
const distrusted = new WeakSet<Mp4TrackTable>();

export function tablePackets(file: Blob, track: Mp4TrackTable): VideoPackets {
  const keyBefore = async (t: number) =>
    distrusted.has(track) ? sureKeyBefore(file, track, t) : keySampleBefore(track, t);
  return {
    config: configOf(track),
    turn: { rotation: (Math.round(track.rotation / 90) * 90) % 360, flip: track.mirrored ?? false },
    keyTime: async (t) => sampleTime(track, await keyBefore(t)),
    async *from(t) {
      yield* pictureSamples(file, track, await keyBefore(t));
    },
    distrustKeys: () => distrusted.add(track),
  };
}

/** Whether the platform decodes the track. */
export async function canDecodeVideo(track: Mp4TrackTable | undefined): Promise<boolean> {
  return track !== undefined && isDecodable(configOf(track));
}

/** The frames of a track as they are stored, not turned; see `decodeFrames`. */
export function decodeVideo(
  file: Blob,
  track: Mp4TrackTable,
  from: number,
  to: number,
): AsyncGenerator<VideoFrame, void, undefined> {
  return decodeFrames(tablePackets(file, track), from, to, false);
}
