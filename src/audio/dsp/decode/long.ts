/** Recordings that are longer than browsers decode at once. This file is loaded when there is one. */
import { ALL_FORMATS, type AudioSample, AudioSampleSink, BlobSource, Input } from 'mediabunny';
import { type JobTools, yieldToEventLoop } from '../../../shell';
import type { PlanarAudio } from '../types';

/** Browsers refuse sound that takes more than about 1 GB: two hours in one channel. */
const LONG_SECONDS = 3600;
const TELL_EVERY = 1000;

/** Puts a piece into its place; what lies before the beginning or behind the end is left out. */
function lay(piece: AudioSample, ch: readonly Float32Array[]): void {
  const place = Math.round(piece.timestamp * piece.sampleRate);
  const from = Math.max(0, place);
  const to = Math.min(ch[0]!.length, place + piece.numberOfFrames);
  if (to <= from) return;
  for (const [planeIndex, samples] of ch.entries()) {
    const part = { frameOffset: from - place, frameCount: to - from };
    piece.copyTo(samples.subarray(from, to), { planeIndex, format: 'f32-planar', ...part });
  }
}

/** The sound of a long file, piece by piece; null for short ones, and for those that the browser can't decode. */
export async function decodeLong(file: Blob, { progress, signal }: JobTools): Promise<PlanarAudio | null> {
  const input = new Input({ formats: ALL_FORMATS, source: new BlobSource(file) });
  try {
    const track = await input.getPrimaryAudioTrack();
    if (!track || !(await track.canDecode())) return null;
    const seconds = await track.computeDuration();
    if (seconds < LONG_SECONDS) return null;
    let ch: Float32Array<ArrayBuffer>[] = [];
    let sr = 0;
    let count = 0;
    for await (const piece of new AudioSampleSink(track).samples()) {
      try {
        if (sr === 0) {
          sr = piece.sampleRate;
          const length = Math.ceil(seconds * sr);
          ch = Array.from({ length: piece.numberOfChannels }, () => new Float32Array(length));
        }
        lay(piece, ch);
        if (++count % TELL_EVERY > 0) continue;
        progress(piece.timestamp / seconds);
      } finally {
        piece.close();
      }
      // A worker hears of Cancel only between its tasks.
      await yieldToEventLoop();
      signal.throwIfAborted();
    }
    return ch.length > 0 ? { ch, sr } : null;
  } finally {
    input.dispose();
  }
}
