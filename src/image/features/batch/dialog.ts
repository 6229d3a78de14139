/** Asks what is to be done with many photos, and then for the photos. */
import { html, nothing, type TemplateResult } from 'lit-html';
import { type Choice, openDialog, optionsHtml, PHOTO_FILES, pickFiles } from '../../../shell';
import { getBrandKit, IM, PHOTO_LOOKS, writesWebp } from '../../core';
import { RAW_FILES } from '../raw/install';
import { type BatchOptions, imBatchRun, photoPlace } from './run';

const USUAL_SIDE = 2048;

/** A step that can be switched on, with its setting beside it. Who sets it wants it. */
function step(id: string, label: string, isOn: boolean, setting?: TemplateResult): TemplateResult {
  // `currentTarget` is the span that listens, not the field that was changed, so its parent is the
  // row and the first checkbox in it belongs to this step.
  const wanted = (event: Event) => {
    const row = (event.currentTarget as HTMLElement).parentElement!;
    row.querySelector<HTMLInputElement>('input[type=checkbox]')!.checked = true;
  };
  return html`<div class="batchstep"><label class="check"><input type="checkbox" id=${id} .checked=${isOn}>${label}</label>
    ${setting ? html`<span @input=${wanted}>${setting}</span>` : nothing}</div>`;
}

/**
 * A checkbox that isn't in the dialog reads as off, as 'ibTp' does when the design has no place
 * for a photo. `value` has no such fallback, so the fields it reads must be there whenever their
 * step is on, and 'ibRsV' and 'ibF' in every case.
 */
function readOptions(dialog: HTMLElement): BatchOptions {
  const field = (id: string) => dialog.querySelector<HTMLInputElement | HTMLSelectElement>(`#${id}`);
  const isOn = (id: string) => (field(id) as HTMLInputElement | null)?.checked ?? false;
  const value = (id: string) => field(id)!.value;
  // An empty field, text or 0 ends up as the usual 2048. Other numbers are held to 64 to 12000
  // below, because `min` and `max` on the input don't stop typed values: 50 becomes 64, and 20000
  // becomes 12000.
  const side = Math.round(Number(value('ibRsV'))) || USUAL_SIDE;
  return {
    rs: isOn('ibRs') ? Math.min(12_000, Math.max(64, side)) : 0,
    en: isOn('ibEn'),
    lk: isOn('ibLk') ? Number(value('ibLkV')) : null,
    bg: isOn('ibBg'),
    wm: isOn('ibWm') ? value('ibWmV').trim() : '',
    tp: isOn('ibTp'),
    fmt: value('ibF') as BatchOptions['fmt'],
  };
}

export function openBatchDialog(): void {
  // Numbered before the first look is cut off, so each choice keeps its true place in
  // `PHOTO_LOOKS`, by which `batchAdjust` finds it. Numbering after `slice` would apply the look
  // before the chosen one. The preselected 1 is thus the first look on offer.
  const looks = PHOTO_LOOKS.map(([name], index): Choice => [index, name]).slice(1);
  const formats: Choice[] = [
    ['jpg', 'JPG'],
    ['png', 'PNG (keeps transparency)'],
  ];
  if (writesWebp()) formats.push(['webp', 'WebP']);
  const { ov } = openDialog({
    title: 'Edit many photos at once',
    width: 560,
    sub: 'Pick what to do, then choose the photos. Everything happens on your device and you get one zip back.',
    body: html`
      ${step(
        'ibRs',
        'Resize, longest side',
        true,
        html`<input type="number" id="ibRsV" min="64" max="12000" value=${USUAL_SIDE} aria-label="Longest side in pixels"> px`,
      )}
      ${step('ibEn', 'Auto-enhance', false)}
      ${step('ibLk', 'Apply a look', false, html`<select id="ibLkV" aria-label="Look">${optionsHtml(looks, 1)}</select>`)}
      ${step('ibBg', 'Remove the background (AI, slower)', false)}
      ${step(
        'ibWm',
        'Add a watermark',
        false,
        html`<input type="text" id="ibWmV" value=${`© ${getBrandKit().name || 'Your name'}`} aria-label="Watermark">`,
      )}
      ${photoPlace(IM.doc) ? step('ibTp', 'Put each photo into this design (replaces its first photo)', false) : nothing}
      <div class="batchstep"><label for="ibF">Save as</label><span><select id="ibF">${optionsHtml(formats, 'jpg')}</select></span></div>`,
    buttons: [
      { label: 'Cancel', onClick: (close) => close() },
      {
        label: 'Choose photos',
        cls: 'primary',
        async onClick(close) {
          // Read into plain values before the dialog closes, so that nothing later depends on its
          // fields.
          const options = readOptions(ov);
          close();
          const files = await pickFiles({ accept: `${PHOTO_FILES},${RAW_FILES}` });
          // When no file was picked, nothing runs, and the dialog is already gone.
          if (files.length > 0) await imBatchRun(files, options);
        },
      },
    ],
  });
}
