/** A whole arrangement to begin with, in which every note can be changed. */
import { showToast } from '../../../shell';
import { replaceSong } from '../../projects/songs';
import { type ChordPattern, progressionNotes, type SongFrame } from '../chords';
import type { InstrumentKey } from '../instruments/bank';
import { ksUndoSong, songOf, type WrittenPart } from '../song';
import { KS, type SongScale, songKeyName } from '../state';
import { drumNotes, ksMelody, xorshiftRandom } from './compose';
import { SONG_STYLES, type SongStarterStyle, type SongStyleKey } from './styles';

export interface SongStart {
  bpm?: number;
  scale?: SongScale;
  /** The keynote's pitch class; as in the open song by default. */
  key?: number;
  bars?: number;
  /** The same one gives the same song. */
  seed?: number;
  title?: string;
}

/** At their usual level, these hide the melody on the speaker of a phone. */
const DEEP: ReadonlySet<InstrumentKey> = new Set(['sub', 'b808']);
const ECHOING: ReadonlySet<SongStyleKey> = new Set(['house', 'trap', 'lofi']);

function writeParts(key: SongStyleKey, song: SongFrame, seed: number): WrittenPart[] {
  const style: SongStarterStyle = SONG_STYLES[key];
  const levels = style.levels ?? { chords: 0.6, melody: 0.7 };
  const random = xorshiftRandom(seed);
  const accompany = (inst: InstrumentKey, pattern: ChordPattern) =>
    progressionNotes(style, pattern, inst, song);
  const drums = style.drums && drumNotes(style.drums, song.bars, random);
  const melody = ksMelody(style, song, random);
  return [
    ...(drums ? [{ name: 'Drums', inst: 'drums', notes: drums, vol: 0.9 } as const] : []),
    {
      ...{ name: 'Chords', inst: style.chords[0], notes: accompany(...style.chords) },
      ...{ vol: levels.chords, pan: -0.4, rev: 0.35 },
    },
    {
      name: 'Bass',
      inst: style.bass,
      notes: accompany(style.bass, 'bass'),
      vol: DEEP.has(style.bass) ? 0.45 : 0.8,
    },
    {
      ...{ name: 'Melody', inst: style.lead, notes: melody },
      ...{ vol: levels.melody, pan: 0.3, rev: 0.3, dly: ECHOING.has(key) ? 0.3 : 0.12 },
    },
  ];
}

/** Opens a new song. The one before stays in Projects. */
export async function ksStartSong(style: SongStyleKey, start: SongStart = {}): Promise<void> {
  const about = SONG_STYLES[style];
  const { bpm = about.bpm, scale = about.scale, key = KS.key, bars = 8, seed = Date.now(), title } = start;
  const parts = writeParts(style, { bars, key, scale }, seed);
  if (!(await replaceSong(songOf(parts, { bpm, scale, key, bars, cur: parts.length - 1 })))) return;
  const called = title ? `“${title}”: ` : '';
  showToast(
    `${called}${about.name} song in ${songKeyName()} at ${KS.bpm} BPM. Press play, then change any part.`,
    '',
    { label: 'Undo', fn: ksUndoSong },
  );
}
