/** Noise removal by a model so small that it comes with the program. */
import { Failure, once } from '../../../shell';
import type { Excerpt } from '../kernels/window';

const FRAME = 480;
/** The model answers each frame this many later. */
const LATE = 2;
/** It remembers what it heard: after so many frames, a run that began late hears like one from the beginning. */
const WARM_UP = 150;

export interface DenoiseWindow {
  sound: Excerpt;
  from: number;
  to: number;
  /** The share of the result, 0 to 1. */
  strength: number;
}

const load = once(async () => {
  try {
    const { Rnnoise } = await import('@shiguredo/rnnoise-wasm');
    return await Rnnoise.load();
  } catch (error) {
    throw new Failure('model', { cause: error });
  }
});

/** What a window must see: whole frames, some before it, and behind it those during which it is answered. */
export function smallDenoiserReach(from: number, to: number): readonly [number, number] {
  const first = Math.max(0, Math.floor(from / FRAME) - WARM_UP);
  return [first * FRAME, (Math.ceil(to / FRAME) + LATE) * FRAME];
}

export async function denoiseWindow({ sound, from, to, strength }: DenoiseWindow): Promise<Float32Array[]> {
  const model = await load();
  return sound.ch.map((samples) => {
    // Memory of its own for each run.
    const state = model.createDenoiseState();
    const clean = new Float32Array(to - from);
    const frame = new Float32Array(FRAME);
    for (let at = 0; at < samples.length; at += FRAME) {
      for (let i = 0; i < FRAME; i++) frame[i] = samples[at + i]! * 32_768;
      state.processFrame(frame);
      const heard = at - LATE * FRAME;
      const target = sound.start + heard - from;
      for (let i = Math.max(0, -target); i < FRAME && target + i < clean.length; i++) {
        const given = samples[heard + i]!;
        clean[target + i] = (strength * frame[i]!) / 32_768 + (1 - strength) * given;
      }
    }
    state.destroy();
    return clean;
  });
}
