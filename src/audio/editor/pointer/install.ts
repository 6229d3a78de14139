/** Lets people work on the canvases by mouse, touch and keys. */
import { publish } from '../../../shell';
import { holdViewWhile } from '../playback';
import { installKeys } from './keys';
import { installMenus } from './menus';
import { installOverviewPointer } from './overview-pointer';
import { holdsView } from './pointing';
import { installRulerPointer } from './ruler-pointer';
import { toggleSpec } from './spectral-bar';
import { spectralEdit } from './spectral-edit';
import { installWavePointer } from './wave-pointer';

/**
 * To be called once, with the canvases in the page: installers such as installMenus look them up
 * by id and add listeners, which a second call would double.
 */
export function installPointer(): void {
  // Playback asks this on each frame before it moves the view after the playhead.
  holdViewWhile(holdsView);
  installWavePointer();
  installRulerPointer();
  installOverviewPointer();
  installKeys();
  installMenus();
  publish('__velmoranAudio', { toggleSpec, spectralEdit });
}
