/** What synthesised voices are made of, on live and offline contexts alike. */

export function midiToHz(note: number): number {
  return 440 * 2 ** ((note - 69) / 12);
}

/** Exponential ramps can't start from or reach nothing. */
const SILENT = 0.0001;

/** A gain into the destination that springs up at `time` and dies away; answers it, for sources to connect to. */
export function decayEnvelope(
  context: BaseAudioContext,
  destination: AudioNode,
  time: number,
  peak: number,
  decay: number,
  attack = 0.001,
): GainNode {
  const node = new GainNode(context, { gain: SILENT });
  node.gain.setValueAtTime(SILENT, time);
  node.gain.exponentialRampToValueAtTime(Math.max(2 * SILENT, peak), time + attack);
  node.gain.exponentialRampToValueAtTime(SILENT, time + attack + decay);
  node.connect(destination);
  return node;
}

export function makeFilter(
  context: BaseAudioContext,
  type: BiquadFilterType,
  frequency: number,
  q?: number,
): BiquadFilterNode {
  return new BiquadFilterNode(context, { type, frequency, ...(q === undefined ? {} : { Q: q }) });
}

const noises = new WeakMap<BaseAudioContext, AudioBuffer>();

function whiteNoise(context: BaseAudioContext): AudioBuffer {
  let buffer = noises.get(context);
  if (!buffer) {
    buffer = context.createBuffer(1, Math.ceil(context.sampleRate), context.sampleRate);
    const samples = buffer.getChannelData(0);
    for (let i = 0; i < samples.length; i++) samples[i] = Math.random() * 2 - 1;
    noises.set(context, buffer);
  }
  return buffer;
}

/** White noise from `time` on. The second that is kept of it goes round, or long bursts would break off. */
export function noiseBurst(context: BaseAudioContext, time: number, duration: number): AudioBufferSourceNode {
  const source = new AudioBufferSourceNode(context, { buffer: whiteNoise(context), loop: true });
  source.start(time, Math.random() * 0.5);
  source.stop(time + duration);
  return source;
}
