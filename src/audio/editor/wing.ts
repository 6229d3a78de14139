/** The waveform editor itself, which is loaded when somebody first needs it. */
import { render as draw } from 'lit-html';
import { byId, players, publish, type Wing } from '../../shell';
import { saveState } from './backup';
import { fselOn, installClip, selectAll, setSel } from './clip';
import { installDrawing } from './draw/install';
import { audioView } from './editor-view';
import { installExport } from './export-clip';
import { installFields } from './fields';
import { installHistory, undo } from './history';
import { installLeaving } from './leaving';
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
import { installTranscript } from './transcript/install';
import { layoutAudioView } from './zoom';

export { insertFiles, openOrJoin } from './open';
export { recordMic } from './record';
export { startWithSound } from './tools';
export { startTranscript } from './transcript/install';

/**
 * Has to run after the page has #view-audio and #deck, which it looks up by id.
 */
export function install(): void {
  // Drawn at once, so that whatever is installed after this finds its elements. When all is installed, it is drawn again,
  // which shows the controls whose operation came later.
  draw(audioView(), byId('view-audio'));
  // These calls come after the first drawing and before updateUI below. installTranscript, for
  // one, extends setAudio and updateUI, so an updateUI that ran before it would leave the
  // transcript's part out.
  installClip();
  installHistory();
  installParkedHistory();
  installRefresh();
  installDrawing();
  installPointer();
  installOpen();
  installExport();
  installFields();
  installShortcuts();
  installLeaving();
  installEffects();
  installPitchEditor();
  installTranscript();

  // The wrapper calls stopPlayback without arguments, whatever the caller of `stop` passes.
  players.add({ id: 'audio', staysIn: (view) => view === 'audio', stop: () => stopPlayback() });
  // The observer also reports once soon after it starts when the deck already has a size, so the
  // first layout needs no call of its own here. Later reports refit the view if it showed the
  // whole clip, and otherwise keep the zoom within its limits.
  new ResizeObserver(layoutAudioView).observe(byId('deck'));
  updateUI();

  // `A` is handed out as the object itself, so whoever reads it there sees the editor's current
  // state, and changes to it act on the editor.
  const clip = { A, scheduleSave, saveState, selectAll, setSel, updateUI, undo, togglePlay, stopPlayback };
  publish('__velmoran', clip);
  publish('__velmoranAudio', { A_: () => A, setAudio, setSel, render, updateUI, fselOn });
}

/**
 * layoutAudioView fits a clip that was set while the view was hidden: #wave has no width then, and
 * A.needFit stays set until a layout finds one.
 */
export const views: Wing['views'] = { audio: { markup: audioView, enter: layoutAudioView } };
