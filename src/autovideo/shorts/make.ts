/** Makes a video of what stands in the maker. */
import { endVoices } from '../../audio/dsp';
import { stockFailureText } from '../../library';
import { failureCode, isCancel, showToast, withProgress } from '../../shell';
import { emptyDocument } from '../../video/core';
import { tplApply } from '../templates/apply';
import { fitShort, loadShortFonts, textsAlone } from './fit';
import { getClips } from './get-clips';
import type { ShortsList } from './list';
import { readVoiceSettings, Seeker, type ShortsMaker } from './maker';
import { fillShortsTemplate, shortsTemplate } from './template';
import { renderVoiceover } from './voiceover';

interface Material {
  list: ShortsList;
  files: File[];
  /** It was wanted, and couldn't be had. */
  isVoiceMissing: boolean;
}

/** Clips and the voice. */
function gather(maker: ShortsMaker): Promise<Material> {
  const { format, state } = maker;
  const list = { ...maker.list };
  return withProgress(`Making “${format.name}”`, async ({ set: report }, signal) => {
    const seeker = new Seeker(maker);
    const files = await getClips(state.rows, seeker.find, report, signal).catch((error: unknown) => {
      const isElsewhere = ['site', 'setup'].includes(failureCode(seeker.failure));
      throw failureCode(error) === 'noclips' && isElsewhere ? seeker.failure : error;
    });
    const { on, voice, speed } = readVoiceSettings();
    let isVoiceMissing = false;
    if (on) {
      try {
        const { file, ...times } = await renderVoiceover(format, list, voice, Number(speed), report, signal);
        Object.assign(list, times, { voice: file });
      } catch (error) {
        signal.throwIfAborted();
        console.warn('[shorts] no voice', error);
        isVoiceMissing = true;
      } finally {
        endVoices();
      }
    }
    return { list, files, isVoiceMissing };
  });
}

const NO_VOICE =
  "Your short is ready, but the voice couldn't load this time, so it has no voiceover. Check your connection and make it again.";

/** Answers whether the video is open. If not, the user knows why. */
export async function makeShort(maker: ShortsMaker): Promise<boolean> {
  const { format, state } = maker;
  try {
    const { list, files, isVoiceMissing } = await gather(maker);
    const filled = fillShortsTemplate(shortsTemplate(format, state.lk), list);
    await loadShortFonts(textsAlone(emptyDocument(), filled.texts));
    const { voice } = list;
    const template = { ...filled, texts: fitShort(filled.texts), ...(voice && { voice }) };
    const ready = voice && `“${format.name}” is ready with a voiceover. Press play to hear it.`;
    const isMade = await tplApply(template, files, ready ? { ready } : {});
    if (isMade && isVoiceMissing) showToast(NO_VOICE, 'warn');
    return isMade;
  } catch (error) {
    if (isCancel(error)) showToast('Cancelled.');
    else if (['site', 'setup'].includes(failureCode(error))) showToast(stockFailureText(error), 'warn');
    else if (failureCode(error) === 'noclips') {
      showToast("Couldn't get any clips. Add your own, or check your connection.", 'warn');
    } else {
      console.error('[shorts]', error);
      showToast("Couldn't make the video. Check your connection and try again.", 'warn');
    }
    return false;
  }
}
