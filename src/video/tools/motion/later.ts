/** The work itself comes when it is first asked for. */
import { later } from '../../../shell';

/**
 * Menus and installer import this module alone, so the work behind these dynamic imports stays out
 * of what loads at the start.
 */
const slow = later(() => import('./slow-motion'));
const clips = later(() => import('./upscale-clip'));
const photos = later(() => import('./upscale-photo'));

/**
 * The text must match an export of the module that its loader imports.
 */
export const vSlowMo = slow.fn('vSlowMo');
export const vSlowMoAI = slow.fn('vSlowMoAI');
export const vUpscale = clips.fn('vUpscale');
export const vUpscaleAI = clips.fn('vUpscaleAI');
export const vUpscaleImageQuick = photos.fn('vUpscaleImageQuick');
export const vUpscaleImageAI = photos.fn('vUpscaleImageAI');
export const vUpscaleImage = photos.fn('vUpscaleImage');
