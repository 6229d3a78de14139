/** What the tests work on, and how they measure sound. */
import { type Channels, wavHeader } from '../audio/dsp';
import { clamp, SITE_NAME } from '../shell';

export const TONE_RATE = 44_100;

/** A tone that swells three times a second. */
export function testTone(seconds: number, frequency = 440, amplitude = 0.4): Float32Array<ArrayBuffer> {
  // Time is counted in samples, so `n` = 44,100 is one second.
  const wave = (hertz: number, n: number) => Math.sin((2 * Math.PI * hertz * n) / TONE_RATE);
  // The swell moves between 0.2 and 1 and so never lifts the tone above `amplitude`: with 0.4 the
  // peaks go from 0.08 to 0.4.
  return Float32Array.from(
    { length: Math.round(TONE_RATE * seconds) },
    (_, n) => amplitude * wave(frequency, n) * (0.6 + 0.4 * wave(3, n)),
  );
}

export function testWavFile(samples: Float32Array, rate: number, name: string): File {
  // The header must agree with the data below: one channel, so there are as many frames as
  // samples, of 16 bits each.
  const header = wavHeader({ channels: 1, rate, bits: 16, frames: samples.length });
  // Clamped before it is scaled, because an `Int16Array` wraps around: 1.5 would become 49,150 and
  // be stored as -16,386, a loud click.
  const data = Int16Array.from(samples, (sample) => clamp(sample, -1, 1) * 32_767);
  return new File([header, data], name, { type: 'audio/wav' });
}

export function newCanvas(width: number, height: number): [HTMLCanvasElement, CanvasRenderingContext2D] {
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  // The tests read pixels back, which is quicker when the browser knows it beforehand.
  const context = canvas.getContext('2d', { willReadFrequently: true });
  if (!context) throw new Error('this browser cannot draw on a canvas');
  return [canvas, context];
}

export async function testPngFile(width: number, height: number, name: string): Promise<File> {
  const [canvas, context] = newCanvas(width, height);
  const colours = context.createLinearGradient(0, 0, width, height);
  colours.addColorStop(0, '#e63946');
  colours.addColorStop(1, '#457b9d');
  context.fillStyle = colours;
  context.fillRect(0, 0, width, height);
  context.fillStyle = '#fff';
  context.font = `bold ${height / 6}px sans-serif`;
  context.fillText(SITE_NAME, width * 0.1, height * 0.55);
  // `toBlob` reports a failure as null instead of throwing, hence the check after it.
  const picture = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/png'));
  if (!picture) throw new Error('this browser cannot write a PNG');
  return new File([picture], name, { type: 'image/png' });
}

export interface SignalStats {
  /** How many samples are no finite numbers. */
  bad: number;
  /**
   * The largest distance from zero among the samples looked at, as a plain factor and not in dB.
   */
  pk: number;
  /** Mean power in dB. */
  db: number;
}

/** By every third sample. */
export function signalStats(channels: Channels): SignalStats {
  let [bad, pk, power, count] = [0, 0, 0, 0];
  for (const channel of channels) {
    for (let i = 0; i < channel.length; i += 3) {
      const sample = channel[i]!;
      if (!Number.isFinite(sample)) {
        bad++;
        // Left out of the sums, since a single NaN would turn both the peak and the power into
        // NaN.
        continue;
      }
      pk = Math.max(pk, Math.abs(sample));
      power += sample * sample;
      count++;
    }
  }
  // Without a sample the divisor is 1, and the tiny addend keeps the logarithm finite: silence
  // gives -120 dB. A steady 0.5 has a power of 0.25, about -6 dB.
  return { bad, pk, db: 10 * Math.log10(power / Math.max(1, count) + 1e-12) };
}
