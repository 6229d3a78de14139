/** The image and design editor. */
export { imAutoEnhance } from './ai/enhance';
export { imInpaintAI } from './ai/erase';
export { imSelectSubject, imSubjectMask } from './ai/subject';
export { imUpscale } from './ai/upscale';
export { loading, smallPage, workOnPhoto } from './ai/work';
export { IM_MY_FONTS, loadOwnFonts } from './brand/fonts';
export { type DesignBrandKit, getBrandKit, saveBrandKit } from './brand/kit';
export * from './commands/add';
export * from './commands/clipboard';
export * from './commands/groups';
export * from './commands/layers';
export { afterPageResize, imResizeDoc, isForWholePage } from './commands/resize';
export * from './content/colours';
export * from './content/fonts';
export * from './content/photo';
export * from './content/sizes';
export * from './document';
export { addQr, type FrameShape, imAddFrame, imAddGrid } from './elements/add';
export { imFillFrame } from './elements/fill-frame';
export { coveringPart, PHOTO_GRIDS } from './elements/frames';
export { IM_ICONS } from './elements/icons';
export { qrMatrix } from './elements/qr';
export { encodePicture, layWhiteUnder, writesWebp } from './export/formats';
export { makeFile } from './export/make-file';
export { imPdfPages, type PdfPage, type PdfParts, pdfFile } from './export/pdf';
export * from './fields';
export { imSavePsd, imSaveSvg } from './files/formats';
export { imOpenPsd } from './files/photoshop-files';
export { svgNumber } from './files/svg/escape';
export { svgOutline } from './files/svg/layers';
export * from './geometry';
export { editLive, endLiveEdit } from './history/live-edit';
export { keptSteps } from './history/open-steps';
export * from './history/undo';
export * from './ids';
export { installImageCore } from './install';
export { enterImageView, startImageView } from './install-view';
export { addMask, maskOfPixels, selectionToMask, setMask } from './masks/mask-commands';
export * from './merge';
export * from './operations';
export * from './pages/pages';
export { isStripHidden } from './pages/strip';
export { inTurn } from './paint/away';
export { type BrushKind, type BrushTip, brushTip, dabColour, softDisc } from './paint/brush';
export { imHealLayer } from './paint/heal-tool';
export * from './paint/layer-pixels';
export { type PageMark, pressMark, showMark } from './paint/mark';
export { brushColour, brushSlider, checkRow, optionSlider } from './paint/settings';
export { boxOfDabs, brushRadius, type Stroke, strokeGesture } from './paint/stroke';
export * from './panels/fields';
export { fontRow } from './panels/text';
export type { Pixels } from './photo/adjust-pixels';
export { forgetAdjusted, hasAdjust, imAdjusted, prepareAdjusted } from './photo/adjusted';
export { hasThreads, inStripes, threadsOf } from './photo/away';
export { drawBlurred, withMargin } from './photo/blur';
export { imCurveLut } from './photo/levels';
export * from './pixels/bitmaps';
export * from './pixels/canvas';
export { designFileIds, drawnBitmaps } from './pixels/design-bitmaps';
export * from './pixels/fill';
export { bitmapArrived, redrawLayers, touchBitmap } from './pixels/kept';
export { castShadow, endShadow } from './pixels/shadow';
export { settleBitmaps } from './pixels/tidy';
export * from './pointer/design-gesture';
export { cancelGesture } from './pointer/gestures';
export { moveSelection } from './pointer/move';
export * from './render/document';
export * from './render/draw-layer';
export { areaOnTarget } from './render/layer-picture';
export * from './render/matrices';
export { frameOutline, paintFramed } from './render/paint-picture';
export { paintOutline, shapePath } from './render/paint-shape';
export { hasLayerFx, IM_FX, isWarped } from './render/styles';
export { selectionBlock } from './select/panel';
export {
  alphaBounds,
  imSelAll,
  imSelNone,
  imSetSel,
  imShapeMask,
  imWand,
  pageCanvas,
  type SelectHow,
} from './select/selection';
export { howFor, type PressHow } from './select/tool';
export * from './state';
export { savedDesigns } from './store/designs';
export { continueAsCopy, duplicateDesign, storedDesign } from './store/open';
export { takeFiles } from './store/open-files';
export { readDesign, readLayers } from './store/read-design';
export { designText, designThumb, mayLeaveDesign } from './store/save';
export { updateScrollButtons } from './store/start-screen';
export * from './tables';
export { buildTemplateLayers, draftLayer, tplText } from './templates/build';
export { IM_TEMPLATES } from './templates/list';
export { BASE_FONT_PAIRS, BASE_PALETTES } from './templates/palettes';
export * from './text/font-css';
export { fontAddress, fontIsHere, fontWasAsked } from './text/fonts';
export { commitTextEdit, placeTextEditor, startTextEdit } from './text/inline-edit';
export { imLayoutText, lettersBox, measuringContext, textRuns, wrapTextLines } from './text/lines';
export { retype } from './text/retype';
export * from './tools/start';
export * from './types';
export { imSetTool } from './view/header';
export { imageView } from './view/markup';
export { SELECTED, traceLayer } from './view/overlays';
export { showPanel } from './view/panels';
export * from './view/stage';
