/** Colour, mixing and delivery of videos. */
import { installLook } from './look/install';
import { installMasters } from './masters/install';

export function installVideoFinish(): void {
  installLook();
  installMasters();
}
