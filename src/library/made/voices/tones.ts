/** Instruments with a pitch. Notes are MIDI numbers; a voice is played by calling it, and ends by itself. */
import { makeFilter, midiToHz } from '../../../audio/dsp';
import { gainEnvelope, startDetuned, startOsc, tanhShaper } from './parts';

/**
 * The context, destination and start time come first in each voice; the tuple names what follows
 * them.
 */
type Voice<Given extends unknown[]> = (
  context: BaseAudioContext,
  destination: AudioNode,
  time: number,
  ...given: Given
) => void;

/**
 * A voice may leave out trailing parameters: `keysChord` and `brassStab` fit this type but ignore
 * a given `cutoff`.
 */
type ChordVoice = Voice<[length: number, notes: readonly number[], peak?: number, cutoff?: number]>;
type HeldVoice<More extends unknown[] = []> = Voice<[length: number, note: number, peak?: number, ...More]>;
/** What is struck or plucked dies away by itself, in `decay` seconds. */
type StruckVoice<More extends unknown[] = []> = Voice<[note: number, peak?: number, decay?: number, ...More]>;

/** An electric piano. */
export const keysChord: ChordVoice = (context, destination, time, length, notes, peak = 0.07) => {
  // All notes share this envelope, so `peak` holds for each tone and bigger chords are louder. The
  // release is capped: a length of 1 fades for 1.6 s, but a length of 3 fades for 2.4 s and is
  // silent before its 3 s are over.
  const body = gainEnvelope(context, destination, time, 0.006, peak, 0.02, Math.min(2.4, length + 0.6));
  const hammer = gainEnvelope(context, destination, time, 0.004, 0.25 * peak, 0, 0.5);
  for (const note of notes) {
    // The extra 2.5 s outlast the longest release, even when `length` is 0.
    startOsc(context, 'sine', midiToHz(note), time, length + 2.5, body);
    startOsc(context, 'triangle', 2 * midiToHz(note), time, 0.6, hammer);
  }
};

export const padChord: ChordVoice = (context, destination, time, length, notes, peak = 0.06, cutoff = 1800) => {
  const filter = makeFilter(context, 'lowpass', cutoff, 0.4);
  // A length of 4 rises for 0.9 s, holds for 3.1 s and fades from 4 s to 5.4 s, before the tones
  // stop at 5.55 s. Below 3 s the rise shortens and the fade begins early: a length of 1 starts
  // fading at 0.4 s.
  filter.connect(
    gainEnvelope(context, destination, time, Math.min(0.9, 0.3 * length), peak, Math.max(0, length - 0.9), 1.4),
  );
  for (const note of notes) {
    startDetuned(context, 'sawtooth', midiToHz(note), [-7, 6], time, length + 1.5, filter);
  }
};

export const fmBell: StruckVoice = (context, destination, time, note, peak = 0.06, decay = 1.6) => {
  const pitch = midiToHz(note);
  const carrier = startOsc(
    context,
    'sine',
    pitch,
    time,
    decay + 0.05,
    gainEnvelope(context, destination, time, 0.002, peak, 0, decay),
  );
  // The gain is the swing of the carrier's frequency in Hz. At a pitch of 440 it shrinks from 880
  // to 1, so a bright strike settles into a nearly plain sine. The ramp ends at 1 because an
  // exponential can't reach 0.
  const depth = new GainNode(context, { gain: 2 * pitch });
  depth.gain.setValueAtTime(2 * pitch, time);
  depth.gain.exponentialRampToValueAtTime(1, time + decay);
  depth.connect(carrier.frequency);
  // A modulator at 3.5 times the pitch adds partials that aren't whole multiples of it, which
  // gives the bell its metallic colour.
  startOsc(context, 'sine', 3.5 * pitch, time, decay + 0.05, depth);
};

export const pluckNote: StruckVoice<[type?: OscillatorType]> = (
  context,
  destination,
  time,
  note,
  peak = 0.09,
  decay = 0.35,
  type = 'sawtooth',
) => {
  const filter = makeFilter(context, 'lowpass', 5200, 2);
  // A ramp starts from the event before it. Without this one, the filter of a note scheduled ahead
  // would begin to close before the note sounds.
  filter.frequency.setValueAtTime(5200, time);
  filter.frequency.exponentialRampToValueAtTime(500, time + decay);
  filter.connect(gainEnvelope(context, destination, time, 0.003, peak, 0, decay));
  startOsc(context, type, midiToHz(note), time, decay + 0.05, filter);
};

export const bassNote: HeldVoice<[type?: OscillatorType]> = (
  context,
  destination,
  time,
  length,
  note,
  peak = 0.22,
  type = 'triangle',
) => {
  const filter = makeFilter(context, 'lowpass', 420);
  // Attack and release are taken out of the length: 0.5 s holds for 0.38 s and is silent at 0.488
  // s. Notes shorter than 0.12 s have no hold and last 0.108 s.
  filter.connect(gainEnvelope(context, destination, time, 0.008, peak, Math.max(0, length - 0.12), 0.1));
  startOsc(context, type, midiToHz(note), time, length + 0.15, filter);
};

export const subBass: HeldVoice = (context, destination, time, length, note, peak = 0.5) => {
  const pitch = midiToHz(note);
  const envelope = gainEnvelope(context, destination, time, 0.004, peak, Math.max(0, length - 0.3), 0.3);
  // The fall from 2.2 times the pitch within 60 ms makes the thump: 55 Hz starts at 121 Hz.
  // `startOsc` has already set the starting event that the ramp needs.
  startOsc(context, 'sine', 2.2 * pitch, time, length + 0.35, envelope).frequency.exponentialRampToValueAtTime(
    pitch,
    time + 0.06,
  );
};

/** A drum machine's long bass drum, which may slide to another note after half its length. */
export function bass808(
  context: BaseAudioContext,
  destination: AudioNode,
  time: number,
  length: number,
  note: number,
  glideTo = note,
  peak = 0.5,
  glideTime = 0.12,
): void {
  const pitch = midiToHz(note);
  const drive = tanhShaper(context, 2.2);
  // The envelope comes after the overdrive, so the tone stays equally rough while it fades. The
  // other way round it would turn cleaner as it got quieter.
  drive.connect(gainEnvelope(context, destination, time, 0.004, peak, Math.max(0, length - 0.2), 0.2));
  const { frequency } = startOsc(context, 'sine', 2 * pitch, time, length + 0.35, drive);
  frequency.exponentialRampToValueAtTime(pitch, time + 0.05);
  if (glideTo === note) return;
  const from = time + 0.55 * length;
  // Pins the pitch until the slide begins; otherwise the ramp would start right after the opening
  // drop. With a length of 1 the slide runs from 0.55 s to 0.67 s. The length must exceed about
  // 0.09 s for the slide to start after that drop.
  frequency.setValueAtTime(pitch, from);
  frequency.exponentialRampToValueAtTime(midiToHz(glideTo), from + glideTime);
}

export const supersawStab: ChordVoice = (
  context,
  destination,
  time,
  length,
  notes,
  peak = 0.035,
  cutoff = 3500,
) => {
  const filter = makeFilter(context, 'lowpass', cutoff);
  filter.connect(gainEnvelope(context, destination, time, 0.01, peak, Math.max(0, length - 0.08), 0.08));
  for (const note of notes) {
    // Four oscillators a note, each at up to `peak`: a triad sums twelve.
    startDetuned(context, 'sawtooth', midiToHz(note), [-14, -5, 5, 14], time, length + 0.05, filter);
  }
};

export const stringPad: ChordVoice = (
  context,
  destination,
  time,
  length,
  notes,
  peak = 0.02,
  cutoff = 2400,
) => {
  const filter = makeFilter(context, 'lowpass', cutoff, 0.5);
  filter.connect(
    gainEnvelope(context, destination, time, Math.min(0.6, 0.4 * length), peak, Math.max(0, length - 0.6), 0.9),
  );
  // It feeds `detune`, so the 6 means cents: the tone at -9 sways between -15 and -3, and the sway
  // is equally wide at any pitch.
  const vibrato = new GainNode(context, { gain: 6 });
  startOsc(context, 'sine', 5.2, time, length + 1.15, vibrato);
  for (const note of notes) {
    for (const { detune } of startDetuned(
      context,
      'sawtooth',
      midiToHz(note),
      [-9, 0, 8],
      time,
      length + 1.05,
      filter,
    )) {
      // One vibrato drives all tones, so they sway together; its signal is added to the detuning
      // each already has.
      vibrato.connect(detune);
    }
  }
};

export const brassStab: ChordVoice = (context, destination, time, length, notes, peak = 0.03) => {
  const filter = makeFilter(context, 'lowpass', 400, 1.5);
  filter.frequency.setValueAtTime(400, time);
  filter.frequency.linearRampToValueAtTime(2800, time + 0.08);
  // The lower bound of 0.2 s keeps this ramp's end behind the rise, which ends at 0.08 s, however
  // short the stab is.
  filter.frequency.exponentialRampToValueAtTime(1200, time + Math.max(0.2, length));
  filter.connect(gainEnvelope(context, destination, time, 0.03, peak, Math.max(0, length - 0.1), 0.18));
  for (const note of notes) {
    startDetuned(context, 'sawtooth', midiToHz(note), [-6, 6], time, length + 0.25, filter);
  }
};

/** Somebody whistles. */
export const vibratoLead: HeldVoice = (context, destination, time, length, note, peak = 0.035) => {
  const pitch = midiToHz(note);
  const envelope = gainEnvelope(context, destination, time, 0.04, peak, Math.max(0, length - 0.1), 0.1);
  const { frequency } = startOsc(context, 'sine', pitch, time, length + 0.15, envelope);
  // This one feeds `frequency`, which counts in Hz, so the depth must grow with the pitch: 440 Hz
  // sways by 5.28 Hz, about 21 cents.
  const depth = new GainNode(context, { gain: 0.012 * pitch });
  depth.connect(frequency);
  startOsc(context, 'sine', 5.5, time, length + 0.15, depth);
};

/** A distorted guitar: the note, its fifth and its octave. */
export const powerChord: HeldVoice<[drive?: number]> = (
  context,
  destination,
  time,
  length,
  note,
  peak = 0.05,
  drive = 6,
) => {
  // All four tones enter one shaper and distort as a sum, which makes them growl together. Its
  // curve ends at 1 and -1, so `peak` governs the whole chord, not each tone as in the other
  // chords.
  const amplifier = tanhShaper(context, drive);
  amplifier
    .connect(makeFilter(context, 'lowpass', 2600, 0.7))
    .connect(gainEnvelope(context, destination, time, 0.004, peak, Math.max(0, length - 0.06), 0.08));
  // Semitones above the note, and cents. The root is doubled, 13 cents apart, to thicken it.
  for (const [above, cents] of [
    [0, -6],
    [0, 7],
    [7, -4],
    [12, 5],
  ] as const) {
    startDetuned(context, 'sawtooth', midiToHz(note + above), [cents], time, length + 0.05, amplifier);
  }
};

export const chipNote: HeldVoice<[type?: OscillatorType]> = (
  context,
  destination,
  time,
  length,
  note,
  peak = 0.05,
  type = 'square',
) => {
  const envelope = gainEnvelope(context, destination, time, 0.002, peak, Math.max(0, length - 0.03), 0.03);
  startOsc(context, type, midiToHz(note), time, length, envelope);
};

/** A struck bar: its note, and an overtone that is gone sooner. */
function struckBar(overtone: number, level: number, lasts: number, fades: number) {
  // `lasts` and `fades` are shares of the note's decay. `lasts` must not fall much below `fades`,
  // or the overtone would be cut off before it has faded.
  return (
    context: BaseAudioContext,
    destination: AudioNode,
    time: number,
    note: number,
    peak: number,
    decay: number,
    attack: number,
  ) => {
    const pitch = midiToHz(note);
    const body = gainEnvelope(context, destination, time, attack, peak, 0, decay);
    startOsc(context, 'sine', pitch, time, decay + 0.05, body);
    const strike = gainEnvelope(context, destination, time, 0.001, level * peak, 0, fades * decay);
    startOsc(context, 'sine', overtone * pitch, time, lasts * decay, strike);
  };
}
/**
 * At a decay of 0.5 s the overtone fades in 0.09 s, and its oscillator stops at 0.2 s.
 */
const wood = struckBar(3.93, 0.35, 0.3, 0.18);
const metal = struckBar(2.76, 0.4, 0.5, 0.35);

export const marimbaNote: StruckVoice = (context, destination, time, note, peak = 0.12, decay = 0.5) => {
  wood(context, destination, time, note, peak, decay, 0.002);
};

export const chimeNote: StruckVoice = (context, destination, time, note, peak = 0.06, decay = 1.2) => {
  metal(context, destination, time, note, peak, decay, 0.001);
};

/** Each partial is two tones a little apart in Hz, which beat. */
const BOWL = [
  { ratio: 1, level: 1, beat: 0.6 },
  { ratio: 2.71, level: 0.45, beat: 1.3 },
  { ratio: 5.12, level: 0.2, beat: 2 },
] as const;

export const singingBowl: StruckVoice = (context, destination, time, note, peak = 0.05, decay = 6) => {
  for (const { ratio, level, beat } of BOWL) {
    const pitch = ratio * midiToHz(note);
    // Higher partials die sooner: of 6 s, the second keeps about 4 s and the third about 3.1 s.
    const envelope = gainEnvelope(context, destination, time, 0.02, peak * level, 0, decay / ratio ** 0.4);
    // The pair swells and sinks `beat` times a second: 0.6 means once in about 1.7 s.
    for (const hz of [pitch, pitch + beat]) startOsc(context, 'sine', hz, time, decay + 0.15, envelope);
  }
};

/**
 * The sound has a fixed length: a `decay` is accepted by the type but changes nothing. The same
 * goes for `logDrum`.
 */
export const cowbellNote: StruckVoice = (context, destination, time, note, peak = 0.08) => {
  const pitch = midiToHz(note);
  // The band sits beside the upper tone, at 1.48 times the pitch, and so favours it over the lower
  // one.
  const band = makeFilter(context, 'bandpass', 1.5 * pitch, 2.5);
  band.connect(gainEnvelope(context, destination, time, 0.001, peak, 0, 0.28));
  for (const hz of [pitch, 1.48 * pitch]) startOsc(context, 'square', hz, time, 0.27, band);
};

export const logDrum: StruckVoice = (context, destination, time, note, peak = 0.25) => {
  const pitch = midiToHz(note);
  const envelope = gainEnvelope(context, destination, time, 0.002, peak, 0, 0.32);
  // Starts about a fifth too high and drops to the note within 30 ms, which is heard as the knock.
  startOsc(context, 'sine', 1.5 * pitch, time, 0.35, envelope).frequency.exponentialRampToValueAtTime(
    pitch,
    time + 0.03,
  );
};

/** A tone that glides between two frequencies in Hz. */
export function toneSweep(
  context: BaseAudioContext,
  destination: AudioNode,
  time: number,
  type: OscillatorType,
  from: number,
  to: number,
  length: number,
  peak: number,
  attack = 0.003,
): void {
  const envelope = gainEnvelope(context, destination, time, attack, peak, 0, length);
  const { frequency } = startOsc(context, type, from, time, length + attack, envelope);
  // Both frequencies must be above 0, as an exponential ramp can't start from or reach it. The
  // target is reached at `length`, just before the envelope ends.
  if (to !== from) frequency.exponentialRampToValueAtTime(to, time + length);
}
