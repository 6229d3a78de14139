/** Parts of long recordings, decoded piece by piece. This file is loaded when there is one. */
import { ALL_FORMATS, type AudioSample, AudioSampleSink, BlobSource, Input } from 'mediabunny';
import { type JobTools, yieldToEventLoop } from '../../../shell';
import type { PlanarAudio } from '../types';

/** Exactly how long the sound is, in seconds; null when the browser can't decode it in this way. */
export async function lengthOf(file: Blob): Promise<number | null> {
  const input = new Input({ formats: ALL_FORMATS, source: new BlobSource(file) });
  try {
    const track = await input.getPrimaryAudioTrack();
    return track && (await track.canDecode()) ? await track.computeDuration() : null;
  } finally {
    input.dispose();
  }
}

/** In whole seconds, so that parts join to the sample; only the last one may end in between. */
export interface SoundPart {
  file: Blob;
  from: number;
  to: number;
}

/** Decoders need what comes right before a moment to get it right. */
const WARM_UP = 0.5;
const YIELD_EVERY = 50;

/** Puts a piece into its place; what lies before the beginning or behind the end is left out. */
function lay(piece: AudioSample, ch: readonly Float32Array[], start: number): void {
  const place = Math.round(piece.timestamp * piece.sampleRate) - start;
  const from = Math.max(0, place);
  const to = Math.min(ch[0]!.length, place + piece.numberOfFrames);
  if (to <= from) return;
  for (const [planeIndex, samples] of ch.entries()) {
    const part = { frameOffset: from - place, frameCount: to - from };
    piece.copyTo(samples.subarray(from, to), { planeIndex, format: 'f32-planar', ...part });
  }
}

/** Without channels where the file has no sound. */
export async function decodePart({ file, from, to }: SoundPart, { signal }: JobTools): Promise<PlanarAudio> {
  const input = new Input({ formats: ALL_FORMATS, source: new BlobSource(file) });
  try {
    const track = await input.getPrimaryAudioTrack();
    let ch: Float32Array<ArrayBuffer>[] = [];
    let sr = 0;
    let count = 0;
    for await (const piece of track ? new AudioSampleSink(track).samples(from - WARM_UP, to) : []) {
      try {
        if (sr === 0) {
          sr = piece.sampleRate;
          const length = Math.ceil((to - from) * sr);
          ch = Array.from({ length: piece.numberOfChannels }, () => new Float32Array(length));
        }
        lay(piece, ch, from * sr);
      } finally {
        piece.close();
      }
      if (++count % YIELD_EVERY > 0) continue;
      // A worker hears of Cancel only between its tasks.
      await yieldToEventLoop();
      signal.throwIfAborted();
    }
    return { ch, sr };
  } finally {
    input.dispose();
  }
}
