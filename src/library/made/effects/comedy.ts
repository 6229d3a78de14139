/** Sounds that make a joke land. */
import { makeFilter, midiToHz } from '../../../audio/dsp';
import { colouredSweep, noiseLoop } from '../voices/noise';
import { drumHit, gainEnvelope, startOsc } from '../voices/parts';
import { marimbaNote, toneSweep } from '../voices/tones';
import { filteredNoise, type Recipe } from './filtered-noise';

const slideWhistle =
  (from: number, to: number): Recipe =>
  (c, out) => {
    const envelope = gainEnvelope(c, out, 0, 0.03, 0.3, 0.7, 0.1);
    startOsc(c, 'sine', from, 0, 0.95, envelope).frequency.exponentialRampToValueAtTime(to, 0.8);
  };

/** Something elastic: how far the pitch swings, in Hz, dies away. */
function twang(
  c: BaseAudioContext,
  pitch: AudioParam,
  swing: OscillatorNode,
  from: number,
  to: number,
  until: number,
): void {
  const depth = new GainNode(c, { gain: from });
  depth.gain.setValueAtTime(from, 0);
  if (to !== from) depth.gain.exponentialRampToValueAtTime(to, until);
  swing.connect(depth).connect(pitch);
}

function swinging(c: BaseAudioContext, hz: number, length: number): OscillatorNode {
  const oscillator = new OscillatorNode(c, { frequency: hz });
  oscillator.start(0);
  oscillator.stop(length);
  return oscillator;
}

export const comedy = {
  scratch(c, out) {
    const filter = makeFilter(c, 'bandpass', 400, 4);
    filter.frequency.setValueAtTime(400, 0);
    for (const [hz, at] of [
      [2600, 0.18],
      [500, 0.4],
      [1800, 0.6],
    ] as const) {
      filter.frequency.linearRampToValueAtTime(hz, at);
    }
    noiseLoop(c, 0, 0.7)
      .connect(filter)
      .connect(gainEnvelope(c, out, 0, 0.01, 0.9, 0.45, 0.15));
  },
  cartoon(c, out) {
    const tone = startOsc(c, 'sine', 220, 0, 0.8, gainEnvelope(c, out, 0, 0.005, 0.4, 0, 0.75));
    twang(c, tone.frequency, swinging(c, 14, 0.85), 140, 5, 0.8);
  },
  slideup: slideWhistle(500, 2000),
  slidedown: slideWhistle(2000, 450),
  rimshot(c, out) {
    drumHit('htom', c, out, 0, 0.8);
    drumHit('ltom', c, out, 0.16, 0.8);
    drumHit('kick', c, out, 0.36, 0.8);
    drumHit('snare', c, out, 0.36, 0.5);
    filteredNoise(c, out, 0.36, 1.3, ['highpass', 5000], [0.002, 0.4, 0, 1.2]);
  },
  sadtrom(c, out) {
    for (const [i, note] of [59, 58, 57, 56].entries()) {
      const at = 0.45 * i;
      const isLast = i === 3;
      const length = isLast ? 1.4 : 0.4;
      const filter = makeFilter(c, 'lowpass', 900, 3);
      filter.connect(gainEnvelope(c, out, at, 0.04, 0.25, length - 0.1, 0.15));
      const { frequency } = startOsc(c, 'sawtooth', midiToHz(note - 12), at, length + 0.1, filter);
      if (isLast) twang(c, frequency, swinging(c, 6, at + length + 0.15), 5, 5, 0);
    }
  },
  horn(c, out) {
    for (const at of [0, 0.3]) {
      const bell = makeFilter(c, 'bandpass', 1100, 1.5);
      bell.connect(gainEnvelope(c, out, at, 0.01, 0.4, 0.15, 0.06));
      for (const hz of [420, 427]) startOsc(c, 'sawtooth', hz, at, 0.25, bell);
    }
  },
  crickets(c, out) {
    for (let i = 0; i < 7; i++) {
      const at = 0.55 * i + 0.1 * Math.random();
      for (let k = 0; k < 4; k++) toneSweep(c, out, at + 0.035 * k, 'sine', 4300, 4300, 0.025, 0.12, 0.002);
    }
  },
  bonk(c, out) {
    toneSweep(c, out, 0, 'triangle', 600, 180, 0.15, 0.6);
    marimbaNote(c, out, 0, 64, 0.4, 0.3);
  },
  spring(c, out) {
    const tone = startOsc(c, 'sine', 300, 0, 1.05, gainEnvelope(c, out, 0, 0.005, 0.3, 0.2, 0.7));
    tone.frequency.linearRampToValueAtTime(700, 0.9);
    twang(c, tone.frequency, swinging(c, 22, 1.1), 200, 10, 1);
  },
  run(c, out) {
    for (let i = 0; i < 14; i++) marimbaNote(c, out, 0.07 * i, i % 2 ? 77 : 72, 0.25, 0.08);
    colouredSweep(c, out, 0.95, 0.4, 600, 5000, 1.5, 0.5);
  },
  wobble(c, out) {
    const tone = startOsc(c, 'triangle', 330, 0, 1.05, gainEnvelope(c, out, 0, 0.01, 0.35, 0.6, 0.4));
    const swing = swinging(c, 4, 1.1);
    swing.frequency.setValueAtTime(4, 0);
    swing.frequency.linearRampToValueAtTime(12, 1);
    twang(c, tone.frequency, swing, 120, 120, 0);
  },
} satisfies Record<string, Recipe>;
