/** A video's pictures for somebody who goes forward through it: exports, stills. */
import { SAME_FRAME } from '../time';
import type { FrameSource } from '../types';
import { decodeFrames, frameTime } from './decode-video';
import { FrameCursor } from './frame-cursor';
import type { VideoPackets } from './packets';
import { QuickPictures } from './quick-picture';
import { uprightImage } from './upright';

/** Further ahead than this, and past another key picture, decoding starts anew there. */
const WORTH_A_JUMP = 1;

export function forwardFrames(packets: VideoPackets): FrameSource {
  let cursor: FrameCursor | null = null;
  let asked = 0;
  let closed = false;
  const pictures = new QuickPictures();

  // Whether the open cursor can still reach `t` by reading on.
  const isOnTheWay = async ({ cur }: FrameCursor, t: number) => {
    // The cursor can't go back, so an earlier time works only if its current frame had begun by
    // then: with that frame at 1.96, 1.97 is fine and 1.9 starts anew.
    if (t < asked) return cur !== null && frameTime(cur) <= t + SAME_FRAME;
    // After 2, a request for 5 starts anew if a key picture lies at 4, but reads on if the last is
    // at 1.5.
    return t < asked + WORTH_A_JUMP || (await packets.keyTime(t)) <= asked;
  };
  const letGo = () => {
    cursor?.close();
    cursor = null;
  };

  const frameAt = async (t: number) => {
    if (cursor && !(await isOnTheWay(cursor, t))) letGo();
    // Checked after the wait above: `close()` may have run meanwhile, and nobody would close a
    // cursor made now.
    if (closed) return null;
    cursor ??= new FrameCursor(decodeFrames(packets, t, Infinity, true));
    asked = t;
    try {
      return await cursor.at(t);
    } catch (error) {
      // The next call begins anew.
      letGo();
      throw error;
    }
  };

  return {
    async at(t) {
      const frame = await frameAt(t);
      return frame && ((await pictures.of(frame)) ?? uprightImage(frame, packets.turn));
    },
    // Turned or mirrored videos get null; other frames stay the cursor's to close.
    frameAt: async (t) => (packets.turn.rotation === 0 && !packets.turn.flip ? frameAt(t) : null),
    close() {
      closed = true;
      letGo();
    },
  };
}
