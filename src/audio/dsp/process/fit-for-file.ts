/** Sound that effects have made too loud for a file, which would cut its peaks off. */
import { gainToDb } from '../../../shell';
import type { Channels } from '../types';
import type { ExportFormat } from '../ui/export-formats';
import { copyChannels } from '../work/copy-samples';
import { peakInPieces, SAFE_PEAK, turnDown } from './full-scale';

/**
 * Of the loudest songs, decoding puts some peaks above full scale. Every player cuts them off, unheard: such sound leaves as
 * loud as it came, as long as nobody has changed it.
 */
const decoded = new WeakSet<Float32Array>();

export const isAsDecoded = (ch: Channels): boolean => ch.every((channel) => decoded.has(channel));

export function noteDecoded(ch: Channels): void {
  for (const channel of ch) decoded.add(channel);
}

/** Tells that sound holds nothing but what stood in others. */
export function noteCopied(made: Channels, ...of: readonly Channels[]): void {
  if (of.every(isAsDecoded)) noteDecoded(made);
}

/** "2.4 dB quieter", given what the sound was multiplied by. */
export const quieterBy = (gain: number): string => `${gainToDb(1 / gain).toFixed(1)} dB quieter`;

/**
 * Sounds as files of this format can hold them. If one is too loud, all get quieter alike, and `quieter` tells it. Files of
 * 32 bits hold any level.
 */
export async function fitForFile(
  sounds: readonly Channels[],
  format: ExportFormat,
  signal?: AbortSignal,
): Promise<{ sounds: readonly Channels[]; quieter: string | null }> {
  const asTheyAre = { sounds, quieter: null };
  if (format === 'wav-32' || sounds.every(isAsDecoded)) return asTheyAre;
  const peak = await peakInPieces(sounds.flat(), signal);
  if (peak <= 1) return asTheyAre;
  const gain = SAFE_PEAK / peak;
  const fitting: Channels[] = [];
  for (const sound of sounds) {
    const own = await copyChannels(sound);
    await turnDown(own, gain, signal);
    fitting.push(own);
  }
  return { sounds: fitting, quieter: `${quieterBy(gain)}: it was too loud for a file.` };
}
