/** The view's markup. Ids are what other files find the controls by. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { icon, isBuilt, VIEW_NAMES, type ViewKey } from '../../shell';
import { selectAll } from './clip';
import { exportClip, openAddSilence, openFx, redo, render, toggleSpec, undo } from './operations';
import { fitAudioView, waveWidth, zoomAt, zoomToSelection } from './zoom';

interface ButtonLook {
  /** Beside "btn". */
  cls?: string;
  /** Shown beside the icon; without one the button is square. */
  label?: string;
  /** The label may go when the window gets narrow. */
  optional?: boolean;
  /** What a square button is called; the title without its shortcut by default. */
  name?: string;
  /** For switches: they start off. */
  toggles?: boolean;
  hidden?: boolean;
}

function button(id: string, iconName: string, title: string, press: () => void, look: ButtonLook = {}) {
  const { label, name = title.replace(/ \(.*\)$/, '') } = look;
  return html`<button class="btn ${look.cls ?? ''} ${label ? '' : 'icon'}" id=${id} title=${title}
    aria-label=${label ? nothing : name} aria-pressed=${look.toggles ? 'false' : nothing}
    ?hidden=${look.hidden ?? false} @click=${press}>${icon(iconName)}${
      label ? html`<span class="lbl ${look.optional ? 'opt' : ''}">${label}</span>` : nothing
    }</button>`;
}

const line = html`<span class="sep"></span>`;

function subTabs(current: ViewKey): TemplateResult {
  const tabs: readonly [ViewKey, string][] = [
    ['audio', 'Editor'],
    ['mix', VIEW_NAMES.mix],
    ['batch', VIEW_NAMES.batch],
  ];
  return html`<div class="seg subtabs">${tabs
    .filter(([view]) => isBuilt(view))
    .map(
      ([view, name]) =>
        html`<button data-go=${view} aria-current=${view === current ? 'page' : nothing}>${name}</button>`,
    )}</div>`;
}

const later = () => {};

export function audioView(): TemplateResult {
  return html`
  <div class="filebar">
    ${subTabs('audio')}${line}
    <div class="fname"><input id="fileName" aria-label="File name" spellcheck="false" autocomplete="off"></div>
    <span class="meta" id="fileMeta"></span>
    <span class="grow"></span>
    ${button('bNew', 'plus', 'Start again with an empty editor', later, { cls: 'ghost', label: 'New' })}
    ${button('bOpen', 'open', 'Open a file (Ctrl+O)', later, { cls: 'ghost', label: 'Open' })}
    ${button('bHelp', 'help', 'Keyboard shortcuts (?)', later, { cls: 'ghost' })}
    ${button('bRec', 'mic', 'Record (R)', later, { label: 'Record' })}
    ${button('bExport', 'export', 'Export (Ctrl+S)', () => exportClip(), { cls: 'primary', label: 'Export', hidden: !exportClip.provided })}
  </div>
  <div class="work">
    <div class="pane stage">
      <div class="tbar" role="toolbar" aria-label="Edit">
        ${button('bUndo', 'undo', 'Undo (Ctrl+Z)', () => void undo())}
        ${button('bRedo', 'redo', 'Redo (Ctrl+Shift+Z)', () => void redo())}${line}
        ${button('bCut', 'cut', 'Cut (Ctrl+X)', later, { label: 'Cut' })}
        ${button('bCopy', 'copy', 'Copy (Ctrl+C)', later, { label: 'Copy', optional: true })}
        ${button('bPaste', 'paste', 'Paste (Ctrl+V)', later, { label: 'Paste', optional: true })}
        ${button('bDel', 'del', 'Delete (Delete)', later, { label: 'Delete' })}${line}
        ${button('bTrim', 'trim', 'Keep only the selection (T)', later, { label: 'Trim' })}
        ${button('bSilence', 'silence', 'Make the selection silent', later, { label: 'Silence', optional: true })}
        ${button('bInsert', 'insert', 'Insert silence at the cursor', () => openAddSilence(), { name: 'Add silence', hidden: !openAddSilence.provided })}
        ${button('bInsFile', 'insfile', 'Insert another file at the cursor', later, { name: 'Insert file' })}
        ${button('bAll', 'all', 'Select all (Ctrl+A)', selectAll)}
        ${button('bMark', 'flag', 'Add marker (M)', later)}
        <span class="grow"></span>
        ${button('bSpec', 'spec', 'Spectrogram view (S)', () => toggleSpec(), { name: 'Spectrogram', toggles: true, hidden: !toggleSpec.provided })}${line}
        ${button('bZout', 'zout', 'Zoom out (-)', () => zoomAt(2, waveWidth() / 2))}
        ${button('bZin', 'zin', 'Zoom in (+)', () => zoomAt(0.5, waveWidth() / 2))}
        ${button('bZsel', 'zsel', 'Zoom to selection', zoomToSelection)}
        ${button('bZfit', 'fit', 'Fit whole clip (0)', () => {
          fitAudioView();
          render();
        })}
      </div>
      <div id="deck">
        <canvas id="ruler" aria-label="Time ruler"></canvas>
        <canvas id="wave" aria-label="Waveform"></canvas>
        <canvas id="ov" aria-label="Overview"></canvas>
      </div>
      ${emptyState()}
      <div class="transport">
        <output class="tc" id="tc"></output>
        <div class="keys3">
          ${button('bStart', 'start', 'Go to start (Home)', later, { cls: 'ghost' })}
          ${button('bStop', 'stop', 'Stop', later, { cls: 'ghost' })}
          ${button('bPlay', 'play', 'Play or pause (Space)', later, { cls: 'play', name: 'Play (Space)' })}
          ${button('bEnd', 'end', 'Go to end (End)', later, { cls: 'ghost' })}
          ${button('bLoop', 'loop', 'Loop playback (L)', later, { cls: 'ghost', name: 'Loop', toggles: true })}
        </div>
        <div class="meterbox"><canvas id="meter" aria-label="Level"></canvas></div>
        <div class="times">
          <label>Start<input id="fStart" autocomplete="off"></label>
          <label>End<input id="fEnd" autocomplete="off"></label>
          <label>Length<input id="fLen" autocomplete="off"></label>
        </div>
      </div>
    </div>
    <aside class="pane" aria-label="Effects" ?hidden=${!openFx.provided}>
      <div class="phead"><h2>Effects</h2></div>
      <div class="pbody" id="rack"></div>
    </aside>
  </div>`;
}

function emptyState(): TemplateResult {
  return html`<div class="empty" id="empty">
    <h2>Open an audio file</h2>
    <p>or drop it here</p>
  </div>`;
}
