/** The core's load list. */
import { publish } from '../../shell';
import { imDraw, imOpenFiles, imRedo, imSaveNow, imStartDoc, imUndo } from './operations';
import { imExportCanvas, imRender } from './render/document';
import { IM, IMB } from './state';
import { installDesignStore } from './store/install';
import { installImageView } from './view/install';

export function installImageCore(): void {
  installImageView();
  installDesignStore();
  publish('__velmoranImage', {
    IM,
    IMB,
    imStartDoc,
    imOpenFiles,
    imExportCanvas,
    imRender,
    imUndo,
    imRedo,
    imSaveNow,
    imDraw,
  });
}
