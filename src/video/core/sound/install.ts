/*
 * Plugs the sound code into the editor's shared operations, layers and sections. `installSound`
 * has to run before the first mix, because `mixProject` itself schedules its sounds through
 * `scheduleSound`, which gets `startSound` here.
 */
import { publish } from '../../../shell';
import { resetProject, scheduleSound, vMixAudio } from '../operations';
import { previewLayers } from '../tables';
import { findBeats, vBeatPulse, vBeats, vFitToBeat } from './beats';
import { duckEnvelope, forgetLevels } from './duck';
import { MTR, updateMeter } from './meter';
import { mixProject } from './mix';
import { audioPlan, clipAudioPlan } from './plans';
import { forgetSounds } from './render-clip';
import { startSound } from './schedule';
import { addSoundSections } from './sections';
import { eqProcess } from './shape';

export function installSound(): void {
  scheduleSound.provide(startSound);
  vMixAudio.provide(mixProject);
  resetProject.extend('clip sounds', (next) => () => {
    next();
    // Both clear caches held by text key; levels of plain sounds hang weakly on their media
    // records and need no clearing.
    forgetSounds();
    forgetLevels();
  });
  previewLayers.add({ id: 'meter', draw: ({ playing }) => updateMeter(playing) });
  addSoundSections();
  publish('__velmoran', {
    vMixAudio,
    // Wrapped so that a caller's arguments are dropped: it listens to the whole open project.
    duckEnvelope: () => duckEnvelope(),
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
