/** The recording to clean: a synthetic voice in a simulated kitchen with a fan, a fridge and mains hum. */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chance } from './brushes';
import { add, filter, hiss, RATE, reverberate, type Stereo, silence } from './sound';

/** What is said, and the pause after it in seconds. */
const WORDS: readonly (readonly [string, number])[] = [
  ['Hi, and welcome to the show.', 0.55],
  ["I'm recording this in my kitchen, with the fan running, and the fridge humming away.", 0.6],
  ["You can hear it, can't you?", 0.7],
  ['Today, we talk about small gardens, and everything that grows on a balcony.', 0.6],
  ["But first, let's get rid of that noise.", 0.9],
];

/** Room tone before the first word, long enough to learn the noise from. */
const BEFORE = 1.2;

function speak(text: string, folder: string): Float32Array {
  const file = join(folder, 'said.wav');
  execFileSync('flite', ['-voice', 'slt', '--setf', 'duration_stretch=1.06', '-t', text, '-o', file]);
  const raw = execFileSync('ffmpeg', [
    '-v',
    'error',
    '-i',
    file,
    '-f',
    'f32le',
    '-ac',
    '1',
    '-ar',
    String(RATE),
    '-',
  ]);
  return new Float32Array(raw.buffer.slice(raw.byteOffset, raw.byteOffset + raw.length));
}

export function noisyVoice(): Stereo {
  const folder = mkdtempSync(join(tmpdir(), 'voice-'));
  const said = WORDS.map(([text, pause]) => ({ sound: speak(text, folder), pause }));
  rmSync(folder, { recursive: true });
  const seconds = BEFORE + said.reduce((sum, { sound, pause }) => sum + sound.length / RATE + pause, 0);

  const voice = silence(seconds);
  let at = BEFORE;
  for (const { sound, pause } of said) {
    add(voice, filter(sound, 90, 'high'), at, 0.72);
    at += sound.length / RATE + pause;
  }
  const kitchen = reverberate(voice.left, 0.42, 0.55);
  const noise = kitchenNoise(voice.left.length);
  const heard = voice.left.map((value, i) => value + kitchen[i]! * 0.22 + noise[i]! * 1.8);
  return { left: heard, right: heard };
}

function kitchenNoise(length: number): Float32Array {
  const air = filter(filter(hiss(length, 5), 300, 'high'), 3800, 'low', 0.5);
  const rumble = filter(hiss(length, 6), 190, 'low');
  const random = chance(7);
  const blades = Array.from({ length: 4 }, () => random() * 6);
  return air.map((value, i) => {
    const t = i / RATE;
    // The fan's blades chop the air; the fridge and the mains hum below it.
    const chop = 1 + 0.12 * Math.sin(2 * Math.PI * 17 * t) + 0.05 * Math.sin(2 * Math.PI * 0.4 * t);
    const hum = [50, 100, 150, 250].reduce(
      (sum, f, k) => sum + Math.sin(2 * Math.PI * f * t + blades[k]!) * [0.0035, 0.006, 0.0026, 0.0015][k]!,
      0,
    );
    return value * 0.021 * chop + rumble[i]! * 0.05 + hum + 0.0012 * Math.sin(2 * Math.PI * 1270 * t);
  });
}
