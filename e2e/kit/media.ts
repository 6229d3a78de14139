/** Sound, pictures and videos made for the tests, and other programs' words on what the editor saved. */
import { execFileSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';

const FOLDER = resolve('test-results/media');

/** Made once from this recipe, and kept between runs. */
function kept(name: string, recipe: string, make: (file: string) => void): string {
  const folder = join(FOLDER, createHash('sha1').update(recipe).digest('hex').slice(0, 10));
  const file = join(folder, name);
  if (existsSync(file)) return file;
  mkdirSync(folder, { recursive: true });
  const half = join(folder, `half-${process.pid}-${name}`);
  make(half);
  // Another worker may have made it meanwhile, and a page can't read a file that was replaced after it was picked.
  if (existsSync(file)) rmSync(half);
  else renameSync(half, file);
  return file;
}

/**
 * A file that ffmpeg makes from these arguments, for example
 * `media('tone.wav', '-f lavfi -i sine=440:duration=2')`. Made once and kept between runs.
 */
export function media(name: string, args: string): string {
  // One of its encoders talks to the console by itself, unless told to name errors only.
  const env = { ...process.env, SVT_LOG: '1' };
  return kept(name, args, (file) => {
    execFileSync('ffmpeg', ['-v', 'error', '-y', ...args.split(' '), file], { env });
  });
}

/** Somebody who says this, as a WAV file. `<break time="1s"/>` is a pause. */
export function speech(name: string, text: string): string {
  return kept(name, text, (file) => {
    execFileSync('espeak-ng', ['-m', '-v', 'en-us', '-w', file, text]);
  });
}

/** A 16-bit WAV file of the given channels, sample by sample. */
export function wav(name: string, channels: readonly Float32Array[], rate = 44_100): string {
  const frames = channels[0]?.length ?? 0;
  const data = Buffer.alloc(44 + frames * channels.length * 2);
  data.write('RIFF', 0);
  data.writeUInt32LE(data.length - 8, 4);
  data.write('WAVEfmt ', 8);
  data.writeUInt32LE(16, 16);
  data.writeUInt16LE(1, 20);
  data.writeUInt16LE(channels.length, 22);
  data.writeUInt32LE(rate, 24);
  data.writeUInt32LE(rate * channels.length * 2, 28);
  data.writeUInt16LE(channels.length * 2, 32);
  data.writeUInt16LE(16, 34);
  data.write('data', 36);
  data.writeUInt32LE(data.length - 44, 40);
  for (let i = 0, at = 44; i < frames; i++) {
    for (const channel of channels) {
      data.writeInt16LE(Math.max(-32_768, Math.min(32_767, Math.round(channel[i]! * 32_768))), at);
      at += 2;
    }
  }
  mkdirSync(FOLDER, { recursive: true });
  const file = join(FOLDER, `${process.pid}-${name}`);
  writeFileSync(file, data);
  return file;
}

export interface Probe {
  format: { format_name: string; duration: string; tags?: Record<string, string> };
  streams: {
    codec_type: string;
    codec_name: string;
    width?: number;
    height?: number;
    channels?: number;
    sample_rate?: string;
    duration?: string;
    nb_read_frames?: string;
    color_range?: string;
    tags?: Record<string, string>;
  }[];
}

/** What ffprobe says of a file, its frames counted by decoding. */
export function probe(file: string): Probe {
  const args = ['-v', 'error', '-count_frames', '-show_format', '-show_streams', '-of', 'json', file];
  return JSON.parse(execFileSync('ffprobe', args, { encoding: 'utf8' })) as Probe;
}

/** The samples of a file's sound as ffmpeg decodes them, one array per channel. */
export function decode(file: string, channels = 1, rate = 44_100): Float32Array[] {
  const args = ['-v', 'error', '-i', file, '-f', 'f32le', '-ac', String(channels), '-ar', String(rate), '-'];
  const raw = execFileSync('ffmpeg', args, { maxBuffer: 1 << 30 });
  const all = new Float32Array(raw.buffer, raw.byteOffset, raw.length >> 2);
  return Array.from({ length: channels }, (_, c) =>
    Float32Array.from({ length: all.length / channels }, (_, i) => all[i * channels + c]!),
  );
}

/** A picture, or what a video shows at a moment, made this small: red, green and blue of each pixel. */
export function pictureAt(file: string, t: number, width: number, height: number): Uint8Array {
  const scale = `scale=${width}:${height}:flags=area`;
  // A JPG has no moment to go to.
  const moment = t ? ['-ss', String(t)] : [];
  const picture = ['-frames:v', '1', '-vf', scale, '-pix_fmt', 'rgb24'];
  return execFileSync('ffmpeg', ['-v', 'error', ...moment, '-i', file, ...picture, '-f', 'rawvideo', '-']);
}

/** All pictures of a video, one after the other, made this small. */
export function pictures(file: string, width: number, height: number): Uint8Array {
  const args = ['-v', 'error', '-i', file, '-vf', `scale=${width}:${height}:flags=area`, '-pix_fmt', 'rgb24'];
  return execFileSync('ffmpeg', [...args, '-f', 'rawvideo', '-'], { maxBuffer: 1 << 30 });
}

/** The names in a ZIP archive, after unzip has found it sound. */
export function zipNames(file: string): string[] {
  execFileSync('unzip', ['-tqq', file]);
  return execFileSync('unzip', ['-Z1', file], { encoding: 'utf8' }).trim().split('\n');
}

/** One entry of a ZIP archive. */
export function zipRead(file: string, name: string): Buffer {
  return execFileSync('unzip', ['-p', file, name], { maxBuffer: 1 << 30 });
}

export const read = readFileSync;
