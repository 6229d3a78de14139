/** Looks at and listens to a whole video, once. */
import { speechFailureText, transcribe } from '../../audio/dsp';
import { clamp, fmtPercent, freeMemory, isCancel, type ProgressModal } from '../../shell';
import { frameLevels, type MediaRecord, mixPcm16k, onlyMedia, sampleVideo } from '../../video/core';
import { sampleFaceCentres } from '../../video/tools';
import { listeningModel } from '../listening';
import { CK } from './state';
import type { ClipAnalysis } from './types';

type Progress = Pick<ProgressModal, 'set'>;

const SPEECH_RATE = 16_000;
const LEVELS = 10;
const SILENCE = -100;

/** The sound in one channel; none for a silent film, or where it can't be read. */
export async function hearAll(
  media: MediaRecord,
  signal: AbortSignal,
  onProgress?: (fraction: number) => void,
): Promise<Float32Array | null> {
  if (!media.hasAudio) return null;
  try {
    return await mixPcm16k(false, { project: onlyMedia(media), signal, onProgress });
  } catch (error) {
    signal.throwIfAborted();
    if (isCancel(error)) throw error;
    return null;
  }
}

export interface Known {
  /** What is said may be known already. */
  words?: ClipAnalysis['words'];
  /** Called when only the speech is left to be read, which takes longest. */
  onLooked?(an: ClipAnalysis): unknown;
}

/** Fails with "cancel" when it is stopped. */
export async function ckAnalyse(
  media: MediaRecord,
  progress: Progress,
  signal: AbortSignal,
  { words = null, onLooked }: Known = {},
): Promise<ClipAnalysis> {
  const { duration: dur, width: w, height: h } = media;
  const { speech, reframe } = CK.opts;
  const willListen = speech && !words && media.hasAudio;
  const hearing = 'Listening…';
  progress.set(0.02, hearing);
  const sound = await hearAll(media, signal, (fraction) => progress.set(0.02 + 0.06 * fraction, hearing));
  const db = new Float32Array(Math.ceil(dur * LEVELS)).fill(SILENCE);
  if (sound) db.set(frameLevels([sound], SPEECH_RATE, LEVELS).subarray(0, db.length));

  const isCancelled = () => signal.aborted;
  const watched = willListen ? 0.5 : 0.9;
  const watchingSince = performance.now();
  const watch = (fraction: number) => progress.set(0.08 + fraction * watched, 'Watching…');
  const rate = clamp(500 / dur, 0.5, 2);
  const S = await sampleVideo(media, 0, Math.max(0, dur - 0.05), rate, watch, isCancelled);
  const an: ClipAnalysis = {
    dur,
    rate: LEVELS,
    w,
    h,
    db,
    S,
    cuts: S.cuts.filter((t) => t < dur - 0.3),
    words,
    speechTried: words !== null,
    timing: { video: secondsSince(watchingSince), samples: S.t.length },
  };
  if (reframe === 'auto') await followFaces(an, media, progress, signal);
  signal.throwIfAborted();
  if (willListen && sound) {
    onLooked?.(an);
    await readClipSpeech(an, sound, progress, signal, 0.6);
  }
  if (sound) freeMemory(sound);
  return an;
}

/** Adds where the largest face is. Without it, the frame follows skin and movement. */
export async function followFaces(
  an: ClipAnalysis,
  media: MediaRecord,
  progress: Progress,
  signal: AbortSignal,
): Promise<void> {
  // In hours of video it looks thousands of times.
  const looks = media.duration * clamp(300 / media.duration, 0.5, 2);
  let done = 0;
  const tell = () => progress.set(0.6, `Finding faces… ${fmtPercent(Math.min(1, done++ / looks))}`);
  tell();
  await sampleFaceCentres(media, an, { set: tell }, () => signal.aborted).catch(() => {});
  signal.throwIfAborted();
}

const secondsSince = (began: number) => (performance.now() - began) / 1000;

/** Adds the words to an analysis; `from` is the progress at which it begins. */
export async function readClipSpeech(
  an: ClipAnalysis,
  sound: Float32Array,
  progress: Progress,
  signal: AbortSignal,
  from: number,
): Promise<void> {
  an.speechTried = true;
  const model = listeningModel();
  const began = performance.now();
  const where = model === 'cloud' ? 'in the cloud' : 'on this device';
  progress.set(from, `Reading the speech… (${where})`);
  try {
    const onProg = (fraction: number, text: string) =>
      progress.set(from + (1 - from) * 0.9 * fraction, `${text} (${where})`);
    const words = await transcribe(sound, { model, signal, onProg });
    an.words = words.length > 0 ? words : null;
    if (words.length === 0) an.unheard = 'No speech was found.';
  } catch (error) {
    signal.throwIfAborted();
    if (isCancel(error)) throw error;
    console.warn('[clips] no speech', error);
    an.words = null;
    an.unheard = speechFailureText(error);
  }
  signal.throwIfAborted();
  an.timing.speech = secondsSince(began);
}
