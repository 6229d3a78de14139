/** Captions, voices and automatic cuts, which are loaded when somebody first wants them. */
import { later } from '../../../shell';
import { resetProject } from '../operations';

export const automatic = later(
  () => import('./automatic'),
  ({ forgetLevels }) =>
    resetProject.extend('levels of speech', (next) => () => {
      next();
      forgetLevels();
    }),
);

export const vAutoCaptions = automatic.fn('autoCaptionsDialog');
export const recordVoiceover = automatic.fn('recordVoice');
/** Asks for a text and adds it, spoken, at the playhead. */
export const vTts = automatic.fn('voiceFromText');
export const vRemovePauses = automatic.fn('removePausesDialog');
/** Splits a clip wherever the shot changes: the given one, the selected one, or the one at the playhead. */
export const vSplitScenes = automatic.fn('splitScenes');
/** Makes speech from a text for the audio editor. */
export const speechForEditor = automatic.fn('speechForEditor');
