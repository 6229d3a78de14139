/** Music to measure with, and the programs it is measured against. */
import { execFileSync } from 'node:child_process';
import type { Page } from '@playwright/test';
import { findOnPath } from '../../scripts/browser.mjs';

export const RATE = 44_100;

declare const __velmoran: { A: { len: number } };

/** Two minutes of plucked strings over soft noise, in stereo; the same each time. */
export function music(seconds = 120): Float32Array[] {
  let state = 12_345;
  const random = () => {
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0;
    return state / 2 ** 31 - 1;
  };
  const length = seconds * RATE;
  const left = new Float32Array(length);
  const right = new Float32Array(length);
  for (let i = 0; i < length; i++) {
    const noise = 0.002 * random();
    left[i] = noise + 0.0005 * random();
    right[i] = noise + 0.0005 * random();
  }
  const scale = [0, 2, 4, 7, 9, 12, 14, 16, 19];
  for (let at = 0; at < length; at += Math.round(RATE * 0.22)) {
    const note = scale[Math.floor((random() + 1) * 0.5 * scale.length)]! - 12;
    const period = Math.round(RATE / (261.6 * 2 ** (note / 12)));
    const string = Float32Array.from({ length: period }, random);
    const pan = random();
    for (let i = 0; i < 2 * RATE && at + i < length; i++) {
      const k = i % period;
      const value = string[k]! * Math.min(1, i / 40);
      string[k] = 0.498 * (string[k]! + string[(k + 1) % period]!);
      left[at + i]! += value * 0.2 * (1 - Math.max(0, pan));
      right[at + i]! += value * 0.2 * (1 + Math.min(0, pan));
    }
  }
  return [left, right];
}

/** Writes raw samples as a 16-bit WAV file, by ffmpeg. */
export function writeWav(file: string, ch: readonly Float32Array[]): void {
  const frames = ch[0]!.length;
  const raw = Float32Array.from(
    { length: frames * ch.length },
    (_, i) => ch[i % ch.length]![Math.floor(i / ch.length)]!,
  );
  const input = ['-f', 'f32le', '-ar', String(RATE), '-ac', String(ch.length), '-i', '-'];
  execFileSync('ffmpeg', ['-v', 'error', '-y', ...input, '-c:a', 'pcm_s16le', '-bitexact', file], {
    input: Buffer.from(raw.buffer),
  });
}

/** Says so when a program to measure against is not installed. */
export function have(program: string): boolean {
  const found = findOnPath(program) !== undefined;
  if (!found) console.log(`  left out: ${program} is not installed`);
  return found;
}

/** The shortest of several runs in ms: what else the machine does only ever adds. */
export function fastest(work: () => unknown, runs = 4): number {
  let best = Number.POSITIVE_INFINITY;
  for (let run = 0; run < runs; run++) {
    const began = performance.now();
    work();
    best = Math.min(best, performance.now() - began);
  }
  return best;
}

/** How much faster a program does its work than starting it on next to nothing takes. */
export function program(name: string, args: readonly string[]): number {
  return fastest(() => execFileSync(name, [...args]));
}

/** Opens a sound in the waveform editor, whose clip is then at hand in the page. */
export async function openInEditor(page: Page, file: string): Promise<void> {
  await page.goto('/#audio');
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), page.click('#eOpen')]);
  await chooser.setFiles(file);
  await page.waitForFunction(() => __velmoran.A.len > 0, null, { timeout: 120_000 });
}
