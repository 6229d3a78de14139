/** Colour, mixing and delivery of videos. */
import { installColourPage } from './colour-page/install';
import { installLook } from './look/install';
import { installMasters } from './masters/install';
import { installMixer } from './mixer/install';
import { installNodes } from './nodes/install';
import { installPublish } from './publish/install';
import { installStills } from './stills/install';

export { defaultStrip, mixOf } from './mixer/model';
export { mixRoles } from './mixer/pieces';
export type { MixRole } from './mixer/types';
export { frameCanvasAt, vExportGif, vGifDialog, vThumbnail } from './stills';

/**
 * The installers run one after another, and none is caught: if one throws, those after it don't
 * run. A failure in installMixer, for example, would leave masters, publishing and stills out,
 * while look, nodes and the colour page are already in.
 */
export function installVideoFinish(): void {
  installLook();
  installNodes();
  installColourPage();
  installMixer();
  installMasters();
  installPublish();
  installStills();
}
