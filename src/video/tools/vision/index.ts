/** People and faces in the picture of clips. */
export { personMask, vRemoveBg } from './cutout';
export { type FaceBox, facesAt } from './face-track';
export type { FaceCentres } from './find-faces';
export { sampleFaceCentres, vFindFaces } from './later';
export { mpLoad } from './models';
