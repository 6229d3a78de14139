/** The page itself, when nothing on it is selected. */
import { html, type TemplateResult } from 'lit-html';
import { fieldRow, typedValue } from '../../../shell';
import { imResizeDoc, openResizeDesignDialog } from '../commands/resize';
import { LEAST_SIDE, MOST_SIDE } from '../content/sizes';
import { editLive } from '../history/live-edit';
import { editDesign } from '../history/undo';
import type { RightSection } from '../tables/panels';
import type { DesignDocument, GradientFill } from '../types';
import { colorField, gradientRow, takeNumber } from './fields';

/**
 * A name that is empty or only blanks becomes "Untitled design". If the trimmed name is the one
 * the document has, the edit reports false and changes nothing.
 */
function rename({ target }: Event): void {
  const name = (target as HTMLInputElement).value.trim() || 'Untitled design';
  editDesign((doc) => {
    if (doc.name === name) return false;
    doc.name = name;
    return true;
  });
}

function page({ name, w, h }: DesignDocument): TemplateResult {
  // Each of the two fields hands over its own new side and passes the other on as it is. The
  // number already shown asks for no resize, and another one is rounded first, so 799.6 becomes
  // 800.
  const side = (id: string, label: string, value: number, resize: (to: number) => void) =>
    fieldRow(
      label,
      html`<input type="number" id=${id} min=${LEAST_SIDE} max=${MOST_SIDE} .value=${typedValue(String(value))}
        @change=${(event: Event) => takeNumber(event, (to) => to !== value && resize(Math.round(to)))}>`,
      id,
    );
  return html`${fieldRow('Name', html`<input id="imName" maxlength="120" .value=${typedValue(name)} @change=${rename}>`, 'imName')}
    ${side('imW', 'Width', w, (to) => imResizeDoc(to, h, false))}
    ${side('imH', 'Height', h, (to) => imResizeDoc(w, to, false))}
    <button class="btn" id="imResize" @click=${openResizeDesignDialog}>Resize design…</button>`;
}

function background({ bg }: DesignDocument): TemplateResult {
  // A gradient, or null for "Transparent", is an edit of its own, while a plain colour goes
  // through a live edit. Both write `bg`, so whichever is chosen last replaces the other kind.
  const choose = (fill: GradientFill | null) =>
    editDesign((doc) => {
      doc.bg = fill;
    });
  const pick = (colour: string) =>
    editLive((doc) => {
      doc.bg = colour;
    });
  return html`${colorField('imBg', bg, 'Background colour', pick)}${gradientRow('page', choose, { none: 'Transparent' })}`;
}

export const PAGE: readonly RightSection[] = [
  { id: 'page', order: 100, when: ({ layers }) => layers.length === 0, body: ({ doc }) => page(doc) },
  {
    id: 'background',
    order: 200,
    title: 'Background',
    // The same condition as for the section above, so that the two come and go together.
    when: ({ layers }) => layers.length === 0,
    body: ({ doc }) => background(doc),
  },
];
