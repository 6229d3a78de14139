import { publish, toolRunners } from '../../../shell';
import {
  addCaptions,
  recordVoiceover,
  resetProject,
  sampleVideo,
  vAutoCaptions,
  vRemovePauses,
  vSplitScenes,
  vTts,
} from '../operations';
import { addStartTool } from '../tables';
import { addCues } from './captions/add-captions';
import { autoCaptionsDialog } from './captions/auto-captions';
import { captionItems } from './captions/caption-items';
import { installCaptionMenu } from './captions/menu';
import { applyPauseCuts, forgetLevels, pauseRanges } from './cuts/pauses';
import { removePausesDialog } from './cuts/remove-pauses';
import { splitScenes } from './cuts/split-scenes';
import { fastPlay, frameProbe } from './frames/frame-probe';
import { scanVideo } from './frames/sample-video';
import { ttsDialog } from './voice/dialog';
import { kokoro, ttsLoad } from './voice/kokoro';
import { ttsMake } from './voice/make-speech';
import { ttsChunks } from './voice/speech-text';
import { speechForEditor, voiceFromText } from './voice/voice-from-text';
import { voiceEngines } from './voice/voices';
import { recordVoice } from './voiceover';

export function installAuto(): void {
  addCaptions.provide(addCues);
  vAutoCaptions.provide(autoCaptionsDialog);
  recordVoiceover.provide(recordVoice);
  vTts.provide(voiceFromText);
  voiceEngines.add(kokoro);
  sampleVideo.provide(scanVideo);
  vRemovePauses.provide(removePausesDialog);
  vSplitScenes.provide(splitScenes);
  installCaptionMenu();
  resetProject.extend('levels of speech', (next) => () => {
    next();
    forgetLevels();
  });
  addStartTool(
    { id: 'captions', title: 'Add captions to a video', run: () => vAutoCaptions() },
    { id: 'pauses', title: 'Cut pauses from a video', run: () => vRemovePauses() },
  );
  toolRunners.add({ id: 'tts', run: speechForEditor, link: false });
  publish('__velmoran', {
    addCaptions,
    captionItems,
    applyPauseCuts,
    pauseRanges,
    fastPlay,
    frameProbe,
    vSplitScenes,
    vRemovePauses,
    sampleVideo,
  });
  publish('__velmoranAI', { vAutoCaptions });
  publish('__velmoranVideo', { ttsMake, ttsLoad, ttsChunks, vTts, ttsDialog });
  publish('__velmoranExtra', { ttsMake });
}
