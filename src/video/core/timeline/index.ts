/** The timeline: how it is drawn, and what the pointer does on it. */
export { filmstripStyle, smallPictureOf } from './filmstrip';
export { type Lane, timelineLanes } from './lanes';
export { pointerX, rowAt } from './place';
export { snapPoints, snapTime } from './snap';
export { zoomBy, zoomToFit } from './zoom';
