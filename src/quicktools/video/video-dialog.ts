/** The dialog that all video tools share: the film, what the tool asks, and what will come out. */
import './video.css';
import { html, nothing, type TemplateResult } from 'lit-html';
import { until } from 'lit-html/directives/until.js';
import { type DialogButton, type DialogHandle, formatTime, openDialog, showToast } from '../../shell';
import { mp4SoundNote } from '../../video/core';
import { qtInfo, sizeText } from '../frame';
import type { Size, Source } from './measures';

export interface VideoDialogSpec {
  title: string;
  source: Source;
  /** The film, or its picture where the browser can't play it, within a stage; none for tools that show nothing. */
  stage?: (film: TemplateResult) => TemplateResult;
  /** The tool's own rows. */
  rows(): unknown;
  /** Whether the film is saved as an MP4 file with sound. It has the film's own by default. */
  isHeard?(): boolean;
  /** Whether there is anything to save. */
  ready?(): boolean;
  /** The brass button. The tool closes the dialog itself, before it begins. */
  go(close: () => void): void;
}

export const sizeOf = ([width, height]: Size) => `${width} × ${height}`;

/** Tenths count in short films only. */
export const lengthText = (seconds: number) => formatTime(seconds, seconds < 10 ? 1 : 0);

/** What comes out, as the strip above the buttons says it. */
export function qtOut(
  before: string,
  result: string,
  after: string | typeof nothing = nothing,
): TemplateResult {
  return html`<p class="qtout" id="qtOut" role="status">${before ? html`<span>${before}</span>` : nothing}<b>${result}</b>${
    after === nothing ? nothing : html`<span class="d">${after}</span>`
  }</p>`;
}

export const qtWarning = (text: string) => html`<p class="note box warn" id="qtWarn">${text}</p>`;

/** Said before anybody waits for the file. */
export const soundWarning = (isHeard: boolean) => (isHeard ? until(mp4SoundNote(), nothing) : nothing);

/** A plain stage, in which the film lies as it is. */
export const plainStage = (film: TemplateResult) => html`<div class="qtstage">${film}</div>`;

function editInEditor(close: () => void): void {
  close();
  showToast('Your video is in the editor. Press Export when you are done.');
}

interface Ways {
  go(close: () => void): void;
  ready: boolean;
  edit(close: () => void): void;
}

/** What leads out of a video tool: into the editor, back, and to the saved file. */
export const qtButtons = ({ go, ready, edit }: Ways): DialogButton[] => [
  { label: 'Edit in the editor', cls: 'left', onClick: edit },
  { label: 'Cancel', onClick: (close) => close() },
  { label: 'Save video', id: 'qtGo', cls: 'primary', disabled: !ready, onClick: go },
];

export function qtVideoDialog({
  title,
  source,
  stage,
  rows,
  isHeard,
  ready,
  go,
}: VideoDialogSpec): DialogHandle {
  const { media, bytes } = source;
  // Some browsers play the sound of a film that they can't show.
  let isShown = true;
  const fail = () => {
    isShown = false;
    dialog.update();
  };
  const film = () =>
    isShown
      ? html`<video id="qtVid" src=${media.url} autoplay loop playsinline .muted=${true} @error=${fail}
          @loadedmetadata=${(event: Event) => (event.target as HTMLVideoElement).videoWidth === 0 && fail()}></video>`
      : html`<img id="qtVid" src=${media.thumb ?? ''} alt="">`;
  const dialog: DialogHandle = openDialog({
    title,
    width: 560,
    body: () => html`<div class="qt">${stage ? stage(film()) : nothing}
      ${qtInfo(media.name, sizeOf([media.width, media.height]), lengthText(media.duration), sizeText(bytes))}
      ${rows()}${soundWarning(media.hasAudio && (isHeard?.() ?? true))}</div>`,
    buttons: () => qtButtons({ go, ready: ready?.() ?? true, edit: editInEditor }),
  });
  return dialog;
}
