/** Looking for faces comes when it is first asked for. */
import { later } from '../../../shell';

const finding = later(() => import('./find-faces'));

export const vFindFaces = finding.fn('vFindFaces');
export const sampleFaceCentres = finding.fn('sampleFaceCentres');
