/** Where designs are begun and kept. */

import { newDesignDocument } from '../document';
import { newId } from '../ids';
import {
  imAll,
  imSaveNow,
  imStartDoc,
  openLastDesign,
  scheduleDesignSave,
  showDesignEditor,
} from '../operations';
import { IM, IMB } from '../state';
import { fitView } from '../view/stage';

export function installDesignStore(): void {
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
