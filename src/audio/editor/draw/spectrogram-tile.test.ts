/*
 * Draws two pure tones into a small picture of two lanes and checks the raw pixels for the place
 * of the brightest row, the colour of a known level and the emptiness of a column without a
 * window.
 */
import { expect, it } from 'vitest';
import { fractionOfFreq } from './frequencies';
import { FFT_SIZE, SPECTRO_COLOURS, spectrogramTile } from './spectrogram-tile';

const SR = 48_000;

function tone(hz: number, level: number, length: number): Float32Array {
  return Float32Array.from({ length }, (_, i) => level * Math.sin((2 * Math.PI * hz * i) / SR));
}

it('the spectrogram shows each channel in its own lane, by frequency and level', () => {
  const [columns, rows] = [3, 100];
  // 3000 Hz lies exactly on bin 64 (3000 * 1024 / 48,000), so its peak reaches the full magnitude
  // for its level.
  const samples = [tone(3000, 0.1, 2 * FFT_SIZE), tone(300, 1, 2 * FFT_SIZE)];
  // Two starts for three columns leave the last column without a window.
  const pixels = spectrogramTile({ samples, starts: Int32Array.of(0, 512), sr: SR, columns, rows });
  const pixel = (column: number, row: number) => [...pixels.subarray(4 * (row * columns + column))].slice(0, 4);
  const brightness = (column: number, row: number) =>
    pixel(column, row)
      .slice(0, 3)
      .reduce((a, b) => a + b);
  const brightest = (lane: number, column: number) => {
    const all = Array.from({ length: rows }, (_, row) => brightness(column, lane * rows + row));
    return all.indexOf(Math.max(...all)) / rows;
  };
  for (const column of [0, 1]) {
    expect(brightest(0, column)).toBeCloseTo(fractionOfFreq(3000, SR), 1);
    expect(brightest(1, column)).toBeCloseTo(fractionOfFreq(300, SR), 1);
  }
  // -20 dB stands at 80 of the 90 dB between the darkest and the brightest colour.
  const row = Math.floor(fractionOfFreq(3000, SR) * rows);
  // The peak may land a row or two away through rounding, so five rows are searched for colour
  // 227.
  const near = [...Array(5).keys()].map((i) => pixel(0, row - 2 + i).slice(0, 3));
  expect(near).toContainEqual([...SPECTRO_COLOURS[Math.round((80 / 90) * 255)]!]);
  // Beyond the clip's end there is nothing.
  expect(pixel(2, 10)).toEqual([0, 0, 0, 0]);
});
