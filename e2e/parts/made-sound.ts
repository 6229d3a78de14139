/** Runs in the page: plays made music and tells what an attentive listener would hear. */
import {
  detectPitch,
  estimateTempo,
  fftKit,
  filterBiquad,
  measureLufs,
  mixToMono,
  onsetEnvelope,
  peakOf,
  truePeakDb,
} from '../../src/audio/dsp';
import { MUSIC } from '../../src/library';
import { BASE_CHORDS, EXTRA_CHORDS } from '../../src/library/made/styles/chords';
import { SYNTH_RATE } from '../../src/library/made/voices/parts';
import * as tones from '../../src/library/made/voices/tones';

export * from '../../src/library';
export { previewFile, previewSound, renderCache, stopPreview } from '../../src/library/made';

/** Enough to hear every instrument come in. */
const BARS = 10;
const FRAME = 16_384;

/** Calls `hear` with the power of each frequency, frame by frame. */
function eachSpectrum(mono: Float32Array, hear: (power: Float64Array) => void): void {
  const window = fftKit.hann(FRAME);
  const fft = fftKit.makeFFT(FRAME);
  for (let at = 0; at + FRAME <= mono.length; at += FRAME / 2) {
    const re = Float64Array.from(window, (weight, i) => weight * mono[at + i]!);
    const im = new Float64Array(FRAME);
    fft(re, im);
    hear(re.subarray(0, FRAME / 2).map((value, bin) => value ** 2 + im[bin]! ** 2));
  }
}

function sum(values: ArrayLike<number>, from = 0, to = values.length): number {
  let all = 0;
  for (let i = Math.ceil(from); i < to; i++) all += values[i]!;
  return all;
}

/** How long each of the twelve notes is heard. Drums are loud, but over soon. */
function notesIn(mono: Float32Array, rate: number): number[] {
  const heard = new Array<number>(12).fill(0);
  eachSpectrum(mono, (power) => {
    const notes = new Array<number>(12).fill(0);
    for (let bin = Math.ceil((150 * FRAME) / rate); bin < (1400 * FRAME) / rate; bin++) {
      notes[Math.round(69 + 12 * Math.log2((bin * rate) / FRAME / 440)) % 12]! += power[bin]!;
    }
    const all = sum(notes);
    for (const [note, share] of notes.entries()) heard[note]! += share / all;
  });
  return heard;
}

/** The first ten bars of a style's own piece. */
export async function listen(style: string) {
  const entry = MUSIC.find(({ k }) => k === style);
  if (!entry || entry.file !== undefined) throw new Error(style);
  const { renderMusic } = await import('../../src/library/made/studio');
  const { ch, sr } = await renderMusic({ ...entry, bars: BARS });
  const mono = mixToMono(ch);
  const bar = (240 / entry.bpm) * sr;
  const part = (from: number, to: number) => mono.subarray(Math.round(from * bar), Math.round(to * bar));

  const chords = (BASE_CHORDS[style] ?? EXTRA_CHORDS[style])!;
  const chordNotes = Array.from({ length: BARS - 1 }, (_, index) => {
    const heard = notesIn(part(index + 0.05, index + 1), sr);
    const strongest = [...heard.keys()].sort((a, b) => heard[b]! - heard[a]!).slice(0, 3);
    return strongest.filter((note) => chords[index % 4]!.some((wanted) => wanted % 12 === note)).length;
  });

  const shares = { low: 0, high: 0, all: 0 };
  eachSpectrum(mono, (power) => {
    shares.low += sum(power, 0, (80 * FRAME) / sr);
    shares.high += sum(power, (4000 * FRAME) / sr);
    shares.all += sum(power);
  });

  const { env, fps } = onsetEnvelope(mono, sr, fftKit);
  const loudest = env.reduce((most, value) => Math.max(most, value), 0);
  const onsets = env.filter((value, i) => value > 0.1 * loudest && value > env[i - 1]! && value >= env[i + 1]!);
  const seconds = Array.from({ length: Math.floor(((BARS - 1) * bar) / sr) }, (_, i) =>
    peakOf([mono.subarray(i * sr, (i + 1) * sr)]),
  );
  const loudness = measureLufs(ch, sr);
  const onPhone = ch.map((x) => filterBiquad(x, 'hp', 400, Math.SQRT1_2, sr));
  const sides = ch[0]!.map((x, i) => (x - ch[1]![i]!) / 2);
  const energyOf = (x: Float32Array) => sum(x.map((value) => value * value));
  return {
    loudness,
    /** What hardly reaches below 400 Hz plays so much softer, in LU. */
    lostOnPhone: loudness - measureLufs(onPhone, sr),
    sides: 10 * Math.log10(energyOf(sides) / energyOf(mono)),
    quietestSecond: Math.min(...seconds),
    /** How loud the last bar is against the whole piece, in dB. */
    ending: 10 * Math.log10((energyOf(part(BARS - 1, BARS)) * BARS) / energyOf(part(0, BARS))),
    truePeak: truePeakDb(ch),
    tempo: (estimateTempo(env, fps)?.bpm ?? 0) / entry.bpm,
    /** Of the three that are heard most, bar by bar. */
    chordNotes: sum(chordNotes) / chordNotes.length,
    low: shares.low / shares.all,
    high: shares.high / shares.all,
    onsets: onsets.length / BARS,
  };
}

const held = (voice: typeof tones.bassNote): typeof tones.pluckNote => {
  return (context, destination, time, note, peak) => voice(context, destination, time, 1, note, peak);
};
const chord = (voice: typeof tones.keysChord): typeof tones.pluckNote => {
  return (context, destination, time, note, peak) => voice(context, destination, time, 1, [note], peak);
};

/** Those that play one steady note. */
const INSTRUMENTS = {
  keys: chord(tones.keysChord),
  pad: chord(tones.padChord),
  saws: chord(tones.supersawStab),
  strings: chord(tones.stringPad),
  brass: chord(tones.brassStab),
  bass: held(tones.bassNote),
  sub: held(tones.subBass),
  '808': held((context, destination, time, length, note, peak) =>
    tones.bass808(context, destination, time, length, note, note, peak),
  ),
  chip: held(tones.chipNote),
  pluck: tones.pluckNote,
  marimba: tones.marimbaNote,
};

/** Samples until basses have come down to their note. */
const STRUCK = 3000;

/** By how many cents each instrument is out of tune, at most, over three octaves. */
export async function outOfTune(): Promise<Record<string, number>> {
  const cents: Record<string, number> = {};
  for (const [name, play] of Object.entries(INSTRUMENTS)) {
    cents[name] = 0;
    for (const note of [45, 57, 69, 81]) {
      const context = new OfflineAudioContext(1, SYNTH_RATE, SYNTH_RATE);
      play(context, context.destination, 0, note, 0.5);
      const sound = (await context.startRendering()).getChannelData(0);
      const heard = detectPitch(sound.subarray(STRUCK, STRUCK + 4096), SYNTH_RATE);
      const off = 1200 * Math.log2((heard?.freq ?? 1) / (440 * 2 ** ((note - 69) / 12)));
      cents[name] = Math.max(cents[name]!, Math.abs(off));
    }
  }
  return cents;
}
