import { later } from '../../shell';

/** Loaded when somebody wants a video from text. */
const textVideo = later(() => import('./dialog'));

/** Opens the dialog, with a text to begin with. */
export const textToVideoDialog = textVideo.fn('askForText');
