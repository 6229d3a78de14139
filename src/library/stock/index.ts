export { stockFile, stockFileAddress } from './download';
export { isExplained, stockFailureText } from './failure-text';
export { licensedMusicList, type MusicOrder, searchLicensedMusic } from './licensed-music';
export { openverseMusicSearch, openverseSearch } from './openverse';
export { hasNone, type StockSource, type StockType, stockSearch } from './search';
export type { Orient, StockItem } from './stock-item';
export { BUSY, type SearchManner } from './turns';
