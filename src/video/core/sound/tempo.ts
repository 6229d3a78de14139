/** An item's sound at the item's own speed and in its direction, stretch by stretch. */
import { dsp, type PlanarAudio } from '../../../audio/dsp';
import { clamp } from '../../../shell';
import { srcTime, timeOfSource } from '../time';
import type { SoundItem, SpeedRamp, TimelineClip } from '../types';

export type Sounding = TimelineClip | SoundItem;

export function speedOf(item: Sounding): number {
  return ('speed' in item && item.speed) || 1;
}

const rampOf = (item: Sounding): SpeedRamp | undefined => ('ramp' in item && item.ramp) || undefined;

const isStretched = (item: Sounding) => Math.abs(speedOf(item) - 1) > 0.001;

/** Whether the sound is made longer or shorter than its source. */
export function changesTempo(item: Sounding): boolean {
  return rampOf(item) !== undefined || isStretched(item);
}

export interface PlayedStretch {
  /** The seconds of the source that are heard. */
  source: readonly [from: number, to: number];
  /** Makes their sound into what plays. */
  play(heard: PlanarAudio): Promise<PlanarAudio>;
}

/** What plays between two times, counted from the item's start. */
export function playedStretch(item: Sounding, from: number, to: number): PlayedStretch {
  const { in: start, out } = item;
  const isReversed = 'rev' in item && Boolean(item.rev);
  const speed = speedOf(item);
  const ramp = rampOf(item);
  const pieces = ramp && rampPieces({ in: start, out, ramp }, from, to);
  const [first, last] = pieces ? pieces.source : [from * speed, to * speed];
  return {
    source: isReversed ? [out - last, out - first] : [start + first, start + last],
    async play({ ch: heard, sr }) {
      const ch = isReversed ? heard.map((channel) => channel.slice().reverse()) : heard;
      if (pieces) return { ch: await playRamp({ ch, sr }, pieces.edges, from, to), sr };
      return { ch: isStretched(item) ? await dsp('stretch', ch, sr, { rate: speed }) : ch, sr };
    },
  };
}

/** Source seconds of the pieces that a ramped sound is cut into, about: each has one speed. */
const PIECE = 0.25;
/** Seconds over which each piece comes in and goes out, so that none begins with a click. */
const JOIN = 0.004;
/** A piece that would change less keeps its own speed. */
const HARDLY = 0.02;

interface RampPieces {
  /** Where they lie, in source seconds after the first that the clip plays. */
  source: [from: number, to: number];
  /** When each begins and the last one ends, counted from the clip's start. */
  edges: number[];
}

/** The pieces that are heard between two times. They are the same ones for every stretch of a clip. */
function rampPieces(clip: { in: number; out: number; ramp: SpeedRamp }, from: number, to: number): RampPieces {
  const length = clip.out - clip.in;
  const count = Math.max(1, Math.ceil(length / PIECE));
  const piece = length / count;
  const placeOf = (time: number) => (srcTime(clip, time) - clip.in) / piece;
  const first = clamp(Math.floor(placeOf(from)), 0, count - 1);
  const last = clamp(Math.ceil(placeOf(to)), first + 1, count);
  const edges = Array.from({ length: last - first + 1 }, (_, i) =>
    timeOfSource(clip, clip.in + (first + i) * piece),
  );
  return { source: [first * piece, last * piece], edges };
}

/** Each piece for as long as its pictures are shown. */
async function playRamp({ ch, sr }: PlanarAudio, edges: readonly number[], from: number, to: number) {
  const begin = Math.round(from * sr);
  const out = ch.map(() => new Float32Array(Math.max(1, Math.round(to * sr) - begin)));
  const length = ch[0]?.length ?? 0;
  const count = edges.length - 1;
  for (let i = 0; i < count; i++) {
    const [start, end] = [i, i + 1].map((edge) => Math.round((edge * length) / count)) as [number, number];
    const [at, next] = edges.slice(i, i + 2).map((edge) => Math.round(edge * sr)) as [number, number];
    const speed = (end - start) / (next - at);
    const isKept = Math.abs(speed - 1) <= HARDLY;
    const piece = ch.map((channel) => channel.slice(start, isKept ? start + next - at : end));
    const heard = isKept ? piece : await dsp('stretch', piece, sr, { rate: speed });
    for (const [c, channel] of heard.entries()) addPiece(out[c]!, channel, at - begin, Math.round(sr * JOIN));
  }
  return out;
}

/** Lays a piece into the sound, as far as it lies there. */
function addPiece(out: Float32Array, piece: Float32Array, at: number, join: number): void {
  const end = Math.min(piece.length, out.length - at);
  for (let i = Math.max(0, -at); i < end; i++) {
    out[at + i] = piece[i]! * Math.min(1, i / join, (piece.length - 1 - i) / join);
  }
}
