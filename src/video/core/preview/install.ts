/*
 * Fills the slots declared in operations with the preview's own functions, so that modules such as
 * the keyboard's can call vPause or shortcutsDialog without importing them from here, then starts
 * listening to picture and keys.
 */
import { publish } from '../../../shell';
import { placeGizmo, previewDocument, shortcutsDialog, vDraw, vPause } from '../operations';
import { previewLayers } from '../tables';
import { drawPreview, shownProject } from './frames';
import { listenToPicture, showGizmo } from './gizmo';
import { listenToKeys, showShortcuts } from './keys';
import { pause, vPlay } from './playback';

export function installPreview(): void {
  previewDocument.provide(shownProject);
  vDraw.provide(drawPreview);
  placeGizmo.provide(showGizmo);
  vPause.provide(pause);
  shortcutsDialog.provide(showShortcuts);
  previewLayers.add({ id: 'gizmo', order: -100, draw: () => placeGizmo() });
  listenToPicture();
  listenToKeys();
  publish('__velmoran', { vDraw, vPlay, vPause });
}
