/** A video's pictures for somebody who goes backwards through it: reversed clips. */
import type { FrameSource, MediaRecord, Mp4TrackTable } from '../types';
import { decodeVideo, frameTime, SAME_FRAME } from './decode-video';
import { keySampleBefore, sampleTime } from './track-samples';
import { copyOut, uprightImage } from './upright';

/**
 * Decoders only go forward, from one key frame to the next; so these pictures are kept until they have been shown. When
 * a stretch is too long for this much memory, its last part is kept, and it is decoded again for the part before.
 */
const MOST_BYTES = 384 * 1024 * 1024;

export function backwardFrames({ file }: MediaRecord, track: Mp4TrackTable): FrameSource {
  let kept: VideoFrame[] = [];
  /** The stretch that the kept pictures cover. */
  let from = 0;
  let to = -Infinity;
  let closed = false;

  const letGo = () => {
    for (const frame of kept) frame.close();
    kept = [];
    to = -Infinity;
  };

  const load = async (t: number) => {
    letGo();
    const key = keySampleBefore(track, t);
    const start = sampleTime(track, key);
    let bytes = 0;
    const frames = decodeVideo(file, track, start, Math.max(t, start) + SAME_FRAME, { upright: true });
    from = key === 0 ? -Infinity : start;
    for await (const frame of frames) {
      const copy = await copyOut(frame);
      kept.push(copy);
      if (closed) return letGo();
      bytes += sizeOf(copy);
      while (bytes > MOST_BYTES && kept.length > 1) {
        bytes -= sizeOf(kept[0]);
        kept.shift()?.close();
        from = frameTime(kept[0]);
      }
    }
    to = t;
  };

  return {
    async at(t) {
      if (t < from - SAME_FRAME || t > to + SAME_FRAME) await load(t);
      const shown = kept.findLast((frame) => frameTime(frame) <= t + SAME_FRAME) ?? kept[0];
      return shown ? uprightImage(shown, track) : null;
    },
    close() {
      closed = true;
      letGo();
    },
  };
}

const sizeOf = ({ codedWidth, codedHeight, format }: VideoFrame) =>
  codedWidth * codedHeight * (format?.startsWith('I420') ? 1.5 : 4);
