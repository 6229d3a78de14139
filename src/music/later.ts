import { wing } from '../shell';

/** `await music()` gives what `wing.ts` exports. */
export const music = wing(() => import('./wing'));
