import { later } from '../../shell';

/** Loaded when somebody wants a template. */
export const templates = later(() => import('./index'));
