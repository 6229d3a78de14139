/** A video's frames, decoded by the platform's decoder from exactly the packets that they need. */
import { SAME_FRAME } from '../../time';
import type { VideoPackets } from '../packets/packets';

const answers = new Map<string, Promise<boolean>>();

/** Whether the platform decodes such packets. Another size or profile of the same codec may get another answer. */
export function isDecodable(config: VideoDecoderConfig): Promise<boolean> {
  if (!config.codec || typeof VideoDecoder === 'undefined') return Promise.resolve(false);
  const key = [config.codec, config.codedWidth, config.codedHeight, config.description].join();
  let answer = answers.get(key);
  if (!answer) {
    answer = VideoDecoder.isConfigSupported(config).then(
      ({ supported }) => supported ?? false,
      () => false,
    );
    answers.set(key, answer);
  }
  return answer;
}

/** In seconds. */
export const frameTime = (frame: VideoFrame) => frame.timestamp / 1e6;

/**
 * The frames from the one that shows at `from` to the last that begins by `to`, in the order of showing, with their
 * time in microseconds. With `upright` they are turned as players show them, else they come as they are stored.
 * Whoever takes a frame must close it; leaving the loop early closes the rest.
 */
export async function* decodeFrames(
  packets: VideoPackets,
  from: number,
  to: number,
  upright: boolean,
): AsyncGenerator<VideoFrame, void, undefined> {
  /** The newest frame from before `from`, and the one after it, as long as they aren't handed out. */
  let early: VideoFrame | undefined;
  let next: VideoFrame | undefined;
  try {
    for await (const frame of decodeAll(packets, from + SAME_FRAME, upright)) {
      const time = frameTime(frame);
      if (time < from - SAME_FRAME) {
        early?.close();
        early = frame;
        continue;
      }
      const before = early;
      early = undefined;
      if (before && time > from + SAME_FRAME) {
        next = frame;
        yield before;
        next = undefined;
      } else {
        // Another frame begins right then.
        before?.close();
      }
      if (time > to) {
        frame.close();
        return;
      }
      yield frame;
    }
    if (early) {
      const last = early;
      early = undefined;
      yield last;
    }
  } finally {
    early?.close();
    next?.close();
  }
}

/** Frames that wait to be decoded or taken. Hardware decoders stop when too many of theirs are held. */
const MOST_WAITING = 8;

/** Everything from the key picture before a moment on. */
async function* decodeAll(
  packets: VideoPackets,
  from: number,
  upright: boolean,
): AsyncGenerator<VideoFrame, void, undefined> {
  const decoded: VideoFrame[] = [];
  let failure: unknown;
  let flushing = false;
  let flushed = false;
  // Whatever happens in the decoder wakes the loop below; a timer would sleep in a hidden tab.
  let wake = () => {};
  const fail = (error: unknown) => {
    failure ??= error;
    wake();
  };
  const decoder = new VideoDecoder({
    output(frame) {
      decoded.push(frame);
      wake();
    },
    error: fail,
  });
  decoder.ondequeue = () => wake();

  const waiting = packets.from(from);
  const hasRoom = () =>
    !flushing && failure === undefined && decoder.decodeQueueSize + decoded.length < MOST_WAITING;
  const queueNext = async () => {
    const { value: packet, done } = await waiting.next();
    if (!done) {
      const { key, time, duration, data } = packet;
      decoder.decode(
        new EncodedVideoChunk({
          type: key ? 'key' : 'delta',
          timestamp: Math.round(time * 1e6),
          duration: Math.round(duration * 1e6),
          data: data as Uint8Array<ArrayBuffer>,
        }),
      );
      return;
    }
    flushing = true;
    decoder.flush().then(() => {
      flushed = true;
      wake();
    }, fail);
  };
  try {
    decoder.configure({ ...packets.config, ...(upright && packets.turn) });
    for (;;) {
      // Before a frame is handed out, so that the decoder works on while it is looked at.
      while (hasRoom()) await queueNext();
      const frame = decoded.shift();
      if (frame) yield frame;
      else if (failure !== undefined) throw failure;
      else if (flushed) return;
      else {
        await new Promise<void>((resolve) => {
          wake = resolve;
        });
      }
    }
  } finally {
    for (const frame of decoded) frame.close();
    if (decoder.state !== 'closed') decoder.close();
    await waiting.return();
  }
}
