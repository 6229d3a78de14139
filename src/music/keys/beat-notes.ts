/** The beat maker's pattern as notes for a drum part. */
import { DRUM_PITCHES } from './instruments/drum-kit';
import { beatHits } from './operations';
import { KS, type PianoRollNote, STEPS_PER_BAR } from './state';

/** In each bar of the song; none as long as there is no pattern. */
export function beatNotes(): PianoRollNote[] {
  const hits = beatHits();
  return Array.from({ length: KS.bars }, (_, bar) =>
    hits.map(({ drum, step, accent }) => ({
      p: DRUM_PITCHES[drum],
      s: bar * STEPS_PER_BAR + step,
      l: 1,
      v: accent ? 0.95 : 0.65,
    })),
  ).flat();
}
