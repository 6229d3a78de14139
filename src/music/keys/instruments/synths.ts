/** Instruments that are made of oscillators. */
import { makeFilter, midiToHz } from '../../../audio/dsp';
import { clamp } from '../../../shell';
import { adsrEnvelope, letGo, oscAt, type PlayNote, SILENT, softClipShaper } from './voice';

/** A gain into the destination, silent until it is shaped. */
function silentGain(context: BaseAudioContext, destination: AudioNode): GainNode {
  const node = new GainNode(context, { gain: 0 });
  node.connect(destination);
  return node;
}

/**
 * Into a parameter, the scaled signal is added to the parameter's own value, which is how one
 * oscillator moves another's frequency. The node is returned so that a source can be connected to
 * it.
 */
function level(context: BaseAudioContext, gain: number, destination: AudioNode | AudioParam): GainNode {
  const node = new GainNode(context, { gain });
  // Both branches do the same at run time. `connect` has separate overloads for nodes and
  // parameters and takes no union of them, so the type has to be narrowed first.
  if (destination instanceof AudioNode) node.connect(destination);
  else node.connect(destination);
  return node;
}

/** Springs up and dies away by itself, as what is struck or plucked does; to `rest`, where something is left. */
function strike(
  gain: AudioParam,
  time: number,
  peak: number,
  attack: number,
  glide: number,
  rest = SILENT,
): void {
  // A ramp starts from the event before it, so the starting value has to be pinned at `time`.
  gain.setValueAtTime(SILENT, time);
  // The lower bound keeps the peak above the starting value even at velocity 0.
  gain.linearRampToValueAtTime(Math.max(2 * SILENT, peak), time + attack);
  // `glide` is a time constant, not a length: after each one, about 37% of the distance to `rest`
  // is left. The value never quite arrives, so the sound ends where the caller stops its
  // oscillators.
  gain.setTargetAtTime(rest, time + attack, glide);
}

/** A value that is there at `time` and glides to another. */
function sink(param: AudioParam, time: number, from: number, to: number, glide: number): void {
  param.setValueAtTime(from, time);
  param.setTargetAtTime(to, time, glide);
}

const synpiano: PlayNote = (context, destination, pitch, time, duration, velocity) => {
  const f = midiToHz(pitch);
  // Low strings ring longer. Pitch 48 gets 2.6 and pitch 60 gets 2.18; below about 37 it stays at
  // 3, and above about 105 at 0.6.
  const ring = clamp(2.6 - (pitch - 48) * 0.035, 0.6, 3);
  const out = silentGain(context, destination);
  strike(out.gain, time, 0.5 * velocity, 0.004, ring / 3.5);
  // The key's release counts only while the string still rings: pitch 60 ends after 1.6 * 2.18,
  // about 3.5 seconds, even if it is held longer. The 0.25 is taken off again below, so a shorter
  // note is let go exactly at its `duration`.
  const end = time + Math.min(1.6 * ring, duration + 0.25);
  letGo(out.gain, end - 0.25, SILENT, 0.06);
  const filter = makeFilter(context, 'lowpass', Math.min(16000, 9 * f));
  // The tone darkens as it dies away, from nine times the note's frequency down to two and a half
  // times.
  sink(filter.frequency, time, Math.min(16000, 9 * f), 2.5 * f, ring / 3);
  filter.connect(out);
  for (const [type, gain, cents] of [
    ['triangle', 1, 0],
    ['triangle', 0.6, 7],
    ['sine', 0.5, -5],
  ] as const) {
    // The oscillators outlast the moment of letting go by 0.55 seconds, about nine time constants
    // of 0.06, so that stopping them cuts off nothing audible.
    oscAt(context, type, f, time, end + 0.3, cents).connect(level(context, gain, filter));
  }
};

/** A sine whose frequency another one moves: by `depth` at first, by `rest` later. */
function modulated(
  context: BaseAudioContext,
  [carrier, modulator]: readonly [number, number],
  [depth, rest, glide]: readonly [number, number, number],
  time: number,
  stop: number,
): OscillatorNode {
  // The modulator swings between -1 and 1, and `amount` scales that into hertz. With a depth of
  // 1.8 * f around a carrier of f, the frequency moves between -0.8 * f and 2.8 * f at first. The
  // carrier is returned unconnected, for the caller to route.
  const voice = oscAt(context, 'sine', carrier, time, stop);
  const amount = level(context, depth, voice.frequency);
  sink(amount.gain, time, depth, rest, glide);
  oscAt(context, 'sine', modulator, time, stop).connect(amount);
  return voice;
}

const epiano: PlayNote = (context, destination, pitch, time, duration, velocity) => {
  const f = midiToHz(pitch);
  const out = silentGain(context, destination);
  const end = adsrEnvelope(out.gain, time, duration, {
    peak: 0.42 * velocity,
    attack: 0.003,
    decay: 1.4,
    sustain: 0.25,
    release: 0.35,
  });
  // With both oscillators at the same frequency, the overtones fall on whole multiples of the
  // note. Their fading from 1.8 to 0.15 makes a bright start turn mellow.
  modulated(context, [f, f], [1.8 * f, 0.15 * f, 0.25], time, end + 0.1).connect(out);
  // Goes past `out` straight into the destination, because it has its own short envelope and must
  // not be shaped twice.
  const tine = level(context, 0, destination);
  tine.gain.setValueAtTime(Math.max(SILENT, 0.06 * velocity), time);
  tine.gain.exponentialRampToValueAtTime(SILENT, time + 0.25);
  oscAt(context, 'sine', 4 * f, time, time + 0.3).connect(tine);
};

/**
 * Each pair is a multiple of the note's frequency and its gain. The gains add up to 3.07, so with
 * the peak of 0.16 a note stays below 0.5 at full velocity.
 */
const DRAWBARS = [
  [0.5, 0.7],
  [1, 1],
  [2, 0.6],
  [3, 0.4],
  [4, 0.25],
  [6, 0.12],
] as const;

const synorgan: PlayNote = (context, destination, pitch, time, duration, velocity) => {
  const f = midiToHz(pitch);
  const out = silentGain(context, destination);
  const end = adsrEnvelope(out.gain, time, duration, {
    peak: 0.16 * velocity,
    attack: 0.01,
    decay: 0.05,
    sustain: 1,
    release: 0.08,
  });
  for (const [times, gain] of DRAWBARS) {
    oscAt(context, 'sine', times * f, time, end + 0.1).connect(level(context, gain, out));
  }
};

const synstrings: PlayNote = (context, destination, pitch, time, duration, velocity) => {
  const f = midiToHz(pitch);
  const out = silentGain(context, destination);
  // The slow attack is played out even for short notes: one of 0.1 seconds is let go after 0.29
  // and `end` lies at 0.89.
  const end = adsrEnvelope(out.gain, time, duration, {
    peak: 0.12 * velocity,
    attack: 0.28,
    decay: 0.4,
    sustain: 0.85,
    release: 0.6,
  });
  const filter = makeFilter(context, 'lowpass', Math.min(9000, 6 * f), 0.5);
  filter.connect(out);
  // In cents, since it feeds `detune`. It is added to each voice's own offset, so the voice at -9
  // sways between -18 and 0.
  const vibrato = new GainNode(context, { gain: 9 });
  oscAt(context, 'sine', 5.2, time, end + 0.7).connect(vibrato);
  for (const cents of [-9, 0, 8]) {
    const voice = oscAt(context, 'sawtooth', f, time, end + 0.7, cents);
    vibrato.connect(voice.detune);
    voice.connect(filter);
  }
};

const pad: PlayNote = (context, destination, pitch, time, duration, velocity) => {
  const f = midiToHz(pitch);
  const out = silentGain(context, destination);
  const end = adsrEnvelope(out.gain, time, duration, {
    peak: 0.1 * velocity,
    attack: 0.6,
    decay: 0.5,
    sustain: 0.9,
    release: 1.2,
  });
  const filter = makeFilter(context, 'lowpass', 400);
  filter.frequency.setValueAtTime(400, time);
  // The filter opens while the note swells. At 440 Hz it reaches 2200; from 800 Hz up it stops at
  // 4000, and below 80 Hz it ends under the 400 it began with.
  filter.frequency.linearRampToValueAtTime(Math.min(4000, 5 * f), time + 0.8);
  filter.connect(out);
  for (const cents of [-14, -4, 5, 13]) {
    oscAt(context, 'sawtooth', f, time, end + 1.3, cents).connect(filter);
  }
  oscAt(context, 'sine', f / 2, time, end + 1.3).connect(filter);
};

const lead: PlayNote = (context, destination, pitch, time, duration, velocity) => {
  const f = midiToHz(pitch);
  const out = silentGain(context, destination);
  const end = adsrEnvelope(out.gain, time, duration, {
    peak: 0.13 * velocity,
    attack: 0.005,
    decay: 0.2,
    sustain: 0.7,
    release: 0.12,
  });
  const filter = makeFilter(context, 'lowpass', 8 * f, 4);
  sink(filter.frequency, time, 8 * f, 3 * f, 0.12);
  filter.connect(out);
  // The vibrato comes in gradually, reaching 14 cents after 0.35 seconds, so quick notes stay
  // nearly straight.
  const vibrato = new GainNode(context, { gain: 0 });
  vibrato.gain.setValueAtTime(0, time);
  vibrato.gain.linearRampToValueAtTime(14, time + 0.35);
  oscAt(context, 'sine', 5.5, time, end + 0.2).connect(vibrato);
  for (const [type, cents] of [
    ['sawtooth', -6],
    ['square', 6],
  ] as const) {
    const voice = oscAt(context, type, f, time, end + 0.2, cents);
    vibrato.connect(voice.detune);
    voice.connect(filter);
  }
};

const pluck: PlayNote = (context, destination, pitch, time, duration, velocity) => {
  const f = midiToHz(pitch);
  const out = silentGain(context, destination);
  strike(out.gain, time, 0.3 * velocity, 0.002, 0.18);
  const filter = makeFilter(context, 'lowpass', 12 * f, 2);
  filter.frequency.setValueAtTime(12 * f, time);
  // Close to the note, its resonance would bend the pitch.
  filter.frequency.exponentialRampToValueAtTime(4 * f, time + 0.25);
  filter.connect(out);
  // The level falls by itself whatever the duration; this decides how long the oscillators run. A
  // note of 0.1 seconds gets 0.5, and a long one 1.2.
  const stop = time + Math.min(1.2, duration + 0.4);
  for (const cents of [-5, 5]) oscAt(context, 'sawtooth', f, time, stop, cents).connect(filter);
};

const bell: PlayNote = (context, destination, pitch, time, _duration, velocity) => {
  const f = midiToHz(pitch);
  const out = silentGain(context, destination);
  strike(out.gain, time, 0.3 * velocity, 0.002, 0.7);
  // A modulator at 3.5 times the note puts overtones between its whole multiples, such as 2.5 and
  // 4.5, which sounds like metal. The length is fixed at three seconds, over four time constants
  // of the envelope.
  modulated(context, [f, 3.5 * f], [2.5 * f, 0.2 * f, 0.5], time, time + 3).connect(out);
};

const synbass: PlayNote = (context, destination, pitch, time, duration, velocity) => {
  const f = midiToHz(pitch);
  const out = silentGain(context, destination);
  const end = adsrEnvelope(out.gain, time, duration, {
    peak: 0.32 * velocity,
    attack: 0.004,
    decay: 0.25,
    sustain: 0.6,
    release: 0.06,
  });
  const bright = Math.min(2500, 10 * f);
  const filter = makeFilter(context, 'lowpass', bright, 3);
  sink(filter.frequency, time, bright, 2.2 * f, 0.08);
  filter.connect(out);
  oscAt(context, 'sawtooth', f, time, end + 0.1).connect(filter);
  // Skips the filter, so the octave below stays full while the sawtooth above it grows dull.
  oscAt(context, 'sine', f / 2, time, end + 0.1).connect(out);
};

const b808: PlayNote = (context, destination, pitch, time, duration, velocity) => {
  const f = midiToHz(pitch);
  const out = silentGain(context, destination);
  // Unlike the other struck sounds, this one settles at a level that is held until `letGo`.
  strike(out.gain, time, 0.55 * velocity, 0.004, 0.4, 0.3 * velocity);
  const released = time + Math.max(0.35, duration);
  letGo(out.gain, released, SILENT, 0.05);
  // The shaper sits before the gain, so it gets the sine at full strength and distorts it equally
  // at any velocity and all through the fade.
  const shaper = softClipShaper(context);
  shaper.connect(out);
  const voice = oscAt(context, 'sine', f, time, released + 0.3);
  // The pitch drops from 2.2 times the note to the note itself within 0.05 seconds, which gives
  // the thump at the start.
  voice.frequency.setValueAtTime(2.2 * f, time);
  voice.frequency.exponentialRampToValueAtTime(f, time + 0.05);
  voice.connect(shaper);
};

const sub: PlayNote = (context, destination, pitch, time, duration, velocity) => {
  const f = midiToHz(pitch);
  const out = silentGain(context, destination);
  const end = adsrEnvelope(out.gain, time, duration, {
    peak: 0.45 * velocity,
    attack: 0.01,
    decay: 0.1,
    sustain: 0.9,
    release: 0.08,
  });
  for (const type of ['sine', 'triangle'] as const) oscAt(context, type, f, time, end + 0.1).connect(out);
};

/** In the order of the instrument menu. */
export const SYNTHS = {
  synpiano: { name: 'Synth piano', play: synpiano },
  epiano: { name: 'Electric piano', play: epiano },
  synorgan: { name: 'Synth organ', play: synorgan },
  synstrings: { name: 'Synth strings', play: synstrings },
  pad: { name: 'Warm pad', play: pad },
  lead: { name: 'Synth lead', play: lead },
  pluck: { name: 'Pluck', play: pluck },
  bell: { name: 'Bells', play: bell },
  synbass: { name: 'Synth bass', play: synbass },
  b808: { name: '808 bass', play: b808 },
  sub: { name: 'Sub bass', play: sub },
} as const satisfies Record<string, { name: string; play: PlayNote }>;

export type SynthKey = keyof typeof SYNTHS;
