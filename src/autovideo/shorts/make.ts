/** Makes a video of what stands in the maker. */
import { endVoices } from '../../audio/dsp';
import { isExplained, stockFailureText } from '../../library';
import { failureCode, isCancel, showToast, withProgress } from '../../shell';
import { emptyDocument } from '../../video/core';
import { tplApply } from '../templates/apply';
import type { VideoTemplate } from '../templates/record';
import { fitShort, loadShortFonts, textsAlone } from './fit';
import { getClips } from './get-clips';
import type { ShortsList } from './list';
import { readVoiceSettings, Seeker, type ShortsMaker } from './maker';
import { fillShortsTemplate, shortsTemplate } from './template';
import { renderVoiceover } from './voiceover';

/**
 * What gather hands over once everything is ready to be applied.
 */
interface Material {
  template: VideoTemplate;
  files: File[];
  /** It was wanted, and couldn't be had. */
  isVoiceMissing: boolean;
}

/** Clips, the voice, and texts that go by it. */
function gather(maker: ShortsMaker): Promise<Material> {
  const { format, state } = maker;
  // A copy, because the voice and its times are added to it further down.
  const list: ShortsList = { ...maker.list };
  return withProgress(`Making “${format.name}”`, async ({ set: report }, signal) => {
    const seeker = new Seeker(maker, { signal });
    // "noclips" alone says little. If the seeker kept a failure that can be explained to the user,
    // that one is thrown in its place; other errors pass unchanged.
    const files = await getClips(state.rows, seeker.find, report, signal).catch((error: unknown) => {
      throw failureCode(error) === 'noclips' && isExplained(seeker.failure) ? seeker.failure : error;
    });
    const { on, voice, speed } = readVoiceSettings();
    let isVoiceMissing = false;
    if (on) {
      try {
        const { file, ...times } = await renderVoiceover(format, list, voice, Number(speed), report, signal);
        // The times that come with the voice go into the list before the template is filled, so
        // that texts and sounds follow what is said.
        Object.assign(list, times, { voice: file });
      } catch (error) {
        // A cancel has to end the whole making. Any other failure costs only the voice, and the
        // short goes on without it.
        signal.throwIfAborted();
        console.warn('[shorts] no voice', error);
        isVoiceMissing = true;
      } finally {
        // Runs after success, failure and cancel alike.
        endVoices();
      }
    }
    const filled = fillShortsTemplate(shortsTemplate(format, state.lk), list);
    // The fonts are awaited before fitShort gets the texts.
    await loadShortFonts(textsAlone(emptyDocument(), filled.texts));
    // Without a voice the spread adds nothing, so the template has no voice field instead of an
    // undefined one.
    const template = { ...filled, texts: fitShort(filled.texts), ...(list.voice && { voice: list.voice }) };
    return { template, files, isVoiceMissing };
  });
}

const NO_VOICE =
  "Your short is ready, but the voice couldn't load this time, so it has no voiceover. Check your connection and make it again.";

/** `back` brings the maker back when nothing comes of it. The user reads why after that: a dialog that opens takes messages away. */
export async function makeShort(maker: ShortsMaker, back: () => void): Promise<void> {
  let material: Material;
  try {
    // Only gathering is caught here. What tplApply throws goes on to the caller, though it gets
    // `back` too.
    material = await gather(maker);
  } catch (error) {
    back();
    tellFailure(error);
    return;
  }
  const { template, files, isVoiceMissing } = material;
  // Undefined without a voice, and then tplApply gets no `ready` at all.
  const ready = template.voice && `“${template.name}” is ready with a voiceover. Press play to hear it.`;
  const isMade = await tplApply(template, files, { back, ...(ready && { ready }) });
  // Says that the short is ready, so it waits until the template really was applied.
  if (isMade && isVoiceMissing) showToast(NO_VOICE, 'warn');
}

/**
 * The order matters: a cancel is no failure and gets a plain note, then the explained reasons,
 * then missing clips. Only what is left is logged as unexpected.
 */
function tellFailure(error: unknown): void {
  if (isCancel(error)) {
    showToast('Cancelled.');
    return;
  }
  if (isExplained(error)) showToast(stockFailureText(error), 'warn');
  else if (failureCode(error) === 'noclips') {
    showToast("Couldn't get any clips. Add your own, or check your connection.", 'warn');
  } else {
    console.error('[shorts]', error);
    showToast("Couldn't make the video. Check your connection and try again.", 'warn');
  }
}
