/** Gets what a search has found. */
import { cancelled, cleanMediaName, Failure, readBody, SERVICES } from '../../shell';
import type { StockItem } from './stock-item';

const ENDING = /\.(mp4|webm|mov|jpe?g|png|webp|mp3|ogg|wav)$/i;

function endingOf(address: string, type: string): string {
  const ending = ENDING.exec(URL.parse(address)?.pathname ?? '')?.[1];
  if (ending) return ending.toLowerCase();
  if (type.includes('video')) return 'mp4';
  return type.includes('image') ? 'jpg' : 'mp3';
}

/** Where the site hands on a file: other sites don't let a page read theirs. Also for listening before a download. */
export function stockFileAddress(item: Pick<StockItem, 'file'>): string {
  return `${SERVICES}/api/file?u=${encodeURIComponent(item.file)}`;
}

/** The file of a result. Fails with "download". */
export async function stockFile(
  item: Pick<StockItem, 'file' | 'title'>,
  onProgress?: (fraction: number) => void,
  signal?: AbortSignal,
): Promise<File> {
  try {
    const response = await fetch(stockFileAddress(item), { signal });
    const type = response.headers.get('Content-Type')?.split(';')[0]?.trim() ?? '';
    // A site without this service may answer with a page of its own.
    if (!response.ok || type === 'text/html') throw new Failure('download');
    const body = await readBody(response, onProgress);
    return new File([body], `${cleanMediaName(item.title)}.${endingOf(item.file, type)}`, { type });
  } catch (error) {
    if (signal?.aborted) throw cancelled();
    throw new Failure('download', { cause: error });
  }
}
