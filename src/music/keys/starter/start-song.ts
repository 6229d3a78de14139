/** A whole arrangement to begin with, in which every note can be changed. */
import { operation, showToast } from '../../../shell';
import { type ChordPattern, progressionNotes } from '../chords';
import type { InstrumentKey } from '../instruments/bank';
import { ksSyncUi } from '../operations';
import { ksStop } from '../playback';
import { ksAddPart, ksPushSong, ksSave } from '../song';
import { currentPart, KS, type PianoRollPart, type SongScale, songKeyName } from '../state';
import { keepForUndo } from '../view/song-actions';
import { showNotes } from '../view/window';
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

const ECHOING: ReadonlySet<SongStyleKey> = new Set(['house', 'trap', 'lofi']);

function add(name: string, inst: InstrumentKey, settings: Partial<PianoRollPart>): void {
  Object.assign(ksAddPart(inst, name), settings);
}

function writeParts(key: SongStyleKey, seed: number): void {
  const style: SongStarterStyle = SONG_STYLES[key];
  const levels = style.levels ?? { chords: 0.6, melody: 0.7 };
  const random = xorshiftRandom(seed);
  KS.parts = [];
  if (style.drums) add('Drums', 'drums', { notes: drumNotes(style.drums, KS.bars, random), vol: 0.9 });
  const accompany = (inst: InstrumentKey, pattern: ChordPattern) => progressionNotes(style, pattern, inst);
  add('Chords', style.chords[0], { notes: accompany(...style.chords), vol: levels.chords, rev: 0.35 });
  add('Bass', style.bass, { notes: accompany(style.bass, 'bass'), vol: 0.8 });
  const melody = ksMelody(style, KS.bars, random);
  add('Melody', style.lead, {
    notes: melody,
    vol: levels.melody,
    rev: 0.3,
    dly: ECHOING.has(key) ? 0.3 : 0.12,
  });
}

/** Puts a new song in the place of the open one. Whoever keeps songs elsewhere extends it. */
export const ksStartSong = operation(
  'ksStartSong',
  async (style: SongStyleKey, start: SongStart = {}): Promise<void> => {
    const about = SONG_STYLES[style];
    ksStop();
    const bringBack = keepForUndo();
    ksPushSong();
    KS.bpm = start.bpm ?? about.bpm;
    KS.scale = start.scale ?? about.scale;
    KS.key = start.key ?? KS.key;
    KS.bars = start.bars ?? 8;
    KS.start = 0;
    writeParts(style, start.seed ?? Date.now());
    KS.cur = KS.parts.length - 1;
    KS.sel.clear();
    ksSyncUi();
    showNotes(currentPart()?.notes);
    ksSave();
    const title = start.title ? `“${start.title}”: ` : '';
    showToast(
      `${title}${about.name} song in ${songKeyName()} at ${KS.bpm} BPM. Press play, then change any part.`,
      '',
      { label: 'Undo', fn: bringBack },
    );
  },
);
