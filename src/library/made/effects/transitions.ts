/** Sounds for cuts and reveals. */
import { makeFilter, midiToHz } from '../../../audio/dsp';
import { colouredSweep, noiseLoop, noiseSweep } from '../voices/noise';
import {
  breakpointGain,
  drumHit,
  gainEnvelope,
  reverbSend,
  SILENT,
  startDetuned,
  startOsc,
  tanhShaper,
} from '../voices/parts';
import { crashCymbal } from '../voices/percussion';
import { toneSweep } from '../voices/tones';
import { filteredNoise, type Recipe } from './filtered-noise';

export const transitions = {
  whoosh: (c, out) => noiseSweep(c, out, 0.02, 0.9, 300, 3500, 1.4, 0.8),
  swish: (c, out) => noiseSweep(c, out, 0.01, 0.32, 1200, 6000, 1.2, 0.7),
  riser(c, out) {
    noiseSweep(c, out, 0, 3.2, 200, 7000, 2, 0.5);
    const swell = new GainNode(c, { gain: SILENT });
    // Fixes where the ramp begins. An exponential ramp can't start from 0 or end there, hence
    // `SILENT` here and a linear ramp for the last step down to 0.
    swell.gain.setValueAtTime(SILENT, 0);
    swell.gain.exponentialRampToValueAtTime(0.12, 3.1);
    swell.gain.linearRampToValueAtTime(0, 3.25);
    const filter = makeFilter(c, 'lowpass', 2000);
    filter.connect(swell).connect(out);
    // Three octaves in 3.2 seconds, at an even pace to the ear because the ramp is exponential:
    // 220 Hz after about 1.07 seconds, 440 after 2.13.
    startOsc(c, 'sawtooth', 110, 0, 3.25, filter).frequency.exponentialRampToValueAtTime(880, 3.2);
  },
  boom(c, out) {
    toneSweep(c, out, 0, 'sine', 110, 28, 2.2, 0.9, 0.002);
    filteredNoise(c, out, 0, 1, ['lowpass', 900], [0.002, 0.5, 0, 0.9]);
  },
  hit(c, out) {
    drumHit('kick', c, out, 0, 1);
    drumHit('snare', c, out, 0, 0.8);
    drumHit('clap', c, out, 0, 0.6);
  },
  glitch(c, out) {
    for (let i = 0; i < 9; i++) {
      // Every blip has a slot of 0.075 seconds. Starting up to 0.02 late and with a length of
      // 0.05, it is over after 0.07 at most, before the next one.
      const at = 0.075 * i + 0.02 * Math.random();
      toneSweep(c, out, at, 'square', 200 + 2000 * Math.random(), 100 + 3000 * Math.random(), 0.05, 0.15);
    }
  },
  'whoosh-deep'(c, out) {
    colouredSweep(c, out, 0, 1.3, 120, 900, 1.2, 0.9, { colour: 'pink', peakAt: 0.55 });
    toneSweep(c, out, 0.5, 'sine', 90, 45, 0.7, 0.25, 0.2);
  },
  'whoosh-2'(c, out) {
    colouredSweep(c, out, 0, 0.45, 400, 4000, 1.4, 0.7);
    // Starts 0.03 seconds before the first sweep ends, so that no gap parts the way up from the
    // way down.
    colouredSweep(c, out, 0.42, 0.55, 3500, 500, 1.4, 0.7);
  },
  'whoosh-rev': (c, out) => colouredSweep(c, out, 0, 1.2, 300, 5000, 1.2, 0.85, { peakAt: 0.95 }),
  swipe: (c, out) => colouredSweep(c, out, 0, 0.28, 2500, 9000, 0.9, 0.6, { peakAt: 0.3 }),
  zoom(c, out) {
    colouredSweep(c, out, 0, 0.8, 300, 6000, 2, 0.5, { peakAt: 0.85 });
    toneSweep(c, out, 0, 'sawtooth', 120, 900, 0.75, 0.05, 0.6);
  },
  'riser-short'(c, out) {
    colouredSweep(c, out, 0, 1.5, 300, 9000, 2, 0.55, { peakAt: 0.97 });
    toneSweep(c, out, 0, 'sawtooth', 220, 1320, 1.5, 0.06, 1.3);
  },
  downlifter(c, out) {
    colouredSweep(c, out, 0, 2.3, 8000, 150, 1.5, 0.6, { peakAt: 0.05 });
    toneSweep(c, out, 0, 'sine', 600, 50, 2.2, 0.2, 0.01);
  },
  subdrop(c, out) {
    const drive = tanhShaper(c, 1.8);
    // Behind the shaper, so the tone keeps its colour while it dies away; an envelope in front
    // would feed the shaper less and less and take the distortion out.
    drive.connect(gainEnvelope(c, out, 0, 0.005, 0.95, 0.2, 2));
    startOsc(c, 'sine', 110, 0, 2.35, drive).frequency.exponentialRampToValueAtTime(28, 2);
  },
  revcym(c, out) {
    const swell = breakpointGain(c, out, [
      [0, SILENT],
      [1.6, 0.18],
      [2, 0.6],
      [2.05, SILENT],
    ]);
    noiseLoop(c, 0, 2.1)
      .connect(makeFilter(c, 'highpass', 4000))
      .connect(swell);
  },
  tapestop(c, out) {
    const filter = makeFilter(c, 'lowpass', 2500);
    filter.frequency.setValueAtTime(2500, 0);
    filter.frequency.exponentialRampToValueAtTime(200, 1);
    filter.connect(
      breakpointGain(c, out, [
        [0, 0.25],
        [0.9, 0.2],
        [1.05, SILENT],
      ]),
    );
    for (const [type, hz] of [
      ['sawtooth', 220],
      ['square', 330],
    ] as const) {
      // Both fall to 8% in the same second, 220 to 17.6 Hz and 330 to 26.4, and so stay a fifth
      // apart all the way down.
      startOsc(c, type, hz, 0, 1.05, filter).frequency.exponentialRampToValueAtTime(0.08 * hz, 1);
    }
  },
  rewind(c, out) {
    for (let i = 0; i < 14; i++) {
      // Strokes of 0.09 seconds every 0.08 overlap slightly. The first falls from 3000 Hz, the
      // last from 3000 + 300 * 13 = 6900, both to 1200.
      colouredSweep(c, out, 0.08 * i, 0.09, 3000 + 300 * i, 1200, 3, 0.35, { peakAt: 0.2 });
    }
    toneSweep(c, out, 0, 'sawtooth', 900, 2400, 1.1, 0.04, 0.05);
  },
  braam(c, out) {
    const drive = tanhShaper(c, 3);
    const filter = makeFilter(c, 'lowpass', 300, 1);
    filter.frequency.setValueAtTime(300, 0);
    filter.frequency.linearRampToValueAtTime(1800, 0.3);
    filter.frequency.exponentialRampToValueAtTime(400, 3.5);
    // The filter comes after the shaper, to tame the overtones that this adds. The envelope is
    // through at 0.08 + 1.5 + 2.2 = 3.78 seconds, before the oscillators end at 4.
    drive.connect(filter).connect(gainEnvelope(c, out, 0, 0.08, 0.5, 1.5, 2.2));
    for (const [note, cents] of [
      [33, [-8, 8]],
      [45, [-5, 6]],
      [52, [0]],
    ] as const) {
      startDetuned(c, 'sawtooth', midiToHz(note), cents, 0, 4, drive);
    }
    toneSweep(c, out, 0, 'sine', 60, 30, 2.5, 0.6, 0.01);
  },
  impact(c, out) {
    toneSweep(c, out, 0, 'sine', 80, 30, 2.5, 0.9, 0.002);
    filteredNoise(c, out, 0, 1.2, ['lowpass', 2500], [0.002, 0.6, 0, 1.1]);
    crashCymbal(c, out, 0, 0.5);
    // Goes into the reverb and nowhere else, so just the room is heard of this short tone; the
    // other layers go straight to the output.
    toneSweep(c, reverbSend(c, out, 3, 0.4, 0.5), 0, 'triangle', 180, 60, 0.4, 0.4);
  },
  flash(c, out) {
    colouredSweep(c, out, 0, 0.12, 6000, 3000, 1, 0.5, { type: 'highpass', peakAt: 0.1 });
    toneSweep(c, out, 0.05, 'sine', 3000, 9000, 1, 0.04, 0.2);
  },
} satisfies Record<string, Recipe>;
