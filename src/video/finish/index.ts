/** Colour, mixing and delivery of videos. */
import { installLook } from './look/install';

export { vAddAdjustment } from './look/adjustment';

export function installVideoFinish(): void {
  installLook();
}
