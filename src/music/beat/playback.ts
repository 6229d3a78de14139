/** The beat as sound: live, in songs and in files. */
import { DRUM_SOUNDS, DRUM_VOICES, type DrumKey, getAudioContext, type PlanarAudio } from '../../audio/dsp';
import { stopOtherPlayers, withBusy } from '../../shell';
import { type Sequence, startSequence } from '../clock';
import type { BeatHit } from '../keys/operations';
import { liveOutput } from '../live-output';
import { amplify, exportGain, LOOP_RATE, renderLoop } from '../render-loop';
import { BM, STEPS } from './state';

const VELOCITY = [0, 0.62, 1] as const;
const NAME_VELOCITY = 0.9;
/** At 100 %, every second step comes so much of a step later. */
const SWING_REACH = 0.66;

const stepLength = () => 60 / BM.bpm / 4;

/** How late a step is, in seconds, when steps last so long. */
const swingOf = (step: number, length: number) =>
  step % 2 === 1 ? ((length * BM.swing) / 100) * SWING_REACH : 0;

/** When a step comes, in seconds from the start. */
export function stepTime(step: number): number {
  return step * stepLength() + swingOf(step, stepLength());
}

/** Plays what stands at a step, with these velocities for a hit and an accent. */
function playStep(
  context: BaseAudioContext,
  destination: AudioNode,
  step: number,
  time: number,
  velocity: readonly [number, number, number] = VELOCITY,
): void {
  for (const { key } of DRUM_SOUNDS) {
    const cell = BM.grid[key][step % STEPS] ?? 0;
    if (cell && !BM.mute[key]) DRUM_VOICES[key](context, destination, time, velocity[cell]);
  }
}

/** Along with a song, whose steps may last longer or shorter than the beat's own. */
export function playBeatStep(
  context: BaseAudioContext,
  destination: AudioNode,
  step: number,
  time: number,
  length: number,
): void {
  playStep(context, destination, step, time + swingOf(step, length), [0, 0.55, 0.9]);
}

export function hitsOfBeat(): BeatHit[] {
  return DRUM_SOUNDS.flatMap(({ key }) =>
    BM.mute[key]
      ? []
      : BM.grid[key].flatMap((cell, step) => (cell ? [{ drum: key, step, accent: cell === 2 }] : [])),
  );
}

let output: AudioNode | null = null;

function beatOutput(): AudioNode {
  output ??= liveOutput(0.8);
  return output;
}

/** For whoever presses its name or a cell. */
export function hearDrum(key: DrumKey, cell?: 1 | 2): void {
  const context = getAudioContext();
  const velocity = cell ? VELOCITY[cell] : NAME_VELOCITY;
  DRUM_VOICES[key](context, beatOutput(), context.currentTime + 0.01, velocity);
}

let sequence: Sequence | null = null;

/** `shown` is told of each step when it sounds, and of -1 at the end. */
export function startBeat(shown: (step: number) => void): void {
  stopOtherPlayers('beats');
  const context = getAudioContext();
  BM.playing = true;
  BM.step = 0;
  const mine = startSequence((time, missed) => {
    const step = BM.step % STEPS;
    const at = time + swingOf(step, stepLength());
    if (!missed) playStep(context, beatOutput(), step, at);
    setTimeout(() => sequence === mine && shown(step), (at - context.currentTime) * 1000);
    BM.step++;
    return time + stepLength();
  });
  sequence = mine;
}

export function stopBeat(): void {
  sequence?.stop();
  sequence = null;
  BM.playing = false;
}

/** What makes a rendered loop as loud as the beat is live. Where drums together pass full scale, all are softer. */
const BEAT_GAIN = 0.8 / 0.55;

/** So many bars, which can be repeated without a seam: what still sounds at the end goes on in the beginning. */
export async function bmRender_offline(bars: number): Promise<Float32Array<ArrayBuffer>[]> {
  const barLength = STEPS * stepLength();
  const loop = await renderLoop({
    bars,
    barLength,
    compressed: false,
    playBar(destination, _bar, time) {
      for (let step = 0; step < STEPS; step++)
        playStep(destination.context, destination, step, time + stepTime(step));
    },
  });
  await amplify(loop, Math.min(BEAT_GAIN, await exportGain([loop])));
  return loop;
}

export async function renderBeat(bars: number): Promise<PlanarAudio> {
  return withBusy('Rendering beat', async () => ({ ch: await bmRender_offline(bars), sr: LOOP_RATE }));
}
