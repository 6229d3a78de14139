export { libAddFiles } from './add-files';
export { type LibraryKind, type LibraryRecord, mediaKindOf } from './library-record';
export { type LibraryOptions, libDel, libGet, libList, libSave } from './own-files';
