/** The waveform editor: one clip, cut, cleaned and saved. */
import { render as draw } from 'lit-html';
import { byId, players, publish, views } from '../../shell';
import { installBackup, saveState } from './backup';
import { fselOn, installClip, setSel } from './clip';
import { installDrawing } from './draw/install';
import { audioView } from './editor-view';
import { installHistory } from './history';
import { render, scheduleSave, setAudio, stopPlayback, undo, updateUI } from './operations';
import { installParkedHistory } from './parked-history';
import { installPlayback } from './playback';
import { installRefresh } from './refresh';
import { A } from './state';
import { layoutAudioView } from './zoom';

export { saveState } from './backup';
export * from './clip';
export { inTurn, isStillOpen, replaceRange } from './edit';
export { undoToastAction } from './history';
export * from './operations';
export { isPlaying, playPosition } from './playback';
export { type MarkerSet, moveMarkers, remapMarkers } from './remap-markers';
export * from './state';
export * from './zoom';

export function installAudioEditor(): void {
  // Drawn at once, so that whatever is installed after this finds its elements. The router draws it again when
  // all rooms are installed, which shows the controls whose operation came later.
  draw(audioView(), byId('view-audio'));
  installClip();
  installHistory();
  installParkedHistory();
  installBackup();
  installPlayback();
  installRefresh();
  installDrawing();

  views.add({ id: 'audio', markup: audioView, enter: layoutAudioView });
  players.add({ id: 'audio', staysIn: (view) => view === 'audio', stop: () => stopPlayback() });
  new ResizeObserver(layoutAudioView).observe(byId('deck'));
  updateUI();

  publish('__velmoran', { A, scheduleSave, saveState, setSel, updateUI, undo, stopPlayback });
  publish('__velmoranAudio', { A_: () => A, setAudio, setSel, render, updateUI, fselOn });
}
