/** Colour, mixing and delivery of videos. */
import { installLook } from './look/install';

export function installVideoFinish(): void {
  installLook();
}
