/** The image and design editor. */
export { imSubjectMask } from './ai/subject';
export { loading, smallPage, tellGone, workOnPhoto } from './ai/work';
export { isTooMuch } from './amount';
export { IM_MY_FONTS } from './brand/fonts';
export { getBrandKit, saveBrandKit } from './brand/kit';
export { imAddText } from './commands/add';
export { selectedGroup } from './commands/groups';
export { selectLayers, setLayerProp } from './commands/layers';
export { afterPageResize, isForWholePage } from './commands/resize';
export { isDarkColor, rgbOf, toHexColor } from './content/colours';
export { FONT_LIST } from './content/fonts';
export { DEFAULT_ADJ, PHOTO_LOOKS } from './content/photo';
export { DESIGN_SIZES, MOST_SIDE, type SizeGroup } from './content/sizes';
export {
  addLayer,
  allLayers,
  centerBox,
  followLayer,
  followPage,
  layerById,
  openDesign,
  selectedLayers,
} from './document';
export { photoInFrame } from './elements/fill-frame';
export { coveringPart } from './elements/frames';
export { IM_ICONS } from './elements/icons';
export { encodePicture, layWhiteUnder, writesWebp } from './export/formats';
export { makeFile } from './export/make-file';
export { type PdfParts, pdfFile } from './export/pdf';
export { scaleLengths } from './fields';
export { imOpenPsd } from './files/photoshop-files';
export { svgNumber } from './files/svg/escape';
export { svgOutline } from './files/svg/layers';
export {
  type Box,
  boundsOf,
  boxThrough,
  centreOf,
  docToScreen,
  imHit,
  type Point,
  screenToDoc,
  turn,
} from './geometry';
export { editLive, endLiveEdit } from './history/live-edit';
export { keptSteps } from './history/open-steps';
export {
  beforeEachDesignStep,
  beforeOthersEdit,
  editDesign,
  endOpenDesignGestures,
  endUndoOffer,
  isDesignHeld,
  joinLastSteps,
  pushDesignUndo,
  refreshAfterStep,
  restoreDesignSnapshot,
  rewriteSteps,
  takeDesignSnapshot,
  toastWithUndo,
} from './history/undo';
export { newId } from './ids';
export { installImageCore } from './install';
export { enterImageView, startImageView } from './install-view';
export { keepMaskInBox, maskOfPixels, setMask } from './masks/mask-commands';
export {
  cursorIn,
  type Merged,
  mergeDesigns,
  movedPart,
  packedDesign,
  type SharedDesign,
  sameValue,
  sharedPart,
  unpackedDesign,
} from './merge';
export {
  decodeToCanvas,
  IM_LAYOUTS,
  IM_TEMPLATES,
  imAddImageBlob,
  imAll,
  imDesignDialog,
  imDraw,
  imOpenFiles,
  imOpenProject,
  imPresent,
  imRemoveBg,
  imSaveNow,
  imStartDoc,
  imTplBuild,
  imUndo,
  imUseTemplate,
  loadTemplates,
  openFontPicker,
  placesOfDesigns,
  refreshHeader,
  refreshPanels,
  refreshSelectionOutline,
  renderLeftPanel,
  renderPagesStrip,
  renderRightPanel,
  renderStartScreen,
  renderTemplatesPanel,
  replaceDesign,
  scheduleDesignSave,
  showDesignEditor,
  tplThumb,
} from './operations';
export { imSyncPage } from './page-list';
export { imGoPage, pagesOf } from './pages/pages';
export { isStripHidden } from './pages/strip';
export { inTurn } from './paint/away';
export { type BrushKind, type BrushTip, brushTip, dabColour, softDisc } from './paint/brush';
export { firstPixelLayer, isPixelLayer, paintLayer, pixelsIn } from './paint/layer-pixels';
export { brushSlider, checkRow } from './paint/settings';
export { boxOfDabs, brushRadius, strokeGesture } from './paint/stroke';
export { chipRow, colorField, editField, layerSlider, sliderRow } from './panels/fields';
export { fontRow } from './panels/text';
export type { Pixels } from './photo/adjust-pixels';
export { hasAdjust, imAdjusted, prepareAdjusted } from './photo/adjusted';
export { inStripes } from './photo/away';
export { drawBlurred, withMargin } from './photo/blur';
export { turned, turnedBox, turnsOf } from './photo/upright';
export {
  addBitmap,
  addFile,
  bitmapBlob,
  bitmapReady,
  bitmapsNamedIn,
  copyCanvas,
  dropBitmap,
  ownBitmaps,
  storedBitmap,
  usedBitmaps,
} from './pixels/bitmaps';
export { newCanvas } from './pixels/canvas';
export { designFileIds, drawnBitmaps, holdDesign } from './pixels/design-bitmaps';
export { bitmapArrived, bytesOf, Keep, redrawLayers, stateOf } from './pixels/kept';
export { lumaAt } from './pixels/luma';
export { castShadow, endShadow } from './pixels/shadow';
export { settleBitmaps } from './pixels/tidy';
export { designGesture, hasMoved } from './pointer/design-gesture';
export { imExportCanvas, imRender, pageReady, scaledCanvas } from './render/document';
export { drawAsOne, imDrawLayer } from './render/draw-layer';
export { type Area, areaOnTarget } from './render/layer-picture';
export { layerMatrix } from './render/matrices';
export { paintFramed } from './render/paint-picture';
export { paintOutline } from './render/paint-shape';
export { hasLayerFx, isWarped, shadowOffset } from './render/styles';
export { alphaBounds, imSelNone, imSetSel, pageCanvas } from './select/selection';
export { howFor, type PressHow } from './select/tool';
export { IM, IMB } from './state';
export { savedDesigns } from './store/designs';
export { DrawnFile } from './store/drawn-file';
export { openLastDesign, type StoredDesign, storedDesign } from './store/open';
export { readPicture, takeFiles, tellUnread } from './store/open-files';
export { exifWith, orientationIn } from './store/plain-file';
export { readDesign, readLayers } from './store/read-design';
export { designText, designThumb } from './store/save';
export { updateScrollButtons } from './store/start-screen';
export {
  type AdjustStep,
  adjustSteps,
  alignment,
  type BrushField,
  bitmapId,
  brushFields,
  clipShape,
  colour,
  type DesignExportFormat,
  type DesignKey,
  type DesignMenuRow,
  type DesignTool,
  type Drawing,
  designFiles,
  designKeys,
  designTools,
  type ExportFile,
  exportActions,
  exportFormats,
  fontName,
  fractions,
  type Gesture,
  gradientFill,
  headerButtons,
  type LayerEffect,
  type LayerFrame,
  type LayerType,
  type LeftSection,
  layerEffects,
  layerTypes,
  leftSections,
  leftTabs,
  loudness,
  moreRows,
  type Overlay,
  overlays,
  type PhotoAiTool,
  type PressTaker,
  photoAdjust,
  photoAiTools,
  plainId,
  pressTakers,
  type RightSection,
  recordParts,
  rightSections,
  type SelectionPart,
  type SelectMode,
  type StagePoint,
  type StartSection,
  savedDesignButtons,
  selectionParts,
  selectModes,
  someNumber,
  startButtons,
  startSections,
  stripButtons,
  stroke,
  typeOf,
} from './tables';
export { draftLayer, tplText } from './templates/build';
export { useTemplateNamed } from './templates/find';
export { BASE_FONT_PAIRS, BASE_PALETTES } from './templates/palettes';
export { fontCss, lineHeight, plainFamily } from './text/font-css';
export { fontAddress, fontWasAsked, isTextReady, loadDesignFont, textReady } from './text/fonts';
export { whileTypingRests } from './text/inline-edit';
export { imLayoutText, lettersBox, measuringContext } from './text/lines';
export { nameOfText, noteHeight } from './text/retype';
export { endTyping, writeAnew } from './text/room';
export { shownWords } from './text/show-words';
export {
  type DesignTask,
  openPhoto,
  type PhotoTask,
  startDesignTask,
  startTemplate,
  startWithPhoto,
} from './tools/start';
export type {
  BitmapEntry,
  BitmapId,
  BuiltPage,
  ChartLayer,
  DesignDocument,
  DesignIndexEntry,
  DesignLayer,
  DesignLayout,
  DesignPage,
  DesignPalette,
  DesignTemplate,
  DesignTopic,
  Drawable,
  FontPair,
  Fractions,
  FrameLayer,
  Gradient,
  GradientFill,
  IconLayer,
  ImageEditorState,
  LayerAnimation,
  LayerId,
  LayerOf,
  LayerTypeId,
  LayerWarp,
  NewLayer,
  PageDraft,
  PathLayer,
  PathPoint,
  PenPoint,
  PenStroke,
  PhotoAdjust,
  PhotoFilterEntry,
  PixelLayer,
  Shadow,
  ShapeLayer,
  TableLayer,
  TextLayer,
  VideoLayer,
} from './types';
export { addToPage } from './view/add-to-page';
export { imSetTool } from './view/header';
export { imageView } from './view/markup';
export { SELECTED, traceLayer } from './view/overlays';
export { openProperties, showPanel, typeInProperties, uncoverPage, whereProperties } from './view/panels';
export { fitView, viewCanvas } from './view/stage';
