/** Free clips and photos that videos are made with. Each file remembers what it is, for its credit and its sound. */
import { type StockItem, stockFile } from '../library';

const found = new WeakMap<File, StockItem>();

/** Downloads a result. Fails with "download", or with "cancel". */
export async function fetchStock(
  item: StockItem,
  onProgress?: (fraction: number) => void,
  signal?: AbortSignal,
): Promise<File> {
  const file = await stockFile(item, onProgress, signal);
  found.set(file, item);
  return file;
}

/** Which result a file is; none for the user's own. */
export const stockOf = (file: File): StockItem | undefined => found.get(file);

/** What has to be written under a video with these files. */
export function creditsOf(files: readonly File[]): string[] {
  return [...new Set(files.flatMap((file) => stockOf(file)?.credit || []))];
}
