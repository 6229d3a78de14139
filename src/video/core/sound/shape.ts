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
import type { SoundShape } from '../types';
import { changesTempo, type Sounding } from './tempo';

/** Whether an item's EQ or compressor changes anything, so that its rendered sound must be played. */
export function hasEqOrComp({ eq, comp }: SoundShape): boolean {
  return Boolean(eq?.lo || eq?.mid || eq?.hi || comp);
}

/** Whether more shapes the sound than EQ and compressor, which forget within a second what came before. */
export function isRemade(item: Sounding): boolean {
  return changesTempo(item) || item.afx.enhance || item.afx.nr;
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
  const late = comp ? compressorDelay(sr) : 0;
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
 * Cleans a stretch of the item's sound, which has its speed already, and gives it the item's EQ. An enhanced voice
 * comes to its loudness by itself, or by the gain that all stretches of a long item share.
 */
export async function shapeSound(item: Sounding, source: PlanarAudio, gain?: number): Promise<PlanarAudio> {
  const { sr } = source;
  let { ch } = source;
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
