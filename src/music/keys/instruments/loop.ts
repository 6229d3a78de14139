/** Recordings that go round while a note is held, as an organ's do. */
import { midiToHz } from '../../../audio/dsp';

/** In seconds. */
export interface Loop {
  start: number;
  end: number;
}

/** The shares of the recording between which it repeats. */
const FROM = 0.35;
const TO = 0.85;
const BLEND_SECONDS = 0.08;

/** How alike the sound is behind two places, over `length` samples. */
function likeness(samples: Float32Array, a: number, b: number, length: number): number {
  let sum = 0;
  for (let i = 0; i < length; i++) sum += (samples[a + i] as number) * (samples[b + i] as number);
  return sum;
}

/**
 * Makes the end of the loop lead into its beginning, so that nothing clicks: the loop gets a whole number of the
 * note's waves, and its last moments turn into those before its start. The buffer is changed.
 */
export function blendLoop(buffer: AudioBuffer, note: number): Loop {
  const { length, sampleRate } = buffer;
  const wave = Math.ceil(sampleRate / midiToHz(note));
  const end = Math.floor(length * TO);
  const earliest = Math.floor(length * FROM);
  const first = buffer.getChannelData(0);
  const compared = Math.min(2 * wave, length - end);
  let start = earliest;
  let best = Number.NEGATIVE_INFINITY;
  for (let place = earliest; place < earliest + wave; place++) {
    const alike = likeness(first, place, end, compared);
    if (alike > best) [start, best] = [place, alike];
  }
  const blended = Math.min(start, end - start, Math.round(BLEND_SECONDS * sampleRate));
  for (let c = 0; c < buffer.numberOfChannels; c++) {
    const samples = buffer.getChannelData(c);
    for (let i = 0; i < blended; i++) {
      const share = (i + 1) / blended;
      const at = end - blended + i;
      samples[at] = (1 - share) * (samples[at] as number) + share * (samples[start - blended + i] as number);
    }
  }
  return { start: start / sampleRate, end: end / sampleRate };
}
