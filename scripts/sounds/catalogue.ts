/** The sounds of the site's catalogue, by category and name. What is only a text is spoken. */
import { makeFilter, midiToHz } from '../../src/audio/dsp';
import {
  breakpointGain,
  gainEnvelope,
  SILENT,
  startOsc,
  tanhShaper,
} from '../../src/library/made/voices/parts';
import { crashCymbal } from '../../src/library/made/voices/percussion';
import * as voices from '../../src/library/made/voices/tones';
import { colouredSweep, filteredNoise, inRoom, noiseLoop, type Played, type Recipe, toneSweep } from './kit';

/** Something heavy hits something: how low it is, how long it rings, how hard its surface is. */
const impact =
  (low: number, ring: number, surface: number, room = 0.6): Recipe =>
  (c, out) => {
    // The three layers share one room: a falling sine for the weight, a short band of noise for
    // the surface, and dull brown noise below 500 Hz. With `low` at 85 the sine starts at 187 Hz
    // and falls to 85.
    const into = inRoom(c, out, room, 0.5, 0.35);
    toneSweep(c, into, 0, 'sine', 2.2 * low, low, ring, 0.9, 0.001);
    filteredNoise(c, into, 0, 0.12, ['bandpass', surface, 0.8], [0.0005, 0.8, 0, 0.09]);
    filteredNoise(c, into, 0, 0.3, ['lowpass', 500], [0.001, 0.5, 0, 0.25], 'brown');
  };

const ringing =
  (partials: readonly number[], decay: number, strike: number): Recipe =>
  (c, out) => {
    // The place in the list, not the pitch, decides how a partial fades: later ones are shorter
    // and softer. With a decay of 0.9 the first three last 0.9, 0.64 and 0.5 seconds, at levels
    // 0.35, 0.23 and 0.18. Start and end pitch are the same, so nothing glides.
    for (const [i, hz] of partials.entries()) {
      toneSweep(c, out, 0, 'sine', hz, hz, decay / (1 + 0.4 * i), 0.35 / (1 + 0.5 * i), 0.0005);
    }
    filteredNoise(c, out, 0, 0.02, ['bandpass', strike, 1], [0.0005, 0.6, 0, 0.015]);
  };

const explosion =
  (seconds: number, cutoff: number, low: number, drive = 3): Recipe =>
  (c, out) => {
    const into = inRoom(c, out, Math.min(2.5, seconds), 0.7, 0.4);
    const dull = makeFilter(c, 'lowpass', cutoff);
    // The ramp needs a set value to start from. It is exponential, so `cutoff` must be above zero.
    // The noise grows duller until it reaches 120 Hz at the end.
    dull.frequency.setValueAtTime(cutoff, 0);
    dull.frequency.exponentialRampToValueAtTime(120, seconds);
    // The envelope comes after the shaper, so the noise is distorted equally hard throughout and
    // only then fades. Its times add up to 0.053 + 0.9 * `seconds`, which stays within the noise's
    // own length as long as `seconds` is above 0.53.
    noiseLoop(c, 0, seconds, 'pink')
      .connect(dull)
      .connect(tanhShaper(c, drive))
      .connect(gainEnvelope(c, into, 0, 0.003, 0.8, 0.05, 0.9 * seconds));
    toneSweep(c, into, 0, 'sine', 3 * low, low, 0.6 * seconds, 0.8, 0.002);
  };

const shot =
  (pitch: number, tail: number): Recipe =>
  (c, out) => {
    // `pitch` moves just the crack on the next line; the dull noise and the falling tone are the
    // same for all shots. Pistol and rifle differ by that crack, 2600 against 1700, and by the
    // room's tail, 0.8 against 1.5 seconds.
    const into = inRoom(c, out, tail, 0.5, 0.5);
    filteredNoise(c, into, 0, 0.1, ['bandpass', pitch, 0.5], [0.0005, 1, 0.004, 0.07]);
    filteredNoise(c, into, 0, 0.4, ['lowpass', 900], [0.001, 0.7, 0, 0.28], 'pink');
    toneSweep(c, into, 0, 'sine', 240, 50, 0.16, 0.7, 0.0005);
  };

/** Many small noises at chosen times: steps of paper, coins, beads. */
const handful =
  (times: readonly number[], pitch: number, q: number, length: number): Recipe =>
  (c, out) => {
    for (const [i, at] of times.entries()) {
      // Multiples of 0.618, taken modulo 1, scatter the pitches between 0.85 and 1.15 times
      // `pitch` without neighbours being alike. At 4200 the first three are 3570, 4349 and 3867
      // Hz. No chance is involved, so a new run gives the same pitches. The level below is
      // scattered likewise, from 0.5 to 0.8.
      const hz = pitch * (0.85 + 0.3 * ((i * 0.618) % 1));
      filteredNoise(c, out, at, length, ['bandpass', hz, q], [0.001, 0.5 + 0.3 * ((i * 0.37) % 1), 0, length]);
    }
  };
/**
 * Evenly spaced times, starting at `from`: `every(0.045, 30, 1.25)` runs from 1.25 to 2.555, as
 * the last index is 29.
 */
const every = (step: number, count: number, from = 0) =>
  Array.from({ length: count }, (_, i) => from + step * i);

const coins =
  (times: readonly number[]): Recipe =>
  (c, out) => {
    for (const [i, at] of times.entries()) {
      // Coins lie between 4200 and 5100 Hz. The ratios are not whole numbers, which makes the ring
      // metallic: the first coin sounds at 4200, 6342 and 9534 Hz.
      const hz = 4200 + 900 * ((i * 0.618) % 1);
      for (const ratio of [1, 1.51, 2.27])
        toneSweep(c, out, at, 'sine', ratio * hz, ratio * hz, 0.16, 0.14, 0.0005);
    }
  };

/** Notes one after the other, `step` seconds apart, then a chord. */
const jingle =
  (
    notes: readonly number[],
    step: number,
    chord: readonly number[],
    play: 'bell' | 'marimba' | 'brass' | 'pluck',
  ): Recipe =>
  (c, out) => {
    const into = inRoom(c, out, 1.4, 0.4, 0.25);
    // `last` marks a note of the closing chord, which rings longer. Brass is held rather than
    // struck, so in the run it gets 0.8 of a step; the gap keeps repeated notes apart, as in the
    // little fanfare's three 67s.
    const one = (at: number, note: number, last = false) => {
      if (play === 'bell') voices.fmBell(c, into, at, note, 0.2, last ? 1.8 : 0.9);
      else if (play === 'marimba') voices.marimbaNote(c, into, at, note, 0.35, last ? 0.9 : 0.5);
      else if (play === 'pluck') voices.pluckNote(c, into, at, note, 0.25, last ? 0.9 : 0.35);
      else voices.brassStab(c, into, at, last ? 1 : 0.8 * step, [note], 0.15);
    };
    for (const [i, note] of notes.entries()) one(step * i, note);
    // The chord falls where the next note would have come: after three notes 0.14 apart, at 0.42
    // seconds.
    for (const note of chord) one(step * notes.length, note, true);
  };

const gliding =
  (type: OscillatorType, points: readonly (readonly [number, number])[], wobble = 0): Recipe =>
  (c, out) => {
    // `points` are pairs of seconds and Hz in rising order of time, and there must be at least
    // one. The last sets the end; the time of the first is not read, as the tone starts at 0.
    const end = points.at(-1)![0];
    const filter = makeFilter(c, 'lowpass', 4500);
    // Rise, hold and fade add up to `end`, so the sound has faded when the oscillator stops. The
    // `Math.max` keeps the hold from going negative for tones under 0.12 seconds.
    filter.connect(gainEnvelope(c, out, 0, 0.02, 0.5, Math.max(0, end - 0.12), 0.1));
    const { frequency } = startOsc(c, type, points[0]![1], 0, end, filter);
    // Exponential ramps cannot reach or cross zero, so every pitch must be above it.
    for (const [at, hz] of points.slice(1)) frequency.exponentialRampToValueAtTime(hz, at);
    if (wobble === 0) return;
    // The slow sine is added to whatever the ramps give. Its depth is fixed at 12% of the first
    // pitch: the scanner wavers by 60 Hz at 500 Hz and still by 60 at 1800.
    const depth = new GainNode(c, { gain: 0.12 * points[0]![1] });
    depth.connect(frequency);
    startOsc(c, 'sine', wobble, 0, end, depth);
  };

/**
 * An entry that isn't a text pairs a length in seconds with its recipe. Keep the length beyond the
 * last sound: the last of the falling coins starts at 1.595 and takes 0.16, which fits in 1.9.
 */
export const CATALOGUE: Readonly<Record<string, Readonly<Record<string, Played | string>>>> = {
  Voice: {
    'Ready?': 'Ready?',
    'Three, two, one, go': 'Three. Two. One. Go!',
    'Game over': 'Game over.',
    'You win': 'You win!',
    'Level up': 'Level up!',
    'Number one': 'Number one.',
    'Thanks for watching': 'Thanks for watching.',
    'Welcome back': 'Welcome back.',
    "Let's go": "Let's go!",
    'Wait for it': 'Wait for it.',
  },
  Foley: {
    'Door closes': [
      1.2,
      (c, out) => {
        filteredNoise(c, out, 0, 0.25, ['bandpass', 700, 4], [0.1, 0.1, 0, 0.14]);
        // `impact` returns a recipe, which is run here on the same output. Recipes take no start
        // time, so this layer begins at 0.
        impact(85, 0.22, 900, 0.5)(c, out);
        filteredNoise(c, out, 0.09, 0.03, ['bandpass', 2600, 2], [0.0005, 0.5, 0, 0.02]);
      },
    ],
    'Door creaks open': [
      1.8,
      (c, out) => {
        // The narrow band picks out harmonics of a very low sawtooth, whose single pulses are slow
        // enough to be heard as a creak. Its pitch rises and sinks while the gain swells twice;
        // pitch, gain and oscillator all end at 1.6.
        const wood = makeFilter(c, 'bandpass', 900, 3);
        wood.connect(
          breakpointGain(c, out, [
            [0, SILENT],
            [0.2, 0.5],
            [0.7, 0.25],
            [1.3, 0.6],
            [1.6, SILENT],
          ]),
        );
        const { frequency } = startOsc(c, 'sawtooth', 42, 0, 1.6, wood);
        frequency.linearRampToValueAtTime(95, 0.8);
        frequency.linearRampToValueAtTime(60, 1.6);
      },
    ],
    'Page turns': [0.7, (c, out) => colouredSweep(c, out, 0, 0.5, 1800, 6000, 0.7, 0.6, { peakAt: 0.6 })],
    'Paper crumples': [
      1.4,
      handful([0, 0.06, 0.1, 0.19, 0.24, 0.33, 0.36, 0.47, 0.58, 0.64, 0.72, 0.85, 0.98, 1.1], 4200, 0.8, 0.05),
    ],
    'Glass clinks': [1.2, ringing([2350, 5480, 8100], 0.9, 6000)],
    'Cup on a table': [0.6, ringing([1250, 3100], 0.18, 2400)],
    'Keys jingle': [1.1, coins([0, 0.07, 0.16, 0.21, 0.34, 0.4, 0.52, 0.6, 0.73])],
    'Zip closes': [0.8, handful(every(0.016, 40), 3600, 2, 0.012)],
    'Steps on gravel': [
      2.2,
      handful([0, 0.03, 0.07, 0.5, 0.54, 0.57, 1, 1.02, 1.07, 1.5, 1.55, 1.58], 2600, 0.7, 0.09),
    ],
    'Water drop': [0.5, (c, out) => toneSweep(c, out, 0, 'sine', 700, 1900, 0.09, 0.7, 0.002)],
  },
  'Sci-fi': {
    'Ship passes': [
      2.6,
      (c, out) => {
        // `peakAt` is a share of the length: 0.45 of 2.4 seconds is 1.08. Just then the tone below
        // turns from its slow fall to the steep one, from 180 to 95 Hz, as if the ship were going
        // by.
        colouredSweep(c, out, 0, 2.4, 1400, 260, 0.9, 0.7, { colour: 'pink', peakAt: 0.45 });
        gliding('sawtooth', [
          [0, 190],
          [1.1, 180],
          [2.3, 95],
        ])(c, out);
      },
    ],
    Teleport: [
      1.4,
      (c, out) => {
        // Tones of 0.14 seconds start 0.07 apart, so neighbours overlap and the climb has no gaps.
        // The last goes from 2710 to 4020 Hz and ends at 1.05.
        for (let i = 0; i < 14; i++)
          toneSweep(c, out, 0.07 * i, 'sine', 500 + 170 * i, 900 + 240 * i, 0.14, 0.3);
      },
    ],
    'Force field': [
      2,
      gliding(
        'sawtooth',
        [
          [0, 110],
          [1.9, 112],
        ],
        9,
      ),
    ],
    'Computer thinks': [
      1.4,
      (c, out) => {
        // The tones last half of their spacing, which leaves the blips separate. The seven offsets
        // start again at the eighth tone.
        for (let i = 0; i < 13; i++) {
          const hz = midiToHz(76 + [0, 7, 3, 12, 5, 10, 2][i % 7]!);
          toneSweep(c, out, 0.1 * i, 'square', hz, hz, 0.05, 0.2);
        }
      },
    ],
    Scanner: [
      1.8,
      gliding(
        'sine',
        [
          [0, 500],
          [0.8, 1800],
          [1.7, 500],
        ],
        14,
      ),
    ],
    'Power down': [
      1.8,
      gliding('sawtooth', [
        [0, 620],
        [1.7, 38],
      ]),
    ],
    'Power up': [
      1.6,
      gliding('sawtooth', [
        [0, 45],
        [1.5, 740],
      ]),
    ],
    'Airlock opens': [
      1.5,
      (c, out) => {
        colouredSweep(c, out, 0, 1.2, 5200, 1300, 0.8, 0.6, { peakAt: 0.08 });
        toneSweep(c, out, 0.02, 'sine', 130, 60, 0.35, 0.7);
      },
    ],
  },
  Impacts: {
    Punch: [0.6, impact(75, 0.14, 1200, 0.25)],
    'Body fall': [0.9, impact(52, 0.3, 420)],
    'Wood hit': [0.7, impact(180, 0.1, 1900, 0.3)],
    'Metal hit': [1.8, ringing([410, 1090, 1730, 2890], 1.4, 3200)],
    Anvil: [2, ringing([1480, 3970, 6200], 1.7, 5000)],
    'Deep thud': [1.2, impact(40, 0.6, 300)],
    'Trailer slam': [
      3,
      (c, out) => {
        impact(38, 1.4, 700, 2.2)(c, out);
        crashCymbal(c, out, 0, 0.4);
      },
    ],
    'Glass breaks': [
      1.5,
      (c, out) => {
        // A ring of 0.04 seconds leaves hardly more than the knock; the coins then serve as
        // falling splinters.
        impact(300, 0.04, 5200, 0.4)(c, out);
        coins([0.02, 0.06, 0.09, 0.17, 0.22, 0.34, 0.41, 0.55, 0.72])(c, out);
      },
    ],
  },
  Explosions: {
    'Big explosion': [3.6, explosion(3, 2600, 32)],
    'Small explosion': [1.6, explosion(1.1, 3800, 48)],
    'Distant explosion': [3.2, explosion(2.6, 420, 30, 1.5)],
    Grenade: [2, explosion(1.3, 6000, 44, 6)],
    Firework: [
      3,
      (c, out) => {
        // Three stages in time: the whistle climbs until 0.9, the bang comes at 1 after a short
        // gap, and the crackle runs from 1.25 to about 2.58.
        colouredSweep(c, out, 0, 0.9, 900, 3600, 5, 0.4, { peakAt: 0.7 });
        filteredNoise(c, out, 1, 0.5, ['lowpass', 1600], [0.001, 0.9, 0, 0.4], 'pink');
        handful(every(0.045, 30, 1.25), 5200, 1.5, 0.02)(c, out);
      },
    ],
    'Rumble after it': [
      3.4,
      (c, out) =>
        colouredSweep(c, out, 0, 3.2, 220, 60, 0.6, 0.9, { colour: 'brown', type: 'lowpass', peakAt: 0.15 }),
    ],
  },
  Weapons: {
    'Sword drawn': [
      1,
      (c, out) => {
        colouredSweep(c, out, 0, 0.5, 3200, 7800, 3, 0.5, { peakAt: 0.75 });
        // The blade's tones swell in over 0.05 seconds from 0.3, close to the scrape's peak at
        // 0.375, so they seem to grow out of it.
        for (const hz of [3150, 5230, 7410]) toneSweep(c, out, 0.3, 'sine', hz, hz, 0.6, 0.1, 0.05);
      },
    ],
    'Swords clash': [1.1, ringing([2210, 3480, 5120, 7350], 0.8, 6500)],
    'Sword swing': [0.5, (c, out) => colouredSweep(c, out, 0, 0.32, 900, 3400, 1.6, 0.8, { peakAt: 0.55 })],
    Arrow: [
      0.8,
      (c, out) => {
        toneSweep(c, out, 0, 'triangle', 190, 150, 0.12, 0.6, 0.001);
        colouredSweep(c, out, 0.04, 0.35, 4200, 1600, 2, 0.5, { peakAt: 0.3 });
      },
    ],
    'Pistol shot': [1.1, shot(2600, 0.8)],
    'Rifle shot': [1.9, shot(1700, 1.5)],
    'Gun cocks': [0.6, handful([0, 0.04, 0.21, 0.24], 2600, 3, 0.025)],
    Ricochet: [
      0.9,
      (c, out) => {
        filteredNoise(c, out, 0, 0.03, ['bandpass', 3800, 1], [0.0005, 0.8, 0, 0.02]);
        toneSweep(c, out, 0.01, 'sine', 3600, 1500, 0.7, 0.35);
      },
    ],
  },
  Jingles: {
    'Good news': [2.6, jingle([67, 72, 76], 0.14, [79, 84], 'bell')],
    'Bad news': [2.6, jingle([70, 69, 68], 0.2, [55, 61, 67], 'brass')],
    'Shop door': [2.4, jingle([88], 0.35, [84], 'bell')],
    'Station announcement': [3, jingle([79, 76, 72], 0.32, [67], 'bell')],
    'Morning show': [2.6, jingle([72, 74, 76, 79], 0.13, [72, 76, 84], 'marimba')],
    'Quiz right': [1.8, jingle([76, 80, 83], 0.09, [88], 'pluck')],
    'Quiz time is up': [2, jingle([64, 64, 64], 0.18, [52, 58], 'brass')],
    'Little fanfare': [2.4, jingle([67, 67, 67], 0.12, [60, 64, 67, 72], 'brass')],
  },
  Casino: {
    'Card dealt': [0.35, (c, out) => colouredSweep(c, out, 0, 0.14, 2600, 6200, 0.9, 0.8, { peakAt: 0.5 })],
    'Cards shuffled': [1.5, handful(every(0.026, 50), 3900, 0.9, 0.02)],
    'Dice roll': [1.2, handful([0, 0.09, 0.15, 0.28, 0.34, 0.47, 0.55, 0.61, 0.68], 2300, 4, 0.03)],
    'Chips stacked': [0.9, handful([0, 0.12, 0.2, 0.3, 0.36], 4600, 6, 0.04)],
    'Coins fall': [1.9, coins(every(0.055, 30))],
    'Slot machine wins': [
      2.4,
      (c, out) => {
        // The four notes go round six times; the last begins at 2.07.
        for (let i = 0; i < 24; i++) voices.chimeNote(c, out, 0.09 * i, [84, 88, 91, 96][i % 4]!, 0.2, 0.3);
      },
    ],
    'Wheel of fortune': [
      3.2,
      handful(
        Array.from({ length: 26 }, (_, i) => 0.045 * i + 0.0024 * i * i),
        3000,
        5,
        0.015,
      ),
    ],
  },
};
