/** The exact pictures of a clip, by the best road that its file and the platform allow. */
import { mediaOf } from '../../items';
import type { FrameSource, MediaRecord, TimelineClip, VideoDocument } from '../../types';
import { VX } from '../../vx';
import { readVideoPackets } from '../packets/other-files';
import type { VideoPackets } from '../packets/packets';
import { canDecodeVideo, tablePackets } from '../packets/table-packets';
import { readPhoto } from '../photos/photo';
import { backwardFrames } from './backward-frames';
import { damagedFrames } from './damaged-frames';
import { forwardFrames } from './forward-frames';
import { SeekingVideoSource } from './seeking-source';

/**
 * Exact pictures of a clip, upright; none when its media is gone. Close it on every way out. They never come from the
 * smooth copy: what is exported is made of the imported file.
 */
export async function openFrameSource(
  clip: TimelineClip,
  project: VideoDocument = VX,
): Promise<FrameSource | null> {
  const media = mediaOf(clip, project);
  if (!media || media.missing) return null;
  return media.kind === 'image' ? openPhoto(media) : openVideo(media, clip.rev);
}

/** Not the one that the preview draws, which may be let go of meanwhile. */
async function openPhoto({ file }: MediaRecord): Promise<FrameSource> {
  const picture = await readPhoto(file);
  return {
    at: async () => ({ img: picture, iw: picture.width, ih: picture.height, rot: 0 }),
    close: () => picture.close(),
  };
}

export interface VideoSource extends FrameSource {
  /** The last moment up to this one whose picture needs no others. */
  keyTime(t: number): Promise<number>;
}

export async function openVideo(media: MediaRecord, backwards = false): Promise<VideoSource> {
  const packets = await packetsOf(media);
  if (!packets) return openElement(media);
  const decoded = backwards ? backwardFrames(packets) : forwardFrames(packets);
  return { ...orElement(decoded, packets, media), keyTime: packets.keyTime };
}

/** None when the platform's decoder can't take the video. */
export async function packetsOf({ file, demux }: MediaRecord): Promise<VideoPackets | null> {
  if (!demux?.video) return readVideoPackets(file).catch(() => null);
  return (await canDecodeVideo(demux.video)) ? tablePackets(file, demux.video) : null;
}

async function openElement({ url }: MediaRecord): Promise<VideoSource> {
  const source = new SeekingVideoSource(url);
  try {
    await source.open();
  } catch (error) {
    source.close();
    throw error;
  }
  return {
    async at(t) {
      const video = await source.at(t);
      return { img: video, iw: video.videoWidth, ih: video.videoHeight, rot: 0 };
    },
    keyTime: async (t) => t,
    close: () => source.close(),
  };
}

/**
 * Decoders may be taken away from a page, and files hold samples that none can read. One new try, then the element
 * takes over. Where that fails as well, the file is damaged; the rest of it still counts.
 */
function orElement(decoded: FrameSource, packets: VideoPackets, media: MediaRecord): FrameSource {
  let source = decoded;
  let closed = false;
  const goOnWith = (next: FrameSource) => {
    source.close();
    source = next;
    if (closed) next.close();
  };
  return {
    async at(t) {
      try {
        if (source !== decoded) return await source.at(t);
        return await decoded.at(t).catch(() => {
          packets.distrustKeys();
          return decoded.at(t);
        });
      } catch {
        if (source === decoded) {
          const element = await openElement(media).catch(() => null);
          const image = await element?.at(t).catch(() => null);
          if (element) goOnWith(element);
          if (image) return image;
        }
        goOnWith(damagedFrames(packets));
        return source.at(t);
      }
    },
    frameAt: async (t, alone) =>
      source === decoded ? ((await decoded.frameAt?.(t, alone).catch(() => null)) ?? null) : null,
    close() {
      closed = true;
      source.close();
    },
  };
}
