import { html, type TemplateResult } from 'lit-html';
import { EXPORT_FORMATS, type ExportFormat, isRingtone, needsAac } from './export-formats';

/** The options of every format; those that the browser can't make are greyed out and say why. */
export function formatOptions(chosen: ExportFormat, hasAac: boolean, ringtones = true): TemplateResult {
  const groups = EXPORT_FORMATS.filter(({ formats }) => ringtones || !isRingtone(formats[0]![0]));
  return html`${groups.map(
    ({ label, formats }) =>
      html`<optgroup label=${label}>${formats.map(([id, name]) => {
        const missing = needsAac(id) && !hasAac;
        return html`<option value=${id} ?selected=${id === chosen} ?disabled=${missing}>${
          missing ? `${name} (needs Chrome, Edge or Safari)` : name
        }</option>`;
      })}</optgroup>`,
  )}`;
}
