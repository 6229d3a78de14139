/** The dialog through which every sound leaves the program. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { byId, cleanFileName, currentView, formatTime, layers, openDialog, showToast } from '../../../shell';
import { aacEncoderAvailable } from '../encode/aac-available';
import type { SampleRange } from '../types';
import { type ExportFormat, isRingtone, M4R_MAX_SECONDS, needsAac } from './export-formats';
import type { AudioExportSource } from './export-operation';
import { type ExportChoice, planExport } from './export-plan';
import { runExport } from './export-run';
import { formatOptions } from './format-options';

/** The choices of the last export, while the page is open. */
let remembered: ExportChoice = {
  fmt: 'mp3-192',
  fin: false,
  fout: false,
  flen: 1,
  split: false,
  title: '',
  artist: '',
};

/** The sound that the remembered title was given to. Another one would carry it unseen. */
let titled = '';

/**
 * In seconds. One choice serves both fades, and a remembered length is selected again by strict
 * equality with an entry here.
 */
const FADE_SECONDS = [0.5, 1, 2, 3, 5];
const RATES: readonly (readonly [rate: number, label: string])[] = [
  [48_000, '48 kHz'],
  [44_100, '44.1 kHz'],
  [22_050, '22.05 kHz'],
];

/**
 * Shows one decimal only where the rate isn't a whole number of kilohertz: 48000 gives "48 kHz",
 * 44100 gives "44.1 kHz".
 */
const kilohertz = (rate: number) => `${(rate / 1000).toFixed(rate % 1000 === 0 ? 0 : 1)} kHz`;

/** The nearest format that the browser can make. */
function possibleFormat(format: ExportFormat, hasAac: boolean): ExportFormat {
  // Only the two formats starting with "m4" depend on the encoder, so the rest pass unchanged.
  // Without it, "m4r" becomes "mp3-ring" and so stays a ringtone, with its limit of 40 seconds,
  // while "m4a-256" becomes "mp3-192".
  if (hasAac || !needsAac(format)) return format;
  return isRingtone(format) ? 'mp3-ring' : 'mp3-192';
}

const value = (id: string) => byId<HTMLInputElement | HTMLSelectElement>(id).value;
/**
 * The box for splitting is drawn only when there are markers. A missing box counts as not ticked,
 * so an export of a sound without markers also sets the remembered `split` to false.
 */
const ticked = (id: string) =>
  document.getElementById(id) instanceof HTMLInputElement && byId<HTMLInputElement>(id).checked;

/** They can be taken along before the sound is published. */
function creditsField(credits: readonly string[]): TemplateResult {
  const copy = async () => {
    const text = byId<HTMLTextAreaElement>('exCredits');
    // Selected before the clipboard is tried, so that the text is ready for Ctrl+C if the browser
    // refuses.
    text.select();
    try {
      await navigator.clipboard.writeText(text.value);
      showToast('Credits copied');
    } catch {
      showToast('The text is selected. Copy it with Ctrl+C.');
    }
  };
  // One row more than there are credits, for the "Music:" line, but at most five: two credits give
  // three rows, ten give five and the rest scrolls.
  return html`<div class="field"><div class="frow"><label for="exCredits">Credits to write under your work</label>
      <button class="btn" @click=${() => void copy()}>Copy credits</button></div>
    <textarea id="exCredits" readonly rows=${Math.min(5, credits.length + 1)} .value=${['Music:', ...credits].join('\n')}></textarea></div>`;
}

export async function openExportDialog(
  format?: ExportFormat | null,
  given?: AudioExportSource | null,
): Promise<void> {
  // Zero for no source, null channels, an empty list of channels or an empty first channel, so one
  // test below turns all of them away.
  const length = given?.ch?.[0]?.length ?? 0;
  if (!given?.ch || length === 0) {
    showToast('Open a file first.');
    return;
  }
  // What is exported is what was there when the dialog opened.
  const source = { ...given, ch: given.ch };
  // Taken from the shallow copy, so a caller that later sets another `ch` or `sel` on its object
  // doesn't change this export. The sample arrays themselves are shared, which works because they
  // are never changed in place.
  const { sr, sel, markers = [], credits = [] } = source;
  // Must be known before the first drawing: it decides both the format chosen at the start and
  // which options are greyed out.
  const hasAac = await aacEncoderAvailable();
  const all: SampleRange = { a: 0, b: length };
  const duration = ({ a, b }: SampleRange) =>
    html`<span class="faint mono">(${formatTime((b - a) / sr)})</span>`;
  // A format asked for by the caller goes before the remembered one, and either is replaced if the
  // browser can't make it. `fmt` and `range` are the dialog's state: the handlers change them and
  // then call `dialog.update()` to have the body drawn from them again.
  let fmt = possibleFormat(format ?? remembered.fmt, hasAac);
  let range = sel ?? all;

  /** How many files the parts between markers make: a marker outside what is exported cuts nothing. */
  const files = () => {
    // Planned with `split` on whatever the box says, so the count tells what ticking it would do.
    // With markers at 100, 250 and 900 and a range from 100 to 900, only 250 lies inside, which
    // makes two files. A ringtone is never split and shows one.
    const { length: count } = planExport(source, range, { fmt, split: true }).parts;
    return count === 1 ? '1 file' : `${count} files in a .zip`;
  };

  // Drawn again on each update. The boxes and texts are bound to values that stay the same while
  // the dialog is open, and lit-html writes only bindings that changed, so what the user has
  // ticked or typed survives. `dialog` is assigned further down, so only the event handlers may
  // use it, not the drawing itself.
  const body = () => html`
    <div class="field"><div class="frow"><label for="exName">File name</label></div>
      <input type="text" id="exName" value=${cleanFileName(source.name) || 'audio'} spellcheck="false" autocomplete="off"></div>
    <div class="field"><div class="frow"><label for="exFmt">Format</label></div>
      <select id="exFmt" @change=${() => {
        fmt = value('exFmt') as ExportFormat;
        dialog.update();
      }}>${formatOptions(fmt, hasAac)}</select></div>
    <fieldset @change=${() => {
      range = sel && byId<HTMLInputElement>('exSel').checked ? sel : all;
      dialog.update();
    }}>
      <div class="frow"><span>Export</span></div>
      <label class="check"><input type="radio" name="exRange" value="all" ?checked=${!sel}>
        <span>Whole clip ${duration(all)}</span></label>
      <label class="check"><input type="radio" name="exRange" value="sel" id="exSel" ?checked=${Boolean(sel)} ?disabled=${!sel}>
        <span>Selection ${sel ? duration(sel) : nothing}</span></label>
    </fieldset>
    <div class="checks">
      <label class="check"><input type="checkbox" id="exFin" ?checked=${remembered.fin}>Fade in</label>
      <label class="check"><input type="checkbox" id="exFout" ?checked=${remembered.fout}>Fade out</label>
      <select id="exFlen" aria-label="Fade length">${FADE_SECONDS.map(
        (seconds) =>
          html`<option value=${seconds} ?selected=${seconds === remembered.flen}>${seconds} s</option>`,
      )}</select>
    </div>
    ${
      markers.length > 0
        ? html`<label class="check"><input type="checkbox" id="exSplit" ?checked=${remembered.split}>
          <span>Save each part between markers as its own file (${files()})</span></label>`
        : nothing
    }
    ${credits.length > 0 ? creditsField(credits) : nothing}
    <p class="note warn" id="exWarn" ?hidden=${!isRingtone(fmt) || range.b - range.a <= M4R_MAX_SECONDS * sr}>Ringtones can be up to 40 seconds. Select the part you want, or the first 40 seconds will be used.</p>
    <details class="vsec"><summary>More options</summary><div class="fields">
      <div class="cols">
        <div class="field"><div class="frow"><label for="exRate">Sample rate</label></div>
          <select id="exRate"><option value="0">Keep (${kilohertz(sr)})</option>${RATES.map(
            ([rate, label]) => html`<option value=${rate}>${label}</option>`,
          )}</select></div>
        <div class="field"><div class="frow"><label for="exCh">Channels</label></div>
          <select id="exCh"><option value="0">Keep (${source.ch.length === 1 ? 'mono' : 'stereo'})</option>
            <option value="2">Stereo</option><option value="1">Mono</option></select></div>
      </div>
      <div class="field"><div class="frow"><label for="exTitle">Title</label></div>
        <input type="text" id="exTitle" value=${source.name === titled ? remembered.title : ''}></div>
      <div class="field"><div class="frow"><label for="exArtist">Artist</label></div>
        <input type="text" id="exArtist" value=${remembered.artist}></div>
    </div></details>`;

  // Kept to find out, once the dialog has closed, whether the user is still in the same place.
  const view = currentView();
  const dialog = openDialog({
    title: 'Export',
    width: 500,
    body,
    buttons: [
      { label: 'Cancel', onClick: (close) => close() },
      {
        label: 'Export',
        cls: 'primary',
        id: 'exGo',
        // The fields are looked up in the document by their ids, so everything is read before the
        // dialog closes.
        onClick(close) {
          // A new object rather than a change to the old one: an export that is still running
          // holds the earlier object and must keep its own choices.
          remembered = {
            fmt,
            fin: ticked('exFin'),
            fout: ticked('exFout'),
            flen: Number(value('exFlen')),
            split: ticked('exSplit'),
            title: value('exTitle').trim(),
            artist: value('exArtist').trim(),
          };
          // Stored together with the title. The next dialog fills in the title only for a sound of
          // the same name, whereas the artist is filled in for any sound.
          titled = source.name;
          // These hold for this export only and aren't remembered. A rate or channel count of 0
          // means that the sound keeps its own.
          const form = {
            name: value('exName'),
            rate: Number(value('exRate')),
            channels: Number(value('exCh')),
          };
          close();
          // Not awaited: the dialog is already gone, and `runExport` shows progress, and failures
          // while rendering, by itself.
          void runExport(source, range, remembered, form);
        },
      },
    ],
  });
  // Runs after Cancel as well as after Export. The way back is taken only if no other dialog has
  // opened and the view is unchanged, since it would otherwise cover what the user has moved on
  // to.
  void dialog.closed.then(() => {
    if (!layers.dialog && currentView() === view) source.back?.();
  });
}
