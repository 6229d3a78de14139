import { publish } from '../../../shell';
import {
  fitPreview,
  placeGizmo,
  pooledVideo,
  previewFrames,
  releasePlayers,
  saveFramePng,
  shortcutsDialog,
  vDraw,
  vPause,
  vPlay,
} from '../operations';
import { previewLayers } from '../tables';
import { collectFrames, drawPreview, sizePreview } from './frames';
import { listenToPicture, showGizmo } from './gizmo';
import { listenToKeys, showShortcuts } from './keys';
import { pause, play } from './playback';
import { dropPlayers, playerOf } from './pool';
import { saveFrame } from './save-frame';

export function installPreview(): void {
  pooledVideo.provide(playerOf);
  releasePlayers.provide(dropPlayers);
  previewFrames.provide(collectFrames);
  vDraw.provide(drawPreview);
  fitPreview.provide(sizePreview);
  placeGizmo.provide(showGizmo);
  vPlay.provide(play);
  vPause.provide(pause);
  saveFramePng.provide(saveFrame);
  shortcutsDialog.provide(showShortcuts);
  previewLayers.add({ id: 'gizmo', order: -100, draw: () => placeGizmo() });
  listenToPicture();
  listenToKeys();
  publish('__velmoran', { vDraw, vPlay, vPause });
}
