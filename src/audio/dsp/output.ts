/** The one audio clock and output of the program: every player connects here. */
import type { PlanarAudio } from './types';

/** What browsers take for a sound, in samples per second, and its channels. */
export const PLAYED_RATES = { lowest: 3_000, highest: 768_000 };
const MOST_CHANNELS = 32;

let context: AudioContext | null = null;
let output: { gain: GainNode; analysers: readonly [AnalyserNode, AnalyserNode] } | null = null;

/** Even slow loudspeakers have begun by then. */
const DEVICE_WAIT_MS = 1500;
let isDeviceAwaited = false;

/**
 * Some browsers never begin where the computer has no sound device, and whatever plays would stand still with their clock.
 * Then it goes by the computer's own, without a sound. When a device comes after all, what plays begins anew with it.
 */
function runWithoutDevice(silent: AudioContext): void {
  // Before the first press, no page may be heard.
  if (isDeviceAwaited || silent.currentTime > 0 || !navigator.userActivation?.hasBeenActive) return;
  isDeviceAwaited = true;
  setTimeout(() => {
    if (silent.state === 'running') return;
    const began = performance.now();
    const get = () => (performance.now() - began) / 1000;
    Object.defineProperty(silent, 'currentTime', { configurable: true, get });
    silent.addEventListener('statechange', () => Reflect.deleteProperty(silent, 'currentTime'), { once: true });
  }, DEVICE_WAIT_MS);
}

/** The shared context, made on first use and woken when the browser has put it to sleep. */
export function getAudioContext(): AudioContext {
  context ??= new AudioContext();
  if (context.state === 'suspended') {
    context.resume().catch(() => {});
    runWithoutDevice(context);
  }
  return context;
}

/** The shared context if anything has used it yet, to read its clock. */
export function sharedAudioContext(): AudioContext | null {
  return context;
}

/** From a sample's time on that clock until it is heard, in seconds. Browsers know it only once something has played. */
export function heardAfter(): number {
  const { outputLatency, baseLatency } = getAudioContext();
  return (outputLatency || 0) + (baseLatency || 0);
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
