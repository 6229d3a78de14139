/** What every room uses. */
export * from '../base';
export { aiPicture, aiSide, imAiImage } from './ai/ai-image';
export { parseAiJson } from './ai/ai-json';
export { type AiReply, aiText } from './ai/ai-text';
export { askAi } from './ai/ask-ai';
export { type AiBudgetReply, aiBudgetMessage, fetchAiBudget, withoutAiNotice } from './ai/budget';
export { lacksAi, noAiNote } from './ai/offered';
export { AiRefusal, aiUnreached } from './ai/refusal';
export { type ColourMatrix, hueRotation } from './boot/filter-pixels';
export {
  type BusyJob,
  holdJobUp,
  type ProgressModal,
  setBusyTitle,
  showBusy,
  showProgressModal,
  withBusy,
  withProgress,
} from './busy';
export { fitsCanvas, fittingScale } from './canvas-limits';
export { onCloseRequest } from './close-request';
export { type ContextMenuItem, showContextMenu } from './context-menu';
export { belongsToControl, giveKeysBack } from './control-keys';
export { currentView, MUSIC_VIEWS, onRoute, VIEW_NAMES, VIEW_SECTIONS, type ViewKey } from './current-view';
export {
  closeDialog,
  confirmDialog,
  confirmLeaving,
  type DialogButton,
  type DialogHandle,
  openDialog,
} from './dialog';
export { embeddedHost } from './embedding';
export { failedNote } from './failed-note';
export { pageRests } from './fetch-ahead';
export { type Choice, fieldRow, optionsHtml, selectRow, tickRow } from './fields';
export {
  fileTakers,
  isPicture,
  isVideo,
  PHOTO_FILES,
  pickFiles,
  SOUND_FILES,
  workOnEach,
} from './files-in';
export { openToolFromUrl, takeFromAddress } from './find/run-tool';
export { isIndexed } from './find/tool-index';
export { awaitFinger, DRAG_PX, listenToPinch, STILL_PX } from './finger';
export { freeMemory } from './free-memory';
export { ditheredIndices, gifEncoder, medianCutPalette, openGif } from './gif';
export type { SearchedPage, ViewHelp } from './guide/view-help';
export { publish, type ScriptProgress, workForScript } from './hooks';
export { ICONS, icon, iconSvg, setButtonIcon } from './icons';
export { installShell, startShell } from './install';
export { jobPool, threadCount } from './job-pool';
export { emptyWords, type Language, languageOf, languageOfCapitals, upperCase } from './language';
export { type Later, later } from './later';
export { coverPage, isCovered, layers } from './layers';
export { copyField, linkField } from './link-field';
export { openLinkDialog } from './links/dialog';
export { googleToken, revokeGoogleToken } from './links/google';
export { linkTargets } from './links/targets';
export { loadStyles } from './load-script';
export { isEndlessDrawing, openDrawing } from './media/drawing';
export { hasGraphicsCard } from './media/graphics-card';
export {
  hiddenVideo,
  loadVideo,
  releaseAddress,
  releaseVideo,
  seekVideo,
  videoEvent,
} from './media/hidden-video';
export { decodeSmallJpeg } from './media/small-jpeg';
export { smallPicture, THUMB_HEIGHT } from './media/small-picture';
export { endStream, microphoneDelay, openMicrophone } from './microphone';
export { namedFiles } from './named-files';
export { operation, optionalOperation } from './operation';
export { outsideLink } from './outside-link';
export { pngChunk } from './png-chunk';
export { closePopup } from './popup';
export { isProjectZip, openProjectArchive, openProjectFile, projectFormats } from './project-files';
export {
  type About,
  type Autosave,
  autosave,
  hasStoppedPage,
  type ListEntry,
  lastMomentOf,
  openMarked,
  openProjectsList,
  type ProjectKeeper,
  projectKeeper,
  type RecordFamily,
  recordFamily,
  type StoredProject,
} from './projects';
export { promptText } from './prompt-text';
export { readText } from './read-text';
export { arrive, drawView, go, keepFocus } from './router';
export { countSaveAndNudge, type FileSink, saveBlob } from './save-file';
export { closeSheet, showSheet } from './sheet';
export { type ListedKeys, showShortcutList } from './shortcut-list';
export { PART_MISSING, showFailure } from './show-failure';
export { enhanceSliders, setRangeValue } from './sliders';
export { snapshotHistory } from './snapshot-history';
export { fetchSamples, openSampleEdit } from './start/samples';
export { vProjects } from './storage-notice';
export { Store } from './store/store';
export { type Row, type Table, table } from './table';
export {
  anyWord,
  EMOJI,
  hasRightToLeft,
  isRightToLeft,
  joinWords,
  lettersIn,
  lineOf,
  spaceBetween,
  textDirection,
  textRuns,
  wordsIn,
  wrapLines,
} from './text-runs';
export { styleSheetRead, THEME } from './theme-colours';
export { tileKeys } from './tile-keys';
export {
  endOffer,
  installToast,
  showToast,
  type ToastAction,
  type ToastKind,
  takeOffer,
} from './toast';
export { type ToolRunner, toolRunners } from './tool-runners';
export { openToolbarMenu } from './toolbar-menu';
export { typedValue } from './typed-value';
export { openZip, type ZipArchive } from './unzip';
export { partsAt, type ViewPlace, viewParts } from './view-parts';
export { isBuilt, players, stopOtherPlayers, views } from './views';
export { scrollTurn, zoomTurn } from './wheel';
export { loadView, type Wing, wing, wingParts } from './wing';
export {
  buffersOf,
  type JobOptions,
  type JobTools,
  type JobWorker,
  jobWorker,
  serveJobs,
  transfer,
} from './worker-jobs';
export { type ZipEntry, zipMany } from './zip';
