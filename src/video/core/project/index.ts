/** Undo, stored projects and project files. */
export { vSaveSoon } from './autosave';
export { dragStep, keyStep } from './drag-step';
export { describeChange, historyMenu, vJumpHistory } from './history';
export { projIndex, storedProjects } from './index-list';
export { writeLuts } from './luts';
export { mayLeaveVideo, switchProject, vLoad } from './open';
export { describeProject, importProject, readProject, saveProjectFile } from './project-file';
export { nameProject, renameVideoProject, showProjects, startNewVideo } from './projects-dialog';
export { keepSeries, type SeriesHolder, seriesHolders, valuesOf } from './series';
export * from './undo';
export { insideOf, usedMedia } from './used-media';
