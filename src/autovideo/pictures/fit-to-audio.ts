/** Fit to audio as a command, and the hint that offers it when files have come in. */
import { formatTime, isCovered, showToast } from '../../shell';
import { editMainTrack, hintSoon, itemDur, mainTrackEnd, UNDO_ACTION, VX, vPause } from '../../video/core';
import { applyFit, type FitPlan, fitPlan, ownClips } from './fit';

const NOTHING_TO_DO = {
  noaudio: 'Add a song or other audio first, then the video can follow its length.',
  novisual: 'Add a picture or a video clip first.',
  same: 'The video is already as long as the audio.',
} as const;

export const audioLength = ({ target }: Pick<FitPlan, 'target'>) => formatTime(Math.round(target), 0);

/** Only pictures lie on the main track, so they have the whole time. */
const isSlideshow = ({ imgs }: FitPlan) => imgs === ownClips(VX).length;

function told(plan: FitPlan & { ok: true }): string {
  const time = audioLength(plan);
  const isOne = plan.imgs === 1;
  switch (plan.mode) {
    case 'trim':
      return `Video cut to the length of the audio (${time})`;
    case 'loop':
      return `Clips repeated to fill the audio (${time})`;
    case 'stretch':
      return isSlideshow(plan)
        ? `${isOne ? 'The picture now lasts' : 'The pictures now share'} the whole audio (${time})`
        : `${isOne ? 'The picture fills' : 'The pictures fill'} the rest of the audio (${time})`;
  }
}

export function fitToAudio(): void {
  const plan = fitPlan();
  if (!plan.ok) {
    showToast(NOTHING_TO_DO[plan.why]);
    return;
  }
  vPause();
  editMainTrack(() => applyFit(plan), { sounds: 'stay' });
  showToast(told(plan), '', UNDO_ACTION);
}

/** As long as photos last when they are added. */
const NEW_PHOTO = 4;
/** A shorter difference bothers nobody. */
const NOTICED = 1;
const REST_MS = 20_000;
/** What the import itself has to say can be read first. */
const TOLD_MS = 300;
const OFFERED_MS = 700;

let lastOffer = Number.NEGATIVE_INFINITY;

/** After an import: untouched photos share a new song at once, everything else is only offered. */
export function fitHint(): void {
  const plan = fitPlan();
  if (!plan.ok) return;
  const missing = plan.target - mainTrackEnd();
  const isUntouched = ownClips(VX).every((clip) => Math.abs(itemDur(clip) - NEW_PHOTO) < 0.01);
  // A short sound on a photo, a click say, must not make that a flash.
  if (plan.mode === 'stretch' && isSlideshow(plan) && isUntouched && missing > 0) {
    editMainTrack(() => applyFit(plan), { sounds: 'stay' });
    const text = `${plan.imgs === 1 ? 'The picture lasts' : 'The pictures share'} the whole song (${audioLength(plan)})`;
    hintSoon(() => showToast(text, '', UNDO_ACTION), TOLD_MS);
    return;
  }
  if (Math.abs(missing) >= NOTICED) hintSoon(offerFit, OFFERED_MS);
}

function offerFit(): void {
  // A tool that came with the files may have opened its dialog since.
  const plan = fitPlan();
  if (!plan.ok || isCovered() || performance.now() - lastOffer < REST_MS) return;
  lastOffer = performance.now();
  const isLonger = mainTrackEnd() > plan.target;
  showToast(isLonger ? 'The video is longer than the audio.' : 'The video ends before the audio does.', 'tip', {
    label: plan.mode === 'trim' ? 'Cut it to the audio' : 'Fit to the audio',
    fn: fitToAudio,
  });
}
