/** People and faces in the picture of clips. */
export { personMask } from './cutout';
export { type FaceBox, facesAt } from './face-track';
export type { FaceCentres } from './find-faces';
export { sampleFaceCentres } from './later';
export { mpLoad } from './models';
