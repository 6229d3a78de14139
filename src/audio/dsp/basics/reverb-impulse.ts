/** The echo of a room that doesn't exist. */

const BEFORE_FIRST_ECHO = 0.012;

/** Noise that fades by 60 dB over the length; `darkness` (0 to 1) takes away its treble. */
export function reverbImpulse(context: BaseAudioContext, seconds: number, darkness: number): AudioBuffer {
  const rate = context.sampleRate;
  const before = Math.round(BEFORE_FIRST_ECHO * rate);
  const length = Math.max(1, Math.round(seconds * rate));
  const impulse = context.createBuffer(2, before + length, rate);
  const step = 1 - 0.9 * darkness;
  const fade = Math.exp(-6.9 / length);
  for (const channel of [0, 1]) {
    const data = impulse.getChannelData(channel);
    let smooth = 0;
    let level = 1;
    for (let i = 0; i < length; i++) {
      smooth += step * (Math.random() * 2 - 1 - smooth);
      data[before + i] = smooth * level;
      level *= fade;
    }
  }
  return impulse;
}
