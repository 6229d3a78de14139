/** The one audio clock and output of the program: every player connects here. */
import type { PlanarAudio } from './types';

/** What browsers take for a sound, in samples per second, and its channels. */
export const PLAYED_RATES = { lowest: 3_000, highest: 768_000 };
const MOST_CHANNELS = 32;

let context: AudioContext | null = null;
let output: { gain: GainNode; analysers: readonly [AnalyserNode, AnalyserNode] } | null = null;

/** The shared context, made on first use and woken when the browser has put it to sleep. */
export function getAudioContext(): AudioContext {
  context ??= new AudioContext();
  if (context.state === 'suspended') context.resume().catch(() => {});
  return context;
}

/** The shared context if anything has used it yet, to read its clock. */
export function sharedAudioContext(): AudioContext | null {
  return context;
}

function shared() {
  if (!output) {
    const live = getAudioContext();
    // Always both channels: a mono recording would reach only the left meter.
    const gain = new GainNode(live, { channelCount: 2, channelCountMode: 'explicit' });
    const splitter = live.createChannelSplitter(2);
    const tap = (channel: number) => {
      const analyser = live.createAnalyser();
      analyser.fftSize = 1024;
      splitter.connect(analyser, channel);
      return analyser;
    };
    gain.connect(live.destination);
    gain.connect(splitter);
    output = { gain, analysers: [tap(0), tap(1)] };
  }
  return output;
}

export function masterOutput(): GainNode {
  return shared().gain;
}

/** Left and right, for level meters. */
export function meterAnalysers(): readonly [AnalyserNode, AnalyserNode] {
  return shared().analysers;
}

/** The sound as nodes play it. */
export function audioBufferOf({ ch, sr }: PlanarAudio): AudioBuffer {
  const heard = ch.slice(0, MOST_CHANNELS);
  const buffer = new AudioBuffer({
    numberOfChannels: Math.max(1, heard.length),
    length: Math.max(1, ch[0]?.length ?? 0),
    sampleRate: sr,
  });
  for (const [c, channel] of heard.entries()) buffer.copyToChannel(channel as Float32Array<ArrayBuffer>, c);
  return buffer;
}
