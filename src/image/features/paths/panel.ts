/** What a path is filled with, its line, and its points. */
import { html } from 'lit-html';
import {
  checkRow,
  chipRow,
  colorField,
  editDesign,
  editField,
  IM,
  layerSlider,
  type PathLayer,
  type RightSection,
  setLayerProp,
} from '../../core';
import { pathEdit } from './edit-path';
import { editPoints } from './point-edit';

const USUAL_FILL = '#6366f1';

type Form = 'closed' | 'open' | 'empty';

function reform(layer: PathLayer, form: Form): void {
  editDesign(() => {
    // Taking the fill away leaves `closed` alone, and opening the path leaves the fill alone, so
    // closing it again brings the former colour back.
    if (form === 'empty') layer.fill = null;
    else layer.closed = form === 'closed';
    // A closed path without a fill would show as "No fill", so it gets the usual colour here
    // unless it already has one.
    if (form === 'closed') layer.fill ??= USUAL_FILL;
  });
}

function fields(layer: PathLayer) {
  const { id, fill, stroke, closed, dash = false } = layer;
  const isEdited = IM.pathEdit === id;
  // Openness is tested first: an open path may still carry a fill that is not painted.
  const form: Form = !closed ? 'open' : fill ? 'closed' : 'empty';
  return html`${colorField('imPathFill', fill ?? USUAL_FILL, 'Fill colour', (colour) => editField(id, 'fill', colour), 'Fill')}
    ${chipRow(
      [
        ['closed', 'Closed'],
        ['open', 'Open line'],
        ['empty', 'No fill'],
      ] as const,
      form,
      (to) => reform(layer, to),
    )}
    ${colorField('imPathLine', stroke?.c ?? '#111111', 'Line colour', (colour) => editField(id, 'stroke.c', colour), 'Line')}
    ${layerSlider(layer, 'stroke.w', 'Width', [0, 80])}
    ${checkRow('Dashed', dash, (isOn) => setLayerProp(layer, 'dash', isOn))}
    <button class="btn imwide ${isEdited ? 'primary' : ''}" id="imPathPts"
      @click=${() => editPoints(pathEdit, isEdited ? null : id)}>${isEdited ? 'Done editing points' : 'Edit points'}</button>`;
}

export const PATH_FIELDS: RightSection = {
  id: 'path',
  order: 200,
  title: 'Path',
  // This test is what makes the cast to PathLayer in `body` hold.
  when: ({ layer }) => layer?.type === 'path',
  body: ({ layer }) => fields(layer as PathLayer),
};
