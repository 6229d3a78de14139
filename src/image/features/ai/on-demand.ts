/** What the AI does to a design, loaded when it is first asked for. */
import { later } from '../../../shell';

const work = later(() => import('./work'));

export const imGenFill = work.fn('imGenFill');
export const imGenExpand = work.fn('imGenExpand');
export const imReplaceSky = work.fn('imReplaceSky');
export const imNewBackground = work.fn('imNewBackground');
export const imColorize = work.fn('imColorize');
