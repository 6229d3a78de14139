/** The pictures of a damaged video: the last good one stays until there is one again that needs no others. */
import type { FrameSource } from '../../types';
import type { VideoPackets } from '../packets/packets';
import { decodeFrames } from './decode-video';
import { FrameCursor } from './frame-cursor';
import { uprightImage } from './upright';

async function* upToDamage(frames: AsyncGenerator<VideoFrame, void, undefined>) {
  try {
    yield* frames;
  } catch {
    // What came before is good.
  }
}

export function damagedFrames(packets: VideoPackets): FrameSource {
  let cursor: FrameCursor | null = null;
  /** Where its decoding began, and the last time that was asked for. */
  let [key, asked] = [Number.NaN, 0];
  let closed = false;

  const startAt = async (from: number, t: number) => {
    const next = new FrameCursor(upToDamage(decodeFrames(packets, from, Infinity, true)));
    const isGood = (await next.at(t)) !== null;
    if (closed || (cursor && !isGood)) next.close();
    else {
      cursor?.close();
      cursor = next;
    }
  };

  return {
    async at(t) {
      const from = await packets.keyTime(t);
      if (from !== key || t < asked) await startAt(from, t);
      [key, asked] = [from, t];
      const frame = await cursor?.at(t);
      return frame ? uprightImage(frame, packets.turn) : null;
    },
    close() {
      closed = true;
      cursor?.close();
    },
  };
}
