/** Slow motion and larger pictures, each as a new file in the clip's place. */
export { motionButtons } from './buttons';
export { slowMotionMenu, upscaleMenu } from './menus';
