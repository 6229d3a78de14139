/**
 * Looks through a video and tells how it changes. Its packets are decoded in order where the platform can; else a
 * hidden player plays it fast, or is sent to each moment.
 */
import { cancelled, isCancel } from '../../../../shell';
import { decodeFrames, frameTime } from '../../media/frames/decode-video';
import { FrameCursor } from '../../media/frames/frame-cursor';
import { packetsOf } from '../../media/frames/frame-source';
import { uprightImage } from '../../media/frames/upright';
import type { VideoPackets } from '../../media/packets/packets';
import type { VideoSeries } from '../../operations';
import type { MediaRecord } from '../../types';
import { fastPlay, frameProbe, PROBE_WIDTH, probeHeight, sampler } from './frame-probe';
import { type FrameSample, histDistance, motionBetween, samplePixels } from './frame-sample';
import { findCuts, refineCut } from './scene-cuts';
import { smallPixels } from './small-pixels';

/** What is kept of a sample until the cuts are known. */
type Seen = Pick<FrameSample, 't' | 'hist'>;

/** What looks at a stretch of a video, by whichever road. */
interface Watcher {
  watch(onSample: (sample: FrameSample) => void, restart: () => void): Promise<void>;
  /** The first frame of the shot that begins between two samples. */
  refine(before: Seen, after: Seen): Promise<number | null>;
  close(): void;
}

interface Stretch {
  t0: number;
  t1: number;
  rate: number;
  isCancelled(): boolean;
  /** Fails with "cancel" once the work is to stop. */
  check(): void;
}

const countOf = ({ t0, t1, rate }: Stretch) => Math.max(2, Math.ceil((t1 - t0) * rate) + 1);

function packetWatcher(media: MediaRecord, packets: VideoPackets, stretch: Stretch): Watcher {
  const { t0, t1, rate, check } = stretch;
  const height = probeHeight(PROBE_WIDTH, media.width, media.height);
  const grab = sampler(PROBE_WIDTH, height);
  const { turn } = packets;
  const isUpright = turn.rotation === 0 && !turn.flip;
  const sample = async (frame: VideoFrame, t: number) => {
    const pixels = isUpright ? await smallPixels(frame, PROBE_WIDTH, height) : null;
    return pixels ? samplePixels(pixels, PROBE_WIDTH, t) : grab(uprightImage(frame, turn).img, t);
  };
  return {
    async watch(onSample) {
      const cursor = new FrameCursor(decodeFrames(packets, t0, t1, true));
      try {
        for (let g = 0; g < countOf(stretch); g++) {
          check();
          const t = Math.min(t1, t0 + g / rate);
          const frame = await cursor.at(t);
          if (frame) onSample(await sample(frame, t));
        }
      } finally {
        cursor.close();
      }
    },
    async refine(before, after) {
      // All frames between the two are read in one go, each with its own time: phones don't film evenly.
      const between: FrameSample[] = [];
      for await (const frame of decodeFrames(packets, before.t, after.t, true)) {
        try {
          between.push(await sample(frame, frameTime(frame)));
        } finally {
          frame.close();
        }
      }
      const frames = { fps: 1, at: async (place: number) => between[Math.floor(place)] ?? after };
      const place = await refineCut(frames, 0, between.length - 1, before.hist, after.hist);
      return place === null ? null : (between[place]?.t ?? null);
    },
    close() {},
  };
}

async function playerWatcher(media: MediaRecord, stretch: Stretch): Promise<Watcher> {
  const { t0, t1, rate, isCancelled, check } = stretch;
  const probe = await frameProbe(media);
  return {
    async watch(onSample, restart) {
      const played = await fastPlay(probe, t0, t1, rate, (t) => onSample(probe.grab(t)), isCancelled);
      if (played === 'cancel') throw cancelled();
      if (played) return;
      restart();
      for (let g = 0; g < countOf(stretch); g++) {
        check();
        onSample(await probe.at(Math.min(t1, t0 + g / rate)));
      }
    },
    refine: (before, after) => refineCut(probe, before.t, after.t, before.hist, after.hist),
    close: probe.close,
  };
}

/** More cuts than these stay as the samples tell them. */
const MOST_REFINED = 160;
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
  const stretch: Stretch = { t0, t1, rate, isCancelled, check };
  const packets = await packetsOf(media);
  for (let tries = 0; packets && tries < 2; tries++) {
    try {
      return await look(packetWatcher(media, packets, stretch), stretch, onProgress, refine);
    } catch (error) {
      if (isCancel(error)) throw error;
      // Decoders may be taken away from a page; players are not.
      packets.distrustKeys();
    }
  }
  return look(await playerWatcher(media, stretch), stretch, onProgress, refine);
}

async function look(
  watcher: Watcher,
  { t0, t1, check }: Stretch,
  onProgress: (fraction: number) => void,
  refine: boolean,
): Promise<VideoSeries> {
  let series = emptySeries();
  let samples: Seen[] = [];
  let before: FrameSample | null = null;
  const add = (sample: FrameSample) => {
    const { t, hist, gray, skinX, skinM } = sample;
    const change = before
      ? { diff: histDistance(before.hist, hist), ...motionBetween(before.gray, gray, PROBE_WIDTH) }
      : { diff: 0, motion: 0, motX: 0.5, motM: 0 };
    for (const [name, value] of Object.entries({ t, ...change, skinX, skinM })) {
      series[name as keyof VideoSeries].push(value);
    }
    samples.push({ t, hist });
    before = sample;
    if (samples.length % PROGRESS_EVERY === 0) onProgress((t - t0) / (t1 - t0 || 1));
  };
  const restart = () => {
    series = emptySeries();
    samples = [];
    before = null;
  };
  try {
    await watcher.watch(add, restart);
    const cuts = findCuts(series.t, series.diff);
    for (const [i, g] of cuts.entries()) {
      const [a, b] = [samples[g - 1], samples[g]];
      if (!a || !b) continue;
      const rough = (a.t + b.t) / 2;
      if (!refine || i >= MOST_REFINED) {
        series.cuts.push(rough);
        continue;
      }
      check();
      const exact = await watcher.refine(a, b);
      if (exact !== null) series.cuts.push(exact);
      onProgress(1);
    }
    return series;
  } finally {
    watcher.close();
  }
}
