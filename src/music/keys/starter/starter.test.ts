/*
 * Checks the song starter by its musical rules rather than by fixed note lists: generated melodies
 * and progressions must fit the key, the chords and the grid, and a seed must reproduce its song.
 * The other tests cover repeating bars, counting the bars that hold notes and reading a model's
 * answer. The tests share the one `KS` object, which the generators and helpers read and some
 * tests change, so it is set back before each test.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { CHORD_PROGRESSIONS, chordNotes, progressionNotes } from '../chords';
import { ksAddPart } from '../song';
import { isInSongScale, KS, STEPS_PER_BAR } from '../state';
import { drumNotes, ksMelody, xorshiftRandom } from './compose';
import { readSongIdea } from './dialog';
import { barsWithNotes, repeatBars } from './longer';
import { SONG_STYLES, type SongStarterStyle } from './styles';

vi.mock('../playback', () => ({ ksPreviewNote: vi.fn(), ksStop: vi.fn() }));

// `ksAddPart` adds to the shared song, so parts left by an earlier test would count in
// `barsWithNotes`.
beforeEach(() => {
  Object.assign(KS, { key: 0, scale: 'major', bars: 8, parts: [] });
});

test('melodies stay in key and in reach, sing the chords, and come home', () => {
  for (const style of Object.values<SongStarterStyle>(SONG_STYLES)) {
    for (let key = 0; key < 12; key++) {
      Object.assign(KS, { key, scale: style.scale });
      // Seeds start at 1 because 0 and 1 give the same sequence, as checked further down.
      const melody = ksMelody(style, KS, xorshiftRandom(key + 1));
      expect(melody.filter(({ p }) => !isInSongScale(p) || p < 55 || p > 88)).toEqual([]);
      // The melody ends on the keynote, in the octave from 72: 72 for C, 83 for B.
      expect(melody.at(-1)?.p).toBe(72 + key);
      // Strong notes start on a half bar, every 8 steps. The last note is left out, since it has
      // to be the keynote whatever the chord.
      const strong = melody.slice(0, -1).filter(({ s }) => s % 8 === 0);
      const clashing = strong.filter(({ p, s }) => {
        const degree = style.degrees[Math.floor(s / STEPS_PER_BAR) % style.degrees.length]!;
        // The octave doesn't matter: a difference of 12, 0 or -12 leaves no remainder.
        return !chordNotes(degree).some((chord) => (chord - p) % 12 === 0);
      });
      expect(clashing).toEqual([]);
      // One voice: each note ends before the next begins.
      expect(melody.filter(({ s, l }, i) => s + l > (melody[i + 1]?.s ?? 128))).toEqual([]);
    }
  }
});

test('every progression lies on the grid, in every key', () => {
  // Collecting the names first lets one failure list every combination that leaves the grid or the
  // scale.
  const outside: string[] = [];
  for (const [name, progression] of Object.entries(CHORD_PROGRESSIONS)) {
    for (let key = 0; key < 12; key++) {
      Object.assign(KS, { key, scale: progression.scale });
      for (const pattern of ['block', 'pulse', 'arp', 'bass'] as const) {
        for (const inst of ['piano', 'bass']) {
          const notes = progressionNotes(progression, pattern, inst);
          if (notes.some(({ p }) => p < KS.lo || p > KS.hi || !isInSongScale(p))) {
            outside.push(`${name} ${pattern} ${inst} ${key}`);
          }
        }
      }
    }
  }
  expect(outside).toEqual([]);
});

test('the same seed gives the same song, another one another', () => {
  const song = (seed: number) => {
    // Drums and melody draw from the same generator in turn, so the order of these calls is part
    // of what the seed fixes.
    const random = xorshiftRandom(seed);
    return [drumNotes(SONG_STYLES.pop.drums, 8, random), ksMelody(SONG_STYLES.pop, KS, random)];
  };
  expect(song(7)).toEqual(song(7));
  expect(song(7)).not.toEqual(song(8));
  expect(xorshiftRandom(0)()).toBe(xorshiftRandom(1)());
});

test('the first bars are repeated until the song is as long as wanted', () => {
  const part = ksAddPart('piano');
  // Two bars end at step 32, so the notes at 33 and 60 are dropped and those at 0 and 20 come back
  // eight times.
  part.notes = [0, 20, 33, 60].map((s) => ({ p: 60, s, l: 2 }));
  KS.bars = 4;
  repeatBars(2, 16);
  expect(KS.bars).toBe(16);
  expect(part.notes.map(({ s }) => s)).toEqual(
    Array.from({ length: 8 }, (_, i) => [32 * i, 32 * i + 20]).flat(),
  );
});

test.each([
  [
    'a last chord that rings on',
    [
      { s: 0, l: 4 },
      { s: 56, l: 16 },
    ],
    4,
  ],
  ['one chord that lasts four bars', [{ s: 0, l: 64 }], 4],
  ['a note at the very end', [{ s: 79, l: 1 }], 5],
  ['nothing', [], 0],
])('the bars that hold notes: %s', (_, notes, bars) => {
  ksAddPart('piano').notes = notes.map((note) => ({ p: 60, ...note }));
  // An empty part beside the filled one must not change the count.
  ksAddPart('bass').notes = [];
  expect(barsWithNotes()).toBe(bars);
});

test('what a model answers becomes a song, whatever it left out', () => {
  expect(
    readSongIdea('Here: {"style":"trap","key":"Bb","scale":"Minor","bpm":"95","title":" Night "}'),
  ).toEqual({
    style: 'trap',
    start: { key: 10, scale: 'minor', bpm: 95, title: 'Night' },
  });
  // An unknown style becomes pop, which also supplies the scale for the unusable 7, and 900 BPM is
  // brought down to 180.
  expect(readSongIdea({ style: 'polka', key: 'F#', bpm: 900, scale: 7 })).toEqual({
    style: 'pop',
    start: { key: 6, scale: 'major', bpm: 180, title: undefined },
  });
  // A tempo that is no number gives way to the style's own, 124 for house.
  expect(readSongIdea({ style: 'house', key: 'C', bpm: 'fast' })?.start.bpm).toBe(124);
  expect(readSongIdea('I cannot do that.')).toBeNull();
});
