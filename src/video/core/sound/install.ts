import { publish } from '../../../shell';
import {
  audioPlan,
  clipAudioPlan,
  duckEnvelope,
  duckGain,
  ensureBeats,
  hasEqOrComp,
  loadPeaks,
  renderClipSound,
  resetProject,
  scheduleSound,
  vMixAudio,
  volumeDragStart,
  volumeLineSvg,
} from '../operations';
import { previewLayers } from '../tables';
import { findBeats, knowBeats, vBeatPulse, vBeats, vFitToBeat } from './beats';
import { duckingOf, forgetLevels, speechActivity } from './duck';
import { MTR, updateMeter } from './meter';
import { mixProject } from './mix';
import { findPeaks } from './peaks';
import { planClips, planSounds } from './plans';
import { clipSound, forgetSounds } from './render-clip';
import { startSound } from './schedule';
import { addSoundSections } from './sections';
import { eqOrComp, eqProcess } from './shape';
import { drawVolumeLine, startVolumeDrag } from './volume-line';

export function installSound(): void {
  renderClipSound.provide(clipSound);
  clipAudioPlan.provide(planClips);
  audioPlan.provide(planSounds);
  scheduleSound.provide(startSound);
  duckEnvelope.provide(speechActivity);
  duckGain.provide(duckingOf);
  vMixAudio.provide(mixProject);
  hasEqOrComp.provide(eqOrComp);
  volumeLineSvg.provide(drawVolumeLine);
  volumeDragStart.provide(startVolumeDrag);
  ensureBeats.provide(knowBeats);
  loadPeaks.provide((media) => void findPeaks(media));
  resetProject.extend('clip sounds', (next) => () => {
    next();
    forgetSounds();
    forgetLevels();
  });
  previewLayers.add({ id: 'meter', draw: ({ playing }) => updateMeter(playing) });
  addSoundSections();
  publish('__velmoran', {
    vMixAudio,
    duckEnvelope,
    audioPlan,
    clipAudioPlan,
    eqProcess,
    findBeats,
    vBeats,
    vFitToBeat,
    MTR,
  });
  publish('__velmoranVideo', { vBeatPulse });
}
