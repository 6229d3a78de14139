/**
 * How much louder an enhanced voice becomes, by one factor for the whole item: windows that were each brought to the
 * same loudness by themselves would raise quiet passages, and jump where they meet.
 */
import { inBackground, lufsOfBlocks, type PlanarAudio } from '../../../audio/dsp';
import { mapAtOnce } from '../../../shell';
import { decodeAudioRange } from '../media/sound/sound-range';
import type { MediaRecord } from '../types';
import { concatenate, voiceGain } from './shape';

/** Seconds of a stretch, and how many of them stand for the whole. */
const STRETCH = 10;
const CHOSEN = 12;
/** What is so much quieter than the whole, in LU, is a pause. */
const PAUSE = 20;
const AT_ONCE = 4;

/** A part of the source in seconds. */
interface Span {
  readonly from: number;
  readonly to: number;
}

export interface Measured extends Span {
  /** The energy of each 400 ms; see `loudnessBlocks`. */
  readonly blocks: readonly number[];
}

/** Some stretches that together are as loud as all, and have as much of what is loud and of what is quiet. */
export function typicalStretches(all: readonly Measured[], count = CHOSEN): Span[] {
  const limit = lufsOfBlocks(all.flatMap(({ blocks }) => blocks)) - PAUSE;
  const heard = all
    .map((stretch) => ({ stretch, loudness: lufsOfBlocks(stretch.blocks) }))
    .filter(({ loudness }) => loudness > limit)
    .sort((a, b) => a.loudness - b.loudness);
  const most = Math.min(count, heard.length);
  const chosen = Array.from({ length: most }, (_, i) => {
    return heard[Math.floor(((i + 0.5) * heard.length) / most)]!.stretch;
  });
  return chosen.sort((a, b) => a.from - b.from);
}

async function measureGain(media: MediaRecord, { from, to }: Span): Promise<number> {
  const spans = Array.from({ length: Math.ceil((to - from) / STRETCH) }, (_, i) => ({
    from: from + i * STRETCH,
    to: Math.min(to, from + (i + 1) * STRETCH),
  }));
  const measured = await mapAtOnce(spans, AT_ONCE, async (span): Promise<Measured> => {
    const sound = await decodeAudioRange(media, span.from, span.to);
    return { ...span, blocks: sound ? await inBackground('loudnessBlocks', [sound.ch, sound.sr]) : [] };
  });
  const read = await mapAtOnce(typicalStretches(measured), AT_ONCE, (span) =>
    decodeAudioRange(media, span.from, span.to),
  );
  const parts = read.filter((part): part is PlanarAudio => part !== null);
  const [first] = parts;
  if (!first) return 1;
  const ch = first.ch.map((_, c) => concatenate(parts.map((part) => part.ch[c] ?? part.ch[0]!)));
  return voiceGain({ ch, sr: first.sr });
}

/** By the part of the file that an item plays. */
const gains = new WeakMap<MediaRecord, Map<string, Promise<number>>>();

/** The gain for `shapeSound` that an item's windows share. */
export function sharedGain(media: MediaRecord, span: Span): Promise<number> {
  const known = gains.get(media) ?? new Map<string, Promise<number>>();
  gains.set(media, known);
  const key = `${span.from.toFixed(4)} ${span.to.toFixed(4)}`;
  let gain = known.get(key);
  if (!gain) {
    gain = measureGain(media, span);
    known.set(key, gain);
    // The next caller tries again.
    gain.catch(() => known.delete(key));
  }
  return gain;
}
