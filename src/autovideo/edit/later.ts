/*
 * Holds the one lazy import through which the editing tools load.
 */
import { later } from '../../shell';

export const autoEditing = later(() => import('./index'));
