/** The core's load list. */
import { publish } from '../../shell';
import { imAddShape, imAddText } from './commands/add';
import { imAddAdjust, imGroup, imUngroup } from './commands/groups';
import { imResizeDoc } from './commands/resize';
import { installExport } from './export/install';
import {
  imAddImageBlob,
  imAll,
  imDraw,
  imOpenFiles,
  imOpenProject,
  imRedo,
  imSaveNow,
  imStartDoc,
  imUndo,
} from './operations';
import { installPages } from './pages/install';
import { installPanels } from './panels/install';
import { imAdjusted } from './photo/adjusted';
import { imCurveLut } from './photo/levels';
import { imComposite, imExportCanvas, imRender } from './render/document';
import { imDrawLayer } from './render/draw-layer';
import { installPainters } from './render/install';
import { imSrcMat } from './render/matrices';
import { IM_FX } from './render/styles';
import { IM, IMB } from './state';
import { installDesignStore } from './store/install';
import { imLayoutText } from './text/lines';
import { imHit } from './view/geometry';
import { imSetTool } from './view/header';
import { installImageView } from './view/install';

export function installImageCore(): void {
  installPainters();
  installImageView();
  installPanels();
  installDesignStore();
  installPages();
  installExport();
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
    imOpenProject,
    imExportCanvas,
    imRender,
    imComposite,
    imAdjusted,
    imCurveLut,
    imDrawLayer,
    imLayoutText,
    imSrcMat,
    IM_FX,
    imGroup,
    imUngroup,
    imAddAdjust,
    imResizeDoc,
    imUndo,
    imRedo,
    imSaveNow,
    imDraw,
  });
}
