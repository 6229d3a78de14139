/** The pattern of the beat maker. Others read and write it, so it is read anew at each drawing. */
import * as v from 'valibot';
import { DRUM_SOUNDS, type DrumKey } from '../../audio/dsp';
import { clamp, operation, readSetting, writeSetting } from '../../shell';

/** Off, a hit, an accent. */
export type Cell = 0 | 1 | 2;

export interface BeatPattern {
  bpm: number;
  /** How late every second step comes, in percent. */
  swing: number;
  grid: Record<DrumKey, Cell[]>;
  mute: Partial<Record<DrumKey, boolean>>;
  /** How often it is played in files and for other editors. */
  bars: number;
  /** Another editor has it: the next preset must not take its place there. */
  isSent?: boolean;
}

export const STEPS = 16;
export const MIN_BPM = 50;
export const MAX_BPM = 220;
export const MAX_SWING = 60;
const USUAL_BPM = 120;
export const BEAT_BARS = [1, 2, 4, 8];
const USUAL_BARS = 4;
const SETTING = 'velmoran.beat';

export const emptyGrid = () =>
  Object.fromEntries(DRUM_SOUNDS.map(({ key }) => [key, Array<Cell>(STEPS).fill(0)])) as Record<
    DrumKey,
    Cell[]
  >;

export const BM: BeatPattern & { steps: number; playing: boolean; step: number } = {
  bpm: USUAL_BPM,
  swing: 0,
  steps: STEPS,
  grid: emptyGrid(),
  mute: {},
  bars: USUAL_BARS,
  isSent: false,
  playing: false,
  step: 0,
};

export const cleanTempo = (bpm: number) => clamp(Math.round(bpm) || USUAL_BPM, MIN_BPM, MAX_BPM);

const Row = v.pipe(
  v.fallback(v.array(v.fallback(v.picklist([0, 1, 2]), 0)), []),
  v.transform((cells): Cell[] => Array.from({ length: STEPS }, (_, i) => cells[i] ?? 0)),
);

/** A pattern from the store, a file or somebody else. Without a grid it is none. */
export const beatSchema: v.GenericSchema<unknown, BeatPattern> = v.object({
  bpm: v.pipe(v.fallback(v.number(), USUAL_BPM), v.transform(cleanTempo)),
  swing: v.pipe(
    v.fallback(v.number(), 0),
    v.transform((swing) => clamp(Math.round(swing) || 0, 0, MAX_SWING)),
  ),
  grid: v.object(Object.fromEntries(DRUM_SOUNDS.map(({ key }) => [key, v.optional(Row, [])]))),
  mute: v.fallback(v.record(v.string(), v.boolean()), {}),
  bars: v.fallback(v.picklist(BEAT_BARS), USUAL_BARS),
  // Earlier releases didn't note it.
  isSent: v.fallback(v.optional(v.boolean(), true), true),
}) as unknown as v.GenericSchema<unknown, BeatPattern>;

export function beatSnapshot(): BeatPattern {
  const { bpm, swing, grid, mute, bars, isSent } = BM;
  return structuredClone({ bpm, swing, grid, mute, bars, isSent });
}

export function restoreBeat(pattern: BeatPattern): void {
  Object.assign(BM, { isSent: false }, structuredClone(pattern));
}

export const isBeatEmpty = () => Object.values(BM.grid).every((cells) => cells.every((cell) => cell === 0));

/** Called after each change of the pattern. */
export const bmSave = operation('bmSave', (): void => {
  writeSetting(SETTING, beatSnapshot());
});

/** The pattern of the last visit; false when there is none. */
export function bmLoadSaved(): boolean {
  const saved = readSetting(SETTING, v.nullable(beatSchema), null);
  if (saved) restoreBeat(saved);
  return saved !== null;
}
