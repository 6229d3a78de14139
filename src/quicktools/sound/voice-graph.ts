/** What a voice goes through after its pitch was changed. */
import { biquadNode, capped, chain, sweep } from '../../audio/dsp';
import type { VoiceSettings } from './voices';

/** Seconds of reverb when nothing else is said, and what the echo takes to fade away. */
const USUAL_REVERB = 2;
/**
 * With an echo of 0.28 s the repeats come at 0.28, 0.56, 0.84 and 1.12 s, at levels of about 0.42,
 * 0.16, 0.06 and 0.02, so little is lost by ending here.
 */
const ECHO_TAIL = 1.2;
/** Hiss and crackle repeat after so many seconds, which nobody hears. */
const NOISE_SECONDS = 20;
/**
 * The chance of a click at a sample: at 48000 Hz that makes about 12 a second.
 */
const CRACKLES = 0.00025;

/**
 * Both the tail and the impulse take their length from here, so the two agree. Without a level
 * there is no reverb, whatever `verbS` says.
 */
const reverbSeconds = ({ verb, verbS = USUAL_REVERB }: VoiceSettings) => (verb ? verbS : 0);

/** How long the voice is still heard after it has ended. */
export const tailOf = (voice: VoiceSettings) => reverbSeconds(voice) + (voice.echo ? ECHO_TAIL : 0);

const gainNode = (context: BaseAudioContext, gain: number) => new GainNode(context, { gain });

/**
 * Signals that meet at one node are added, not averaged, so the sum can go beyond 1.
 * `qtVoiceRender` lowers the finished recording for that.
 */
function sumOf(context: BaseAudioContext, ...nodes: AudioNode[]): AudioNode {
  const sum = gainNode(context, 1);
  for (const node of nodes) node.connect(sum);
  return sum;
}

/** Repeats itself, softer each time. */
function feedback(context: BaseAudioContext, delayTime: number, gain: number): DelayNode {
  const delay = new DelayNode(context, { maxDelayTime: 1, delayTime });
  // `connect` returns the node it connects to, which closes the loop in one line. The delay is
  // both the way in and the way out: the first repeat comes at full level after `delayTime`, the
  // second times `gain`, and the dry voice isn't in it. A gain of 1 or more would not die away.
  delay.connect(gainNode(context, gain)).connect(delay);
  return delay;
}

function voiced(context: BaseAudioContext, from: AudioNode, [low, high]: readonly [number, number]): AudioNode {
  const at = (frequency: number) => capped(frequency, context.sampleRate);
  // The peak sits at the geometric middle of the band: for 380 and 3200 Hz that is about 1103 Hz.
  return chain(
    from,
    biquadNode(context, 'highpass', at(low), { Q: 0.9 }),
    biquadNode(context, 'lowpass', at(high), { Q: 0.9 }),
    biquadNode(context, 'peaking', at(Math.sqrt(low * high)), { Q: 0.8, gain: 5 }),
  );
}

function driven(context: BaseAudioContext, from: AudioNode, drive: number): AudioNode {
  const k = 60 * drive;
  const curve = Float32Array.from({ length: 2048 }, (_, i) => {
    // Runs from exactly -1 at 0 to 1 at 2047. The curve keeps both ends and lifts what is quiet:
    // with a drive of 0.5, k is 30 and 0.1 becomes 3.1 / 4 = 0.775. The gain behind it, 1 / 1.8
    // here, takes back some of that loudness.
    const x = i / 1023.5 - 1;
    return ((1 + k) * x) / (1 + k * Math.abs(x));
  });
  return chain(
    from,
    new WaveShaperNode(context, { curve, oversample: '4x' }),
    gainNode(context, 1 / (1 + 1.6 * drive)),
  );
}

function ringing(
  context: BaseAudioContext,
  from: AudioNode,
  { ring = 0, ringMix = 1 }: VoiceSettings,
  at: number,
) {
  // What the sweep sends is added to the gain's own value, so that has to be 0, or the unchanged
  // voice would come through too.
  const multiplied = gainNode(context, 0);
  sweep(context, ring, at).connect(multiplied.gain);
  from.connect(multiplied);
  if (ringMix >= 1) return multiplied.connect(gainNode(context, 1.8));
  // A mix of 0.45 leaves 0.55 of the dry voice and takes 0.72 of the multiplied one.
  const dry = from.connect(gainNode(context, 1 - ringMix));
  return sumOf(context, dry, multiplied.connect(gainNode(context, 1.6 * ringMix)));
}

function swaying(context: BaseAudioContext, from: AudioNode, { wobble }: VoiceSettings, at: number): AudioNode {
  // Seconds, Hz, seconds. The depth has to stay below the base, since a delay can't be negative.
  const [base, rate, depth] = wobble ? [0.012, 1.3, 0.006] : [0.018, 0.9, 0.004];
  const delay = new DelayNode(context, { maxDelayTime: 0.1, delayTime: base });
  sweep(context, rate, at).connect(gainNode(context, depth)).connect(delay.delayTime);
  from.connect(delay);
  // The moving delay alone bends the pitch; the chorus below needs the dry voice beside it.
  if (wobble) return delay;
  return sumOf(context, from.connect(gainNode(context, 0.75)), delay.connect(gainNode(context, 0.6)));
}

const randomly = () => 2 * Math.random() - 1;

function reverbOf(seconds: number, sampleRate: number): AudioBuffer {
  const length = Math.round(sampleRate * seconds);
  const impulse = new AudioBuffer({ numberOfChannels: 2, length, sampleRate });
  for (const channel of [0, 1]) {
    const samples = impulse.getChannelData(channel);
    // Noise that fades with the cube of the time left: halfway it is down to an eighth. Each
    // channel gets its own noise, so the two sides differ.
    for (let i = 0; i < length; i++) samples[i] = randomly() * (1 - i / length) ** 3;
  }
  return impulse;
}

function noiseOf({ noise = 0, crackle }: VoiceSettings, sampleRate: number): AudioBuffer {
  const buffer = new AudioBuffer({ length: NOISE_SECONDS * sampleRate, sampleRate });
  const samples = buffer.getChannelData(0);
  for (let i = 0; i < samples.length; i++) {
    samples[i] = noise * randomly() + (crackle && Math.random() < CRACKLES ? 0.25 * randomly() : 0);
  }
  return buffer;
}

/**
 * Builds the voice's nodes behind a source that begins at the second `at` of the recording. All windows of a recording
 * share what is left to chance, so that no seam is heard.
 */
export function voiceGraph(voice: VoiceSettings, sampleRate: number) {
  const { band, chorus, comb, crackle, drive, echo, hp, low, lp, noise, ring, verb, wobble } = voice;
  const impulse = verb ? reverbOf(reverbSeconds(voice), sampleRate) : null;
  const hiss = noise || crackle ? noiseOf(voice, sampleRate) : null;

  // Called with `at` for the sweeps and the noise to go on from there. The order counts:
  // distortion works on what the filters before it have left.
  return (context: BaseAudioContext, source: AudioNode, at: number): AudioNode => {
    let end = source;
    if (hp) end = end.connect(biquadNode(context, 'highpass', capped(hp, sampleRate)));
    if (band) end = voiced(context, end, band);
    if (lp) end = end.connect(biquadNode(context, 'lowpass', capped(lp, sampleRate), { Q: 3 }));
    if (low) end = end.connect(biquadNode(context, 'lowshelf', 180, { gain: low }));
    if (drive) end = driven(context, end, drive);
    if (ring) end = ringing(context, end, voice, at);
    if (comb) {
      const metal = end.connect(feedback(context, comb, 0.55));
      end = sumOf(context, end, metal).connect(gainNode(context, 0.7));
    }
    if (chorus || wobble) end = swaying(context, end, voice, at);

    // Reverb, echo and hiss lie side by side on the dry voice, so the echo gets no reverb and the
    // hiss no distortion.
    const heard = [end];
    if (verb) {
      // A convolver refuses a buffer of another sample rate, so `sampleRate` must be the
      // context's.
      const reverb = end.connect(new ConvolverNode(context, { buffer: impulse }));
      heard.push(reverb.connect(gainNode(context, verb)));
    }
    if (echo) heard.push(end.connect(feedback(context, echo, 0.38)).connect(gainNode(context, 0.42)));
    if (hiss) {
      const player = new AudioBufferSourceNode(context, { buffer: hiss, loop: true });
      // A source that begins at second 50 starts 10 seconds into the noise, just where the loop
      // would be by then.
      player.start(0, at % NOISE_SECONDS);
      heard.push(player.connect(biquadNode(context, 'bandpass', capped(2200, sampleRate))));
    }
    return sumOf(context, ...heard);
  };
}
