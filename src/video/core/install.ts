/** Sets up the video editor: its view first, so that its parts find their elements. */
import { installAuto } from './auto/install';
import { installEdit } from './edit/install';
import { installExport } from './export/install';
import { installGrade } from './grade/install';
import { installInspector } from './inspector/install';
import { installMedia } from './media/install';
import { installPreview } from './preview/install';
import { installProject } from './project/install';
import { installRender } from './render/install';
import { installSound } from './sound/install';
import { installTimeline } from './timeline/install';
import { installVideoView } from './view/install';

/**
 * Calls the installers of the editor's parts one after another, without passing anything between
 * them or waiting for any. What a part needs from another during its set-up must therefore come on
 * an earlier line, and an error in one keeps those after it from running.
 */
export function installVideoCore(): void {
  installVideoView();
  installMedia();
  installGrade();
  installRender();
  installSound();
  installProject();
  installTimeline();
  installEdit();
  installInspector();
  installPreview();
  installExport();
  installAuto();
}
