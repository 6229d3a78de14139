/** What is loaded when the first sound leaves the program. */
export { encodeAs } from '../encode/encode-as';
export { encodeMp3 } from '../encode/mp3/mp3';
export { openExportDialog } from './export-dialog';
