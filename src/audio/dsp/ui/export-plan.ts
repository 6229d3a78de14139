/** What an export writes: which part of the sound goes into which file. */
import { cleanMediaName } from '../../../shell';
import { toStereo } from '../basics/channels';
import { noteCopied } from '../process/fit-for-file';
import type { Channels, SampleRange } from '../types';
import { inBackground } from '../work/background';
import { copyChannels } from '../work/copy-samples';
import { type ExportFormat, isRingtone, M4R_MAX_SECONDS } from './export-formats';
import type { AudioExportSource } from './export-operation';

/** What the user has chosen, and what the dialog remembers for the next time. */
export interface ExportChoice {
  fmt: ExportFormat;
  fin: boolean;
  fout: boolean;
  /** The length of both fades, in seconds. */
  flen: number;
  /** A file for each part between markers. */
  split: boolean;
  title: string;
  artist: string;
}

export interface ExportPart extends SampleRange {
  /** Behind the file name and the title; begins with a space when there is one. */
  suffix: string;
}

export interface ExportPlan {
  parts: readonly ExportPart[];
  /** The sound was longer than a ringtone may be. */
  capped: boolean;
}

export function planExport(
  { sr, markers = [], mnames = {} }: Pick<AudioExportSource, 'sr' | 'markers' | 'mnames'>,
  { a, b }: SampleRange,
  { fmt, split }: Pick<ExportChoice, 'fmt' | 'split'>,
): ExportPlan {
  const ringtone = isRingtone(fmt);
  const most = M4R_MAX_SECONDS * sr;
  const capped = ringtone && b - a > most;
  const end = capped ? a + most : b;
  const cuts = split && !ringtone ? markers.filter((marker) => marker > a && marker < end) : [];
  const starts = [a, ...cuts];
  const parts = starts.map((start, i) => {
    const number = String(i + 1).padStart(2, '0');
    const name = i > 0 ? mnames[start] : undefined;
    const suffix = cuts.length > 0 ? ` ${number}${name ? ` ${cleanMediaName(name)}` : ''}` : '';
    return { a: start, b: starts[i + 1] ?? end, suffix };
  });
  return { parts, capped };
}

/**
 * One channel or two. Without a copy where one can be spared: an array may serve both, since nobody changes it. Of film
 * sound, the dialogue in its centre is heard on both sides.
 */
export async function withChannels(ch: Channels, count: number, signal?: AbortSignal): Promise<Channels> {
  if (ch.length === count) return ch;
  if (count === 1) return [await inBackground('mixToMono', [ch], signal)];
  return ch.length === 1 ? [ch[0]!, ch[0]!] : toStereo(ch);
}

/** Soft fades at both ends, never over more than half of the sound. Without one, the same channels. */
export async function applyExportFades(
  ch: Channels,
  sr: number,
  fadeIn: boolean,
  fadeOut: boolean,
  seconds: number,
): Promise<Channels> {
  const length = Math.min(Math.round(seconds * sr), Math.floor((ch[0]?.length ?? 0) / 2));
  if ((!fadeIn && !fadeOut) || length === 0) return ch;
  const faded = await copyChannels(ch);
  noteCopied(faded, ch);
  for (let i = 0; i < length; i++) {
    const gain = 0.5 - 0.5 * Math.cos((Math.PI * i) / length);
    for (const channel of faded) {
      const last = channel.length - 1 - i;
      if (fadeIn) channel[i] = channel[i]! * gain;
      if (fadeOut) channel[last] = channel[last]! * gain;
    }
  }
  return faded;
}
