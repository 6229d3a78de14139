/** What changes a clip's sound itself, as against when and how loud it plays. */
import {
  biquadNode,
  capped,
  chain,
  clearVoice,
  compressorDelay,
  dfnDenoise,
  dsp,
  FX,
  inBackground,
  type PlanarAudio,
  renderGraph,
} from '../../../audio/dsp';
import { dbToGain } from '../../../shell';
import { type RampTable, rampTab } from '../time';
import type { SoundItem, SoundShape, TimelineClip } from '../types';

export type Sounding = TimelineClip | SoundItem;

/** A ramped sound is stretched in pieces of about this length, in source seconds. */
const RAMP_PIECE = 0.25;
/** Seconds over which each such piece comes in and goes out. */
const JOIN = 0.004;

/** Whether an item's EQ or compressor changes anything, so that its rendered sound must be played. */
export function hasEqOrComp({ eq, comp }: SoundShape): boolean {
  return Boolean(eq?.lo || eq?.mid || eq?.hi || comp);
}

export function speedOf(item: Sounding): number {
  return ('speed' in item && item.speed) || 1;
}

const isStretched = (item: Sounding) => Math.abs(speedOf(item) - 1) > 0.001;

/** Whether more shapes the sound than EQ and compressor, which forget within a second what came before. */
export function isRemade(item: Sounding): boolean {
  const ramped = 'ramp' in item && Boolean(item.ramp);
  return ramped || isStretched(item) || item.afx.enhance || item.afx.nr;
}

/** Whether more than the direction of the sound is changed. */
export function isShaped(item: Sounding): boolean {
  return isRemade(item) || hasEqOrComp(item);
}

/** Whether the sound must be computed anew, not only read from its file. */
export function isRendered(item: Sounding): boolean {
  return isShaped(item) || ('rev' in item && Boolean(item.rev));
}

/** Bass, middle, treble and one-knob compression. */
export async function eqProcess(sound: PlanarAudio, { eq, comp = 0 }: SoundShape): Promise<PlanarAudio> {
  const { ch, sr } = sound;
  const late = comp ? await compressorDelay(sr) : 0;
  const shaped = await renderGraph(
    ch,
    sr,
    (context, source) => {
      const nodes: AudioNode[] = [];
      if (eq?.lo) nodes.push(biquadNode(context, 'lowshelf', 180, { gain: eq.lo }));
      if (eq?.mid) nodes.push(biquadNode(context, 'peaking', 1500, { gain: eq.mid, Q: 0.8 }));
      if (eq?.hi) nodes.push(biquadNode(context, 'highshelf', capped(6000, sr), { gain: eq.hi }));
      if (comp) {
        const settings = {
          threshold: -10 - 30 * comp,
          ratio: 2 + 8 * comp,
          knee: 6,
          attack: 0.005,
          release: 0.18,
        };
        nodes.push(new DynamicsCompressorNode(context, settings));
        nodes.push(new GainNode(context, { gain: dbToGain(9 * comp) }));
      }
      return chain(source, ...nodes);
    },
    { late },
  );
  return { ch: shaped, sr };
}

/** Timeline seconds that a part of the source takes, from its beginning. */
function timeOf({ T }: RampTable, part: number): number {
  const step = Math.min(T.length - 2, Math.floor(part * (T.length - 1)));
  return T[step]! + (part * (T.length - 1) - step) * (T[step + 1]! - T[step]!);
}

/** The source piece by piece, each as long as its pictures are shown, joined without a click. */
async function ramped(item: TimelineClip, { ch, sr }: PlanarAudio): Promise<PlanarAudio> {
  const { in: start, out, ramp } = item;
  if (!ramp) return { ch, sr };
  const table = rampTab({ in: start, out, ramp });
  const length = ch[0]?.length ?? 0;
  const pieces = Math.max(1, Math.ceil((out - start) / RAMP_PIECE));
  const join = Math.round(sr * JOIN);
  const parts: Float32Array[][] = [];
  let played = 0;
  for (let f = 0; f < pieces; f++) {
    const [from, to] = [f, f + 1].map((edge) => Math.round((edge * length) / pieces)) as [number, number];
    // What the pieces before were too long or too short is made up for.
    const speed = (to - from) / (timeOf(table, (f + 1) / pieces) * sr - played);
    const piece = ch.map((channel) => channel.slice(from, to));
    const heard = Math.abs(speed - 1) > 0.02 ? await dsp('stretch', piece, sr, { rate: speed }) : piece;
    played += heard[0]?.length ?? 0;
    parts.push(heard.map((channel) => fadeEnds(Float32Array.from(channel), join)));
  }
  return { ch: ch.map((_, c) => concatenate(parts.map((part) => part[c] ?? new Float32Array(0)))), sr };
}

function fadeEnds(channel: Float32Array, length: number): Float32Array {
  const join = Math.min(length, channel.length);
  for (let i = 0; i < join; i++) {
    channel[i]! *= i / join;
    channel[channel.length - 1 - i]! *= i / join;
  }
  return channel;
}

export function concatenate(parts: readonly Float32Array[]): Float32Array {
  const whole = new Float32Array(parts.reduce((sum, part) => sum + part.length, 0));
  let at = 0;
  for (const part of parts) {
    whole.set(part, at);
    at += part.length;
  }
  return whole;
}

/** The settings hold no learned noise, so the audio editor's can't get into this sound. */
const ENHANCED = { str: 'medium', target: '-16' } as const;
const CEILING = -1;

/** By what factor a voice must become louder once it is clear; 1 for silence. */
export async function voiceGain({ ch, sr }: PlanarAudio): Promise<number> {
  const clear = await clearVoice(ch, sr, ENHANCED.str);
  const loudness = await inBackground('measureLufs', [clear, sr]);
  return Number.isFinite(loudness) ? dbToGain(Number(ENHANCED.target) - loudness) : 1;
}

/**
 * A stretch of the item's source as the item plays it. An enhanced voice comes to its loudness by itself, or by the
 * gain that all stretches of a long item share.
 */
export async function shapeSound(item: Sounding, source: PlanarAudio, gain?: number): Promise<PlanarAudio> {
  const { sr } = source;
  let { ch } = source;
  // First, since a ramp begins where the clip does, and not its source.
  if ('rev' in item && item.rev) ch = ch.map((channel) => channel.slice().reverse());
  if ('ramp' in item && item.ramp) ({ ch } = await ramped(item, { ch, sr }));
  else if (isStretched(item)) ch = await dsp('stretch', ch, sr, { rate: speedOf(item) });
  if (item.afx.enhance) {
    if (gain) {
      const clear = await clearVoice(ch, sr, ENHANCED.str);
      ch = await inBackground('limitPeaks', [clear, sr, CEILING, gain]);
    } else {
      ch = (await FX['enhance']?.run?.(ch, sr, ENHANCED)) ?? ch;
    }
  } else if (item.afx.nr) {
    ch = await withoutNoise(ch, sr);
  }
  return hasEqOrComp(item) ? eqProcess({ ch, sr }, item) : { ch, sr };
}

async function withoutNoise(ch: PlanarAudio['ch'], sr: number): Promise<PlanarAudio['ch']> {
  try {
    return await dfnDenoise(ch, sr);
  } catch {
    // Without the model, the plain way serves.
    return dsp('nr', ch, sr, { reduce: 18, sens: 2.5 });
  }
}
