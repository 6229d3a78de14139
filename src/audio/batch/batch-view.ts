/** The view of batch processing: files at the left, what is done to them at the right. */
import { html, nothing, type TemplateResult } from 'lit-html';
import {
  counted,
  drawView,
  icon,
  isTouchScreen,
  openLinkDialog,
  partsAt,
  pickFiles,
  SOUND_FILES,
} from '../../shell';
import { type ExportFormat, formatOptions } from '../dsp';
import { button, subTabs } from '../editor';
import { addBatchFiles, clearBatch, removeBatchFile } from './files';
import { runBatch } from './run';
import { type BatchFile, BX, batchChoice } from './state';
import { type BatchStep, offeredSteps } from './steps';

const choose = async () => addBatchFiles(await pickFiles({ accept: SOUND_FILES }));

/**
 * Needs no new drawing, since the select already shows the choice. The next drawing passes it to
 * `formatOptions`.
 */
const chooseFormat = ({ target }: Event) => {
  batchChoice.format = (target as HTMLSelectElement).value as ExportFormat;
};

/**
 * Draws everything from `BX` and `batchChoice` and keeps nothing itself, so a change there shows
 * only once the view is drawn again. While a batch runs, the controls that add, remove or clear
 * files are disabled.
 */
export function batchView(): TemplateResult {
  const { length: count } = BX.files;
  const files = counted(count, 'file');
  // One button both starts and cancels, and calls `runBatch` either way. During a run it is
  // disabled as soon as `BX.cancel` is set; otherwise it is disabled while there are no files.
  const verb = BX.running ? 'Cancel' : count > 1 ? `Process ${files}` : 'Process file';
  // `BX.progress` is a share of one, so 0.25 fills a quarter of the bar; `null` hides it, whereas
  // 0 shows it empty.
  return html`
  <div class="filebar">
    ${subTabs('batch')}<span class="sep"></span>
    <div class="fname">${partsAt('batch', 'name')}</div>
    <span class="meta" id="bMeta">${count > 0 ? files : ''}</span>
    <span class="grow"></span>${partsAt('batch', 'export')}
  </div>
  <div class="work">
    <section class="pane" aria-label="Files">
      <div class="phead"><h2>Files</h2>
        ${button('bLinkF', 'link', 'Add a file from a link', () => openLinkDialog('batch'), { cls: 'ghost', label: 'From a link', disabled: BX.running })}
        <button class="btn ghost" id="bClr" ?disabled=${BX.running || count === 0} @click=${clearBatch}>Clear</button>
        ${button('bAddF', 'insfile', 'Add audio or video files', () => void choose(), { label: 'Add files', disabled: BX.running })}
      </div>
      <div class="pbody">
        <ul id="bList" ?hidden=${count === 0}>${BX.files.map(fileRow)}</ul>
        ${dropPlace(count > 0)}
      </div>
    </section>
    <section class="pane" aria-label="Steps">
      <div class="phead"><h2>What to do with each file</h2></div>
      <div class="pbody" id="bSteps">${offeredSteps().map(stepRow)}</div>
      <div class="bsave">
        <div class="field"><div class="frow"><label for="bFmt">Save as</label></div>
          <select id="bFmt" aria-label="Output format" @change=${chooseFormat}>${formatOptions(batchChoice.format, batchChoice.hasAac, false)}</select></div>
        <div class="bar" id="bBar" ?hidden=${BX.progress === null}><i style="width:${100 * (BX.progress ?? 0)}%"></i></div>
        <button class="btn lg ${BX.running ? '' : 'primary'}" id="bRun" @click=${() => void runBatch()}
          ?disabled=${BX.running ? BX.cancel : count === 0}>${verb}</button>
      </div>
    </section>
  </div>`;
}

function sizeText(bytes: number): string {
  // Under a tenth of a megabyte it counts in KB, rounded up so that even one byte shows as 1 KB:
  // 50,000 bytes give "49 KB", and 1,572,864 give "1.5 MB".
  const megabytes = bytes / 1024 ** 2;
  return megabytes < 0.1 ? `${Math.ceil(bytes / 1024)} KB` : `${megabytes.toFixed(1)} MB`;
}

/**
 * A status takes the place of the size as soon as there is one. Removing goes by id, because two
 * files may have the same name.
 */
function fileRow({ id, file: { name, size }, status, cls }: BatchFile): TemplateResult {
  const remove = `Remove ${name}`;
  return html`<li class=${cls || nothing}><span title=${name}>${name}</span>
    <small>${status || sizeText(size)}</small>
    <button class="btn ghost icon" title=${remove} aria-label=${remove} ?disabled=${BX.running}
      @click=${() => removeBatchFile(id)}>${icon('x')}</button></li>`;
}

/** Pressed anywhere, it lets the user choose files. */
function dropPlace(more: boolean): TemplateResult {
  // `currentTarget` is the whole drop place, even when the event comes from something inside it.
  // Moving between its children also sends a `dragleave`, and the next `dragover` puts the
  // highlight back. These listeners only switch the highlight; they don't take the files.
  const light = (on: boolean) => (event: DragEvent) =>
    (event.currentTarget as HTMLElement).classList.toggle('over', on);
  // The buttons inside have no listener of their own: their clicks rise to the surrounding
  // element, so the choice opens once. That element can't be disabled as a button can, hence the
  // check.
  const pick = () => {
    if (!BX.running) void choose();
  };
  return html`<div class="dropz" id="bDrop" @click=${pick}
    @dragenter=${light(true)} @dragover=${light(true)} @dragleave=${light(false)} @drop=${light(false)}>${
      more
        ? html`<button class="btn ghost" ?disabled=${BX.running}>${isTouchScreen() ? 'Choose more files' : 'Drop more files here'}</button>`
        : html`<h2>${isTouchScreen() ? 'Choose audio or video files' : 'Drop audio or video files here'}</h2>
          <button class="btn lg primary">${icon('insfile')}Choose files</button>`
    }</div>`;
}

/**
 * `value` is the default and counts until the user picks something else for this step.
 */
function stepRow({ id, label, options, value }: BatchStep): TemplateResult {
  const on = batchChoice.steps.has(id);
  const tick = ({ target }: Event) => {
    if ((target as HTMLInputElement).checked) batchChoice.steps.add(id);
    else batchChoice.steps.delete(id);
    // The select beside the box is enabled only while the step is on, so it has to be drawn again.
    drawView('batch');
  };
  // Kept apart from `steps`: a step that is turned off and on again still has its setting.
  const set = ({ target }: Event) => batchChoice.settings.set(id, (target as HTMLSelectElement).value);
  const chosen = batchChoice.settings.get(id) ?? value;
  // `.checked` sets the property, because the attribute would only give the state that the box
  // starts with.
  return html`<div class="bstep"><label class="check"><input type="checkbox" data-step=${id} .checked=${on} @change=${tick}>${label}</label>
    ${
      options
        ? html`<select data-opt=${id} aria-label="${label} setting" ?disabled=${!on} @change=${set}>${options.map(
            ([option, name]) => html`<option value=${option} ?selected=${option === chosen}>${name}</option>`,
          )}</select>`
        : nothing
    }</div>`;
}
