/** The song that is practised. Others read and write it, so it is read anew at each drawing. */
import type { Channels, KeyEstimate } from '../../audio/dsp';

export type Vocals = 'normal' | 'remove' | 'only';

export interface SongToolsState {
  name: string;
  /** Two channels at most; none: no song is open. */
  ch: Channels | null;
  sr: number;
  len: number;
  /** What has to be written under a work with it. */
  credits: readonly string[];
  bpm: number | null;
  /** When the first beat is, in seconds. */
  beat0: number;
  key: KeyEstimate | null;
  /** The part to practise, in seconds of the song. */
  A: number | null;
  B: number | null;
  loop: boolean;
  speed: number;
  semis: number;
  vocals: Vocals;
  /** What couldn't be had of them, as long as nobody chose something else. */
  vocalsFailed: Vocals | null;
  click: boolean;
  playing: boolean;
}

/** How a song that has just come is played. */
export const NEW_SONG = {
  credits: [],
  bpm: null,
  beat0: 0,
  key: null,
  A: null,
  B: null,
  loop: false,
  speed: 1,
  semis: 0,
  vocals: 'normal',
  vocalsFailed: null,
  click: false,
} satisfies Partial<SongToolsState>;

export const SG: SongToolsState = { name: '', ch: null, sr: 44_100, len: 0, ...NEW_SONG, playing: false };

export const songLength = () => SG.len / SG.sr;

/** The part that goes round, when one does. */
export function loopedPart(): { from: number; to: number } | null {
  return SG.loop && SG.A !== null && SG.B !== null ? { from: SG.A, to: SG.B } : null;
}
