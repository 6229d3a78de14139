/** Asks what file the design is to become, and makes it. */
import { html, nothing } from 'lit-html';
import {
  type Choice,
  type DialogHandle,
  fieldRow,
  fitsCanvas,
  fittingScale,
  openDialog,
  optionsHtml,
} from '../../../shell';
import { endOpenDesignGestures } from '../history/undo';
import { imSyncPage } from '../page-list';
import { IM } from '../state';
import {
  type DesignExportFormat,
  type ExportChoices,
  type ExportField,
  exportActions,
  exportFormats,
} from '../tables/files';
import type { DesignDocument } from '../types';
import { makeFile } from './make-file';

const SCALES = [0.5, 1, 2, 3];
/**
 * The first value is also the quality that the dialog starts with, so that the list has an entry
 * to show as selected.
 */
const QUALITIES: readonly Choice[] = [
  [0.95, 'High'],
  [0.85, 'Medium'],
  [0.7, 'Small file'],
];

/** Sizes in which the file can be made. */
function scalesOf({ fields, mostSide = Infinity }: DesignExportFormat, { w, h }: DesignDocument): number[] {
  // Formats without a choice of size are made at 1 and skip the checks below, so size never hides
  // them.
  if (!fields.includes('scale')) return [1];
  // Phones may hold no more than most of a large page.
  const most = Math.floor(100 * fittingScale(w, h)) / 100;
  // The set drops `most` when it equals a fixed scale. The order must ascend, because `choices`
  // takes the last scale that isn't too large and falls back on the first. With a `mostSide` of
  // 16,383, a page 8000 wide may keep 2 (16,000) but loses 3 (24,000).
  return [...new Set([...SCALES, most])]
    .sort((a, b) => a - b)
    .filter((scale) => fitsCanvas(w * scale, h * scale) && Math.max(w, h) * scale <= mostSide);
}

/**
 * Gestures are ended and the page synced before anything is read from the design. After that,
 * `format` and `chosen` hold what was picked, and `choices` works out from them what the current
 * format can do. A pick that one format can't use is therefore kept for the next.
 */
export function imExportDialog(): void {
  endOpenDesignGestures();
  const { doc } = IM;
  if (!doc) return;
  imSyncPage(doc);
  const { w, h, cur = 0, pages = [] } = doc;
  // Formats that can't be made in any size are left out. Sorting only moves the leading ones to
  // the front; the rest keep their order.
  const formats = exportFormats
    .rows()
    .filter((format) => format.shown?.(doc) !== false && scalesOf(format, doc).length > 0)
    .sort((a, b) => Number(b.leads?.(doc) ?? false) - Number(a.leads?.(doc) ?? false));
  // A leading format wins. Otherwise the last match counts, since PNG accepts every design and
  // would hide a better fit such as PDF for a 2480 × 3508 page.
  let format =
    formats.find(({ leads }) => leads?.(doc)) ?? formats.findLast(({ first }) => first?.(doc)) ?? formats[0]!;
  // `transparent` is null until somebody uses the tick box; until then the pages' backgrounds
  // decide.
  const chosen = { pages: 'all', scale: 1, quality: 0.95, transparent: null as boolean | null };
  let dialog: DialogHandle | null = null;

  const has = (field: ExportField) => format.fields.includes(field);
  const choices = (): ExportChoices => {
    const scales = scalesOf(format, doc);
    // A `whole` format takes all pages whatever was picked; one that has no pages field takes just
    // the current page.
    const isAll = format.whole || (has('pages') && chosen.pages === 'all');
    const made = isAll ? [...pages.keys()] : [cur];
    // No page loses its background unless somebody wants that.
    const isClear = chosen.transparent ?? made.every((page) => pages[page]!.bg === null);
    // The largest scale that doesn't exceed the pick: 3 becomes 2 when only 0.5, 1 and 2 are
    // possible. If all are larger, the smallest is taken.
    return {
      pages: made,
      scale: scales.findLast((scale) => scale <= chosen.scale) ?? scales[0]!,
      quality: chosen.quality,
      transparent: has('transparent') && isClear,
    };
  };
  // Without `field`, the list picks the format itself.
  const select = (
    id: string,
    label: string,
    options: readonly Choice[],
    value: unknown,
    field?: ExportField,
  ) => {
    const change = ({ target }: Event) => {
      const { value: picked } = target as HTMLSelectElement;
      // Select values arrive as strings, so scale and quality are turned back into numbers, which
      // the comparisons in `choices` need.
      if (!field) format = formats.find((row) => row.id === picked)!;
      else Object.assign(chosen, { [field]: field === 'pages' ? picked : Number(picked) });
      dialog?.update();
    };
    // Fields that the format lacks are greyed out, not removed.
    const isOff = field !== undefined && !has(field);
    return fieldRow(
      label,
      html`<select id=${id} ?disabled=${isOff} @change=${change}>${optionsHtml(options, value)}</select>`,
      id,
    );
  };
  const sizeName = (scale: number) => `${scale}×${scale === 1 ? ` (${w} × ${h})` : ''}`;
  // Parts that are false or empty drop out, and with none left there is no full stop either.
  const info = () => {
    const made = choices();
    const size = `${Math.round(w * made.scale)} × ${Math.round(h * made.scale)} pixels`;
    const told = [has('scale') && !format.limited && size, format.info?.(doc, made)].filter(Boolean).join(', ');
    return told && `${told}.`;
  };
  // Shows the result of `choices`, not the raw picks, so the lists agree with the file that will
  // be made.
  const body = () => {
    const { pages: shown, scale, quality, transparent } = choices();
    const change = ({ target }: Event) => {
      chosen.transparent = (target as HTMLInputElement).checked;
    };
    return html`
      ${select(
        'ieF',
        'File type',
        formats.map(({ id, label }): Choice => [id, label(doc)]),
        format.id,
      )}
      ${
        pages.length > 1
          ? select(
              'ieP',
              'Pages',
              [
                ['all', `All ${pages.length} pages`],
                ['cur', `Only this page (${cur + 1})`],
              ],
              shown.length > 1 ? 'all' : 'cur',
              'pages',
            )
          : nothing
      }
      <div class="cols">
        ${select(
          'ieS',
          'Size',
          scalesOf(format, doc).map((factor): Choice => [factor, sizeName(factor)]),
          scale,
          'scale',
        )}
        ${select('ieQ', 'Quality', QUALITIES, quality, 'quality')}
      </div>
      <label class="check"><input type="checkbox" id="ieT" ?disabled=${!has('transparent')}
        .checked=${transparent} @change=${change}>Transparent background (PNG and WebP)</label>
      <p id="ieInfo" class="hint" role="status">${info()}</p>
      ${format.note?.(doc) ?? nothing}`;
  };
  dialog = openDialog({
    title: 'Export image',
    width: 440,
    body,
    buttons: [
      ...exportActions
        .rows()
        .filter(({ shown }) => shown?.() !== false)
        .map(({ id, label, run }) => ({
          ...{ id, label, cls: 'left' },
          onClick(close: () => void) {
            close();
            run();
          },
        })),
      { label: 'Cancel', onClick: (close) => close() },
      {
        label: 'Export',
        cls: 'primary',
        // The choices are worked out at the click. The promise can be dropped because makeFile
        // shows failures itself.
        onClick(close) {
          close();
          void makeFile(doc, format, choices());
        },
      },
    ],
  });
}
