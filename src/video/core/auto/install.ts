/*
 * Wires the automatic features into the rest of the program in one call: a voice engine is
 * registered, sampleVideo gets its implementation, the caption menu is installed and functions are
 * published under five names. Whatever comes from automatic.fn belongs to a module that is
 * imported dynamically, while the functions imported directly above are part of this one's own
 * loading.
 */
import { publish } from '../../../shell';
import { sampleVideo } from '../operations';
import { addCaptions } from './captions/add-captions';
import { captionItems } from './captions/caption-items';
import { installCaptionMenu } from './captions/menu';
import { speechThreshold } from './cuts/speech-levels';
import { automatic, vAutoCaptions, vRemovePauses, vSplitScenes, vTts } from './later';
import { mixPcm16k, timelineWords } from './listen';
import { kokoro, ttsLoad } from './voice/kokoro';
import { ttsChunks } from './voice/speech-text';
import { voiceEngines } from './voice/voices';

export function installAuto(): void {
  voiceEngines.add(kokoro);
  sampleVideo.provide(automatic.fn('scanVideo'));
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
  // One wrapper serves both names below, so they share the same function.
  const ttsMake = automatic.fn('ttsMake');
  publish('__velmoranVideo', { ttsMake, ttsLoad, ttsChunks, vTts, ttsDialog: automatic.fn('ttsDialog') });
  publish('__velmoranExtra', { ttsMake, mixPcm16k });
  publish('__velmoranPlus', { timelineWords });
}
