/** A video's pictures for somebody who goes forward through it: exports, stills. */
import { SAME_FRAME } from '../../time';
import type { FrameSource } from '../../types';
import type { VideoPackets } from '../packets/packets';
import { decodeFrames, frameTime } from './decode-video';
import { FrameCursor } from './frame-cursor';
import { isCopyQuicker, QuickPictures } from './quick-picture';
import { uprightImage } from './upright';

/** Further ahead than this, and past another key picture, decoding starts anew there. */
const WORTH_A_JUMP = 1;

export function forwardFrames(packets: VideoPackets): FrameSource {
  /** For frames that go to an encoder as they are. Without a graphics card, it needs the other cores more. */
  const onOneCore = { ...packets, config: { ...packets.config, optimizeForLatency: true } };
  let decoded = packets;
  let cursor: FrameCursor | null = null;
  let asked = 0;
  let closed = false;
  const pictures = new QuickPictures();

  const isOnTheWay = async ({ cur }: FrameCursor, t: number) => {
    if (t < asked) return cur !== null && frameTime(cur) <= t + SAME_FRAME;
    return t < asked + WORTH_A_JUMP || (await packets.keyTime(t)) <= asked;
  };
  const letGo = () => {
    cursor?.close();
    cursor = null;
  };

  const frameAt = async (t: number, wanted = packets) => {
    if (cursor && (decoded !== wanted || !(await isOnTheWay(cursor, t)))) letGo();
    if (closed) return null;
    decoded = wanted;
    cursor ??= new FrameCursor(decodeFrames(wanted, t, Infinity, true));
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
      if (!frame) return null;
      const since = frameTime(frame);
      return { ...((await pictures.of(frame)) ?? uprightImage(frame, packets.turn)), since };
    },
    async frameAt(t, alone = false) {
      if (packets.turn.rotation !== 0 || packets.turn.flip) return null;
      return frameAt(t, !alone && (await isCopyQuicker()) ? onOneCore : packets);
    },
    close() {
      closed = true;
      letGo();
    },
  };
}
