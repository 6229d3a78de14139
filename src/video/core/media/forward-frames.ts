/** A video's pictures for somebody who goes forward through it: exports, stills. */
import type { FrameSource, MediaRecord, Mp4TrackTable } from '../types';
import { decodeVideo, frameTime, SAME_FRAME } from './decode-video';
import { FrameCursor } from './frame-cursor';
import { keySampleBefore, sampleTime } from './track-samples';
import { uprightImage } from './upright';

/** Further ahead than this, and past another key frame, decoding starts anew there. */
const WORTH_A_JUMP = 1;

export function forwardFrames({ file }: MediaRecord, track: Mp4TrackTable): FrameSource {
  let cursor: FrameCursor | null = null;
  let asked = 0;

  const isOnTheWay = ({ cur }: FrameCursor, t: number) => {
    if (t < asked) return cur !== null && frameTime(cur) <= t + SAME_FRAME;
    return t < asked + WORTH_A_JUMP || sampleTime(track, keySampleBefore(track, t)) <= asked;
  };
  const close = () => {
    cursor?.close();
    cursor = null;
  };

  return {
    async at(t) {
      if (cursor && !isOnTheWay(cursor, t)) close();
      cursor ??= new FrameCursor(decodeVideo(file, track, t, Infinity, { upright: true }));
      asked = t;
      try {
        const frame = await cursor.at(t);
        return frame && uprightImage(frame, track);
      } catch (error) {
        // The next call begins anew.
        close();
        throw error;
      }
    },
    close,
  };
}
