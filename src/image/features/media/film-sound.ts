/** The sound of a film: its song and what its clips say, mixed stretch by stretch, each in step with its pictures. */
import { resample } from '../../../audio/dsp';
import { clamp } from '../../../shell';
import { decodeAudioRange, type MediaRecord, SOUND_RATE } from '../../../video/core';
import { IMB } from '../../core';
import type { Film, Stereo } from '../motion';
import { lengthOf, mediaIn } from './clip-file';
import { USUAL_VOLUME } from './music';

/** Seconds that are mixed at a time. */
const STRETCH = 5;
/** Sounds up to this long are decoded once, however often they are heard. */
const MOST_KEPT = 30;
/** The film ends softly. */
const FADE = 1.2;

const samples = (seconds: number) => Math.round(seconds * SOUND_RATE);

const silence = (length: number): Stereo => [new Float32Array(length), new Float32Array(length)];

/** Gives a part of a sound, counted in samples of the film. */
export type ReadSound = (from: number, to: number) => Promise<Stereo>;

/** A sound that is heard for a while, again and again. Everything is counted in samples. */
export interface Sounding {
  /** When it is heard in the film. */
  readonly from: number;
  readonly to: number;
  /** Where in the sound that begins, and how long it is. */
  readonly start: number;
  readonly length: number;
  readonly gain: number;
  read: ReadSound;
}

/** Stretches begin on a 25th of a second, which is a whole sample at every rate from 8 kHz up. */
const GRID = 25;
/** What resampling looks at on both sides of a sample. */
const MARGIN = 0.05;

const readerOf =
  (media: MediaRecord, lost: () => void): ReadSound =>
  async (from, to) => {
    const part = silence(to - from);
    const begin = Math.max(0, Math.floor((from / SOUND_RATE - MARGIN) * GRID) / GRID);
    const sound = await decodeAudioRange(media, begin, to / SOUND_RATE + MARGIN);
    if (!sound?.ch[0]?.length) {
      lost();
      return part;
    }
    const [left, right = left] = await resample(sound.ch, sound.sr, SOUND_RATE);
    const at = from - samples(begin);
    for (const [c, channel] of [left!, right!].entries()) part[c]!.set(channel.subarray(at, at + to - from));
    return part;
  };

const kept = (read: ReadSound, length: number): ReadSound => {
  if (length > samples(MOST_KEPT)) return read;
  let whole: Promise<Stereo> | undefined;
  return async (from, to) => {
    whole ??= read(0, length);
    const [left, right] = await whole;
    return [left.subarray(from, to), right.subarray(from, to)];
  };
};

/** None for a file without sound. `lost` hears of one that can't be played here. */
async function soundingOf(
  file: Blob | null | undefined,
  { from, to, start, gain }: { from: number; to: number; start: number; gain: number },
  lost: () => void,
): Promise<Sounding[]> {
  if (gain === 0) return [];
  const media = file && (await mediaIn(file).catch(() => null));
  if (!file || !media || media.unheard) lost();
  if (!file || !media?.hasAudio) return [];
  const length = samples(await lengthOf(file));
  const read = kept(readerOf(media, lost), length);
  return [{ from: samples(from), to: samples(to), start: samples(start), length, gain, read }];
}

async function soundingsOf({ doc: { music }, pages, seconds }: Film, lost: () => void): Promise<Sounding[]> {
  const whole = { from: 0, to: seconds, start: 0, gain: music?.vol ?? USUAL_VOLUME };
  const song = music ? await soundingOf(IMB.get(music.id)?.blob, whole, lost) : [];
  const clips: Sounding[] = [];
  for (const { begin: from, dur, layers } of pages) {
    for (const layer of layers) {
      if (layer.type !== 'video' || layer.hidden) continue;
      const { src, start = 0, vol: gain = 1 } = layer;
      clips.push(...(await soundingOf(IMB.get(src)?.blob, { from, to: from + dur, start, gain }, lost)));
    }
  }
  return [...song, ...clips];
}

async function add(sum: Stereo, at: number, { from, to, start, length, gain, read }: Sounding): Promise<void> {
  const end = Math.min(to, at + sum[0].length);
  let now = Math.max(from, at);
  while (now < end) {
    // The picture begins anew at the same moment.
    const place = (start + now - from) % length;
    const count = Math.min(end - now, length - place);
    const part = await read(place, place + count);
    for (const [c, out] of sum.entries()) {
      const heard = part[c]!;
      const offset = now - at;
      for (let i = 0; i < heard.length; i++) out[offset + i]! += gain * heard[i]!;
    }
    now += count;
  }
}

function finish(sum: Stereo, at: number, total: number): void {
  const fade = Math.min(total, samples(FADE));
  for (const out of sum) {
    for (let i = 0; i < out.length; i++) {
      const left = total - 1 - (at + i);
      out[i] = clamp(left < fade ? (out[i]! * left) / fade : out[i]!, -1, 1);
    }
  }
}

/** All of them together, `total` samples long, in stretches that follow each other. */
export async function* mixed(soundings: readonly Sounding[], total: number): AsyncGenerator<Stereo> {
  const waiting = [...soundings];
  for (let at = 0; at < total; at += samples(STRETCH)) {
    const sum = silence(Math.min(samples(STRETCH), total - at));
    for (const sounding of waiting) await add(sum, at, sounding);
    finish(sum, at, total);
    yield sum;
    // With them goes what was decoded of them.
    const next = at + sum[0].length;
    for (const past of waiting.filter(({ to }) => to <= next)) waiting.splice(waiting.indexOf(past), 1);
  }
}

/** None when nothing is to be heard in it. */
export async function soundOfFilm(film: Film, lost: () => void): Promise<AsyncIterable<Stereo> | null> {
  const soundings = await soundingsOf(film, lost);
  return soundings.length > 0 ? mixed(soundings, Math.ceil(film.seconds * SOUND_RATE - 0.001)) : null;
}
