/** The one way a finished file leaves the editor. */
import { operation } from './operation';
import { showToast } from './toast';

/** Takes a file in place of a download; answers whether it was kept. */
export type FileSink = (name: string, file: Blob) => boolean | Promise<boolean>;

/** An address is released this long after the download began, since nothing tells when it has ended. */
const RELEASE_MS = 60_000;

/**
 * Saves a file and tells the user how it went. Never throws; answers whether the file was saved, so that only
 * saved work counts as saved.
 */
export const saveBlob = operation(
  'saveBlob',
  async (name: string, file: Blob, options: { sink?: FileSink } = {}): Promise<boolean> => {
    if (options.sink) return options.sink(name, file);
    const address = URL.createObjectURL(file);
    const link = document.createElement('a');
    link.href = address;
    link.download = name;
    link.click();
    setTimeout(() => URL.revokeObjectURL(address), RELEASE_MS);
    showToast(`Downloaded ${name}`);
    return true;
  },
);
