/*
 * Enters Photoshop files and the layered export formats in the shared tables, supplies the font
 * embedding that the SVG writer's side provides, and publishes the same open and save functions
 * under one global name.
 */
import { pickFiles, publish } from '../../../shell';
import { fontFaceCss } from '../operations';
import { designFiles, exportFormats } from '../tables/files';
import { moreRows } from '../tables/panels';
import { imSavePsd, imSaveSvg, LAYERED_FORMATS } from './formats';
import { imOpenPsd, PSD_FILES } from './photoshop-files';
import { embeddedFont } from './svg/fonts';

export function installDesignFiles(): void {
  designFiles.add(PSD_FILES);
  exportFormats.add(...LAYERED_FORMATS);
  fontFaceCss.provide(embeddedFont);
  moreRows.add(
    {
      id: 'open photoshop file',
      order: 310,
      icon: 'open',
      label: 'Open a Photoshop file (PSD)…',
      async run() {
        const files = await pickFiles({ accept: PSD_FILES.accept });
        // An empty choice opens nothing.
        if (files.length > 0) await PSD_FILES.open(files);
      },
    },
    {
      id: 'save photoshop file',
      order: 320,
      icon: 'export',
      label: 'Save as Photoshop file (PSD)',
      // Wrapped, so that nothing passed to run can end up as the doc parameter.
      run: () => imSavePsd(),
    },
  );
  publish('__velmoranImage', { imOpenPsd, imSavePsd, imSaveSvg });
}
