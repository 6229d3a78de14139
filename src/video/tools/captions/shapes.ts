/** "Add a shape": boxes, arrows and the like, which lie among the texts. */
import { html, svg, type TemplateResult } from 'lit-html';
import { openDialog } from '../../../shell';
import { SHAPES, type TextItem, vAddText } from '../../core';

type Look = Pick<TextItem, 'color' | 'sw' | 'sh'>;

/**
 * For shapes without a look of their own, such as the rectangle and the circle.
 */
const USUAL: Look = { color: '#ffffff', sw: 1.6, sh: 1 };
/**
 * Keyed by the ids in SHAPES. An id missing here gets the usual look; one missing among the
 * drawings leaves a button with only its label.
 */
const LOOKS: Readonly<Record<string, Look>> = {
  arrow: { color: '#ff4a3c', sw: 2, sh: 1 },
  line: { color: '#ff4a3c', sw: 2.4, sh: 0.3 },
  frame: { color: '#ff4a3c', sw: 1.6, sh: 1 },
  highlight: { color: '#ffd23f', sw: 1.6, sh: 1 },
};

/** On 60 by 40 units. */
const DRAWINGS: Readonly<Record<string, TemplateResult>> = {
  rect: svg`<rect x="8" y="8" width="44" height="24" rx="4" fill="currentColor"/>`,
  circle: svg`<ellipse cx="30" cy="20" rx="18" ry="14" fill="currentColor"/>`,
  arrow: svg`<path d="M6 16h28V7l20 13-20 13v-9H6z" fill="currentColor"/>`,
  line: svg`<path d="M8 20h44" stroke="currentColor" stroke-width="4" stroke-linecap="round"/>`,
  frame: svg`<rect x="9" y="8" width="42" height="24" rx="3" fill="none" stroke="currentColor" stroke-width="3"/>`,
  highlight: svg`<rect x="4" y="12" width="52" height="16" fill="currentColor" opacity="0.45"/>`,
};

/**
 * The choice becomes a text item that lasts three seconds, with the shape's id and its label as
 * the text. The colour comes from the same look as the button's drawing, so both match.
 */
export function shapeDialog(): void {
  // The body is built before `dialog` has its value. That works because `add` reads it only on a
  // click; closing the dialog while building would throw.
  const dialog = openDialog({
    title: 'Add a shape',
    body: html`<div class="shapegrid">${SHAPES.rows().map(({ id, label }) => {
      const look = LOOKS[id] ?? USUAL;
      const add = () => {
        dialog.close();
        vAddText({ ...look, shape: id, text: label, style: 'plain', anim: 'pop', dur: 3 });
      };
      return html`<button class="btn" @click=${add}><svg viewBox="0 0 60 40" aria-hidden="true"
        style="color:${look.color}">${DRAWINGS[id]}</svg>${label}</button>`;
    })}</div>`,
    buttons: [{ label: 'Close', onClick: (close) => close() }],
  });
}
