/** The markup of the multitrack. Ids are what other rooms find the controls by. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { icon, openLinkDialog, partsAt } from '../../shell';
import { openAudioExportDialog, soundLibrary } from '../dsp';
import { button, subTabs } from '../editor';
import { chooseMixFiles, chooseSound, goToStart, toggleDucking } from './commands';
import { canRedoMix, canUndoMix, redoMix, undoMix } from './history';
import { exportMix } from './mixdown';
import { drawMix, newMix } from './operations';
import { isMixPlaying, isMixRecording, stopMix, toggleMixPlay } from './playback';
import { mxRecToggle } from './recording';
import { MX } from './state';
import { mixZoomFit, zoomMix } from './timeline';
import { trackRows } from './track-rows';
import { addEditorClipToMix } from './tracks';

/**
 * Shared by the bar above and the empty state, so both buttons explain themselves in the same
 * words.
 */
const ADD_TITLE = 'Add audio files as tracks (Ctrl+O)';
const FROM_EDITOR_TITLE = 'Add the clip from the editor as a track';
const RECORD_TITLE = 'Record a new track while the others play (R)';

/**
 * Draws at once and doesn't wait for whatever stopMix still has to finish.
 */
const stop = () => {
  void stopMix();
  drawMix();
};

/**
 * The bar and the empty state each have one of these at the same time, so the id has to come from
 * the caller. The icon and the label follow the recording, and the same press starts and stops it.
 */
function recordButton(id: string, size = ''): TemplateResult {
  const recording = isMixRecording();
  return button(id, recording ? 'stop' : 'mic', RECORD_TITLE, () => void mxRecToggle(), {
    cls: `${size} ${recording ? 'recording' : ''}`,
    label: recording ? 'Stop recording' : 'Record',
  });
}

export function mixView(): TemplateResult {
  // Decides between the track rows and the empty state, and disables what needs at least one
  // track.
  const empty = MX.tracks.length === 0;
  /** Nothing to play, and nothing to stop. */
  const idle = empty && !isMixPlaying();
  // The pane and the ruler are hidden when there are no tracks, but never left out:
  // installMixInput looks up "mix" and "mRuler" once and attaches its listeners to those very
  // elements. The ruler's row also stays visible in an empty mix as long as there is something to
  // undo or redo; otherwise the button that brings back the last deleted track would vanish along
  // with it.
  return html`
  <div class="filebar">
    ${subTabs('mix')}<span class="sep"></span>
    <div class="fname">${partsAt('mix', 'name')}<span class="vtitle">Multitrack</span></div>
    <span class="meta" id="mMeta"></span>
    <span class="grow"></span>
    ${button('mNew', 'plus', 'Start a new, empty mix. This one stays saved in Projects.', () => newMix(), { cls: 'ghost', label: 'New mix', disabled: empty })}
    ${button('mSounds', 'fx_pitch', 'Sound effects and music you can use for free', chooseSound, { cls: 'ghost', label: 'Sounds', hidden: !soundLibrary.provided })}
    ${button('mFromEd', 'wave', FROM_EDITOR_TITLE, addEditorClipToMix, { cls: 'ghost', name: 'Add editor clip' })}
    ${button('mDuck', 'fx_comp', 'Lower the other tracks while the voice track plays', toggleDucking, { cls: 'ghost', label: 'Auto-duck', toggles: true, on: MX.duck, disabled: empty })}
    ${button('mAdd', 'insfile', ADD_TITLE, chooseMixFiles, { label: 'Add tracks' })}
    ${partsAt('mix', 'export')}${button('mExport', 'export', 'Export the mix (Ctrl+S)', exportMix, { cls: 'primary', label: 'Export', disabled: empty, hidden: !openAudioExportDialog.provided })}
  </div>
  <div class="pane" id="mix">
    <div id="mRulerRow" ?hidden=${empty && !canUndoMix() && !canRedoMix()}><div><span>Tracks</span>
      ${button('mUndo', 'undo', 'Undo (Ctrl+Z)', undoMix, { cls: 'ghost', disabled: !canUndoMix() })}
      ${button('mRedo', 'redo', 'Redo (Ctrl+Shift+Z)', redoMix, { cls: 'ghost', disabled: !canRedoMix() })}</div><canvas id="mRuler" tabindex="0" role="slider" aria-label="Where playback starts" aria-valuemin="0"></canvas><i id="mHeadMark"></i></div>
    <div id="mRows" ?hidden=${empty}><div class="mtracks">${trackRows()}<i id="mCursor"></i><i id="mPlayhead"></i></div></div>
    ${emptyState(empty)}
    <div class="transport">
      <output class="tc ${isMixRecording() ? 'recording' : ''}" id="mTc" aria-live="off">0:00.000</output>
      <div class="keys3">
        ${button('mStart', 'start', 'Go to start (Home)', goToStart, { cls: 'ghost', disabled: empty })}
        ${button('mStop', 'stop', 'Stop', stop, { cls: 'ghost', disabled: idle })}
        ${button('mPlay', isMixPlaying() ? 'pause' : 'play', 'Play or pause (Space)', toggleMixPlay, { cls: 'play', name: isMixPlaying() ? 'Pause (Space)' : 'Play (Space)', disabled: idle })}
        ${recordButton('mRec')}
      </div>
      <div class="keys3">
        ${isMixRecording() ? html`<span class="mlevel" title="How loud the microphone is. Red: too loud."><i id="mLevel"></i></span>` : nothing}
        ${button('mZout', 'zout', 'Zoom out (-)', () => zoomMix(2), { cls: 'ghost', disabled: empty })}
        ${button('mZin', 'zin', 'Zoom in (+)', () => zoomMix(0.5), { cls: 'ghost', disabled: empty })}
        ${button('mZfit', 'fit', 'Fit (0)', () => mixZoomFit(), { cls: 'ghost', disabled: empty })}
      </div>
    </div>
  </div>
  ${dock(empty, idle)}`;
}

function emptyState(empty: boolean): TemplateResult {
  // Stays in the markup and is only hidden, so its buttons exist next to those of the bar and need
  // ids of their own.
  return html`<div class="empty" id="mEmpty" ?hidden=${!empty}>
    <h2>Mix several tracks</h2>
    <div class="grp">
      ${button('meAdd', 'insfile', ADD_TITLE, chooseMixFiles, { cls: 'primary lg', label: 'Add tracks' })}
      ${recordButton('meRec', 'lg')}
      ${button('meFromEd', 'wave', FROM_EDITOR_TITLE, addEditorClipToMix, { cls: 'lg', label: 'Add editor clip' })}
      <button class="btn lg ghost" id="meLink" @click=${() => openLinkDialog('mix')}>Open a link</button>
      ${partsAt('mix', 'start')}
    </div>
    <p>or drop files here</p>
  </div>`;
}

/** What a phone has no room for in the bars above. */
function dock(empty: boolean, idle: boolean): TemplateResult {
  // Read once here, so that the icon, the label and the state of a button agree within one
  // drawing.
  const playing = isMixPlaying();
  const recording = isMixRecording();
  // An entry without a fourth value is enabled, by the default in the loop below. Adding tracks,
  // recording and taking the editor's clip leave it out because they also work on an empty mix.
  // Sounds is missing from the list altogether when there is no library, whereas the bar above
  // merely hides its button.
  const actions: readonly (readonly [icon: string, label: string, press: () => unknown, enabled?: boolean])[] =
    [
      ['insfile', 'Add tracks', chooseMixFiles],
      ...(soundLibrary.provided ? ([['fx_pitch', 'Sounds', chooseSound]] as const) : []),
      [playing ? 'pause' : 'play', playing ? 'Pause' : 'Play', toggleMixPlay, !idle],
      [recording ? 'stop' : 'mic', recording ? 'Stop' : 'Record', mxRecToggle],
      ['undo', 'Undo', undoMix, canUndoMix()],
      ['fx_comp', 'Auto-duck', toggleDucking, !empty],
      ['wave', 'Editor clip', addEditorClipToMix],
      ['plus', 'New mix', newMix, !empty],
    ];
  // The presses are called without the click event, and what they return is dropped. Auto-duck is
  // recognised by its label, so changing that text in the list alone would lose its aria-pressed;
  // for the other buttons, nothing leaves the attribute off, since they have no on and off state
  // to announce.
  return html`<nav class="dock" aria-label="Main actions">${actions.map(
    ([name, label, press, enabled = true]) =>
      html`<button ?disabled=${!enabled} @click=${() => void press()}
        aria-pressed=${label === 'Auto-duck' ? String(MX.duck) : nothing}>${icon(name)}${label}</button>`,
  )}${partsAt('mix', 'dock')}</nav>`;
}
