/** Reads the files of clips and songs. */
import { later } from '../../../shell';

export const clipFile = later(() => import('./clip-file'));
