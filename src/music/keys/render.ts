/** The song as sound, for files and for the other editors. */
import { copyChannels, type NamedAudio } from '../../audio/dsp';
import { isCancel, showFailure, showToast, withBusy, yieldToEventLoop } from '../../shell';
import { amplify, exportGain, LOOP_RATE, type LoopPlan, renderLoop } from '../render-loop';
import { ksPreloadInstruments } from './instruments/samples';
import { songTitle } from './midi/files';
import { playBeat } from './operations';
import { ksPlayStep, neededInstruments, type PlayStep, playPartStep } from './playback';
import { KS, ksStepSeconds, STEPS_PER_BAR, songSteps } from './state';

function render(
  playStep: PlayStep,
  { repeats = 1, ...options }: { repeats?: number } & Pick<LoopPlan, 'compressed' | 'progress' | 'signal'>,
): Promise<Float32Array<ArrayBuffer>[]> {
  const step = ksStepSeconds();
  const steps = songSteps();
  return renderLoop({
    ...options,
    bars: KS.bars * repeats,
    barLength: STEPS_PER_BAR * step,
    playBar(destination, bar, time) {
      for (let i = 0; i < STEPS_PER_BAR; i++) {
        playStep(destination.context, destination, (bar * STEPS_PER_BAR + i) % steps, time + i * step);
      }
    },
  });
}

/** The song as often as it is wanted, in two channels of 48,000 samples a second; it goes round without a seam. */
export async function ksRenderOffline(
  repeats = 1,
  progress?: (fraction: number) => void,
  signal?: AbortSignal,
): Promise<Float32Array<ArrayBuffer>[]> {
  await ksPreloadInstruments(neededInstruments());
  const ch = await render(ksPlayStep, { repeats, progress, signal });
  await amplify(ch, await exportGain([ch]));
  return ch;
}

/** The song for whoever takes it next; `null` when there is none, which the user then knows. */
export async function rollSound(): Promise<NamedAudio | null> {
  if (KS.parts.every(({ notes }) => notes.length === 0)) {
    showToast('Add some notes first.');
    return null;
  }
  try {
    const ch = await withBusy(
      'Rendering the music',
      async ({ progress }, signal) => {
        await yieldToEventLoop();
        return ksRenderOffline(1, progress, signal);
      },
      { cancellable: true },
    );
    return { ch, sr: LOOP_RATE, name: songTitle() };
  } catch (error) {
    if (!isCancel(error)) showFailure(error, 'Could not render the music.');
    return null;
  }
}

export interface Stem {
  name: string;
  ch: readonly Float32Array[];
}

/**
 * Every part with notes by itself, muted or not, and the beat when it plays along. Together they are the song: one
 * gain for all keeps them and their sum from clipping.
 */
export async function renderStems(
  progress?: (fraction: number) => void,
  signal?: AbortSignal,
): Promise<Stem[]> {
  const parts = KS.parts.filter(({ notes }) => notes.length > 0);
  await ksPreloadInstruments(parts.map(({ inst }) => inst));
  const voices: { name: string; playStep: PlayStep }[] = parts.map((part) => ({
    name: part.name,
    playStep: (...at) => playPartStep(part, ...at),
  }));
  if (KS.withBeat && playBeat.provided) voices.push({ name: 'Beat', playStep: playBeat });
  const stems: Stem[] = [];
  let sum: Float32Array[] = [];
  for (const [i, { name, playStep }] of voices.entries()) {
    const ch = await render(playStep, {
      compressed: false,
      progress: (fraction) => progress?.((i + fraction) / voices.length),
      signal,
    });
    stems.push({ name, ch });
    if (i === 0) sum = await copyChannels(ch);
    else await add(sum, ch);
  }
  const gain = await exportGain([sum, ...stems.map(({ ch }) => ch)]);
  for (const { ch } of stems) await amplify(ch, gain);
  return stems;
}

async function add(sum: readonly Float32Array[], ch: readonly Float32Array[]): Promise<void> {
  for (const [c, channel] of sum.entries()) {
    await yieldToEventLoop();
    const added = ch[c]!;
    for (let i = 0; i < channel.length; i++) channel[i]! += added[i]!;
  }
}
