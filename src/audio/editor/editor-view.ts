/** The view's markup. Ids are what other files find the controls by. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { icon, isBuilt, openLinkDialog, partsAt, VIEW_NAMES, type ViewKey } from '../../shell';
import { openAudioExportDialog, soundLibrary } from '../dsp';
import { selectAll } from './clip';
import {
  copySelection,
  cutSelection,
  deleteSelection,
  pasteClip,
  silenceSelection,
  trimToSelection,
} from './commands';
import { redo, undo } from './history';
import { addMarker } from './markers';
import { METER_MARKS, meterPosition } from './meter';
import { insertFiles, openExample, pickAndInsert, pickAndOpen } from './open';
import { resumeLastClip, startFresh, updateUI } from './operations';
import { goToEdge, stopPlayback, toggleLoop, togglePlay } from './playback';
import { toggleSpec } from './pointer/spectral-bar';
import { openAddSilence } from './rack/add-silence';
import { effectRack } from './rack/rack';
import { recordMic } from './record';
import { showShortcuts } from './shortcuts';
import { toggleTranscript } from './transcript/panel';
import { showWholeClip, zoomBy, zoomToSelection } from './zoom';

/**
 * What may differ between the buttons that `button` makes. With nothing given, a button is square,
 * visible and enabled, and isn't a switch.
 */
interface ButtonLook {
  /** Beside "btn". */
  cls?: string;
  /** Shown beside the icon; without one the button is square. */
  label?: string;
  /** The label may go when the window gets narrow. */
  optional?: boolean;
  /** What a square button is called; the title without its shortcut by default. */
  name?: string;
  /** For switches; `on` is where they start. */
  toggles?: boolean;
  /**
   * Sets the class "on" by itself, but shows in `aria-pressed` only together with `toggles`.
   */
  on?: boolean;
  disabled?: boolean;
  hidden?: boolean;
}

/** A button with an icon, and a label where it has one. */
export function button(id: string, iconName: string, title: string, press: () => void, look: ButtonLook = {}) {
  // The default name drops the shortcut in brackets at the end of the title: "Zoom in (+)" becomes
  // "Zoom in". An empty label counts as none, so the button is square then.
  const { label, name = title.replace(/ \(.*\)$/, '') } = look;
  // `nothing` leaves an attribute out altogether. A label already names the button, so
  // `aria-label` is set only without one, and `aria-pressed` only on switches, since it would turn
  // any other button into one for screen readers. `press` is the listener itself and receives the
  // click event; a function whose optional parameter must not get that event has to be wrapped in
  // an arrow function.
  return html`<button class="btn ${look.cls ?? ''} ${label ? '' : 'icon'} ${look.on ? 'on' : ''}" id=${id} title=${title}
    aria-label=${label ? nothing : name} aria-pressed=${look.toggles ? String(look.on ?? false) : nothing}
    ?disabled=${look.disabled ?? false} ?hidden=${look.hidden ?? false} @click=${press}>${icon(iconName)}${
      label ? html`<span class="lbl ${look.optional ? 'opt' : ''}">${label}</span>` : nothing
    }</button>`;
}

/**
 * A template result only describes markup, so this one can stand in several places at once, in the
 * file bar and in the toolbar.
 */
const line = html`<span class="sep"></span>`;

/** The editor, the multitrack and batch processing lead to each other. */
export function subTabs(current: ViewKey): TemplateResult {
  // The order here is the order on the page. The editor has its own word, while the other two take
  // theirs from `VIEW_NAMES`.
  const tabs: readonly [ViewKey, string][] = [
    ['audio', 'Editor'],
    ['mix', VIEW_NAMES.mix],
    ['batch', VIEW_NAMES.batch],
  ];
  // Views that aren't built get no tab. The buttons have no click handler of their own: `data-go`
  // carries the key of the view to go to. `aria-current` stands on the tab of the current view
  // alone.
  return html`<div class="seg subtabs">${tabs
    .filter(([view]) => isBuilt(view))
    .map(
      ([view, name]) =>
        html`<button data-go=${view} aria-current=${view === current ? 'page' : nothing}>${name}</button>`,
    )}</div>`;
}

/** Numbers under the level meter, each where the bar ends at that level. */
function meterScale(): TemplateResult {
  // The outermost numbers get classes of their own, so that they can be placed differently from
  // those between them. `meterPosition` gives a fraction of the width, hence the factor of 100:
  // 0.5 becomes `left:50%`.
  const last = METER_MARKS.length - 1;
  return html`<div class="scale" aria-hidden="true">${METER_MARKS.map((decibels, index) => {
    const place = index === 0 ? 'first' : index === last ? 'last' : '';
    return html`<span class=${place} style="left:${meterPosition(decibels) * 100}%">${decibels}</span>`;
  })}</div>`;
}

/** Suggestions for what to begin with are added below by the shell. */
function emptyState(): TemplateResult {
  // The button `eResume` starts hidden and without text; whatever shows it has to fill in both.
  // Record and Stop call the same `recordMic`, and so does the button in the file bar. The id
  // `empty` is also used by `installFields`, for dropped files, and by `firstSteps`, for its
  // suggestions, so it can't be renamed here alone.
  return html`<div class="empty" id="empty">
    <h2>Open an audio file</h2>
    <div class="ways">
      <button class="btn lg primary" id="eResume" hidden @click=${() => void resumeLastClip()}></button>${partsAt('audio', 'start')}
      <button class="btn lg primary" id="eOpen" @click=${() => void pickAndOpen()}>${icon('open')}Choose file</button>
      <button class="btn lg" id="eRec" @click=${() => void recordMic()}>${icon('mic')}Record</button>
      <button class="btn lg" id="eLink" @click=${() => openLinkDialog('open')}>${icon('link')}Open a link</button>
      <button class="btn lg" id="eExample" @click=${openExample}>${icon('music')}Try an example</button>
    </div>
    <p>or drop it here</p>
    <div id="eNow">
      <h2>Recording…</h2>
      <div class="ways">${button('eStop', 'stop', 'Stop recording (R)', () => void recordMic(), { cls: 'lg recording', label: 'Stop' })}</div>
      <p>The recording stays on your device.</p>
    </div>
  </div>`;
}

/**
 * Puts the whole view together: the file bar, the stage with its canvases and transport, the
 * transcript and the effects. It reads nothing of the open clip, so the name, times and canvases
 * start out empty and are filled through their ids. The markup must be in the page before
 * `installFields` runs, because that looks up its fields at once.
 */
export function audioView(): TemplateResult {
  // Shared by the quiet buttons. Those that need more spread it into a new object, which leaves
  // this one as it is for the others.
  const ghost = { cls: 'ghost' };
  // Whether the export button is hidden is decided here, when the template is made; an export
  // dialog provided later doesn't show it until the view is made again. The `aria-live="off"` on
  // the time display is needed because an `output` is a live region by default, and screen readers
  // would read out the running time.
  return html`
  <div class="filebar">
    ${subTabs('audio')}${line}
    <div class="fname">${partsAt('audio', 'name')}<input id="fileName" aria-label="File name" spellcheck="false" autocomplete="off"></div>
    <span class="meta" id="fileMeta"></span>
    <span class="grow"></span>
    ${button('bNew', 'plus', 'Start a new, empty clip. This one stays saved in Projects.', () => startFresh(), { ...ghost, label: 'New' })}
    ${button('bOpen', 'open', 'Open a file (Ctrl+O)', () => void pickAndOpen(), { ...ghost, label: 'Open' })}
    ${button('bLink', 'link', 'Open from a link', () => openLinkDialog('open'), ghost)}
    ${button('bHelp', 'help', 'Keyboard shortcuts (?)', showShortcuts, ghost)}
    ${button('bRec', 'mic', 'Record (R)', () => void recordMic(), { label: 'Record' })}
    ${partsAt('audio', 'export')}${button('bExport', 'export', 'Export (Ctrl+S)', () => void openAudioExportDialog(), { cls: 'primary', label: 'Export', hidden: !openAudioExportDialog.provided })}
  </div>
  <div class="work">
    <div class="pane stage">
      ${toolbar()}
      <div id="deck">
        <canvas id="ruler" aria-label="Time ruler"></canvas>
        <canvas id="wave" tabindex="0" role="slider" aria-label="Waveform"></canvas>
        <canvas id="levels" aria-hidden="true"></canvas>
        <canvas id="ov" aria-label="Overview"></canvas>
        ${emptyState()}
      </div>
      <div class="transport">
        <output class="tc" id="tc" aria-live="off"></output>
        <div class="keys3">
          ${button('bStart', 'start', 'Go to start (Home)', () => goToEdge(false), ghost)}
          ${button('bStop', 'stop', 'Stop', stop, ghost)}
          ${button('bPlay', 'play', 'Play or pause (Space)', togglePlay, { cls: 'play', name: 'Play (Space)' })}
          ${button('bEnd', 'end', 'Go to end (End)', () => goToEdge(true), ghost)}
          ${button('bLoop', 'loop', 'Loop playback (L)', toggleLoop, { ...ghost, name: 'Loop', toggles: true })}
        </div>
        <div class="meters">
          <div class="meterbox"><canvas id="meter" aria-label="Level"></canvas>${meterScale()}</div>
          <div class="times">
            <label>Start<input id="fStart" autocomplete="off"></label>
            <label>End<input id="fEnd" autocomplete="off"></label>
            <label>Length<input id="fLen" autocomplete="off"></label>
          </div>
        </div>
      </div>
    </div>
    <section class="pane atr" id="atrBox" aria-label="Transcript" hidden></section>
    <aside class="pane" aria-label="Effects">
      <div class="phead"><h2>Effects</h2></div>
      <div class="pbody" id="rack">${effectRack()}</div>
    </aside>
  </div>`;
}

/** A free sound, or one of the user's own. */
function pickSound(): void {
  // The dialog opens on its music tab. Each sound that is added goes the way of a file that was
  // picked, through `insertFiles`, as a list of one.
  soundLibrary({
    tab: 'music',
    // Spreading a missing credit adds no key, so a sound without one has no `credits` at all
    // rather than a list that holds `undefined`.
    onAdd: (sound, name, _kind, _file, credit) =>
      void insertFiles([{ ...sound, name, ...(credit && { credits: [credit] }) }]),
  });
}

/**
 * The update comes second, so that the controls show the state after the stop.
 */
function stop(): void {
  stopPlayback();
  updateUI();
}

/**
 * The editing tools, in groups divided by `line`. Square buttons whose title is a whole sentence
 * get a short `name` for screen readers, such as "Add silence".
 */
function toolbar(): TemplateResult {
  // `void` drops the promises of the edits: a click doesn't wait for its edit to end. The zoom
  // factors are inverse to each other, 2 to zoom out and 0.5 to zoom in. Like the export button,
  // the one for sounds is shown or hidden by what is provided when the template is made.
  return html`<div class="tbar" role="toolbar" aria-label="Edit">
    ${button('bUndo', 'undo', 'Undo (Ctrl+Z)', () => void undo())}
    ${button('bRedo', 'redo', 'Redo (Ctrl+Shift+Z)', () => void redo())}${line}
    ${button('bCut', 'cut', 'Cut (Ctrl+X)', () => void cutSelection(), { label: 'Cut' })}
    ${button('bCopy', 'copy', 'Copy (Ctrl+C)', () => void copySelection(), { label: 'Copy', optional: true })}
    ${button('bPaste', 'paste', 'Paste (Ctrl+V)', () => void pasteClip(), { label: 'Paste', optional: true })}
    ${button('bDel', 'del', 'Delete (Delete)', () => void deleteSelection(), { label: 'Delete' })}${line}
    ${button('bTrim', 'trim', 'Keep only the selection (T)', () => void trimToSelection(), { label: 'Trim' })}
    ${button('bSilence', 'silence', 'Make the selection silent', () => void silenceSelection(), { label: 'Silence', optional: true })}
    ${button('bInsert', 'insert', 'Insert silence at the cursor', () => openAddSilence(), { name: 'Add silence' })}
    ${button('bInsFile', 'insfile', 'Insert another file at the cursor', () => void pickAndInsert(), { name: 'Insert file' })}
    ${button('bSounds', 'music', 'Insert music or a sound at the cursor', pickSound, { name: 'Music & sounds', hidden: !soundLibrary.provided })}
    ${button('bAll', 'all', 'Select all (Ctrl+A)', selectAll)}
    ${button('bMark', 'flag', 'Add marker (M)', () => addMarker())}
    <span class="grow"></span>
    ${button('bTr', 'text', 'Edit the sound by editing its transcript', () => toggleTranscript(), { label: 'Transcript', toggles: true, optional: true })}
    ${button('bSpec', 'spec', 'Spectrogram view (S)', () => toggleSpec(), { name: 'Spectrogram', toggles: true })}${line}
    ${button('bZout', 'zout', 'Zoom out (-)', () => zoomBy(2))}
    ${button('bZin', 'zin', 'Zoom in (+)', () => zoomBy(0.5))}
    ${button('bZsel', 'zsel', 'Zoom to selection', zoomToSelection)}
    ${button('bZfit', 'fit', 'Fit whole clip (0)', showWholeClip)}
  </div>`;
}
