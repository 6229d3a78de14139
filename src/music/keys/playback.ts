/** The song over the loudspeakers. */
import { getAudioContext } from '../../audio/dsp';
import { currentView, stopOtherPlayers } from '../../shell';
import { type Sequence, startSequence } from '../clock';
import { liveOutput } from '../live-output';
import { INSTR, isInstrument } from './instruments/bank';
import { isLoaded, ksLoadSamples, ksPreloadInstruments } from './instruments/samples';
import { ksDrawGrid, ksShowPlaying, playBeat } from './operations';
import { ksPartChain } from './part-sound';
import { endTake } from './recording';
import {
  currentPart,
  DEFAULT_VELOCITY,
  isPartAudible,
  KS,
  ksStepSeconds,
  type PianoRollPart,
  songSteps,
} from './state';

export { ksPlayhead } from './state';

/** Notes are let go a little early, so that the next one of the same pitch is heard. */
const HELD = 0.98;
/** How fast what still sounds dies away after Stop. */
const STOP_GLIDE = 0.03;

/** Schedules what begins at a step of the song. */
export type PlayStep = (context: BaseAudioContext, destination: AudioNode, step: number, time: number) => void;

export function playPartStep(part: PianoRollPart, ...[context, destination, step, time]: Parameters<PlayStep>) {
  const due = part.notes.filter(({ s }) => s === step);
  if (due.length === 0) return;
  const into = ksPartChain(context, destination, part);
  const { play } = instrumentOf(part);
  for (const { p, l, v = DEFAULT_VELOCITY } of due) {
    play(context, into, p, time, l * ksStepSeconds() * HELD, v);
  }
}

export const ksPlayStep: PlayStep = (...at) => {
  for (const part of KS.parts) if (isPartAudible(part)) playPartStep(part, ...at);
  if (KS.withBeat) playBeat(...at);
};

function instrumentOf({ inst }: PianoRollPart) {
  return INSTR[isInstrument(inst) ? inst : 'piano'];
}

/** Those whose notes will be heard. */
export function neededInstruments(): string[] {
  return KS.parts.filter((part) => isPartAudible(part) && part.notes.length > 0).map(({ inst }) => inst);
}

let bus: GainNode | null = null;

/** Where everything that the piano roll plays goes through. */
function ksBus(): GainNode {
  bus ??= liveOutput(0.85);
  return bus;
}

/** What plays just now. Its notes go through a gain of their own, so that Stop also ends the long ones. */
let playback: { sequence: Sequence; output: GainNode } | null = null;

function playNext(output: GainNode, time: number, missed: boolean): number {
  const step = KS.step % songSteps();
  KS.t0 = time - step * ksStepSeconds();
  if (!missed) ksPlayStep(output.context, output, step, time);
  KS.step++;
  KS.next = time + ksStepSeconds();
  return KS.next;
}

let frame = 0;

function nextFrame(): void {
  ksDrawGrid();
  if (KS.playing) frame = requestAnimationFrame(nextFrame);
}

let starting: Promise<void> | null = null;

/** Plays from the start marker on, over and over. Completes when it plays. */
async function ksPlay(): Promise<void> {
  await ksPreloadInstruments(neededInstruments());
  // Somebody may have gone to another view meanwhile.
  if (KS.playing || currentView() !== 'keys') return;
  stopOtherPlayers('keys');
  const context = getAudioContext();
  const output = new GainNode(context);
  output.connect(ksBus());
  KS.playing = true;
  KS.step = KS.start;
  playback = { output, sequence: startSequence((...due) => playNext(output, ...due)) };
  ksShowPlaying();
  frame = requestAnimationFrame(nextFrame);
}

export function ksStop(): void {
  endTake();
  if (!playback) return;
  KS.playing = false;
  // It may play again before the next frame, which would go on then, too.
  cancelAnimationFrame(frame);
  playback.sequence.stop();
  playback.output.gain.setTargetAtTime(0, getAudioContext().currentTime, STOP_GLIDE);
  playback = null;
  ksShowPlaying();
  ksDrawGrid();
}

export async function ksTogglePlay(): Promise<void> {
  if (KS.playing) {
    ksStop();
    return;
  }
  // A second press while instruments load starts nothing twice.
  starting ??= ksPlay().finally(() => {
    starting = null;
  });
  await starting;
}

/** Sounds a pitch on a part's instrument now. */
export function soundNote(part: PianoRollPart, pitch: number, seconds: number, velocity: number): void {
  const context = getAudioContext();
  instrumentOf(part).play(context, ksBus(), pitch, context.currentTime + 0.005, seconds, velocity);
}

/** Lets a pitch be heard, in the recording's own sound if there is one. */
export async function ksPreviewNote(pitch: number, part = currentPart()): Promise<void> {
  if (!part) return;
  // Only within the press may the browser begin to sound.
  getAudioContext();
  try {
    if (!isLoaded(part.inst)) await ksLoadSamples(part.inst);
  } catch {
    return;
  }
  soundNote(part, pitch, 0.35, DEFAULT_VELOCITY);
}
