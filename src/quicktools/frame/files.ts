/** Names and sizes of files, as the quick tools show and make them. */
import { cleanFileName } from '../../shell';

export const QT_IMAGE_ACCEPT = 'image/*,.heic,.heif,.avif,.webp,.svg,.bmp,.tif,.tiff';

const KB = 1024;
const MB = KB * KB;

/** "2 KB", "4.8 MB", "20 MB". */
export function sizeText(bytes: number): string {
  if (bytes < KB) return `${bytes} B`;
  if (bytes < MB) return `${Math.max(1, Math.round(bytes / KB))} KB`;
  return `${(bytes / MB).toFixed(bytes < 10 * MB ? 1 : 0)} MB`;
}

/** The file's name without its ending, fit to be a part of other names. */
export function fileBaseName({ name }: Pick<File, 'name'>): string {
  return cleanFileName(name.replace(/\.[^.]*$/, '')) || 'file';
}

/** In small letters; "jpg" for both ways to write it. */
export function fileExt({ name }: Pick<File, 'name'>): string {
  const ending = name.slice(name.lastIndexOf('.') + 1).toLowerCase();
  return ending === 'jpeg' ? 'jpg' : ending;
}
