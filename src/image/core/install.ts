/** The core's load list. */
import { publish } from '../../shell';
import { installAiTools } from './ai/install';
import { IM_MY_FONTS, imUploadFonts } from './brand/fonts';
import { installBrand } from './brand/install';
import { imAddLogo, imUploadLogos } from './brand/logos';
import { imAddShape, imAddText } from './commands/add';
import { imAddAdjust, imGroup, imUngroup } from './commands/groups';
import { imResizeDoc } from './commands/resize';
import { imAddFrame, imAddGrid } from './elements/add';
import { imFillFrame } from './elements/fill-frame';
import { IM_ICONS } from './elements/icons';
import { installElements } from './elements/install';
import { installExport } from './export/install';
import { installDesignFiles } from './files/install';
import { imHit } from './geometry';
import { installImageView } from './install-view';
import { installMasks } from './masks/install';
import {
  IM_TEMPLATES,
  imAddImageBlob,
  imAll,
  imDraw,
  imOpenFiles,
  imOpenProject,
  imRedo,
  imSaveNow,
  imStartDoc,
  imTplBuild,
  imUndo,
  imUseTemplate,
} from './operations';
import { installPages } from './pages/install';
import { installPainting } from './paint/install';
import { installPanels } from './panels/install';
import { imAdjusted } from './photo/adjusted';
import { imCurveLut } from './photo/levels';
import { IM_TOOLS2 } from './pointer/tools-for-scripts';
import { imComposite, imExportCanvas, imRender } from './render/document';
import { imDrawLayer } from './render/draw-layer';
import { installPainters } from './render/install';
import { imSrcMat } from './render/matrices';
import { IM_FX } from './render/styles';
import { installSelecting } from './select/install';
import { IM, IMB } from './state';
import { installDesignStore } from './store/install';
import type { Drawing } from './tables/layer-types';
import { installTemplates } from './templates/build';
import { imLayoutText } from './text/lines';
import type { DesignLayer } from './types';
import { imSetTool } from './view/header';

/**
 * Runs every installer in one go, without waiting in between, and publishes last. Should an
 * installer throw, those after it do not run and nothing is published.
 */
export function installImageCore(): void {
  installPainters();
  // Gives operations such as imDraw and refreshHeader their working parts. Modules that import
  // them from the operations module depend on this call having been made.
  installImageView();
  installPanels();
  installSelecting();
  installPainting();
  installMasks();
  installAiTools();
  installDesignStore();
  installPages();
  installExport();
  installElements();
  installTemplates();
  installDesignFiles();
  installBrand();
  // The short form makes each imported name the published key as well, so renaming an import here
  // also renames what scripts have to ask for. IM and IMB are handed over as the very objects the
  // editor works with: a script that writes to them changes the live state, and such a write by
  // itself takes no undo step.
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
    // Scripts may leave out the drawing settings or give just some of them. Theirs are spread last
    // and win: { scale: 2 } becomes scale 2 with full false. A setting given as undefined also
    // replaces its default.
    imDrawLayer: (context: CanvasRenderingContext2D, layer: DesignLayer, drawing?: Partial<Drawing>) =>
      imDrawLayer(context, layer, { scale: 1, full: false, ...drawing }),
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
    IM_ICONS,
    imAddFrame,
    imAddGrid,
    imFillFrame,
    IM_TEMPLATES,
    IM_TOOLS2,
    imTplBuild,
    imUseTemplate,
    IM_MY_FONTS,
    imUploadFonts,
    imUploadLogos,
    imAddLogo,
  });
}
