/** CD sound brought to 48 kHz: what is added, what is lost, and how long it takes beside sox's best setting. */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { makeFFT } from '../src/audio/dsp/basics/fft';
import { readAt, resampleReach } from '../src/audio/dsp/kernels/resample';
import { excerpt } from '../src/audio/dsp/kernels/window';
import { giveBack } from '../src/audio/dsp/work/memory';
import { fastest, have, music, program, RATE, writeWav } from './kit/sound';
import type { Bench } from './run';

/**
 * Sine tones go through resample and come back as spectra from heard, which tells how even their
 * level stays and how loud the strays are. A second set goes from 48 down to 16 kHz to find what
 * folds back. These figures need no other program; the race against sox comes last and is left out
 * when sox or ffmpeg is absent. Both parts share resample, so the code being timed is the code
 * being measured.
 */
const TO = 48_000;
const WINDOW = 1 << 18;

const lengthAt = (ch: readonly Float32Array[], from: number, to: number) =>
  Math.round((ch[0]!.length * to) / from);

/** Window by window, as the program does it. */
function resample(ch: readonly Float32Array[], out: readonly Float32Array[], step: number): void {
  // The caller sizes out, and that length alone decides how many samples are made. Two minutes at
  // 48 kHz, 5,760,000 samples, take 22 windows, the last one shorter.
  const length = out[0]!.length;
  for (let from = 0; from < length; from += WINDOW) {
    const to = Math.min(length, from + WINDOW);
    // A stretch of output needs input from a stretch of its own, so the reach is worked out from
    // the step, input samples per output sample: 44,100 / 48,000 = 0.91875.
    const sound = excerpt(ch, ...resampleReach(from, to, step));
    const parts = readAt({ sound, from, to, step });
    for (const [c, part] of parts.entries()) out[c]!.set(part, from);
    // Only after the parts have been copied into out may their memory go back, as the next window
    // may use it again.
    giveBack([...sound.ch, ...parts]);
  }
}

function resampled(x: Float32Array, from = RATE, to = TO): Float32Array {
  const out = new Float32Array(lengthAt([x], from, to));
  resample([x], [out], from / to);
  return out;
}

/** Level of a tone in dB, and of the loudest thing beside it. */
function heard(x: Float32Array, frequency: number, rate: number): [tone: number, stray: number] {
  const size = 65_536;
  const re = new Float64Array(size);
  const im = new Float64Array(size);
  // The seven terms of a window whose sides lie 160 dB down.
  const terms = [0.2710514, -0.4332979, 0.218123, -0.0659254, 0.0108117, -0.0007766, 0.0000139];
  for (let i = 0; i < size; i++) {
    const window = terms.reduce((sum, term, k) => sum + term * Math.cos((2 * Math.PI * k * i) / size), 0);
    // Starting 30,000 samples in keeps clear of the edge where the tone sets in. The last index
    // read is 95,535, so x must be longer than that: seven seconds at 16 kHz give 112,000.
    re[i] = x[i + 30_000]! * window;
  }
  makeFFT(size)(re, im);
  // Seldom a whole number: 1000 Hz at 48 kHz falls on bin 1365.33.
  const bin = (frequency * size) / rate;
  let tone = 0;
  let stray = 0;
  for (let k = 0; k < size / 2; k++) {
    const power = re[k]! ** 2 + im[k]! ** 2;
    // The window spreads a tone over about seven bins to either side, so ten take it in whole and
    // none of it counts as stray.
    if (Math.abs(k - bin) <= 10) tone += power;
    else stray = Math.max(stray, power);
  }
  // The tone's level has no fixed zero, so only differences between two of them mean something.
  // The stray is already relative to the tone.
  return [10 * Math.log10(tone), 10 * Math.log10(stray / tone)];
}

const sine = (frequency: number, rate: number) =>
  Float32Array.from({ length: 7 * rate }, (_, i) => 0.9 * Math.sin((2 * Math.PI * frequency * i) / rate));

function run(): void {
  const tones = [50, 200, 1000, 3000, 7000, 11_000, 15_000, 18_000, 19_000, 20_000];
  const results = tones.map((frequency) => heard(resampled(sine(frequency, RATE)), frequency, TO));
  const levels = results.map(([tone]) => tone);
  const images = Math.max(...results.map(([, stray]) => stray));
  console.log(
    `  level from 50 Hz to 20 kHz: within ${(Math.max(...levels) - Math.min(...levels)).toFixed(3)} dB`,
  );
  console.log(`  images: ${images.toFixed(0)} dB`);
  const [reference] = heard(resampled(sine(1000, TO), TO, 16_000), 1000, 16_000);
  const folded = [8200, 10_000, 15_000, 23_000].map((frequency) => {
    const y = resampled(sine(frequency, TO), TO, 16_000);
    // These tones lie above 8 kHz, half the new rate, so whatever is left of them is unwanted.
    // Adding stray to tone gives the stray's own level, and the larger of the two is the loudest
    // thing, wherever it landed.
    return Math.max(
      ...[500, 1000, 4000, 7900]
        .map((place) => heard(y, place, 16_000))
        .map(([tone, stray]) => Math.max(tone, tone + stray)),
    );
  });
  console.log(`  what folds back from 48 to 16 kHz: ${(Math.max(...folded) - reference).toFixed(0)} dB`);

  if (!have('sox') || !have('ffmpeg')) return;
  const folder = mkdtempSync(join(tmpdir(), 'resampling-'));
  try {
    const song = music();
    writeWav(join(folder, 'song.wav'), song);
    const out = song.map(() => new Float32Array(lengthAt(song, RATE, TO)));
    const ours = fastest(() => resample(song, out, RATE / TO));
    const raw = ['-t', 'f32', join(folder, 'out.raw')];
    const reading = program('sox', [join(folder, 'song.wav'), ...raw]);
    // The first run only reads and writes the files; taking its time away leaves the resampling.
    const theirs = program('sox', [join(folder, 'song.wav'), ...raw, 'rate', '-h', String(TO)]) - reading;
    console.log(
      `  on one core ${(theirs / ours).toFixed(2)} times the speed of sox rate -h (${ours.toFixed(0)} ms for two minutes)`,
    );
  } finally {
    rmSync(folder, { recursive: true });
  }
}

export default { name: 'Resampling 44.1 to 48 kHz', run } satisfies Bench;
