import { later, operation } from '../../shell';

/** Loaded when somebody wants a video from text. */
const textVideo = later(() => import('./dialog'));

/**
 * Opens the dialog, with a text to begin with. Page scripts reach it through `__velmoranAI`, and may tell there how much AI
 * is left today.
 */
export const textToVideoDialog = operation('textToVideoDialog', textVideo.fn('askForText'));
