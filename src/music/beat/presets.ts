/** Beats to start from. "X" is an accent, "x" a hit. */
import type { DrumKey } from '../../audio/dsp';
import { type BeatPattern, BM, type Cell, emptyGrid } from './state';

/**
 * A drum left out of rows stays silent. Each row is a string with one sign for each of the sixteen
 * steps.
 */
interface Preset {
  bpm: number;
  swing: number;
  rows: Partial<Record<DrumKey, string>>;
}

/**
 * The names are both the labels in the presets menu and what presetBeat looks up. Tempo and swing
 * are taken over unchecked, so they must lie within the limits in state.ts.
 */
export const BEAT_PRESETS: Readonly<Record<string, Preset>> = {
  House: {
    bpm: 124,
    swing: 0,
    rows: {
      kick: 'X...X...X...X...',
      clap: '....X.......X...',
      hat: '..x...x...x...x.',
      ohat: '..............x.',
    },
  },
  'Hip-hop': {
    bpm: 90,
    swing: 28,
    rows: {
      kick: 'X......x..X.....',
      snare: '....X.......X...',
      hat: 'x.x.x.x.x.x.x.x.',
      rim: '...........x....',
    },
  },
  Trap: {
    bpm: 140,
    swing: 0,
    rows: {
      kick: 'X.......x.X.....',
      snare: '........X.......',
      hat: 'xxxxxxxXxxxxxXxx',
      ohat: '......x.........',
    },
  },
  Rock: {
    bpm: 112,
    swing: 0,
    rows: { kick: 'X.....X.X.......', snare: '....X.......X...', hat: 'x.x.x.x.x.x.x.x.' },
  },
  Reggaeton: {
    bpm: 96,
    swing: 0,
    rows: { kick: 'X...X...X...X...', snare: '...x..x....x..x.', hat: 'x.x.x.x.x.x.x.x.' },
  },
  'Drum & bass': {
    bpm: 172,
    swing: 0,
    rows: { kick: 'X.........X.....', snare: '....X.......X...', hat: 'x.xxx.x.x.xxx.x.' },
  },
  Disco: {
    bpm: 118,
    swing: 0,
    rows: {
      kick: 'X...X...X...X...',
      snare: '....X.......X...',
      hat: 'x.x.x.x.x.x.x.x.',
      ohat: '..x...x...x...x.',
      cow: 'x.......x.......',
    },
  },
};

/**
 * Any other sign, such as the dot, counts as off: "..x." becomes 0, 0, 1, 0.
 */
const CELLS: Readonly<Record<string, Cell>> = { x: 1, X: 2 };

/** Whether nobody has changed a step since it was chosen. */
export function isPresetBeat({ bpm, swing, grid }: BeatPattern): boolean {
  // Compared as text, so the order of the drums counts; emptyGrid and beatSchema both take it from
  // DRUM_SOUNDS. Tempo and swing must match too, while mute and bars are ignored.
  const text = JSON.stringify([bpm, swing, grid]);
  return Object.keys(BEAT_PRESETS).some((name) => {
    const preset = presetBeat(name);
    return preset && JSON.stringify([preset.bpm, preset.swing, preset.grid]) === text;
  });
}

/** A preset as a pattern, as long as the open one, and with the same drums muted. */
export function presetBeat(name: string): BeatPattern | null {
  // Only own names count, so "constructor" gives null like an unknown name instead of something
  // inherited.
  const preset = Object.hasOwn(BEAT_PRESETS, name) ? BEAT_PRESETS[name] : undefined;
  if (!preset) return null;
  const { bpm, swing, rows } = preset;
  const grid = emptyGrid();
  for (const [key, row] of Object.entries(rows))
    grid[key as DrumKey] = [...row].map((sign) => CELLS[sign] ?? 0);
  // mute is the very object in BM, not a copy. restoreBeat clones the pattern before it takes it
  // over; whoever else changes it would mute the open beat.
  return { bpm, swing, grid, mute: BM.mute, bars: BM.bars };
}
