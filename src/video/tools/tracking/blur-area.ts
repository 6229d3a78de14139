/** A part of the picture made unrecognisable: a number plate, a name, a screen. */
import { query, showToast } from '../../../shell';
import {
  addLayerOverAll,
  defaultEffects,
  defaultMask,
  openSections,
  openSheet,
  VX,
  vDuration,
} from '../../core';

/** Seconds in an empty project, and behind the last picture. */
const USUAL = 5;
const SHORTEST = 0.2;

/** Up to the end of the video: whatever is to be hidden may be seen until then. */
export function vBlurArea(): void {
  openSections.set('mask', true);
  const left = vDuration() - VX.time;
  addLayerOverAll(USUAL, {
    efx: { ...defaultEffects(), pix: 0.45 },
    mask: { ...defaultMask(), type: 'rect', w: 0.22, h: 0.16, feather: 0.15, round: 0.3 },
    ...(left > SHORTEST && { out: left }),
  });
  const settings = query('#vProps [data-sec="mask"]');
  // On phones they lie in a sheet, under the picture.
  if (settings && !settings.checkVisibility()) openSheet('vprops');
  settings?.scrollIntoView({ block: 'nearest' });
  showToast('Drag Position X and Y to cover the area, then press Follow the movement.');
}
