/** Colour, mixing and delivery of videos. */
import { installLook } from './look/install';
import { installMasters } from './masters/install';
import { installMixer } from './mixer/install';

export function installVideoFinish(): void {
  installLook();
  installMixer();
  installMasters();
}
