/** The beat maker's pattern as notes for a drum part. */
import { DRUM_PITCHES } from './instruments/drum-kit';
import { beatHits } from './operations';
import { KS, type PianoRollNote, type PianoRollSong, STEPS_PER_BAR } from './state';

/** In each bar of the song; none as long as there is no pattern. */
export function beatNotes(hits = beatHits(), bars = KS.bars): PianoRollNote[] {
  return Array.from({ length: bars }, (_, bar) =>
    hits.map(({ drum, step, accent }) => ({
      p: DRUM_PITCHES[drum],
      s: bar * STEPS_PER_BAR + step,
      l: 1,
      v: accent ? 0.95 : 0.65,
    })),
  ).flat();
}

/** A song keeps the beat that it was written to: once the beat maker holds another one, that is a part of the song. */
export function withOwnBeat(song: PianoRollSong): PianoRollSong {
  const { withBeat, beat, parts, bars, nextId } = song;
  const isPlayed = withBeat && parts.some(({ notes }) => notes.length > 0);
  // Who ticked it before there was a beat waits for one.
  if (!isPlayed || !beat?.length || JSON.stringify(beat) === JSON.stringify(beatHits())) return song;
  const notes = beatNotes(beat, bars);
  const part = { id: nextId, name: 'Beat', inst: 'drums', notes, mute: false, vol: 0.8 } as const;
  return { ...song, withBeat: false, parts: [...parts, part], nextId: nextId + 1 };
}
