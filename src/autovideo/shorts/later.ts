import { later } from '../../shell';

/** Loaded when somebody wants a short. */
export const shorts = later(() => import('./index'));
