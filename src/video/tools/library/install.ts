/*
 * Connects the sound and stock library to the video editor. The stock button goes through
 * `vStock`, a slot in the core that is given `openStock` here, while the sounds button opens its
 * dialog directly. Credits that come with chosen music are kept in the project field registered
 * here, and the export note reads them from there.
 */
import * as v from 'valibot';
import { soundLibrary } from '../../../audio/dsp';
import {
  libDel,
  libGet,
  libList,
  libRender,
  libSave,
  MUSIC,
  SFX,
  stockFile,
  stockSearch,
} from '../../../library';
import { publish } from '../../../shell';
import { exportFields, libSaveMedia, SNAPSHOT_KEYS, videoTools, vStock } from '../../core';
import { vSounds } from './add-sound';
import { creditsNote } from './credits';
import { openStock, saveMedia } from './stock';

export function installVideoLibrary(): void {
  videoTools.add(
    {
      id: 'vStock',
      place: 'add',
      order: 200,
      icon: 'lib',
      label: 'Library',
      title: 'Free stock videos and photos, and your saved media',
      // Passes no argument on, so whatever `press` is called with can't be taken for a tab.
      press: () => vStock(),
      dock: [200, 'Library'],
    },
    {
      id: 'vSounds',
      place: 'add',
      order: 620,
      menu: 'uxmSound',
      icon: 'fx_pitch',
      label: 'Sounds',
      title: 'Sound effects and music you can use for free',
      press: () => vSounds(),
      dock: [600, 'Sounds'],
    },
  );
  vStock.provide(openStock);
  libSaveMedia.provide(saveMedia);
  // `initial` makes a new list on each call, so no two projects share one.
  SNAPSHOT_KEYS.add({ id: 'credits', initial: () => [], schema: v.array(v.string()) });
  exportFields.add({ id: 'credits', place: 'note', markup: creditsNote });
  publish('__velmoranVideo', {
    stockSearch,
    stockFile,
    libList,
    libSave,
    libGet,
    libDel,
    vStock,
    libRender,
    SFX,
    MUSIC,
    vSounds,
    soundLibrary,
  });
}
