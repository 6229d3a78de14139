/** A video's pictures for somebody who goes backwards through it: reversed clips. */
import { SAME_FRAME } from '../../time';
import type { FrameSource } from '../../types';
import type { VideoPackets } from '../packets/packets';
import { decodeFrames, frameTime } from './decode-video';
import { copyOut, uprightImage } from './upright';

/**
 * Decoders only go forward, from one key picture to the next; so these pictures are kept until they have been shown.
 * When a stretch is too long for this much memory, its last part is kept, and it is decoded again for the part before.
 */
const MOST_BYTES = 384 * 1024 * 1024;

export function backwardFrames(packets: VideoPackets): FrameSource {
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
    const start = await packets.keyTime(t + SAME_FRAME);
    let before = -Infinity;
    let isWhole = true;
    for await (const frame of decodeFrames(packets, start, Math.max(t, start) + SAME_FRAME, true)) {
      const time = frameTime(frame);
      const most = Math.max(1, Math.floor(MOST_BYTES / sizeOf(frame)));
      // Most of what would have to go again isn't even copied.
      const left = (t - time) / (time - before);
      before = time;
      if (left > most) {
        frame.close();
        letGo();
        isWhole = false;
        continue;
      }
      kept.push(await copyOut(frame));
      if (closed) {
        letGo();
        return;
      }
      if (kept.length > most) {
        kept.shift()?.close();
        isWhole = false;
      }
    }
    // The pictures ended long before this moment, as where the sound goes on: the last ones are to be kept.
    if (kept.length === 0 && before > -Infinity) await load(before);
    else from = isWhole ? Math.min(start, t) : frameTime(kept[0]);
    to = t;
  };

  return {
    async at(t) {
      if (!closed && (t < from - SAME_FRAME || t > to + SAME_FRAME)) await load(t);
      const shown = kept.findLast((frame) => frameTime(frame) <= t + SAME_FRAME) ?? kept[0];
      return shown ? { ...uprightImage(shown, packets.turn), since: frameTime(shown) } : null;
    },
    close() {
      closed = true;
      letGo();
    },
  };
}

function sizeOf(frame: VideoFrame): number {
  return frame.format ? frame.allocationSize() : frame.codedWidth * frame.codedHeight * 4;
}
