import { later, publish } from '../../../shell';
import {
  recordVoiceover,
  resetProject,
  sampleVideo,
  vAutoCaptions,
  vRemovePauses,
  vSplitScenes,
  vTts,
} from '../operations';
import { addCaptions } from './captions/add-captions';
import { captionItems } from './captions/caption-items';
import { installCaptionMenu } from './captions/menu';
import { speechThreshold } from './cuts/speech-levels';
import { mixPcm16k, timelineWords } from './listen';
import { kokoro, ttsLoad } from './voice/kokoro';
import { ttsChunks } from './voice/speech-text';
import { voiceEngines } from './voice/voices';

const automatic = later(
  () => import('./automatic'),
  ({ forgetLevels }) =>
    resetProject.extend('levels of speech', (next) => () => {
      next();
      forgetLevels();
    }),
);

/** Makes speech from a text for the audio editor. */
export const speechForEditor = automatic.fn('speechForEditor');

export function installAuto(): void {
  vAutoCaptions.provide(automatic.fn('autoCaptionsDialog'));
  recordVoiceover.provide(automatic.fn('recordVoice'));
  vTts.provide(automatic.fn('voiceFromText'));
  voiceEngines.add(kokoro);
  sampleVideo.provide(automatic.fn('scanVideo'));
  vRemovePauses.provide(automatic.fn('removePausesDialog'));
  vSplitScenes.provide(automatic.fn('splitScenes'));
  installCaptionMenu();
  publish('__velmoran', {
    addCaptions,
    captionItems,
    applyPauseCuts: automatic.fn('applyPauseCuts'),
    pauseRanges: automatic.fn('pauseRanges'),
    fastPlay: automatic.fn('fastPlay'),
    frameProbe: automatic.fn('frameProbe'),
    vSplitScenes,
    vRemovePauses,
    sampleVideo,
  });
  publish('__velmoranAI', { speechThreshold, vAutoCaptions });
  const ttsMake = automatic.fn('ttsMake');
  publish('__velmoranVideo', { ttsMake, ttsLoad, ttsChunks, vTts, ttsDialog: automatic.fn('ttsDialog') });
  publish('__velmoranExtra', { ttsMake, mixPcm16k });
  publish('__velmoranPlus', { timelineWords });
}
