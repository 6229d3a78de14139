/** Undo, stored projects and project files. */
export { vSaveSoon } from './autosave';
export { dragStep } from './drag-step';
export { describeChange, vJumpHistory } from './history';
export { projIndex } from './index-list';
export { saveProjectFile } from './project-file';
export * from './undo';
