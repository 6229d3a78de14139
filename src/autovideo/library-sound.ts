/** Music and effects of the library, as files of a video that makes itself. */
import { encodeWav, inBackground, mixToMono, type PlanarAudio, peakOf } from '../audio/dsp';
import { libRender, type MadeMusic, MUSIC, SFX, type SoundKind } from '../library';
import { type Choice, cleanFileName, yieldToEventLoop } from '../shell';
import {
  gainToTarget,
  importMade,
  type MediaRecord,
  nextItemId,
  normItem,
  type SoundItem,
} from '../video/core';

/** The styles of music that the program plays itself, one piece of each. */
export const musicStyles = (): Choice[] =>
  MUSIC.filter((entry) => entry.file === undefined && !('base' in entry)).map(({ k, name, mood }) => [
    k,
    `${name} (${mood})`,
  ]);

/** Between the samples it goes higher, and once more when it is encoded. */
const HIGHEST_PEAK = 0.8;

export interface LibrarySound {
  media: MediaRecord;
  /** Brings it to the level that was asked for. */
  volume: number;
  /** The stretch, in seconds, that is repeated when it is too short. */
  loop: { from: number; to: number };
  /** When it is over, with its ending, which is never repeated. */
  end: number;
  /** The beat of music that has a steady one; it goes on through all repeats. */
  beats?: Beats;
}

type Beats = NonNullable<SoundItem['beats']>;

/** Bars have four beats, and the chords of a piece come again every four bars. */
const PHRASE = 4;
/** Whatever repeats takes over so long before a bar begins, so that its first notes come whole. */
const BEFORE_BAR = 0.03;

/** What the program plays: the last bar is left out, and the one that follows has the chord that would have come there. */
export function loopOfBars({ bpm, bars }: MadeMusic): Pick<LibrarySound, 'loop' | 'end' | 'beats'> {
  const bar = 240 / bpm;
  const last = bars - 1;
  // The first bars are without drums.
  const first = PHRASE - 1 + ((last - PHRASE + 1) % PHRASE);
  return {
    loop: { from: first * bar - BEFORE_BAR, to: last * bar - BEFORE_BAR },
    end: bars * bar,
    beats: { bpm, beat0: 0 },
  };
}

/** What is so much softer than most of a recording, in dB, is how it begins and dies away. */
const SOFT = 15;
const WINDOW_SECONDS = 0.2;

/** A recording goes round between its first and its last loud moment, in whole bars if it has a steady beat. */
async function loopOfRecording({ ch, sr }: PlanarAudio): Promise<Pick<LibrarySound, 'loop' | 'end' | 'beats'>> {
  const mono = mixToMono(ch);
  const size = Math.round(WINDOW_SECONDS * sr);
  const levels = Array.from({ length: Math.ceil(mono.length / size) }, (_, i) => {
    const part = mono.subarray(i * size, (i + 1) * size);
    return 10 * Math.log10(part.reduce((sum, value) => sum + value * value, 0) / part.length);
  });
  const usual = levels.toSorted((a, b) => a - b)[levels.length >> 1]!;
  const isLoud = (level: number) => level >= usual - SOFT;
  const from = levels.findIndex(isLoud) * WINDOW_SECONDS;
  const end = Math.min(mono.length / sr, (levels.findLastIndex(isLoud) + 1) * WINDOW_SECONDS);
  const beats = await inBackground('estimateTempo', [mono, sr]).catch(() => null);
  if (beats) {
    const { bpm, beat0 } = beats;
    const beat = 60 / bpm;
    const first = beat0 + Math.ceil((from - beat0) / beat) * beat;
    const length = Math.floor((end - first) / (4 * beat)) * 4 * beat;
    const start = Math.max(0, first - BEFORE_BAR);
    if (length > 0) return { loop: { from: start, to: start + length }, end, beats: { bpm, beat0 } };
  }
  return { loop: { from, to: end }, end };
}

/**
 * The sound with this key as a file, not yet in any document, and the volume that brings it to a level in decibels. `null`
 * when the library has none.
 */
export async function librarySound(
  kind: SoundKind,
  key: string,
  level: number,
  signal: AbortSignal,
): Promise<LibrarySound | null> {
  const entry = (kind === 'music' ? MUSIC : SFX).find(({ k }) => k === key);
  if (!entry) return null;
  const { ch, sr } = await libRender(kind, key);
  signal.throwIfAborted();
  await yieldToEventLoop();
  const type = 'audio/wav';
  const file = new File([encodeWav(ch, sr, 16)], `${cleanFileName(entry.name)}.wav`, { type });
  const media = await importMade(file, signal);
  const { duration } = media;
  const once = { loop: { from: 0, to: duration }, end: duration };
  const repeated = () => ('bars' in entry ? loopOfBars(entry) : loopOfRecording({ ch, sr }));
  return {
    media,
    // Loud pieces would be cut off at their peaks.
    volume: Math.min(gainToTarget(ch, level), HIGHEST_PEAK / peakOf(ch)),
    ...(kind === 'music' ? await repeated() : once),
  };
}

/** For a video that is made all the same. */
export const SOUND_LOST =
  "Music or sound effects couldn't be loaded, so the video goes without. Check your connection and make it again.";

const ENDS = 1.5;

/** Music under a whole video, on the first lane. A piece that is too short goes round, as often as it takes. */
export function musicUnder(
  { media, loop, end, volume }: LibrarySound,
  seconds: number,
  look: Partial<SoundItem> = {},
): SoundItem[] {
  const items: SoundItem[] = [];
  const whole = Math.max(1, seconds);
  for (let start = 0, from = 0; start < whole; from = loop.from) {
    const isLast = whole - start <= end - from;
    const next = isLast ? whole : start + loop.to - from;
    const range = { start, in: from, out: from + next - start, lane: 0, ...(isLast && { fadeOut: ENDS }) };
    const item = { volume, autoMusic: true, ...look, ...range, id: nextItemId(), mediaId: media.id };
    items.push(normItem(item, 'audio'));
    start = next;
  }
  return items;
}
