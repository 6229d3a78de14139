/** The tuner's ear, and the tone to tune by. */
import { detectPitch, getAudioContext, masterOutput } from '../../audio/dsp';
import { endStream, median, openMicrophone } from '../../shell';
import { type Reading, readPitch, type TunedInstrument } from './tuner';

/**
 * Both the analyser's window and the length of the array it fills. At 48,000 Hz that is about 85
 * milliseconds of sound.
 */
const FRAME = 4096;
/** A pitch is the middle one of the last so many. */
const HISTORY = 5;
/**
 * A pitch has to be clearer than this to enter the history.
 */
const CLEAR = 0.85;

/**
 * Shared with the view, which writes ref and inst. Both are read at each hearing, so a change
 * counts without a restart.
 */
export const TN = {
  on: false,
  ref: 440,
  inst: 'chromatic' as TunedInstrument,
  hist: [] as number[],
  stream: null as MediaStream | null,
  an: null as AnalyserNode | null,
};

/** None while nothing is heard clearly. */
export type Hear = (reading: Reading | null) => void;

/**
 * Without a stream it leaves TN as it was, so the caller sees the tuner still off.
 */
export async function startTuner(hear: Hear): Promise<void> {
  const stream = await openMicrophone({ missing: 'This browser cannot use the microphone.' });
  if (!stream) return;
  const context = getAudioContext();
  const an = new AnalyserNode(context, { fftSize: FRAME });
  context.createMediaStreamSource(stream).connect(an);
  Object.assign(TN, { on: true, stream, an, hist: [] });
  // Unplugged, or taken back by the user.
  for (const track of stream.getTracks()) track.onended = () => TN.stream === stream && stopTuner(hear);
  const frame = new Float32Array(FRAME);
  let heardAt = 0;
  const listen = () => {
    // The analyser stands for this one run. Stopping sets it to null and a new start puts another
    // in its place, and either ends this loop.
    if (TN.an !== an) return;
    requestAnimationFrame(listen);
    // Between two blocks there is nothing new to hear.
    if (context.currentTime - heardAt < 0.04) return;
    heardAt = context.currentTime;
    an.getFloatTimeDomainData(frame);
    const found = detectPitch(frame, context.sampleRate);
    // A clear pitch joins the history, an unclear one leaves it alone so that the last note stays,
    // and none at all empties it. Of 440, 441, 880, 440 and 439 the median is 440, so a single
    // jump of an octave doesn't show.
    if (found && found.clarity > CLEAR) TN.hist = [...TN.hist, found.freq].slice(-HISTORY);
    else if (!found) TN.hist = [];
    hear(TN.hist.length > 0 ? readPitch(median(TN.hist), TN.ref, TN.inst) : null);
  };
  listen();
}

export function stopTuner(hear: Hear): void {
  if (TN.stream) endStream(TN.stream);
  // Clearing the analyser is what ends the listening loop at its next frame.
  Object.assign(TN, { on: false, stream: null, an: null, hist: [] });
  hear(null);
}

let tone: { oscillator: OscillatorNode; gain: GainNode } | null = null;

export const isToneOn = () => tone !== null;

/**
 * Asked for a tone while one sounds, it fades the old one and starts another, which is how a new
 * reference is taken over.
 */
export function playReference(on: boolean): void {
  const context = getAudioContext();
  if (tone) {
    tone.gain.gain.setTargetAtTime(0, context.currentTime, 0.02);
    // The fade has a time constant of 0.02 seconds, so after 0.2 the gain is down to about e^-10
    // of what it was and the end makes no click.
    tone.oscillator.stop(context.currentTime + 0.2);
    tone = null;
  }
  if (!on) return;
  const gain = new GainNode(context, { gain: 0 });
  gain.gain.setTargetAtTime(0.15, context.currentTime, 0.02);
  const oscillator = new OscillatorNode(context, { frequency: TN.ref });
  oscillator.connect(gain).connect(masterOutput());
  oscillator.start();
  tone = { oscillator, gain };
}
