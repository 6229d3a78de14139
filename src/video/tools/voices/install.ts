/*
 * Puts dubbing, recording, finding speakers and multicam into the editor's menus without importing
 * their main code up front. Each group sits behind a later() import, and buttons, menu entries and
 * published names reach it through fn(). Only the item fields and the Piper engine come from
 * direct imports, since the editor needs them from the start.
 */
import { later, publish } from '../../../shell';
import { captionMenu, vDuration, videoTools, vMulticam, voiceEngines } from '../../core';
import { addDubFields } from './dub/own-voices';
import { piper } from './dub/voices';
import { addMulticamField } from './multicam/session';

const dub = later(() => import('./dub'));
const recorder = later(() => import('./record'));
const speakers = later(() => import('./speakers'));
const multicam = later(
  () => import('./multicam'),
  ({ installMulticam }) => installMulticam(),
);

export const vDub = dub.fn('vDub');
export const vRecord = recorder.fn('vRecord');

export function installVoices(): void {
  // Added here and not in the lazily imported dub code, so that the fields of an earlier dub are
  // known before the dialog is ever opened.
  addDubFields();
  addMulticamField();
  // Takes voices named like es_ES-davefx-medium; those that begin with "k" don't match its
  // pattern.
  voiceEngines.add(piper);
  const vSpeakers = speakers.fn('vSpeakers');
  vMulticam.provide(() => multicam.fn('vMulticam')());
  videoTools.add(
    {
      id: 'vDubB',
      place: 'add',
      order: 730,
      menu: 'uxmSmart',
      icon: 'globe',
      label: 'Dub',
      title: 'Say it all in another language',
      press: () => vDub(),
      on: 'content',
      dock: [1405, 'Dub'],
    },
    {
      id: 'vRec',
      place: 'add',
      order: 740,
      menu: 'uxmSmart',
      icon: 'screen',
      label: 'Record',
      title: 'Record your screen, your camera or both',
      press: () => vRecord(),
      dock: [1100, 'Record'],
    },
  );
  captionMenu.add({
    id: 'speakers',
    order: 500,
    icon: 'people',
    label: 'Find speakers…',
    // An empty timeline has no sound to look for speakers in.
    enabled: () => vDuration() > 0,
    run: () => void vSpeakers(),
  });
  publish('__velmoranPlus', {
    vDub,
    dubRun: dub.fn('dubRun'),
    speak: dub.fn('speak'),
    vRecord,
  });
  publish('__velmoranExtra', {
    vMulticam: multicam.fn('vMulticam'),
    // Scripts keep their samples.
    detectSpeakers: (samples: Float32Array, onProgress?: (fraction: number) => void) =>
      speakers.fn('detectSpeakers')(samples.slice(), onProgress),
    vSpeakers,
    mcAuto: multicam.fn('mcAuto'),
    mcBySpeaker: multicam.fn('mcBySpeaker'),
  });
  publish('__velmoran', {
    vMulticam: multicam.fn('vMulticam'),
    soundEnv: multicam.fn('soundEnv'),
    lagOf: multicam.fn('lagOf'),
    vMcSwitch: multicam.fn('vMcSwitch'),
    vMcDone: multicam.fn('vMcDone'),
  });
}
