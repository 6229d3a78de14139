/** A video's frames, decoded by the platform's decoder from exactly the samples that they need. */
import type { Mp4TrackTable } from '../types';
import { keySampleBefore, SampleReader, sampleTime } from './track-samples';
import { turnOf } from './upright';

function decoderConfig(track: Mp4TrackTable, upright: boolean): VideoDecoderConfig {
  const { codec = '', width, height, description, pixelAspect } = track;
  return {
    codec,
    codedWidth: width,
    codedHeight: height,
    ...(description && { description }),
    ...(pixelAspect && { displayAspectWidth: Math.round(width * pixelAspect), displayAspectHeight: height }),
    ...(upright && turnOf(track)),
  };
}

const answers = new Map<string, Promise<boolean>>();

/** Whether the platform decodes the track. Another size or profile of the same codec may get another answer. */
export function canDecodeVideo(track: Mp4TrackTable | undefined): Promise<boolean> {
  if (!track?.codec || typeof VideoDecoder === 'undefined') return Promise.resolve(false);
  const key = [track.codec, track.width, track.height, track.description].join();
  let answer = answers.get(key);
  if (!answer) {
    answer = VideoDecoder.isConfigSupported(decoderConfig(track, false)).then(
      ({ supported }) => supported ?? false,
      () => false,
    );
    answers.set(key, answer);
  }
  return answer;
}

/** A frame that begins this much later than asked still counts as the one that shows then: times are rounded. */
export const SAME_FRAME = 0.0005;

/** In seconds. */
export const frameTime = (frame: VideoFrame) => frame.timestamp / 1e6;

export interface DecodeOptions {
  /** Turned and mirrored as players show them; else the frames come as they are stored. */
  upright?: boolean;
}

/**
 * The frames from the one that shows at `from` to the last that begins by `to`, in the order of showing, with their
 * time in microseconds. Whoever takes a frame must close it; leaving the loop early closes the rest.
 */
export async function* decodeVideo(
  file: Blob,
  track: Mp4TrackTable,
  from: number,
  to: number,
  { upright = false }: DecodeOptions = {},
): AsyncGenerator<VideoFrame, void, undefined> {
  /** The newest frame from before `from`, and the one after it, as long as they aren't handed out. */
  let early: VideoFrame | undefined;
  let next: VideoFrame | undefined;
  try {
    for await (const frame of decodeFrom(file, track, keySampleBefore(track, from), upright)) {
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

/** Everything from this key sample on. */
async function* decodeFrom(
  file: Blob,
  track: Mp4TrackTable,
  firstSample: number,
  upright: boolean,
): AsyncGenerator<VideoFrame, void, undefined> {
  const decoded: VideoFrame[] = [];
  let failure: unknown;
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

  const samples = new SampleReader(file, track);
  let sample = firstSample;
  let flushing = false;
  const hasRoom = () =>
    !flushing && failure === undefined && decoder.decodeQueueSize + decoded.length < MOST_WAITING;
  const queueNext = async () => {
    const data = sample < track.n ? await samples.read(sample) : null;
    if (data) {
      decoder.decode(chunkOf(track, sample++, data));
      return;
    }
    // The end, also of a file that breaks off.
    flushing = true;
    decoder.flush().then(() => {
      flushed = true;
      wake();
    }, fail);
  };
  try {
    decoder.configure(decoderConfig(track, upright));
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
  }
}

function chunkOf(track: Mp4TrackTable, sample: number, data: Uint8Array): EncodedVideoChunk {
  const { dts, key, n, timescale } = track;
  const duration = sample + 1 < n ? (dts[sample + 1] - dts[sample]) / timescale : 0;
  return new EncodedVideoChunk({
    type: key[sample] ? 'key' : 'delta',
    timestamp: Math.round(sampleTime(track, sample) * 1e6),
    duration: Math.round(duration * 1e6),
    data: data as Uint8Array<ArrayBuffer>,
  });
}
