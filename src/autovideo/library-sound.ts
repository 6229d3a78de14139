/** Music and effects of the library, as files of a video that makes itself. */
import { encodeWav, peakOf } from '../audio/dsp';
import { libRender, MUSIC, SFX, type SoundKind } from '../library';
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
  /** Seconds after which it may begin anew: the last notes of a piece still ring then. */
  loop: number;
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
  const isPlayed = 'bars' in entry && entry.file === undefined;
  return {
    media,
    // Loud pieces would be cut off at their peaks.
    volume: Math.min(gainToTarget(ch, level), HIGHEST_PEAK / peakOf(ch)),
    loop: isPlayed ? Math.min(media.duration, (entry.bars * 4 * 60) / entry.bpm) : media.duration,
  };
}

const ENDS = 1.5;
/** So long goes a piece out while it begins again. */
const JOINS = 0.3;

/** Music under a whole video, on the first lane. A piece that is too short begins again, as often as it takes. */
export function musicUnder(
  { media, loop, volume }: LibrarySound,
  seconds: number,
  look: Partial<SoundItem> = {},
): SoundItem[] {
  const items: SoundItem[] = [];
  const end = Math.max(1, seconds);
  let start = 0;
  while (start < end) {
    const isLast = end - start <= media.duration;
    const length = isLast ? end - start : loop;
    items.push(
      normItem(
        {
          volume,
          autoMusic: true,
          ...look,
          id: nextItemId(),
          mediaId: media.id,
          start,
          in: 0,
          out: length,
          lane: 0,
          fadeOut: isLast ? ENDS : JOINS,
        },
        'audio',
      ),
    );
    start += length;
  }
  return items;
}
