/** Sound that was made elsewhere (a mix, a beat, speech) becomes the editor's clip. */
import { confirmDialog, go, loadView, operation } from '../../shell';
import type { PlanarAudio } from '../dsp';
import { scheduleSave, setAudio } from './operations';
import { A } from './state';

/**
 * Whether the clip that is open may go; `question` says what comes in its place. Whoever keeps the clip elsewhere
 * extends this and answers without asking.
 */
export const mayReplaceClip = operation('mayReplaceClip', async (question: string): Promise<boolean> => {
  if (A.len === 0 || A.isExample) return true;
  const text = `${question} The clip that is open there now is replaced.`;
  return confirmDialog('Replace the clip in the editor?', text, 'Replace');
});

/**
 * Opens sound as a new clip that is saved nowhere else yet, and shows it; answers whether it is open now. The question
 * comes first: sound that takes a while is given as a function, which runs only after a yes. `null` ends it.
 */
export async function openInEditor(
  sound: PlanarAudio | (() => Promise<PlanarAudio | null>),
  name: string,
  question: string,
): Promise<boolean> {
  await loadView('audio');
  if (!(await mayReplaceClip(question))) return false;
  const made = typeof sound === 'function' ? await sound() : sound;
  if (!made) return false;
  setAudio(made.ch, made.sr, name, { credits: made.credits });
  A.dirty = true;
  scheduleSave();
  go('audio');
  return true;
}
