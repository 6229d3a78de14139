/** Makes a video from a description or a script, and opens it as a new project. */
import {
  type AiRefusal,
  arrive,
  Failure,
  failureCode,
  isCancel,
  isCovered,
  loadView,
  showToast,
  withoutAiNotice,
  withProgress,
} from '../../shell';
import { openDocument, releaseMedia } from '../../video/core';
import { brandMade } from '../brand-made';
import { SOUND_LOST } from '../library-sound';
import { isMissing, isRefused } from '../refusals';
import { buildTextVideo, musicFor, type TextVideo } from './build';
import { findFootage } from './footage';
import { type PlanScene, planScenes } from './plan';
import { isTall, type TextToVideoRequest } from './request';
import { captionsForPlan, type SceneTimes, silentSceneTiming } from './timing';
import { type Report, recordVoiceover, timeWordsToVoice, type VoiceTrack } from './voice';

interface MadeFromText extends TextVideo {
  title: string;
  /** The voice was wanted but couldn't be had. */
  isMute: boolean;
}

/**
 * Times and texts of the scenes, whichever way they came about. `voice` is null when they were
 * worked out for reading instead of listening.
 */
interface Spoken extends SceneTimes {
  voice: VoiceTrack | null;
}

/** On the screen a script is read as it is, not by headlines that somebody else has made of it. */
function silent(scenes: readonly PlanScene[], { script }: TextToVideoRequest): Spoken {
  // With an empty `text`, `silentSceneTiming` shows what `say` holds, so the user's own sentence
  // appears. A video from a description keeps the headlines of its plan.
  const shown = script ? scenes.map((scene) => ({ ...scene, text: '' })) : scenes;
  return { ...silentSceneTiming(shown), voice: null };
}

/**
 * A recording that fails doesn't cost the whole video: the same scenes are timed again as texts to
 * read.
 */
async function spoken(
  scenes: readonly PlanScene[],
  request: TextToVideoRequest,
  report: Report,
  signal: AbortSignal,
): Promise<Spoken> {
  if (!request.voice) return silent(scenes, request);
  try {
    return await recordVoiceover(scenes, request.voice, report, signal);
  } catch (error) {
    // A stop lands here too and has to go on up. Otherwise it would pass for a lost voice, and the
    // work would carry on in silence.
    signal.throwIfAborted();
    console.warn('[text to video] no voice', error);
    return silent(scenes, request);
  }
}

/**
 * The order is fixed by what each step needs: the plan gives the sentences, the sentences give the
 * times, and the times decide about captions and pictures. The shares given to `part` follow the
 * same order, so the bar moves forward.
 */
async function make(request: TextToVideoRequest, report: Report, signal: AbortSignal): Promise<MadeFromText> {
  // Fits a step's own share, from 0 to 1, into its piece of the bar. For the voice, from 0.08 to
  // 0.38, a share of 0.5 is reported as 0.08 + 0.3 × 0.5 = 0.23.
  const part = (from: number, to: number): Report => {
    return (share, text) => report(from + (to - from) * share, text);
  };
  report(0.02, request.script ? 'Splitting your script into scenes…' : 'Writing the script…');
  const { title, music, scenes: planned } = await planScenes(request, signal);
  const times = await spoken(planned, request, part(0.08, 0.38), signal);
  const { scenes, voice } = times;
  let captions: ReturnType<typeof captionsForPlan> = [];
  // Captions need a recording to follow. Silent scenes already carry their words as texts on the
  // screen.
  if (voice && request.caps) {
    report(0.38, 'Timing the captions to the voice…');
    const words = await withoutAiNotice(() => timeWordsToVoice(scenes, voice, request.lang, signal));
    captions = captionsForPlan(scenes, words, isTall(request));
  }
  // This takes the timed scenes, not the planned ones: `sd` says how long a clip has to be and
  // whether a scene gets a second picture.
  const files = await withoutAiNotice(() => findFootage(scenes, request, part(0.38, 0.78), signal));
  const parts = { ...times, title, files, captions, music: musicFor(request.music, music) };
  const video = await buildTextVideo(parts, request, part(0.8, 0.98), signal);
  // An empty `voice` in the request was a choice, so only a voice that was asked for and is null
  // counts as lost.
  return { ...video, title, isMute: request.voice !== '' && !voice };
}

const NO_CONNECTION = "Couldn't make the video. Check your connection and try again.";
/**
 * Looked up by failure code. A code that isn't here ends in `NO_CONNECTION`.
 */
const WORDS: Readonly<Record<string, string>> = {
  limit: 'You have made a lot of AI videos this hour. Try again in a little while.',
  pics: "Couldn't find any footage. Check your connection and try again.",
  plan: "The AI couldn't write that one. Try again or describe it a bit differently.",
};

function tellFailure(error: unknown): void {
  if (isCancel(error)) {
    showToast('Stopped.');
    return;
  }
  // "limit" is left out because the table has its own sentence for it. Other refusals bring their
  // message along.
  if (isRefused(error) && failureCode(error) !== 'limit') {
    // Mostly a notice says it by now, or the account does.
    if (isCovered()) return;
    showToast((error as AiRefusal).message, 'warn');
    return;
  }
  // `findFootage` puts a sentence for the user into `cause`, which is better than the general one.
  // `planScenes` may put an `AiRefusal` there; that is no string, so the table's "plan" is shown.
  const told = error instanceof Failure && typeof error.cause === 'string' ? error.cause : undefined;
  showToast(told ?? WORDS[failureCode(error)] ?? NO_CONNECTION, 'warn');
}

function tellReady({ title, without, isMute }: MadeFromText): void {
  const lacking =
    without > 0
      ? ` ${without} scene${without > 1 ? 's' : ''} had no picture, so the scene before stays on screen.`
      : '';
  if (isMute) {
    showToast(
      `“${title}” is ready, but the voice couldn't load this time, so its words are on the screen. Check your connection and make it again.${lacking}`,
      'warn',
    );
    return;
  }
  showToast(`“${title}” is ready. Press play, then change anything you like.${lacking}`);
}

/**
 * Says by itself how it went. Until the new video is whole, the open one is as it was. `withoutAi` takes over where the site
 * has nobody to write a script.
 */
export async function runTextToVideo(request: TextToVideoRequest, withoutAi: () => void): Promise<void> {
  try {
    await loadView('video');
    const video = await withProgress('Making your video', (dialog, signal) =>
      make(request, dialog.set, signal),
    );
    // When the project isn't opened, nothing else here takes over the media made for it, so they
    // are released before leaving.
    if (!(await openDocument(video.title, video.document))) {
      for (const media of video.document.media.values()) releaseMedia(media);
      return;
    }
    await arrive('video');
    await brandMade();
    if (video.isMusicLost) showToast(SOUND_LOST, 'warn');
    tellReady(video);
  } catch (error) {
    // Only a missing model is handed to `withoutAi`; everything else that was thrown, a stop
    // included, is told in a message.
    if (isMissing(error)) withoutAi();
    else tellFailure(error);
  }
}
