/** Two more ways out of a design: to the print shop, and to other apps. */
import { later, publish } from '../../../shell';
import { exportActions, exportFormats, IM, moreRows } from '../../core';

const print = later(() => import('./print-pdf'));
const sharing = later(() => import('./share'));

const imPrintPdf = print.fn('imPrintPdf');
const imShareToApps = sharing.fn('imShareToApps');

/**
 * Asks with a tiny PNG, since `canShare` judges files without opening anything. Browsers that lack
 * the method give undefined, which counts as no.
 */
function canShareFiles(): boolean {
  const file = new File(['.'], 'design.png', { type: 'image/png' });
  return navigator.canShare?.({ files: [file] }) ?? false;
}

export function installPrint(): void {
  exportFormats.add({
    id: 'ppdf',
    order: 450,
    label: () => 'PDF for print (CMYK, 3 mm bleed, crop marks)',
    fields: ['pages'],
    info: () =>
      'For print shops: colours converted to CMYK, 3 mm bleed added around the edges and crop marks drawn. Keep text 3 mm away from the edge',
    // `imPrintPdf` saves the file itself, so null leaves the caller no file to handle. It also
    // catches its own failures, so a cancelled or failed print ends here like a finished one.
    async make(doc, _name, { pages }) {
      await imPrintPdf(doc, { pages });
      return null;
    },
  });
  exportActions.add({ id: 'ieShare', label: 'Share to apps', shown: canShareFiles, run: imShareToApps });
  moreRows.add(
    { id: 'share', order: 240, icon: 'link', label: 'Share to apps…', run: imShareToApps },
    {
      id: 'print',
      order: 250,
      icon: 'export',
      label: 'Print-ready PDF',
      // The design is read at the press, not at installation. Without `pages`, the whole design is
      // printed.
      run: () => IM.doc && imPrintPdf(IM.doc),
    },
  );
  publish('__velmoranImage', { imPrintPdf, imShareToApps });
}
