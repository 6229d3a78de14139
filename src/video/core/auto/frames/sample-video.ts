/**
 * Looks through a video and tells how it changes. Its packets are decoded in order where the platform can; else a
 * hidden player is sent to each moment.
 */
import { cancelled, isCancel, threadCount } from '../../../../shell';
import { decodeFrames, frameTime } from '../../media/frames/decode-video';
import { FrameCursor } from '../../media/frames/frame-cursor';
import { packetsOf } from '../../media/frames/frame-source';
import { uprightImage } from '../../media/frames/upright';
import { neededPictures } from '../../media/packets/needed-pictures';
import type { VideoPackets } from '../../media/packets/packets';
import type { VideoSeries } from '../../operations';
import type { MediaRecord } from '../../types';
import { frameProbe, PROBE_WIDTH, probeHeight, sampler } from './frame-probe';
import { type FrameSample, histDistance, motionBetween, samplePixels } from './frame-sample';
import {
  CALM,
  CLUES,
  type Clue,
  findCuts,
  ROUGH_CLUES,
  refineCut,
  type Step,
  sharpStep,
  spaced,
} from './scene-cuts';
import { smallPixels } from './small-pixels';

/** What looks at a stretch of a video, by whichever road. */
interface Watcher {
  watch(): Promise<FrameSample[]>;
  /** The first frame of the shot that begins between two samples. */
  refine(before: FrameSample, after: FrameSample): Promise<number | null>;
  /** What it has to look at closely, how many of those at once, and how many in all; the rest stays as it is. */
  readonly clues: readonly Clue[];
  readonly lanes: number;
  readonly mostRefined: number;
  close(): void;
}

interface Sampling {
  t0: number;
  t1: number;
  rate: number;
  onProgress(fraction: number): void;
  /** Fails with "cancel" once the work is to stop. */
  check(): void;
}

const countOf = ({ t0, t1, rate }: Sampling) => Math.max(2, Math.ceil((t1 - t0) * rate) + 1);
const timesOf = (sampling: Sampling) =>
  Array.from({ length: countOf(sampling) }, (_, g) => Math.min(sampling.t1, sampling.t0 + g / sampling.rate));

const changeBetween = (before: FrameSample, now: FrameSample) => ({
  diff: histDistance(before.hist, now.hist),
  ...motionBetween(before.gray, now.gray, PROBE_WIDTH),
});

/** Decoders that work beside each other; one alone leaves most of the machine idle. */
const MOST_LANES = 6;
/** Each holds frames: of large videos there are fewer. */
const MOST_PIXELS = 6 * 1920 * 1080;

function lanesFor({ width, height }: MediaRecord): number {
  return Math.min(threadCount(MOST_LANES), Math.max(1, Math.floor(MOST_PIXELS / (width * height))));
}

/** The times in as many parts, as far as there are pictures with which decoding can begin. */
async function split(times: readonly number[], parts: number, packets: VideoPackets): Promise<number[][]> {
  const starts = await Promise.all(
    Array.from({ length: parts }, (_, i) => packets.keyTime(times[Math.floor((i * times.length) / parts)]!)),
  );
  const split = starts.map((start, i) =>
    times.filter((t) => (i === 0 || t >= start) && t < (starts[i + 1] ?? Infinity)),
  );
  return split.filter((part) => part.length > 0);
}

function packetWatcher(media: MediaRecord, packets: VideoPackets, sampling: Sampling): Watcher {
  const { onProgress, check } = sampling;
  const height = probeHeight(PROBE_WIDTH, media.width, media.height);
  const grab = sampler(PROBE_WIDTH, height);
  const { turn } = packets;
  const isUpright = turn.rotation === 0 && !turn.flip;
  const sample = async (frame: VideoFrame, t: number): Promise<FrameSample> => {
    const shown = frameTime(frame);
    const pixels = isUpright ? await smallPixels(frame, PROBE_WIDTH, height) : null;
    const seen = pixels ? samplePixels(pixels, PROBE_WIDTH, t) : grab(uprightImage(frame, turn).img, t);
    return { ...seen, shown };
  };
  const lanes = lanesFor(media);
  return {
    clues: CLUES,
    lanes,
    mostRefined: Infinity,
    async watch() {
      const times = timesOf(sampling);
      let done = 0;
      let hasFailed = false;
      const look = async (part: readonly number[]) => {
        const samples: FrameSample[] = [];
        const cursor = new FrameCursor(decodeFrames(neededPictures(packets), part[0]!, part.at(-1)!, true));
        try {
          for (const t of part) {
            if (hasFailed) break;
            check();
            const frame = await cursor.at(t);
            if (frame) samples.push(await sample(frame, t));
            if (++done % PROGRESS_EVERY === 0) onProgress(done / times.length);
          }
        } catch (error) {
          hasFailed = true;
          throw error;
        } finally {
          cursor.close();
        }
        return samples;
      };
      const parts = await split(times, lanes, packets);
      return (await Promise.all(parts.map(look))).flat();
    },
    async refine(before, after) {
      const [from, to] = [before.shown ?? before.t, after.shown ?? after.t];
      const start = Math.max(0, from - CALM);
      const steps: Step[] = [];
      let last: FrameSample | undefined;
      for await (const frame of decodeFrames(neededPictures(packets, start), start, to + CALM, true)) {
        try {
          const seen = await sample(frame, frameTime(frame));
          if (last) steps.push({ t: seen.t, ...changeBetween(last, seen) });
          last = seen;
        } finally {
          frame.close();
        }
      }
      return sharpStep(steps, from, to);
    },
    close() {},
  };
}

async function playerWatcher(media: MediaRecord, sampling: Sampling): Promise<Watcher> {
  const { onProgress, check } = sampling;
  const probe = await frameProbe(media);
  return {
    clues: ROUGH_CLUES,
    lanes: 1,
    mostRefined: 160,
    // To play it fast would take less time, but what is seen then depends on how busy the machine is.
    async watch() {
      const times = timesOf(sampling);
      const samples: FrameSample[] = [];
      for (const t of times) {
        check();
        samples.push(await probe.at(t));
        onProgress(samples.length / times.length);
      }
      return samples;
    },
    refine: (before, after) => refineCut(probe, before.t, after.t, before.hist, after.hist),
    close: probe.close,
  };
}

const PROGRESS_EVERY = 4;

const emptySeries = (): VideoSeries => ({
  t: [],
  diff: [],
  motion: [],
  motX: [],
  motM: [],
  skinX: [],
  skinM: [],
  cuts: [],
});

export async function scanVideo(
  media: MediaRecord,
  t0: number,
  t1: number,
  rate: number,
  onProgress: (fraction: number) => void = () => {},
  isCancelled: () => boolean = () => false,
  refine = true,
): Promise<VideoSeries> {
  const check = () => {
    if (isCancelled()) throw cancelled();
  };
  const sampling: Sampling = { t0, t1, rate, onProgress, check };
  const packets = await packetsOf(media);
  for (let tries = 0; packets && tries < 2; tries++) {
    try {
      return await look(packetWatcher(media, packets, sampling), sampling, refine);
    } catch (error) {
      if (isCancel(error)) throw error;
      // Decoders may be taken away from a page; players are not.
      packets.distrustKeys();
    }
  }
  return look(await playerWatcher(media, sampling), sampling, refine);
}

async function look(watcher: Watcher, { onProgress, check }: Sampling, refine: boolean): Promise<VideoSeries> {
  const series = emptySeries();
  try {
    const samples = await watcher.watch();
    for (const [g, sample] of samples.entries()) {
      const before = samples[g - 1];
      const change = before ? changeBetween(before, sample) : { diff: 0, motion: 0, motX: 0.5, motM: 0 };
      const { t, skinX, skinM } = sample;
      for (const [name, value] of Object.entries({ t, ...change, skinX, skinM })) {
        series[name as keyof VideoSeries].push(value);
      }
    }
    const { clues, lanes, mostRefined } = watcher;
    const cuts = findCuts(series, refine ? clues : ROUGH_CLUES);
    const exact: (number | null)[] = [];
    const left = cuts.entries();
    const lane = async () => {
      for (const [i, g] of left) {
        check();
        const [a, b] = [samples[g - 1]!, samples[g]!];
        exact[i] = refine && i < mostRefined ? await watcher.refine(a, b) : (a.t + b.t) / 2;
        onProgress(1);
      }
    };
    await Promise.all(Array.from({ length: lanes }, lane));
    series.cuts = spaced(exact.filter((t) => t !== null));
    return series;
  } finally {
    watcher.close();
  }
}
