/** Looks at a video's frames straight from its packets, in a thread: decoding leaves the page free. */
import { Failure, type JobTools } from '../../../../shell';
import { decodeFrames, frameTime } from '../../media/frames/decode-video';
import { FrameCursor } from '../../media/frames/frame-cursor';
import { packetsOf } from '../../media/frames/frame-source';
import { uprightImage } from '../../media/frames/upright';
import { neededPictures } from '../../media/packets/needed-pictures';
import type { VideoPackets } from '../../media/packets/packets';
import type { MediaRecord } from '../../types';
import { PROBE_WIDTH, probeHeight, sampler } from './frame-probe';
import { changeBetween, type FrameSample, samplePixels } from './frame-sample';
import { CALM, type Step, sharpStep } from './scene-cuts';
import { smallPixels } from './small-pixels';

export interface SeenVideo extends Pick<MediaRecord, 'file' | 'demux' | 'width' | 'height'> {
  /** Its key pictures have to be looked at before they are believed. */
  distrusted: boolean;
}

interface Eye {
  packets: VideoPackets;
  /** Closes nothing: the frame stays the caller's. */
  sample(frame: VideoFrame, t: number): Promise<FrameSample>;
}

async function openEye(video: SeenVideo): Promise<Eye> {
  const packets = await packetsOf(video);
  if (!packets) throw new Failure('video');
  if (video.distrusted) packets.distrustKeys();
  const height = probeHeight(PROBE_WIDTH, video.width, video.height);
  const grab = sampler(PROBE_WIDTH, height);
  const { turn } = packets;
  const isUpright = turn.rotation === 0 && !turn.flip;
  return {
    packets,
    async sample(frame, t) {
      const shown = frameTime(frame);
      const pixels = isUpright ? await smallPixels(frame, PROBE_WIDTH, height) : null;
      const seen = pixels ? samplePixels(pixels, PROBE_WIDTH, t) : grab(uprightImage(frame, turn).img, t);
      return { ...seen, shown };
    },
  };
}

/** Each thread looks at one video only. */
let eye: Promise<Eye> | undefined;

export const eyeJobs = {
  /** Comes before all others. */
  async open(video: SeenVideo) {
    eye = openEye(video);
    await eye;
  },

  /** What shows at these times, which grow. Tells after each how much is done. */
  async look(times: readonly number[], { progress }: JobTools) {
    const { packets, sample } = await eye!;
    const samples: FrameSample[] = [];
    const cursor = new FrameCursor(decodeFrames(neededPictures(packets), times[0]!, times.at(-1)!, true));
    try {
      for (const [i, t] of times.entries()) {
        const frame = await cursor.at(t);
        if (frame) samples.push(await sample(frame, t));
        progress((i + 1) / times.length);
      }
    } finally {
      cursor.close();
    }
    return samples;
  },

  /** The first frame of the shot that begins between two moments. */
  async refine({ from, to }: { from: number; to: number }) {
    const { packets, sample } = await eye!;
    const start = Math.max(0, from - CALM);
    const steps: Step[] = [];
    let last: FrameSample | undefined;
    for await (const frame of decodeFrames(neededPictures(packets, start), start, to + CALM, true)) {
      try {
        const seen = await sample(frame, frameTime(frame));
        if (last) steps.push({ t: seen.t, ...changeBetween(last, seen, PROBE_WIDTH) });
        last = seen;
      } finally {
        frame.close();
      }
    }
    return sharpStep(steps, from, to);
  },
};

export type EyeJobs = typeof eyeJobs;
