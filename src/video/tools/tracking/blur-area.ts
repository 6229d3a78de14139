/** A part of the picture made unrecognisable: a number plate, a name, a screen. */
import { query, showToast } from '../../../shell';
import {
  defaultEffects,
  defaultMask,
  findPictureClip,
  openSections,
  openSheet,
  VX,
  vAddAdjustment,
  vRefresh,
  vSaveSoon,
} from '../../core';

export function vBlurArea(): void {
  vAddAdjustment();
  const layer = VX.sel && findPictureClip(VX.sel.id)?.item;
  if (!layer) return;
  // One step together with the layer.
  layer.efx = { ...defaultEffects(), ...layer.efx, pix: 0.45 };
  layer.mask = { ...defaultMask(), type: 'rect', w: 0.22, h: 0.16, feather: 0.15, round: 0.3 };
  openSections.set('mask', true);
  vRefresh();
  vSaveSoon();
  const settings = query('#vProps [data-sec="mask"]');
  // On phones they lie in a sheet, under the picture.
  if (settings && !settings.checkVisibility()) openSheet('vprops');
  settings?.scrollIntoView({ block: 'nearest' });
  showToast('Drag Position X and Y to cover the area, then press Follow the movement.');
}
