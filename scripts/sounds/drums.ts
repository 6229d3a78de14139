/** The drum samples, by their titles. */
import { decayEnvelope, makeFilter, midiToHz } from '../../src/audio/dsp';
import {
  breakpointGain,
  gainEnvelope,
  SILENT,
  startOsc,
  tanhShaper,
} from '../../src/library/made/voices/parts';
import { crashCymbal, rideCymbal, shakerHit } from '../../src/library/made/voices/percussion';
import { filteredNoise, inRoom, noiseLoop, type Played, toneSweep } from './kit';

const kick = (from: number, to: number, decay: number, click = 0.25, drive = 0): Played => [
  decay + 0.1,
  (c, out) => {
    // With `drive`, body and click meet in one shaper and are distorted together; at 0 they go
    // straight to the output.
    let into = out;
    if (drive > 0) {
      into = tanhShaper(c, drive);
      into.connect(out);
    }
    const body = decayEnvelope(c, into, 0, 0.9, decay, 0.001);
    // The pitch falls during the first 30% of the decay and then stays at `to`. The punchy kick
    // drops from 190 to 52 Hz in 0.096 seconds, and the remaining 0.224 sound at 52.
    startOsc(c, 'sine', from, 0, decay, body).frequency.exponentialRampToValueAtTime(to, 0.3 * decay);
    // A `click` of 0 leaves the noise out, as in the round kick.
    if (click > 0) filteredNoise(c, into, 0, 0.02, ['highpass', 1800], [0.0005, click, 0, 0.012]);
  },
];

/**
 * The room's time is added to the length so that its tail isn't cut: the roomy snare takes 0.2 +
 * 0.1 + 0.5 = 0.8 seconds. `ring` isn't counted, so keep it below `noise` + 0.1.
 */
const snare = (tone: number, noise: number, cutoff: number, room = 0, ring = 0.1): Played => [
  noise + 0.1 + room,
  (c, out) => {
    const into = room > 0 ? inRoom(c, out, room, 0.4, 0.5) : out;
    toneSweep(c, into, 0, 'triangle', 1.4 * tone, tone, ring, 0.6, 0.001);
    filteredNoise(c, into, 0, noise, ['highpass', cutoff], [0.001, 0.7, 0, noise]);
    filteredNoise(c, into, 0, 0.02, ['bandpass', 3200, 1], [0.0005, 0.5, 0, 0.015]);
  },
];

const clap = (pitch: number, apart: number, tail: number, room = 0): Played => [
  tail + 0.15 + room,
  (c, out) => {
    const into = room > 0 ? inRoom(c, out, room, 0.4, 0.5) : out;
    // Three short bursts are the hands that don't quite meet, and the longer noise after them is
    // the tail. In the classic clap they start at 0, 0.011 and 0.022, the tail at 0.033. The 0.15
    // in the length covers this delay while `apart` stays under 0.05.
    for (let hand = 0; hand < 3; hand++) {
      filteredNoise(c, into, apart * hand, 0.02, ['bandpass', pitch, 1.3], [0.0005, 0.8, 0, 0.012]);
    }
    filteredNoise(c, into, 3 * apart, tail, ['bandpass', pitch, 1.1], [0.001, 0.8, 0, tail]);
  },
];

/** Six squares that don't fit together are what a drum machine's cymbal is. */
const METAL = [2, 3, 4.16, 5.43, 6.79, 8.21];
const hat = (decay: number, cutoff: number, noise = 0.5, pitch = 40): Played => [
  decay + 0.05,
  (c, out) => {
    // The squares' base tones lie far below the cutoff: with a pitch of 40 they run from 320 to
    // about 1314 Hz, against 8000 for the tight hat. What passes is their upper harmonics, which
    // give the metallic hiss. They share one low envelope of 0.25, since six of them add up.
    const filter = makeFilter(c, 'highpass', cutoff);
    filter.connect(gainEnvelope(c, out, 0, 0.0005, 0.25, 0, decay));
    for (const ratio of METAL) startOsc(c, 'square', pitch * ratio * 4, 0, decay, filter);
    // The noise bypasses that filter and envelope, so `noise` changes its share without touching
    // the metal. It fades a little sooner, after 0.8 of the decay.
    filteredNoise(c, out, 0, decay, ['highpass', cutoff], [0.0005, noise, 0, 0.8 * decay]);
  },
];

const NOTES = { C: 0, 'C#': 1, D: 2, 'D#': 3, E: 4, F: 5, 'F#': 6, G: 7, 'G#': 8, A: 9, 'A#': 10, B: 11 };
const bass = (name: string, octave: number): Played => [
  1.3,
  (c, out) => {
    // Gives the MIDI number: C2 is 12 * 3 + 0 = 36, about 65.4 Hz, and A1 is 33, which is 55 Hz.
    // The cast silences the type check, so `name` must be a key of NOTES; any other would give
    // NaN.
    const hz = midiToHz(12 * (octave + 1) + NOTES[name as keyof typeof NOTES]);
    const drive = tanhShaper(c, 2);
    drive.connect(gainEnvelope(c, out, 0, 0.003, 0.9, 0.25, 0.9));
    // Starts two octaves up and drops to the note within 0.05 seconds, which makes the attack: for
    // C2 from about 262 to 65.4 Hz. The envelope is over at 1.153, before the oscillator stops at
    // 1.2.
    startOsc(c, 'sine', 4 * hz, 0, 1.2, drive).frequency.exponentialRampToValueAtTime(hz, 0.05);
  },
];

const block = (hz: number, decay: number, type: OscillatorType = 'sine'): Played => [
  decay + 0.05,
  (c, out) => {
    // The body sags by 8% to `hz`, while the overtone at 2.4 times the pitch keeps still and is
    // gone after 0.4 of the decay. `type` shapes the body alone; the rim uses a triangle for a
    // harder sound.
    toneSweep(c, out, 0, type, 1.08 * hz, hz, decay, 0.7, 0.0005);
    toneSweep(c, out, 0, 'sine', 2.4 * hz, 2.4 * hz, 0.4 * decay, 0.25, 0.0005);
    filteredNoise(c, out, 0, 0.01, ['bandpass', 3000, 1], [0.0005, 0.3, 0, 0.006]);
  },
];

const skin = (from: number, to: number, decay: number, slap: number): Played => [
  decay + 0.05,
  (c, out) => {
    // The distance between `from` and `to` tells the drums apart: the high tom falls from 260 to
    // 165 Hz, the high conga barely, from 345 to 310, but with twice the slap.
    toneSweep(c, out, 0, 'sine', from, to, decay, 0.8, 0.001);
    filteredNoise(c, out, 0, 0.03, ['bandpass', 1600, 0.8], [0.0005, slap, 0, 0.025]);
  },
];

/**
 * The 808s take C to E from octave 2 and F to B from octave 1. Together they are twelve
 * neighbouring semitones, from F1 at about 44 Hz up to E2 at about 82.
 */
export const DRUMS: Readonly<Record<string, Played>> = {
  'Kick 01 - Punchy': kick(190, 52, 0.32, 0.35),
  'Kick 02 - Deep': kick(120, 38, 0.6, 0.1),
  'Kick 03 - Short': kick(170, 60, 0.16),
  'Kick 04 - Distorted': kick(180, 48, 0.38, 0.3, 6),
  'Kick 05 - Round': kick(130, 50, 0.4, 0),
  'Kick 06 - Clicky': kick(240, 55, 0.28, 0.8),
  'Kick 07 - Boom Bap': kick(150, 62, 0.3, 0.5, 2.5),
  'Kick 08 - Trap': kick(210, 42, 0.5, 0.3, 2),
  'Kick 09 - Soft': kick(95, 48, 0.3, 0.05),
  'Kick 10 - Hard': kick(260, 50, 0.35, 0.6, 4),
  'Snare 01 - Tight': snare(200, 0.12, 1800),
  'Snare 02 - Fat': snare(150, 0.24, 900, 0, 0.18),
  'Snare 03 - Crack': snare(240, 0.15, 2600),
  'Snare 04 - Roomy': snare(185, 0.2, 1300, 0.5),
  'Snare 05 - Trap': snare(230, 0.16, 3200, 0, 0.06),
  'Snare 06 - Lofi': [
    0.35,
    (c, out) => {
      const old = makeFilter(c, 'lowpass', 3400);
      old.connect(out);
      // `[1]` takes the recipe out of the pair and plays it into the filter instead of the output.
      // The snare's own length is dropped, so the 0.35 above must cover its 0.3.
      snare(170, 0.2, 700)[1](c, old);
    },
  ],
  'Snare 07 - Rim Snare': [
    0.3,
    (c, out) => {
      snare(210, 0.13, 2000)[1](c, out);
      toneSweep(c, out, 0, 'square', 1700, 1650, 0.04, 0.3, 0.0005);
    },
  ],
  'Snare 08 - Big': snare(160, 0.34, 800, 0.8, 0.2),
  'Snare 09 - Verb': snare(190, 0.18, 1500, 1.1),
  'Snare 10 - Snappy': snare(260, 0.09, 2400),
  'Clap 01 - Classic': clap(1300, 0.011, 0.18),
  'Clap 02 - Tight': clap(1700, 0.007, 0.08),
  'Clap 03 - Wide': clap(1200, 0.018, 0.26),
  'Clap 04 - Verb': clap(1400, 0.011, 0.16, 0.9),
  'Clap 05 - Low': clap(800, 0.012, 0.18),
  'Clap 06 - Snap': clap(2400, 0.005, 0.06),
  'Hat 01 - Closed Tight': hat(0.04, 8000),
  'Hat 02 - Closed': hat(0.07, 7500),
  'Hat 03 - Closed Loose': hat(0.13, 7000),
  'Hat 04 - Closed Tick': hat(0.02, 9500),
  'Hat 05 - Closed Dark': hat(0.08, 4500, 0.3, 32),
  'Hat 06 - Closed Bright': hat(0.07, 10_500, 0.7, 46),
  'Hat 07 - Closed Noisy': hat(0.08, 6500, 1),
  'Hat 08 - Closed Trap': hat(0.05, 8800, 0.35, 52),
  'Open Hat 01 - Open': hat(0.4, 7000),
  'Open Hat 02 - Open Long': hat(0.75, 7000),
  'Open Hat 03 - Open Short': hat(0.22, 7200),
  'Open Hat 04 - Open Dark': hat(0.4, 4500, 0.3, 32),
  'Open Hat 05 - Open Bright': hat(0.4, 9800, 0.7, 46),
  Crash: [1.9, (c, out) => crashCymbal(c, out, 0, 1)],
  'Crash Wide': [
    2,
    (c, out) => {
      crashCymbal(c, out, 0, 1);
      // The second, softer crash comes 12 milliseconds late, which thickens the first rather than
      // being heard as another stroke.
      crashCymbal(c, out, 0.012, 0.7);
      filteredNoise(c, out, 0, 1.6, ['bandpass', 2800, 0.5], [0.004, 0.3, 0.05, 1.4]);
    },
  ],
  Ride: [0.9, (c, out) => rideCymbal(c, out, 0, 1)],
  'Reverse Cymbal': [
    1.5,
    (c, out) =>
      void noiseLoop(c, 0, 1.4)
        .connect(makeFilter(c, 'highpass', 4500))
        .connect(
          breakpointGain(c, out, [
            [0, SILENT],
            [0.9, 0.12],
            [1.35, 0.7],
            [1.4, SILENT],
          ]),
        ),
  ],
  ...Object.fromEntries(['C', 'C#', 'D', 'D#', 'E'].map((name) => [`808 - ${name}2`, bass(name, 2)])),
  ...Object.fromEntries(
    ['F', 'F#', 'G', 'G#', 'A', 'A#', 'B'].map((name) => [`808 - ${name}1`, bass(name, 1)]),
  ),
  Rim: block(1750, 0.04, 'triangle'),
  Cowbell: [
    0.4,
    (c, out) => {
      // The band sits on the upper of the two squares and weakens the lower one and the high
      // harmonics. The envelope's 0.32 seconds end before the oscillators stop at 0.35.
      const band = makeFilter(c, 'bandpass', 850, 2);
      band.connect(decayEnvelope(c, out, 0, 0.9, 0.32));
      for (const hz of [562, 845]) startOsc(c, 'square', hz, 0, 0.35, band);
    },
  ],
  Clave: block(2500, 0.07),
  Woodblock: block(900, 0.09),
  Shaker: [0.2, (c, out) => shakerHit(c, out, 0, 1)],
  Snap: [
    0.3,
    (c, out) => {
      filteredNoise(c, out, 0, 0.03, ['bandpass', 2600, 3], [0.0005, 1, 0, 0.025]);
      filteredNoise(c, out, 0.01, 0.12, ['bandpass', 2000, 1.5], [0.001, 0.25, 0, 0.12]);
    },
  ],
  Tambourine: [
    0.35,
    (c, out) => {
      // Three jingles, each softer than the one before. They last longer than their spacing and so
      // run together; the last is over at about 0.22.
      for (const [at, level] of [
        [0, 0.6],
        [0.025, 0.4],
        [0.06, 0.25],
      ] as const) {
        filteredNoise(c, out, at, 0.16, ['bandpass', 8200, 2.5], [0.001, level, 0, 0.16]);
      }
    },
  ],
  'Tom High': skin(260, 165, 0.32, 0.25),
  'Tom Mid': skin(190, 115, 0.4, 0.25),
  'Tom Low': skin(130, 72, 0.5, 0.2),
  'Conga High': skin(345, 310, 0.2, 0.5),
  'Conga Low': skin(230, 205, 0.28, 0.4),
};
