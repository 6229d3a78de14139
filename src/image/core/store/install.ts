/** Where designs begin, and where they are kept. */
import { Failure, publish } from '../../../shell';
import { isTooMuch } from '../amount';
import { openDesign } from '../document';
import { redoStep, undoStep } from '../history/undo';
import {
  decodeToCanvas,
  imAddImageBlob,
  imOpenFiles,
  imOpenProject,
  imRedo,
  imSaveNow,
  imStartDoc,
  imUndo,
  renderStartScreen,
  replaceDesign,
  scheduleDesignSave,
} from '../operations';
import { drawnBitmaps } from '../pixels/design-bitmaps';
import { designFiles } from '../tables/files';
import { moreRows, startSections } from '../tables/panels';
import { decodePicture } from './decode-picture';
import { readFiles } from './load-bitmaps';
import { beginDesign, duplicateDesign, openSavedDesign, putFinishedDesign } from './open';
import { addPictureLayer, openDesignFiles, PICTURES } from './open-files';
import { readDesign } from './read-design';
import { designAutosave, keeper, saveDesign } from './save';
import { readRecent, START_SECTIONS, updateScrollButtons } from './start-screen';

export function installDesignStore(): void {
  decodeToCanvas.provide(decodePicture);
  imAddImageBlob.provide(addPictureLayer);
  imOpenFiles.provide(openDesignFiles);
  imStartDoc.provide(beginDesign);
  imOpenProject.provide(openSavedDesign);
  replaceDesign.provide(putFinishedDesign);
  imSaveNow.provide(saveDesign);
  scheduleDesignSave.provide(() => {
    openDesign();
    designAutosave.soon();
  });
  imUndo.provide(undoStep);
  imRedo.provide(redoStep);
  designFiles.add(PICTURES);
  publish('__velmoranImage', {
    drawnBitmaps,
    /** Takes designs of anybody's making. */
    async replaceDesign({ doc, bm }: { doc?: unknown; bm?: unknown }) {
      if (isTooMuch(doc)) throw new Failure('large');
      return replaceDesign(readDesign(doc), readFiles(bm));
    },
  });
  startSections.add(...START_SECTIONS);
  moreRows.add({
    id: 'duplicate design',
    order: 190,
    icon: 'copy',
    label: 'Duplicate design',
    run: duplicateDesign,
  });
  renderStartScreen.extend('saved designs', (next) => async () => {
    await next();
    await readRecent();
    await next();
    updateScrollButtons();
  });
  keeper.listen();
}
