/** Lets people work on the canvases by mouse, touch and keys. */
import { publish } from '../../../shell';
import { placeSpectralBar, spectralEdit, toggleSpec } from '../operations';
import { holdViewWhile } from '../playback';
import { installKeys } from './keys';
import { installMenus } from './menus';
import { installOverviewPointer } from './overview-pointer';
import { holdsView } from './pointing';
import { installRulerPointer } from './ruler-pointer';
import { placeBar, switchView } from './spectral-bar';
import { editBox } from './spectral-edit';
import { installWavePointer } from './wave-pointer';

export function installPointer(): void {
  toggleSpec.provide(switchView);
  spectralEdit.provide(editBox);
  placeSpectralBar.provide(placeBar);
  holdViewWhile(holdsView);
  installWavePointer();
  installRulerPointer();
  installOverviewPointer();
  installKeys();
  installMenus();
  publish('__velmoranAudio', { toggleSpec, spectralEdit });
}
