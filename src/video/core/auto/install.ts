import { publish } from '../../../shell';
import {
  addCaptions,
  recordVoiceover,
  resetProject,
  sampleVideo,
  vRemovePauses,
  vSplitScenes,
} from '../operations';
import { addStartTool } from '../tables';
import { addCues } from './captions/add-captions';
import { captionItems } from './captions/caption-items';
import { installCaptionMenu } from './captions/menu';
import { applyPauseCuts, forgetLevels, pauseRanges } from './cuts/pauses';
import { removePausesDialog } from './cuts/remove-pauses';
import { splitScenes } from './cuts/split-scenes';
import { fastPlay, frameProbe } from './pictures/frame-probe';
import { scanVideo } from './pictures/sample-video';
import { recordVoice } from './voiceover';

export function installAuto(): void {
  addCaptions.provide(addCues);
  recordVoiceover.provide(recordVoice);
  sampleVideo.provide(scanVideo);
  vRemovePauses.provide(removePausesDialog);
  vSplitScenes.provide(splitScenes);
  installCaptionMenu();
  resetProject.extend('levels of speech', (next) => () => {
    next();
    forgetLevels();
  });
  addStartTool({ id: 'pauses', title: 'Cut pauses from a video', run: () => vRemovePauses() });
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
}
