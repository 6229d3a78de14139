/**
 * Records the instruments of the piano roll, a file for each note, under public/samples. Run by hand, since its results
 * are kept: `npx tsx scripts/make-samples.ts FluidR3_GM.sf2`, and names of folders to make only those anew. The
 * soundfont is in Debian's package fluid-soundfont-gm. Needs fluidsynth, and ffmpeg with LAME.
 */
import { execFileSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { detectPitch } from '../src/audio/dsp/music/pitch';
import { midiToHz } from '../src/audio/dsp/synth/voice-parts';
import { noteNameToMidi, SAMPLE_FOLDERS, type SampleFolder } from '../src/music/keys/instruments/sample-table';
import { midiFile } from '../src/music/keys/midi/standard-file';

interface Recording {
  /** The soundfont's instrument. */
  program: number;
  /** Both channels are kept, and the long ringing of low notes. */
  grand?: boolean;
  /** The note goes round while it is held, and must not fade. */
  loops?: boolean;
}

const RECORDINGS: Readonly<Record<SampleFolder, Recording>> = {
  salamander: { program: 0, grand: true },
  'guitar-acoustic': { program: 25 },
  'guitar-nylon': { program: 24 },
  'guitar-electric': { program: 27 },
  'bass-electric': { program: 33 },
  // Plucked, as a rhythm section has it.
  contrabass: { program: 32 },
  violin: { program: 40 },
  cello: { program: 42 },
  harp: { program: 46 },
  flute: { program: 73 },
  clarinet: { program: 71 },
  saxophone: { program: 65 },
  trumpet: { program: 56 },
  trombone: { program: 57 },
  'french-horn': { program: 60 },
  tuba: { program: 58 },
  bassoon: { program: 70 },
  organ: { program: 19 },
  harmonium: { program: 20 },
  xylophone: { program: 13 },
};

const FOLDER = 'public/samples';
const RATE = 44100;
/** Of the file with one note after the other, at 120 quarter notes a minute. */
const TICKS_PER_SECOND = 960;
const SLOT_SECONDS = 9;
const HELD_SECONDS = 8;
const LONGEST = { grand: 7, loops: 4, other: 5.5 };
/** How loud an instrument's notes are on average, and at most. */
const LOUDNESS = 0.2;
const PEAK = 0.95;
/** Against the note's peak: where it begins, and where it has died away. */
const BEGINS = 0.02;
const OVER = 0.001;

type Stereo = readonly [Float32Array, Float32Array];

const levelOf = (samples: Float32Array) =>
  Math.sqrt(samples.reduce((sum, x) => sum + x * x, 0) / samples.length);
const peakOf = (samples: Float32Array) => samples.reduce((peak, x) => Math.max(peak, Math.abs(x)), 0);

/** How far a note is off, in cents; 0 where it can't be told. */
function detuning(samples: Float32Array, pitch: number): number {
  // High notes have too few samples in a wave, so they are heard slower than they are.
  const slower = pitch > 84 ? 8 : pitch > 60 ? 3 : 1;
  const found: number[] = [];
  // Long and often enough for whole waves of a vibrato.
  for (let at = 0.1; at < 0.9; at += 0.02) {
    const frame = Float32Array.from({ length: pitch > 48 && pitch < 61 ? 2048 : 6144 }, (_, i) => {
      const place = at * RATE + i / slower;
      const before = Math.floor(place);
      const [a, b] = [samples[before] ?? 0, samples[before + 1] ?? 0];
      return 3 * (a + (b - a) * (place - before));
    });
    const heard = detectPitch(frame, RATE);
    if (!heard) continue;
    const cents = 1200 * Math.log2((heard.freq * slower) / midiToHz(pitch));
    // An octave is often heard for another.
    found.push(cents - 1200 * Math.round(cents / 1200));
  }
  const likely = found.filter((cents) => Math.abs(cents) < 50);
  return likely.reduce((sum, cents) => sum + cents, 0) / Math.max(1, likely.length);
}

/** Plays the notes one after the other, each that many cents higher, and cuts them apart. */
function play(
  soundfont: string,
  program: number,
  notes: readonly string[],
  cents: readonly number[],
  work: string,
): Stereo[] {
  const events = notes.flatMap((name, i) => {
    const pitch = noteNameToMidi(name);
    const from = i * SLOT_SECONDS * TICKS_PER_SECOND;
    const bend = Math.round(8192 * (1 + cents[i]! / 200));
    return [
      { tick: from, bytes: [0xe0, bend & 0x7f, bend >> 7] },
      { tick: from, bytes: [0x90, pitch, 100] },
      { tick: from + HELD_SECONDS * TICKS_PER_SECOND, bytes: [0x80, pitch, 0] },
    ];
  });
  writeFileSync(join(work, 'notes.mid'), midiFile([[{ tick: 0, bytes: [0xc0, program] }, ...events]]));
  const raw = join(work, 'notes.raw');
  const dry = '-q -ni -R 0 -C 0 -g 0.6 -O float -T raw'.split(' ');
  execFileSync('fluidsynth', [...dry, '-r', String(RATE), '-F', raw, soundfont, join(work, 'notes.mid')], {
    stdio: 'ignore',
  });
  const bytes = readFileSync(raw);
  const samples = new Float32Array(bytes.buffer, bytes.byteOffset, bytes.length / 4);
  const slot = SLOT_SECONDS * RATE;
  const cut = (i: number, channel: number) =>
    Float32Array.from({ length: HELD_SECONDS * RATE }, (_, at) => samples[2 * (i * slot + at) + channel] ?? 0);
  return notes.map((_, i) => [cut(i, 0), cut(i, 1)]);
}

/** From its first sound to its last, which fades. */
function trim(note: Stereo, seconds: number, fades: boolean): Float32Array[] {
  const peak = Math.max(...note.map(peakOf));
  const loud = (limit: number) => (x: number) => Math.abs(x) > limit * peak;
  const from = Math.min(...note.map((channel) => channel.findIndex(loud(BEGINS))).filter((at) => at >= 0));
  const over = Math.max(...note.map((channel) => channel.findLastIndex(loud(OVER))));
  const length = Math.min(over + 1 - from, Math.round(seconds * RATE));
  const fade = fades ? Math.round(length / 6) : 0;
  return note.map((channel) =>
    channel.slice(from, from + length).map((x, i) => (length - i < fade ? x * ((length - i) / fade) ** 2 : x)),
  );
}

function encode(ch: readonly Float32Array[], file: string): void {
  const mixed = new Float32Array(ch.length * ch[0]!.length);
  for (const [c, channel] of ch.entries()) for (const [i, x] of channel.entries()) mixed[i * ch.length + c] = x;
  const given = ['-f', 'f32le', '-ar', String(RATE), '-ac', String(ch.length), '-i', '-'];
  const coding = ['-c:a', 'libmp3lame', '-b:a', ch.length > 1 ? '96k' : '64k'];
  execFileSync('ffmpeg', ['-v', 'error', '-y', ...given, ...coding, file], {
    input: Buffer.from(mixed.buffer),
  });
}

const [soundfont, ...chosen] = process.argv.slice(2);
if (!soundfont) throw new Error('Which soundfont? See the head of this file.');
const work = mkdtempSync(join(tmpdir(), 'samples-'));
try {
  for (const [folder, { program, grand, loops }] of Object.entries(RECORDINGS)) {
    if (chosen.length > 0 && !chosen.includes(folder)) continue;
    const names = SAMPLE_FOLDERS[folder as SampleFolder].split(' ');
    const seconds = grand ? LONGEST.grand : loops ? LONGEST.loops : LONGEST.other;
    // The soundfont's notes are up to a quarter of a semitone off: they are heard first, then played in tune.
    const even = play(soundfont, program, names, Array(names.length).fill(0), work);
    const cents = even.map(([left, right], i) => {
      const heard = grand ? left.map((x, at) => (x + right[at]!) / 2) : left;
      return -detuning(heard, noteNameToMidi(names[i]!));
    });
    const notes = play(soundfont, program, names, cents, work).map((note) =>
      trim(note, seconds, !loops).slice(0, grand ? 2 : 1),
    );
    const levels = notes.map(([first]) => levelOf(first!.subarray(0, RATE / 2))).sort((a, b) => a - b);
    const loudest = Math.max(...notes.flat().map(peakOf));
    const gain = Math.min(LOUDNESS / levels[levels.length >> 1]!, PEAK / loudest);
    mkdirSync(join(FOLDER, folder), { recursive: true });
    for (const [i, name] of names.entries()) {
      const louder = notes[i]!.map((channel) => channel.map((x) => gain * x));
      encode(louder, join(FOLDER, folder, `${name}.mp3`));
    }
    const furthest = Math.round(Math.max(...cents.map(Math.abs)));
    console.log(`${folder}: ${names.length} notes, tuned by up to ${furthest} cents`);
  }
} finally {
  rmSync(work, { recursive: true });
}
