/** The new voice as one sound as long as the video. It is written as it is spoken: an hour would fill the memory. */
import { dsp, type PlanarAudio, resample, wavBytes, wavDataBytes, wavHeader } from '../../../../audio/dsp';
import { growFile } from '../../../core';

const RATE = 48_000;
/** Seconds by which the last words may come later than the video's end. */
const RUN_ON = 8;
const AFTER = 0.25;
const SILENCE = 0.003;
/** Seconds before the next line, and after the last one. */
const BREATH = 0.08;
export const LAST_ROOM = 1.5;
/** Slots below this length leave no room to be spoken in at any speed. */
const SHORTEST_SLOT = 0.3;
const FASTEST = 1.4;
/** Bytes of silence that are written at a time, always the same ones: most of an hour may be silent. */
const QUIET = new Uint8Array(1 << 19);

/** The voice at the track's rate, without the silence around it, and faster where it takes longer than its slot. */
export async function fitVoice(
  { ch, sr }: PlanarAudio,
  slot: number,
  signal?: AbortSignal,
): Promise<Float32Array> {
  const [pcm = new Float32Array()] = await resample(ch, sr, RATE, { signal });
  const isHeard = (sample: number) => Math.abs(sample) >= SILENCE;
  const first = pcm.findIndex(isHeard);
  if (first < 0) return pcm.subarray(0, 0);
  const said = pcm.subarray(first, pcm.findLastIndex(isHeard) + 1);
  const room = slot - BREATH;
  const length = said.length / RATE;
  if (length <= room || room <= SHORTEST_SLOT) return said;
  const rate = Math.min(FASTEST, length / room);
  const [faster = said] = await dsp('stretch', [said], RATE, { rate }, undefined, signal);
  return faster;
}

export interface VoiceTrack {
  /** Adds a voice at that second, or as soon as the one before has ended; answers from when to when it speaks. */
  add(voice: Float32Array, start: number): Promise<[from: number, to: number]>;
  finish(): Promise<Blob>;
  abandon(): Promise<void>;
}

export async function openVoiceTrack(seconds: number): Promise<VoiceTrack> {
  const most = Math.ceil((seconds + RUN_ON) * RATE);
  const format = (frames: number) => ({ channels: 1, rate: RATE, bits: 16 as const, frames });
  const file = await growFile('audio/wav', wavDataBytes(format(most)), 'media');
  const header = wavHeader(format(0));
  await file.write({ type: 'write', position: 0, data: header });
  let cursor = 0;

  const write = async (data: Uint8Array<ArrayBuffer>) => {
    await file.write({ type: 'write', position: header.length + 2 * cursor, data });
    cursor += data.length / 2;
  };
  const silenceUntil = async (end: number) => {
    while (cursor < end) await write(QUIET.subarray(0, 2 * (end - cursor)));
  };

  return {
    async add(voice, start) {
      await silenceUntil(Math.min(most, Math.round(start * RATE)));
      const from = cursor;
      await write(wavBytes([voice.subarray(0, most - cursor)], 16));
      return [from / RATE, cursor / RATE];
    },
    async finish() {
      const end = Math.max(cursor, Math.round(seconds * RATE)) + AFTER * RATE;
      await silenceUntil(Math.min(most, Math.round(end)));
      await file.write({ type: 'write', position: 0, data: wavHeader(format(cursor)) });
      return (await file.finish())!;
    },
    abandon: () => file.abandon(),
  };
}
