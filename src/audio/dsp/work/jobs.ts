/** What the sound workers do. The same jobs run on the page's thread where there are no workers. */
import { buffersOf, type JobTools, transfer } from '../../../shell';
import { type ClickWindow, removeClicks } from '../effects/work/de-click';
import { type EffectWorkName, effectWork } from '../effects/work/table';
import type { Work } from '../effects/work/types';
import { encodeFrames, type FlacBits } from '../encode/flac/frames';
import { type CentreWindow, takeCentre } from '../kernels/centre';
import { type DeEssing, softenEss } from '../kernels/de-ess';
import { closeGate, type Gating } from '../kernels/gate';
import { gateNoise, hopEnergies, type NoiseWindow, powerSum } from '../kernels/noise';
import { type BoxWindow, changeBox } from '../kernels/spectral-box';
import { layGrains, type StretchWindow } from '../kernels/stretch';
import type { Excerpt } from '../kernels/window';
import { type Library, library } from './library';

/** Copies that the page has given away, so that they may be changed. */
interface Given {
  ch: readonly Float32Array[];
  sr: number;
}

const handBack = (arrays: readonly Float32Array[]) => transfer(arrays, buffersOf(arrays));

export const soundJobs = {
  hopEnergies: (sound: Excerpt) => hopEnergies(sound),
  powerSum: ({ sound, frames }: { sound: Excerpt; frames: readonly number[] }) => powerSum(sound, frames),
  gateNoise: (window: NoiseWindow) => handBack(gateNoise(window)),
  changeBox: (window: BoxWindow) => handBack(changeBox(window)),
  takeCentre: (window: CentreWindow) => handBack(takeCentre(window)),
  layGrains(window: StretchWindow) {
    const laid = layGrains(window);
    return transfer(laid, buffersOf(laid.ch));
  },
  flac({ ch, sr, bps, first }: Given & { bps: FlacBits; first: number }) {
    const frames = encodeFrames(ch, sr, bps, first);
    return transfer(frames, buffersOf([frames.bytes]));
  },
  deEss({ ch, sr, p }: Given & { p: DeEssing }, { progress }: JobTools) {
    const found = softenEss(ch, sr, p, progress);
    return transfer({ ch, found }, buffersOf(ch));
  },
  closeGate({ ch, sr, p }: Given & { p: Gating }, { progress }: JobTools) {
    const outcome = closeGate(ch, sr, p, progress);
    return transfer({ ch, ...outcome }, buffersOf(ch));
  },
  removeClicks(window: ClickWindow) {
    const cleaned = removeClicks(window);
    return transfer(cleaned, buffersOf(cleaned.ch));
  },
  effect({ name, ...work }: Work & { name: EffectWorkName }) {
    const done = effectWork[name](work);
    return done.ch ? transfer(done, buffersOf(done.ch)) : done;
  },
  library({ name, args }: { name: keyof Library; args: readonly unknown[] }): { result: unknown } {
    return { result: (library[name] as (...given: readonly unknown[]) => unknown)(...args) };
  },
};

export type SoundJobs = typeof soundJobs;
