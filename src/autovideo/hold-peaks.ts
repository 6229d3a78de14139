import type { VideoDocument } from '../video/core';
import { mixOf } from '../video/finish';

/** Music over clips that were recorded loud would be cut off at its peaks: turns the mixer's limiter on. */
export function holdPeaks(document: VideoDocument): void {
  const mix = mixOf(document);
  if (mix.limit) return;
  // With a limiter, a target says that the loudness has been set to it.
  const { target: _, ...levels } = mix;
  document.mix = { ...levels, limit: true };
}
