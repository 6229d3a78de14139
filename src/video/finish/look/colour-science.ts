/** In which space the project's colours are worked on. */
import { html, type TemplateResult } from 'lit-html';
import { fieldRow, optionsHtml, showToast } from '../../../shell';
import { edit, VX } from '../../core';

/**
 * The first of each pair is the option's value. The word 'aces' has to be the same here, in choose
 * and in the field below, or the list and the setting part ways.
 */
const SCIENCES = [
  ['709', 'Standard (Rec.709)'],
  ['aces', 'ACES (ACEScct, filmic)'],
] as const;

const EXPLAINED =
  'ACES grades in a wide, filmic working space (ACEScct) and rolls off highlights like film. Standard grades in Rec.709.';

function choose(event: Event): void {
  // Taken once, for both the edit and the message. Any value but 'aces' counts as Rec.709.
  const aces = (event.target as HTMLSelectElement).value === 'aces';
  edit(() => {
    VX.aces = aces;
  });
  showToast(
    aces
      ? 'Grading in ACES: colour works in a wide space and highlights roll off softly.'
      : 'Grading in standard Rec.709.',
  );
}

export function colourScienceField(): TemplateResult {
  return fieldRow(
    'Colour science',
    html`<select id="vpAces" title=${EXPLAINED} @change=${choose}>${optionsHtml(SCIENCES, VX.aces ? 'aces' : '709')}</select>`,
    'vpAces',
  );
}
