/** Songs taken apart: into four stems, or the vocals and the rest. */
import { buffersOf, failureCode, isCancel, setBusyTitle, yieldToEventLoop } from '../../../shell';
import { toStereo } from '../basics/channels';
import { resample } from '../process/speed';
import type { Channels } from '../types';
import { inBackground } from '../work/background';
import { copyChannels } from '../work/copy-samples';
import { withLength } from './denoise';
import type { CleanMode } from './vocal-clean-up';
import type { GapMode, Trimmed } from './vocal-gaps';
import { VOCAL_RATE } from './vocal-masks';
import { models } from './worker';

type Progress = (fraction: number) => void;
type Pair = [Float32Array<ArrayBuffer>, Float32Array<ArrayBuffer>];

/** In the order in which they are listed everywhere. */
export const STEM_LABELS = {
  vocals: 'Vocals',
  drums: 'Drums',
  bass: 'Bass',
  other: 'Other instruments',
} as const;

export type StemId = keyof typeof STEM_LABELS;
/** Two channels each, with the rate and length of the song. */
export type Stems = Record<StemId, Channels>;

export type Quality = 'fast' | 'best';

export interface Separated {
  vocals: Channels;
  inst: Channels;
  /** What the user should know of how it was done. */
  note: string;
  drums?: Channels;
  bass?: Channels;
  other?: Channels;
}

/**
 * Fits a step's 0 to 1 into its share of the whole, and can be nested. Half of the vocal search is
 * 0.25 + 0.7 * 0.5 = 0.6 of the vocal model's share; where that share is 0.45, the user sees 0.27.
 */
const part = (progress: Progress, from: number, span: number) => (fraction: number) =>
  progress(from + span * fraction);

/** One channel counts as left and right. */
const stereo = (ch: Channels): Channels => (ch.length === 1 ? [ch[0]!, ch[0]!] : toStereo(ch));

/** Copies at the models' rate, to be given away. */
async function forModel(ch: Channels, sr: number): Promise<Pair> {
  // Whoever calls this transfers the buffers to the worker, which empties them on this side. The
  // song itself is needed again afterwards, for the rest without vocals or for a second try.
  return (await copyChannels(await resample(stereo(ch), sr, VOCAL_RATE))) as Pair;
}

/**
 * The way to the models' rate and back can miss the length by a sample. Cut or filled up with
 * zeros, the sound fits the song again, as mix needs it to.
 */
async function fromModel(made: Channels, sr: number, length: number): Promise<Channels> {
  return withLength(await resample(made, VOCAL_RATE, sr), length);
}

/** A sum of sounds, each with its factor. */
export async function mixSounds(
  ...parts: readonly (readonly [ch: Channels, gain: number])[]
): Promise<Channels> {
  const given = [];
  // Copies go to the worker, because callers keep using what they pass in: aiVocals returns the
  // very vocals it has just subtracted.
  for (const [ch, gain] of parts) given.push({ ch: await copyChannels(ch), gain });
  return models.run('mix', given, { transfer: given.flatMap(({ ch }) => buffersOf(ch)) });
}

/**
 * Loading takes the first 0.3 of the progress and splitting the rest. The stems then come back to
 * the song's rate and length one after another.
 */
export async function separateStems(
  channels: Channels,
  sr: number,
  progress: Progress = () => {},
  signal?: AbortSignal,
): Promise<Stems> {
  setBusyTitle('Downloading the stems model (one time, about 170 MB)');
  let gpu: boolean;
  try {
    gpu = await models.run('loadStems', null, { onProgress: part(progress, 0, 0.3), signal });
  } catch (error) {
    // A cancel goes on unchanged, so that callers can tell it from a failure; everything else gets
    // one message, with the true error as its cause.
    if (isCancel(error)) throw error;
    throw new Error("couldn't load the stems model. Check your connection.", { cause: error });
  }
  // Each try prepares the sound anew, since the buffers of the first one went to the worker and
  // are empty here.
  const split = async (onProcessor: boolean) => {
    const ch = await forModel(channels, sr);
    const options = { onProgress: part(progress, 0.3, 0.7), signal, transfer: buffersOf(ch) };
    return models.run('splitStems', { ch, onProcessor }, options);
  };
  setBusyTitle(
    gpu
      ? 'Splitting into stems'
      : 'Splitting into stems (this computer has no graphics acceleration, so this is slow)',
  );
  let made = await split(false);
  // Null means that the graphics card gave broken sound, so the same song goes through the
  // processor once more.
  if (!made) {
    setBusyTitle('Splitting into stems (using the processor)');
    made = await split(true);
  }
  if (!made) throw new Error('the stems model gave no sound');
  const length = channels[0]?.length ?? 0;
  const stems: Partial<Stems> = {};
  for (const id of Object.keys(STEM_LABELS) as StemId[]) stems[id] = await fromModel(made[id], sr, length);
  return stems as Stems;
}

export function voxLoad(progress?: Progress, signal?: AbortSignal): Promise<void> {
  return models.run('loadVocals', null, { onProgress: progress, signal });
}

interface VocalOptions {
  label?: string;
  signal?: AbortSignal;
}

/** The vocals by the model that needs a graphics card; fails with "nogpu" without one. */
async function vocalsByModel(
  channels: Channels,
  sr: number,
  progress: Progress,
  { label = 'Separating the vocals', signal }: VocalOptions,
): Promise<Channels> {
  setBusyTitle('Downloading the vocal model (one time, about 220 MB)');
  // Loading fills the progress up to 0.25 and the search up to 0.95, which leaves a little for
  // bringing the vocals back to the song's rate.
  await voxLoad(part(progress, 0, 0.25), signal);
  setBusyTitle(label);
  // A turn of the event loop, so that the new title can show before the sound is prepared.
  await yieldToEventLoop();
  const given = await forModel(channels, sr);
  const options = { onProgress: part(progress, 0.25, 0.7), signal, transfer: buffersOf(given) };
  const found = await models.run('findVocals', given, options);
  return fromModel(found, sr, channels[0]?.length ?? 0);
}

/**
 * The rest is the song less the vocals, so the two add up to the song again but for rounding. Both
 * have two channels, even for a song with one.
 */
export async function aiVocals(
  channels: Channels,
  sr: number,
  progress: Progress = () => {},
  options: VocalOptions = {},
): Promise<{ vocals: Channels; inst: Channels }> {
  const vocals = await vocalsByModel(channels, sr, progress, options);
  return { vocals, inst: await mixSounds([stereo(channels), 1], [vocals, -1]) };
}

const NO_GPU = 'This computer has no graphics acceleration, so a slower model was used';

/**
 * One of the two sounds is there at least, or runBoth has thrown. Callers rely on this when they
 * take the stems unasked because vocalModel is null.
 */
interface BothModels {
  vocalModel: Channels | null;
  stems: Stems | null;
  note: string;
}

/** Runs the vocal model, and the stem model when that is wanted or has to step in. */
async function runBoth(
  channels: Channels,
  sr: number,
  wanted: { both: boolean; needStems?: boolean },
  /** Where the vocal model's progress ends, and where all does. */
  [first, end]: readonly [number, number],
  progress: Progress,
  signal?: AbortSignal,
): Promise<BothModels> {
  let vocalModel: Channels | null = null;
  let note = '';
  try {
    vocalModel = await vocalsByModel(channels, sr, part(progress, 0, first), { signal });
  } catch (error) {
    // Without this, a cancelled run would go on to load and run the stem model.
    if (isCancel(error)) throw error;
    // Other failures of the vocal model also lead to the stem model, but leave the note empty.
    if (failureCode(error) === 'nogpu') note = NO_GPU;
  }
  let stems: Stems | null = null;
  if (!vocalModel || wanted.both) {
    // When the vocal model failed, the stem model gets the whole stretch of progress from 0, so
    // the bar may step back. With ends of 0.4 and 0.75 it runs from 0 to 0.75 instead of from 0.4.
    const from = vocalModel ? first : 0;
    try {
      stems = await separateStems(channels, sr, part(progress, from, end - from), signal);
    } catch (error) {
      // The stems may fail quietly only when there are vocals already and nobody asked for the
      // stems themselves; the result is then the vocal model's alone.
      if (isCancel(error) || !vocalModel || wanted.needStems) throw error;
    }
  }
  return { vocalModel, stems, note };
}

export async function separateVocals(
  channels: Channels,
  sr: number,
  quality: Quality = 'best',
  progress: Progress = () => {},
  withStems = false,
  signal?: AbortSignal,
): Promise<Separated> {
  // Stems can be wanted for their own sake, so even "fast" runs both models then.
  const both = quality === 'best' || withStems;
  const wanted = { both, needStems: withStems };
  const { vocalModel, stems, note } = await runBoth(
    channels,
    sr,
    wanted,
    [both ? 0.45 : 1, 1],
    progress,
    signal,
  );
  const song = stereo(channels);
  const vocals =
    vocalModel && stems
      ? await mixSounds([vocalModel, 0.6], [stems.vocals, 0.4])
      : (vocalModel ?? stems!.vocals);
  const inst = await mixSounds([song, 1], [vocals, -1]);
  // Where stems are wanted, runBoth gives them or throws, so this shorter answer goes to those who
  // didn't ask for them.
  if (!withStems || !stems) return { vocals, inst, note };
  const { bass, drums } = stems;
  // The model's own "other" isn't used. As what remains, it makes the four parts add up to the
  // song: with 0.9 in the song, 0.3 in the vocals, 0.2 in the drums and 0.1 in the bass, 0.3 is
  // left.
  return { vocals, inst, note, drums, bass, other: await mixSounds([inst, 1], [drums, -1], [bass, -1]) };
}

/** What the two models heard, apart from each other. */
export interface VocalModelRun {
  /** The song in two channels. */
  x: Channels;
  /**
   * The vocal model's vocals, or the stem model's where that stepped in; vd is null then.
   */
  vr: Channels;
  /** The second model's vocals, when both ran. */
  vd: Channels | null;
  note: string;
}

export async function runVocalModels(
  channels: Channels,
  sr: number,
  quality: Quality,
  progress: Progress = () => {},
  signal?: AbortSignal,
): Promise<VocalModelRun> {
  const both = quality === 'best';
  // The models end at 0.75 of the progress, because isolateVocals gives the stretch after it to
  // the clean-up.
  const ends = [both ? 0.4 : 0.75, 0.75] as const;
  const { vocalModel, stems, note } = await runBoth(channels, sr, { both }, ends, progress, signal);
  const x = stereo(channels);
  if (!vocalModel) return { x, vr: stems!.vocals, vd: null, note };
  return { x, vr: vocalModel, vd: stems?.vocals ?? null, note };
}

export interface Isolation {
  quality?: Quality;
  /** How much of the music that is left goes; "off" leaves the vocals as the models made them. */
  clean?: CleanMode | 'off';
  /** What happens to parts where nobody sings. */
  gaps?: GapMode;
}

/** The voice alone. */
export async function isolateVocals(
  channels: Channels,
  sr: number,
  { quality = 'best', clean = 'strong', gaps = 'keep' }: Isolation = {},
  progress: Progress = () => {},
  signal?: AbortSignal,
): Promise<Pick<Trimmed, 'removed' | 'kept'> & { vocals: Channels; note: string }> {
  const { x, vr, vd, note } = await runVocalModels(channels, sr, quality, progress, signal);
  let vocals: Channels;
  let trimmed: Pick<Trimmed, 'removed' | 'kept'> = { removed: 0 };
  // With nothing to clean or cut, the worker's clean-up is skipped and removed stays 0.
  if (clean === 'off' && gaps === 'keep') {
    vocals = vd ? await mixSounds([vr, 0.6], [vd, 0.4]) : vr;
  } else {
    // These buffers are given away. For a song with one channel, x holds the caller's own samples
    // twice, so sending it without a copy would empty the caller's sound.
    const sounds = {
      song: await copyChannels(x),
      vocals: await copyChannels(vr),
      stem: vd && (await copyChannels(vd)),
    };
    const transfer = buffersOf([...sounds.song, ...sounds.vocals, ...(sounds.stem ?? [])]);
    const options = { onProgress: part(progress, 0.75, 0.23), signal, transfer };
    const { ch, ...cut } = await models.run('cleanVocals', { ...sounds, rate: sr, clean, gaps }, options);
    vocals = ch;
    trimmed = cut;
  }
  // The models work in stereo; a song with one channel gets a voice with one channel back.
  if (channels.length === 1) vocals = await toMono(vocals);
  return { vocals, ...trimmed, note };
}

/** The mean of two channels. */
export async function toMono(ch: Channels): Promise<Channels> {
  return [await inBackground('mixToMono', [ch])];
}
