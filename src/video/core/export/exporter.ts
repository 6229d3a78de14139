/** What is loaded when somebody exports for the first time. */
export { openExportDialog } from './dialog';
export { runExport } from './run';
export { openSoundInAudioEditor } from './sound-only';
