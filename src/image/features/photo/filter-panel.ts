/** The filters of the selected photo, each with its settings, and those that can be added. */
import { html, type TemplateResult } from 'lit-html';
import { icon } from '../../../shell';
import {
  colorField,
  DEFAULT_ADJ,
  editField,
  isPixelLayer,
  type PhotoFilterEntry,
  type PixelLayer,
  type RightSection,
  setLayerProp,
  sliderRow,
} from '../../core';
import { PHOTO_FILTERS, USUAL_FILTER } from './filters';

/**
 * Writes the whole `adj` object anew with `fl` exchanged, so the other adjustments stay. A photo
 * that has none yet starts from `DEFAULT_ADJ`.
 */
function setFilters(photo: PixelLayer, fl: PhotoFilterEntry[]): void {
  setLayerProp(photo, 'adj', { ...(photo.adj ?? DEFAULT_ADJ), fl });
}

/**
 * `at` is the filter's place in the list. Editing and removing both go by this place, not by the
 * kind.
 */
function settings(photo: PixelLayer, entry: PhotoFilterEntry, at: number): TemplateResult {
  const { k } = entry;
  // A kind that isn't on offer shows its own key as the label, so its row still appears and can be
  // removed.
  const label = PHOTO_FILTERS.find(([key]) => key === k)?.[1] ?? k;
  // Takes the list from the photo at the time of the change, not from when the row was drawn. Only
  // the entry at `at` is copied with the new field; the others are passed on as they are.
  const change = (field: Partial<PhotoFilterEntry>) =>
    editField(
      photo.id,
      'adj.fl',
      photo.adj!.fl!.map((other, i) => (i === at ? { ...other, ...field } : other)),
    );
  // A field that the entry lacks shows its value from `USUAL_FILTER`, the same fallback that
  // `settingsFor` uses for drawing, so the slider agrees with the picture.
  const slider = (
    field: 'v' | 'a' | 'y',
    name: string,
    text: string,
    min: number,
    max: number,
    step: number,
    unit = '',
  ) =>
    sliderRow({
      ...{ key: `filter.${at}.${name}`, label: text, min, max, step, unit },
      value: entry[field] ?? USUAL_FILTER[field],
      change: (value) => change({ [field]: value }),
    });
  const colour = (field: 'c1' | 'c2', id: string, text: string) =>
    colorField(id, entry[field] ?? USUAL_FILTER[field], text, (value) => change({ [field]: value }), text);
  const remove = () =>
    setFilters(
      photo,
      photo.adj!.fl!.filter((_, i) => i !== at),
    );
  return html`<div class="imfilter">${label}
      <button class="btn ghost icon" data-flx=${at} title="Remove" aria-label="Remove ${label}" @click=${remove}>${icon('x')}</button></div>
    ${slider('v', 'amount', 'Amount', 0, 1, 0.02)}
    ${k === 'motion' ? slider('a', 'angle', 'Angle', 0, 180, 1, '°') : ''}
    ${k === 'tilt' ? slider('y', 'focus', 'Focus', 0.1, 0.9, 0.01) : ''}
    ${k === 'duotone' ? [colour('c1', `imFd1_${at}`, 'Dark colour'), colour('c2', `imFd2_${at}`, 'Light colour')] : ''}`;
}

function filters(photo: PixelLayer): TemplateResult {
  const fl = photo.adj?.fl ?? [];
  // Kinds already in the list aren't offered again, so a chip can't add a second one of the same
  // kind. With `oil` in the list, eleven of the twelve chips remain.
  const others = PHOTO_FILTERS.filter(([key]) => !fl.some(({ k }) => k === key));
  return html`${fl.map((entry, i) => settings(photo, entry, i))}
    <div class="chips">${others.map(
      ([k, label, v]) =>
        html`<button class="chip" data-fladd=${k} @click=${() => setFilters(photo, [...fl, { k, v }])}>+ ${label}</button>`,
    )}</div>`;
}

export const FILTERS_OF_PHOTO: RightSection = {
  id: 'filters',
  order: 450,
  title: 'Filters',
  folded: true,
  when: ({ layer }) => isPixelLayer(layer ?? undefined),
  body: ({ layer }) => filters(layer as PixelLayer),
};
