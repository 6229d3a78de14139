/** A stretch of sound for an encoder: the browser's own kind is handed on at once, others are read sample by sample. */
export function soundPiece<P extends Omit<AudioDataInit, 'timestamp'>>(
  piece: P,
  seconds: number,
): AudioData | (P & { timestamp: number }) {
  // Safari has none before version 26.
  if (typeof AudioData === 'undefined') return { ...piece, timestamp: seconds };
  return new AudioData({ ...piece, timestamp: Math.round(1_000_000 * seconds) });
}
