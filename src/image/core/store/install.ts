/** Where designs are begun and kept. */

import { newDesignDocument } from '../document';
import { redoStep, undoStep } from '../history/undo';
import { newId } from '../ids';
import {
  decodeToCanvas,
  imAddImageBlob,
  imAll,
  imOpenFiles,
  imRedo,
  imSaveNow,
  imStartDoc,
  imUndo,
  openLastDesign,
  scheduleDesignSave,
  showDesignEditor,
} from '../operations';
import { IM, IMB } from '../state';
import { designFiles } from '../tables/files';
import { fitView } from '../view/stage';
import { decodePicture } from './decode-picture';
import { addPictureLayer, openDesignFiles, PICTURES } from './open-files';

export function installDesignStore(): void {
  decodeToCanvas.provide(decodePicture);
  imAddImageBlob.provide(addPictureLayer);
  designFiles.add(PICTURES);
  imOpenFiles.provide(openDesignFiles);
  imUndo.provide(undoStep);
  imRedo.provide(redoStep);
  imSaveNow.provide(async () => true);
  scheduleDesignSave.provide(() => {});
  openLastDesign.provide(async () => showDesignEditor(IM.doc !== null));
  imStartDoc.provide(async (w, h, name, bg) => {
    if (!(await imSaveNow())) return false;
    IMB.clear();
    Object.assign(IM, { doc: newDesignDocument(w, h, name, bg), pid: newId('i'), sel: [], undo: [], redo: [] });
    showDesignEditor(true);
    imAll();
    fitView();
    return true;
  });
}
