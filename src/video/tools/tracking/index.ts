/** Following movement: masks, corners, whole pictures that stand still. */
import { later } from '../../../shell';

/**
 * The import() stands inside a function, so the module isn't loaded until that function runs; a
 * static import of it here would undo this.
 */
const follow = later(() => import('./follow'));
const mask = later(() => import('./mask'));
const steady = later(() => import('./stabilise'));

export const followInClip = follow.fn('followInClip');
export const vTrack = mask.fn('vTrack');
export const vStabilise = steady.fn('vStabilise');
export { vBlurArea } from './blur-area';
export { type PathPoint, thinned } from './path';
export type { Area } from './search';
