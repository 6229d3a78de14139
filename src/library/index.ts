/** Sounds and music, free media from elsewhere, and the files that people keep for all their projects. */
export { type LibraryTab, openBrandKit } from './choice';
export { fetchIcon, type IconId, iconAddress, iconName, iconPicture, isEmojiIcon, searchIcons } from './icons';
export {
  libRender,
  type MadeMusic,
  MUSIC,
  previewFile,
  previewSound,
  renderCache,
  SFX,
  type SoundKind,
  stopPreview,
} from './made';
export { openLibraryDialog } from './openers';
export { type LibraryKind, type LibraryRecord, libAddFiles, libDel, libGet, libList, libSave } from './own';
export {
  BUSY,
  hasNone,
  isExplained,
  licensedMusicList,
  type Orient,
  openverseSearch,
  type SearchManner,
  type StockItem,
  stockFailureText,
  stockFile,
  stockFileAddress,
  stockSearch,
} from './stock';
