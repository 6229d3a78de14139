/** Puts a rendered sound on an audio graph, with its gain over time. */
import { audioBufferOf } from '../../../audio/dsp';
import { type ClipSound, soundInput } from '../operations';
import type { AudioPlanEntry, VideoDocument } from '../types';
import { VX } from '../vx';

const SHORTEST = 0.005;
const GAIN_POINTS = 60;

export function startSound(
  context: BaseAudioContext,
  destination: AudioNode,
  sound: ClipSound,
  entry: AudioPlanEntry,
  from: number,
  to: number,
  duck: ((t: number) => number) | null = null,
  start = 0,
  project: VideoDocument = VX,
): AudioBufferSourceNode | null {
  // Only what has been rendered can be played: the caller may hold a part of the item.
  const rendered = (sound.ch[0]?.length ?? 0) / sound.sr;
  const begin = Math.max(from, entry.start + sound.from);
  const end = Math.min(to, entry.start + entry.dur, entry.start + sound.from + rendered);
  if (end - begin < SHORTEST) return null;

  const source = new AudioBufferSourceNode(context, { buffer: audioBufferOf(sound) });
  const gain = new GainNode(context);
  source.connect(gain).connect(soundInput(context, destination, entry.it, from, to, project));
  const points = Math.max(2, Math.ceil((end - begin) * GAIN_POINTS));
  const curve = Float32Array.from({ length: points }, (_, i) => {
    const t = begin + ((end - begin) * i) / (points - 1);
    return entry.g(t - entry.start) * (duck?.(t) ?? 1);
  });
  // Between two samples the browser would read a blend of both, which dulls the sound.
  const onGrid = (seconds: number, rate: number) => Math.round(seconds * rate) / rate;
  const when = onGrid(start + begin - from, context.sampleRate);
  gain.gain.setValueAtTime(curve[0] ?? 0, when);
  gain.gain.setValueCurveAtTime(curve, when, Math.max(0.02, end - begin));
  source.start(when, onGrid(begin - entry.start - sound.from, sound.sr), end - begin);
  return source;
}
