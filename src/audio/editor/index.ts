/** The waveform editor: one clip, cut, cleaned and saved. */
import { render as draw } from 'lit-html';
import { byId, players, publish, views } from '../../shell';
import { saveState } from './backup';
import { fselOn, installClip, selectAll, setSel } from './clip';
import { installDrawing } from './draw/install';
import { audioView } from './editor-view';
import { installExport } from './export-clip';
import { installFields } from './fields';
import { firstSteps } from './first-steps';
import { installHistory, undo } from './history';
import { installLeaving } from './leaving';
import { installMeter } from './meter';
import { installOpen } from './open';
import { render, scheduleSave, setAudio, updateUI } from './operations';
import { installParkedHistory } from './parked-history';
import { installPitchEditor } from './pitch-editor/install';
import { stopPlayback, togglePlay } from './playback';
import { installPointer } from './pointer/install';
import { installEffects } from './rack/install';
import { installRefresh } from './refresh';
import { installShortcuts } from './shortcuts';
import { A } from './state';
import { installTools } from './tools';
import { installTranscript } from './transcript/install';
import { layoutAudioView } from './zoom';

export { noteBackup, saveState } from './backup';
export * from './clip';
export * from './commands';
export { drawTicks } from './draw/ruler';
export * from './draw/surface';
export { inTurn, isStillOpen, keepRange, replaceRange } from './edit';
export { button, subTabs } from './editor-view';
export { makeExampleClip } from './example-clip';
export { redo, undo, undoToastAction } from './history';
export * from './markers';
export {
  insertFiles,
  joinFiles,
  openErrorText,
  openOrJoin,
  pickAndInsert,
  pickAndOpen,
  type SoundSource,
} from './open';
export { mayReplaceClip, openInEditor } from './open-in-editor';
export * from './operations';
export { freeHistory } from './parked-history';
export {
  goToEdge,
  isPlaying,
  playPosition,
  restartIfPlaying,
  startPlayback,
  stopPlayback,
  togglePlay,
} from './playback';
export { toggleSpec } from './pointer/spectral-bar';
export { spectralEdit } from './pointer/spectral-edit';
export { openAddSilence } from './rack/add-silence';
export { applyFx } from './rack/apply';
export { playAbPreview, setPreviewBypass, stopFxPreview } from './rack/preview';
export { convertAudio } from './rack/tools';
export { type MarkerSet, moveMarkers, remapMarkers } from './remap-markers';
export { hideResumeButton, showResumeButton } from './resume';
export * from './state';
export * from './zoom';

export function installAudioEditor(): void {
  // Drawn at once, so that whatever is installed after this finds its elements. The router draws it again when
  // all rooms are installed, which shows the controls whose operation came later.
  draw(audioView(), byId('view-audio'));
  installClip();
  installHistory();
  installParkedHistory();
  installMeter();
  installRefresh();
  installDrawing();
  installPointer();
  installOpen();
  installExport();
  installFields();
  installShortcuts();
  installLeaving();
  installTools();
  installEffects();
  installPitchEditor();
  installTranscript();

  views.add({ id: 'audio', markup: audioView, enter: layoutAudioView, ...firstSteps });
  players.add({ id: 'audio', staysIn: (view) => view === 'audio', stop: () => stopPlayback() });
  new ResizeObserver(layoutAudioView).observe(byId('deck'));
  updateUI();

  const clip = { A, scheduleSave, saveState, selectAll, setSel, updateUI, undo, togglePlay, stopPlayback };
  publish('__velmoran', clip);
  publish('__velmoranAudio', { A_: () => A, setAudio, setSel, render, updateUI, fselOn });
}
