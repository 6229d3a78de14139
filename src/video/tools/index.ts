/** Captions, vision and motion for videos. `video/finish` builds on it, never the reverse. */
import { installCaptionTools } from './captions/install';
import { installEditing } from './editing/install';
import { installVideoLibrary } from './library/install';
import { installMotion } from './motion/install';
import { installPictures } from './pictures/install';
import { installTracking } from './tracking/install';
import { installVision } from './vision/install';
import { installVoices } from './voices/install';

export { type TranscriptEntry, trEntries, vAddTemplate } from './captions';
export { renewCompoundClips } from './editing/compound';
export { ensureFont } from './editing/fonts';
export { addMusicCredit, vSounds } from './library';
export { motionButtons, slowMotionMenu, upscaleMenu } from './motion';
export { followInClip, thinned, vBlurArea, vStabilise, vTrack } from './tracking';
export { type FaceCentres, sampleFaceCentres, vFindFaces, vRemoveBg } from './vision';
export { vDub, vRecord } from './voices/install';

/**
 * Makes the tools known to the editor by running each area's installer in turn. Importing the
 * module isn't enough: the library, for one, adds its buttons, its `vStock` provider and its
 * project field for credits only when its installer is called. Nothing is awaited or caught here,
 * so an installer that throws keeps the ones after it from running.
 */
export function installVideoTools(): void {
  installVideoLibrary();
  installCaptionTools();
  installEditing();
  installPictures();
  installTracking();
  installVision();
  installMotion();
  installVoices();
}
