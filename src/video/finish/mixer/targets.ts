/** How loud a video should be for where it goes. */
import { mixOf } from './model';
import type { VideoMix } from './types';

export interface LoudnessTarget {
  key: string;
  label: string;
  lufs: number;
  /** The highest peak, in dBTP. */
  ceiling: number;
}

const target = (key: string, label: string, lufs: number, ceiling: number) => ({ key, label, lufs, ceiling });

/** The first one is the usual. */
export const LOUDNESS_TARGETS: readonly LoudnessTarget[] = [
  target('stream', 'Streaming (YouTube, Spotify): −14 LUFS, −1 dBTP', -14, -1),
  target('ebu', 'TV Europe (EBU R128): −23 LUFS, −1 dBTP', -23, -1),
  target('atsc', 'TV US (ATSC A/85): −24 LKFS, −2 dBTP', -24, -2),
  target('netflix', 'Netflix: −27 LKFS, −2 dBTP', -27, -2),
  target('pod', 'Podcast: −16 LUFS, −1 dBTP', -16, -1),
];

export function targetOf({ target: chosen } = mixOf()): LoudnessTarget {
  return LOUDNESS_TARGETS.find(({ key }) => key === chosen) ?? LOUDNESS_TARGETS[0]!;
}

export const ceilingOf = (mix: VideoMix) => targetOf(mix).ceiling;
