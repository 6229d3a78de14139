/** Following movement: masks, corners, whole pictures that stand still. */
import { later } from '../../../shell';

const follow = later(() => import('./follow'));
const mask = later(() => import('./mask'));

export const followInClip = follow.fn('followInClip');
export const vTrack = mask.fn('vTrack');
export type { PathPoint } from './follow';
export type { Area } from './search';
