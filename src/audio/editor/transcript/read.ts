/** Reads the clip's speech into words. */
import { cancelled, isCancel, showProgressModal, showToast } from '../../../shell';
import { chooseSpeechModel, chosenSpeechModel, pcm16k, speechFailureText, transcribe } from '../../dsp';
import { A } from '../state';
import { renderTranscriptPanel } from './operations';
import { ATR, keepWords } from './state';

/**
 * A choice made in the panel wins over the one that was stored.
 */
export const modelInUse = () => ATR.model || chosenSpeechModel();

export async function read(): Promise<void> {
  // Taken before the first await, because the clip can change while the speech is read. The words
  // are then kept with the channels and version they came from, and isStale can tell that A.ch has
  // moved on.
  const { ch, sr, version } = A;
  if (!ch) {
    showToast('Open or record a clip first.');
    return;
  }
  const model = modelInUse();
  chooseSpeechModel(model);
  ATR.failed = null;
  const controller = new AbortController();
  const { signal } = controller;
  const modal = showProgressModal('Reading the speech', () => controller.abort(cancelled()));
  try {
    modal.set(0.02, 'Getting the sound ready…');
    const samples = await pcm16k({ ch, sr }, signal);
    signal.throwIfAborted();
    const words = await transcribe(samples, {
      lang: ATR.lang,
      model,
      signal,
      onProg: (fraction, text) => modal.set(0.05 + 0.9 * fraction, text),
    });
    signal.throwIfAborted();
    // Words without text are dropped, and each lasts at least 0.05 s: one from 2 to 2 s ends at
    // 2.05.
    ATR.words = words.filter(({ w }) => w).map(({ w, s, e }) => ({ w, s, e: Math.max(e, s + 0.05) }));
    ATR.ch = ch;
    // Stores ATR.words, so it has to come after they are set.
    keepWords(version, true);
    ATR.sel = ATR.anchor = null;
    renderTranscriptPanel();
    if (ATR.words.length === 0) showToast('No speech found in this clip.', 'warn');
  } catch (error) {
    // Cancelling leaves the words of an earlier reading as they were.
    if (isCancel(error)) return;
    ATR.failed = { ch, reason: speechFailureText(error) };
    renderTranscriptPanel();
  } finally {
    modal.close();
  }
}
