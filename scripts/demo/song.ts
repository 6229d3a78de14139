/** "Sunny pop": a ukulele, a whistled tune, bells, bass and drums, every sound computed from scratch. */
import { chance } from './brushes';
import { add, filter, hiss, RATE, reverberate, type Stereo, silence } from './sound';

/**
 * About 0.525 seconds, which makes a bar about 2.1.
 */
const BEAT = 60 / 114.3;
const BAR = 4 * BEAT;

type ChordName = 'C' | 'G' | 'Am' | 'F' | 'Em' | 'Dm';

/** The four strings of a ukulele as MIDI notes, and the bass note. */
const CHORDS: Readonly<Record<ChordName, { strings: readonly number[]; bass: number }>> = {
  C: { strings: [67, 60, 64, 72], bass: 36 },
  G: { strings: [67, 62, 67, 71], bass: 43 },
  Am: { strings: [69, 60, 64, 69], bass: 45 },
  F: { strings: [69, 60, 65, 69], bass: 41 },
  Em: { strings: [67, 64, 67, 71], bass: 40 },
  Dm: { strings: [69, 62, 65, 69], bass: 38 },
};

/**
 * One bar of melody. Start and length count in beats from the bar line and the note is a MIDI
 * number. The order matters, because the whistle slides in from the note before.
 */
type Tune = readonly (readonly [beat: number, beats: number, note: number])[];

/**
 * One chord to a bar, matched by position with the bars of the tune. Both need eight entries,
 * since the song counts eight bars to a section.
 */
const VERSE_CHORDS: readonly ChordName[] = ['C', 'G', 'Am', 'F', 'C', 'G', 'F', 'G'];
// biome-ignore format: a bar a line
const VERSE: readonly Tune[] = [
  [[0, 0.5, 76], [0.5, 0.5, 79], [1, 0.5, 81], [1.5, 1, 79], [2.5, 0.5, 76], [3, 1, 72]],
  [[0, 0.5, 74], [0.5, 0.5, 76], [1, 1, 79], [2, 1.6, 74]],
  [[0, 0.5, 76], [0.5, 0.5, 79], [1, 0.5, 81], [1.5, 1, 84], [2.5, 0.5, 83], [3, 1, 81]],
  [[0, 0.5, 81], [0.5, 0.5, 79], [1, 0.5, 77], [1.5, 0.5, 76], [2, 1.7, 77]],
  [[0, 0.5, 76], [0.5, 0.5, 79], [1, 0.5, 81], [1.5, 1, 79], [2.5, 0.5, 76], [3, 1, 72]],
  [[0, 0.5, 74], [0.5, 0.5, 76], [1, 1, 79], [2, 0.5, 83], [2.5, 1.3, 81]],
  [[0, 0.5, 81], [0.5, 0.5, 84], [1, 0.5, 81], [1.5, 0.5, 79], [2, 0.5, 77], [2.5, 0.5, 76], [3, 1, 74]],
  [[0, 1, 74], [1, 0.5, 76], [1.5, 0.5, 77], [2, 0.5, 79], [2.5, 0.5, 81], [3, 1, 83]],
];

const CHORUS_CHORDS: readonly ChordName[] = ['F', 'G', 'Em', 'Am', 'F', 'G', 'C', 'C'];
// biome-ignore format: a bar a line
const CHORUS: readonly Tune[] = [
  [[0, 1.5, 84], [1.5, 0.5, 81], [2, 1, 77], [3, 1, 81]],
  [[0, 1.5, 83], [1.5, 0.5, 79], [2, 1.8, 74]],
  [[0, 1.5, 83], [1.5, 0.5, 79], [2, 1, 76], [3, 1, 79]],
  [[0, 1.5, 81], [1.5, 0.5, 76], [2, 1.8, 72]],
  [[0, 0.5, 81], [0.5, 0.5, 84], [1, 0.5, 81], [1.5, 0.5, 77], [2, 1, 81], [3, 1, 79]],
  [[0, 0.5, 79], [0.5, 0.5, 83], [1, 0.5, 79], [1.5, 0.5, 74], [2, 1, 79], [3, 1, 77]],
  [[0, 1, 76], [1, 0.5, 79], [1.5, 1, 84], [2.5, 1.3, 79]],
  [[0, 2.8, 84]],
];

/**
 * Note 69 is 440 Hz and each 12 steps double it. Fractions are allowed, and the whistle needs them
 * for slide and vibrato.
 */
const pitch = (note: number) => 440 * 2 ** ((note - 69) / 12);

/** A nylon string: a burst of noise that goes round in a loop as long as the note's wave. */
function pluck(note: number, seconds: number, softness: number, seed: number): Float32Array {
  const random = chance(seed);
  // Averaging two neighbouring samples in the loop delays the wave by half a sample, so that half
  // is taken off here to keep the string in tune.
  const period = RATE / pitch(note) - 0.5;
  const whole = Math.floor(period);
  const part = period - whole;
  // One longer than the whole period, because the first new sample already reads back whole + 1
  // places.
  const loop = new Float32Array(whole + 1);
  let last = 0;
  // Each value keeps a share of the last one, so a higher softness gives a duller pluck.
  for (let i = 0; i < loop.length; i++) loop[i] = last = last * softness + (random() * 2 - 1) * (1 - softness);
  // Plucked near the end of the string: the echo from there takes some tones away.
  const shaped = loop.map((value, i) => value - 0.7 * loop[(i + Math.round(whole * 0.18)) % loop.length]!);
  // Averaging does not weaken a constant offset, which would linger under the note, so it is
  // removed before the loop starts.
  const mean = shaped.reduce((sum, value) => sum + value, 0) / shaped.length;
  const out = new Float32Array(Math.round(seconds * RATE));
  const keep = 0.9965 - (note - 60) * 0.00004;
  let before = 0;
  const line = new Float32Array(out.length + loop.length + 2);
  line.set(shaped.map((value) => value - mean));
  for (let i = loop.length; i < line.length; i++) {
    // Reads between two samples, since a period is seldom a whole number. At a rate of 44100, note
    // 69 would give 99.73: whole 99, part 0.73.
    const back = line[i - whole]! * (1 - part) + line[i - whole - 1]! * part;
    // Averaging wears down the high tones first, and keep makes the whole note die away, slightly
    // faster for higher notes.
    line[i] = keep * 0.5 * (back + before);
    before = back;
  }
  for (let i = 0; i < out.length; i++) {
    // The last 0.03 seconds run down to zero, so that a string cut short does not click.
    const end = Math.min(1, (out.length - i) / (RATE * 0.03));
    out[i] = line[i]! * end * 2.2;
  }
  return out;
}

/** A whistle: nearly a pure tone, with breath and a vibrato that sets in late. */
function whistle(note: number, from: number, seconds: number, seed: number): Float32Array {
  // The extra 0.06 seconds hold the release, which reaches zero 0.05 after the nominal end.
  const length = Math.round((seconds + 0.06) * RATE);
  const breath = filter(hiss(length, seed), pitch(note) * 1.3, 'low', 3);
  const out = new Float32Array(length);
  let phase = 0;
  for (let i = 0; i < length; i++) {
    const t = i / RATE;
    // Slides in from the note before.
    const slide = from + (note - from) * (1 - Math.exp(-t / 0.018));
    // Nothing for the first 0.16 seconds, full at 0.41, and then a sixth of a semitone either way.
    const vibrato = 0.16 * Math.sin(2 * Math.PI * 5.4 * t) * Math.min(1, Math.max(0, (t - 0.16) / 0.25));
    // The pitch changes all the time, so the phase is summed step by step; working it out from t
    // would make it jump. A slide from 76 to 79 has reached about 77.9 after 18 milliseconds.
    phase += (2 * Math.PI * pitch(slide + vibrato)) / RATE;
    const loud = Math.min(1, t / 0.028) * Math.min(1, Math.max(0, (seconds + 0.05 - t) / 0.07));
    out[i] =
      loud * (Math.sin(phase) + 0.055 * Math.sin(2 * phase) + 0.02 * Math.sin(3 * phase) + breath[i]! * 0.05);
  }
  return out;
}

/** A little bell. */
function bell(note: number): Float32Array {
  const f = pitch(note);
  return Float32Array.from({ length: RATE * 1.3 }, (_, i) => {
    const t = i / RATE;
    const strike = Math.min(1, t / 0.002);
    // The inner sine bends the phase of the main tone and fades faster than it, so the strike is
    // bright and the ringing plain. The ratios 3.01 and 2.76 are not whole numbers, which gives
    // the metallic sound.
    return (
      strike *
      (Math.sin(2 * Math.PI * f * t + 0.9 * Math.exp(-t * 9) * Math.sin(2 * Math.PI * f * 3.01 * t)) *
        Math.exp(-t * 4.2) +
        0.22 * Math.sin(2 * Math.PI * f * 2.76 * t) * Math.exp(-t * 11))
    );
  });
}

function bass(note: number, beats: number): Float32Array {
  const f = pitch(note);
  const seconds = beats * BEAT;
  return Float32Array.from({ length: Math.round(seconds * RATE) }, (_, i) => {
    const t = i / RATE;
    // A rise of 6 milliseconds, a slow decay and a run down to zero over the last 40, so notes
    // start and stop without a click.
    const loud = Math.min(1, t / 0.006) * Math.exp(-t * 1.7) * Math.min(1, (seconds - t) / 0.04);
    const phase = 2 * Math.PI * f * t;
    const tone =
      Math.sin(phase) +
      0.42 * Math.sin(2 * phase) * Math.exp(-t * 5) +
      0.2 * Math.sin(3 * phase) * Math.exp(-t * 9);
    // The bending comes before the loudness, so the tone keeps its warmth while the note fades.
    return Math.tanh(tone * 1.2) * loud;
  });
}

const kick = Float32Array.from({ length: RATE * 0.32 }, (_, i) => {
  const t = i / RATE;
  // Written as a phase so that the pitch can fall smoothly: it starts near 214 Hz and settles at
  // 48.
  const phase = 2 * Math.PI * (48 * t + 5.2 * (1 - Math.exp(-t * 32)));
  return Math.sin(phase) * Math.exp(-t * 11) * Math.min(1, t / 0.001);
});

/** Several hands that don't quite meet. */
const clap = (() => {
  const noise = filter(filter(hiss(RATE * 0.22, 31), 900, 'high'), 5200, 'low');
  return noise.map((value, i) => {
    const t = i / RATE;
    // Three short bursts, at 0, 9 and 19 milliseconds; a longer tail starts with the third.
    const hands = [0, 0.009, 0.019].reduce((sum, at) => sum + (t >= at ? Math.exp(-(t - at) * 170) : 0), 0);
    return value * (hands * 0.8 + (t > 0.019 ? Math.exp(-(t - 0.019) * 26) * 0.5 : 0));
  });
})();

const shaker = (() => {
  const noise = filter(hiss(RATE * 0.09, 57), 6200, 'high');
  return noise.map((value, i) => {
    const t = i / RATE;
    // Loudest only after 14 milliseconds, which is why the song places it slightly before the
    // beat.
    return value * Math.min(1, t / 0.014) * Math.exp(-Math.max(0, t - 0.014) * 62);
  });
})();

/** Down, down-up, up-down-up: where the strokes fall, in beats. */
const STRUM: readonly (readonly [beat: number, down: boolean, loud: number])[] = [
  [0, true, 1],
  [1, true, 0.8],
  [1.5, false, 0.55],
  [2.5, false, 0.7],
  [3, true, 0.85],
  [3.5, false, 0.55],
];

interface Part {
  chords: readonly ChordName[];
  tune: readonly Tune[];
  by: 'whistle' | 'bell' | 'both';
  drums: 0 | 1 | 2;
}

const SONG: readonly Part[] = [
  { chords: VERSE_CHORDS, tune: VERSE, by: 'whistle', drums: 1 },
  { chords: CHORUS_CHORDS, tune: CHORUS, by: 'both', drums: 2 },
  { chords: VERSE_CHORDS, tune: VERSE, by: 'bell', drums: 1 },
  { chords: CHORUS_CHORDS, tune: CHORUS, by: 'both', drums: 2 },
];

export function sunnyPop(): Stereo {
  // Four sections of eight bars make about 67.2 seconds; the rest is room for the last chord.
  const seconds = SONG.length * 8 * BAR + 3.2;
  // Each sound goes straight into dry and, where it should have room around it, also into wet,
  // which passes through the reverb at the end.
  const dry = silence(seconds);
  const wet = silence(seconds);
  // One sequence serves all timing, loudness and string seeds, so an added call alters every later
  // note.
  const random = chance(2024);
  const human = (spread: number) => (random() - 0.5) * spread;

  const strum = (chord: ChordName, at: number, down: boolean, loud: number, ring: number) => {
    // An upstroke meets the strings in the opposite order and only three of them: C gives 72, 64,
    // 60. The copy matters, because reverse works in place and would turn the shared chord round.
    const strings = down ? CHORDS[chord].strings : [...CHORDS[chord].strings].reverse().slice(0, 3);
    strings.forEach((note, i) => {
      const sound = pluck(note, ring, down ? 0.35 : 0.2, Math.floor(random() * 1e6));
      add(dry, sound, at + i * 0.011 + 0.004 + human(0.004), 0.2 * loud * (0.9 + random() * 0.2), -0.32);
      add(wet, sound, at + i * 0.011, 0.05 * loud, 0.2);
    });
  };

  // The first note of the verse, so the whistle begins without a slide. Only whistled notes update
  // it.
  let last = 76;
  SONG.forEach((part, section) => {
    part.chords.forEach((chord, bar) => {
      const start = (section * 8 + bar) * BAR;
      for (const [beat, down, loud] of STRUM) {
        strum(chord, start + beat * BEAT + human(0.008), down, loud, down ? 1.1 : 0.6);
      }
      const { bass: root } = CHORDS[chord];
      // Drops the fifth by an octave where it would pass 48: C at 36 takes 43, G at 43 takes 38,
      // and F at 41 just keeps 48.
      const fifth = root + 7 > 48 ? root - 5 : root + 7;
      for (const [beat, note, beats] of [
        [0, root, 1.4],
        [1.5, root, 0.5],
        [2, fifth, 1.3],
        [3.5, root, 0.45],
      ] as const) {
        add(dry, bass(note, beats), start + beat * BEAT, 0.25);
      }
      for (const [beat, beats, note] of part.tune[bar]!) {
        const at = start + beat * BEAT + human(0.006);
        if (part.by !== 'bell') {
          const sound = whistle(note, last, beats * BEAT * 0.96, Math.floor(random() * 1e6));
          add(dry, sound, at, 0.11, 0.08);
          add(wet, sound, at, 0.1, 0.1);
          last = note;
        }
        if (part.by !== 'whistle') {
          // Beside the whistle the bell doubles the same note quietly; alone it plays louder and
          // an octave up.
          const sound = bell(part.by === 'both' ? note : note + 12);
          add(dry, sound, at, part.by === 'both' ? 0.07 : 0.1, 0.35);
          add(wet, sound, at, 0.07, 0.45);
        }
      }
      if (part.drums > 0) {
        // The fuller drums add a kick on 1.5; the claps keep to the second and fourth beats either
        // way.
        for (const beat of part.drums === 2 ? [0, 1.5, 2] : [0, 2]) add(dry, kick, start + beat * BEAT, 0.46);
        for (const beat of [1, 3]) {
          add(dry, clap, start + beat * BEAT + 0.002, part.drums === 2 ? 0.42 : 0.28, 0.05);
          add(wet, clap, start + beat * BEAT, 0.09, -0.1);
        }
        // Sixteen strokes a bar for the fuller drums, eight otherwise. The ones halfway between
        // beats are accented, and quarters are exact in floating point, so the comparison with 0.5
        // holds.
        for (let eighth = 0; eighth < (part.drums === 2 ? 16 : 8); eighth++) {
          const beat = eighth / (part.drums === 2 ? 4 : 2);
          const accent = beat % 1 === 0.5 ? 1 : 0.5;
          add(dry, shaker, start + beat * BEAT - 0.008 + human(0.005), 0.15 * accent, 0.42);
        }
      }
    });
  });
  // The last chord rings out.
  const end = SONG.length * 8 * BAR;
  // Three seconds of ringing fit into the 3.2 kept free after the last bar.
  strum('C', end, true, 1.1, 3);
  add(dry, bass(36, 5), end, 0.26);
  add(dry, kick, end, 0.4);
  add(dry, bell(84), end, 0.1, 0.35);
  add(wet, bell(84), end, 0.08, 0.35);

  return master(dry, {
    left: reverberate(wet.left, 1.5, 0.5),
    right: reverberate(wet.right, 1.5, 0.5, 1),
  });
}

/** Brings dry sound and room together, takes the edge off peaks and fades the end. */
function master(dry: Stereo, room: Stereo): Stereo {
  const finish = (side: 'left' | 'right') => {
    const body = filter(dry[side], 32, 'high');
    return body.map((value, i) => {
      const fade = Math.min(1, (body.length - i) / (RATE * 1.2));
      // tanh stays within 1, so the result cannot pass 0.84 however many sounds meet. The room
      // must be at least as long as the dry sound, or the missing samples would turn into NaN.
      return Math.tanh((value + room[side][i]! * 0.9) * 1.25) * 0.84 * fade;
    });
  };
  return { left: finish('left'), right: finish('right') };
}
