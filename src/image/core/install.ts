/** The core's load list. */
import { publish } from '../../shell';
import { imAddShape, imAddText } from './commands/add';
import {
  imAddImageBlob,
  imAll,
  imDraw,
  imOpenFiles,
  imRedo,
  imSaveNow,
  imStartDoc,
  imUndo,
} from './operations';
import { imExportCanvas, imRender } from './render/document';
import { IM, IMB } from './state';
import { installDesignStore } from './store/install';
import { imHit } from './view/geometry';
import { imSetTool } from './view/header';
import { installImageView } from './view/install';

export function installImageCore(): void {
  installImageView();
  installDesignStore();
  publish('__velmoranImage', {
    IM,
    IMB,
    imStartDoc,
    imAddText,
    imAddShape,
    imAddImageBlob,
    imAll,
    imHit,
    imSetTool,
    imOpenFiles,
    imExportCanvas,
    imRender,
    imUndo,
    imRedo,
    imSaveNow,
    imDraw,
  });
}
