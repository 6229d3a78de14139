/** The one way a finished file leaves the editor. */
import * as v from 'valibot';
import { isReadable, readSetting, SUPPORT_URL, writeSetting } from '../base';
import { embeddedHost, type HostDownloads, hostDownloads, isDesktopProgram } from './embedding';
import { PLAIN_TOAST_MS, showToast, type ToastKind } from './toast';
import { zipOne } from './zip';

/** Takes a file in place of a download; answers whether it was kept. */
export type FileSink = (name: string, file: Blob) => boolean | Promise<boolean>;

/** What an embedding program saves as it is; it gets other files in a ZIP. */
const HOST_SAVE_EXTS: ReadonlySet<string> = new Set(
  'gif png jpg jpeg webp mp4 webm mov txt json md docx pptx epub csv ttf html svg pdf xlsx zip fig'.split(' '),
);

const UNAVAILABLE = 'Downloads are not available in this view.';
const REFUSALS: Readonly<Record<string, readonly [message: string, kind?: ToastKind]>> = {
  declined: ['Download cancelled.'],
  rate_limited: ['A download is already waiting for your answer.', 'warn'],
  too_large: ['This file is too large to save here. Export a shorter part.', 'warn'],
};

/** An address is released this long after the download began, since nothing tells when it has ended. */
const RELEASE_MS = 60_000;

/**
 * Saves a file and tells the user how it went. Never throws; answers whether the file was saved, so that only
 * saved work counts as saved.
 */
export async function saveBlob(name: string, file: Blob, { sink }: { sink?: FileSink } = {}): Promise<boolean> {
  try {
    if (sink) return await sink(name, file);
  } catch {
    showToast(`Couldn't save ${name}.`, 'warn');
    return false;
  }
  const downloads = await hostDownloads();
  if (downloads) return saveThroughHost(downloads, name, file);
  if (embeddedHost) {
    showToast(UNAVAILABLE, 'warn');
    return false;
  }
  if (!(await isReadable(file))) {
    showToast(`Couldn't save ${name}: the browser has no room for it. Try a shorter part.`, 'warn');
    return false;
  }
  download(name, file);
  showToast(isDesktopProgram() ? `Choose where to save ${name}` : `Downloaded ${name}`);
  countSaveAndNudge();
  return true;
}

async function saveThroughHost(downloads: HostDownloads, name: string, file: Blob): Promise<boolean> {
  const extension = name.slice(name.lastIndexOf('.') + 1).toLowerCase();
  const asItIs = HOST_SAVE_EXTS.has(extension);
  const filename = asItIs ? name : `${name}.zip`;
  try {
    await downloads.save({ filename, data: asItIs ? file : await zipOne(name, file) });
  } catch (error) {
    const code = String((error as { code?: unknown } | null)?.code);
    showToast(...(REFUSALS[code] ?? [UNAVAILABLE, 'warn']));
    return false;
  }
  showToast(`Saved ${filename}`);
  countSaveAndNudge();
  return true;
}

function download(name: string, file: Blob): void {
  const address = URL.createObjectURL(file);
  const link = document.createElement('a');
  link.href = address;
  link.download = name;
  link.click();
  setTimeout(() => URL.revokeObjectURL(address), RELEASE_MS);
}

const NUDGE_PAUSE_MS = 14 * 24 * 3600 * 1000;

function isOccasion(saves: number): boolean {
  return [3, 10, 25, 50, 100].includes(saves) || (saves > 100 && saves % 50 === 0);
}

/**
 * Counts a saved file, and now and then asks the user to support the program. Only for files that didn't go
 * through `saveBlob`, since that counts by itself.
 */
export function countSaveAndNudge(): void {
  const saves = readSetting('velmoran.saves', v.number(), 0) + 1;
  const now = Date.now();
  const isKept = writeSetting('velmoran.saves', saves);
  if (!isKept || !isOccasion(saves)) return;
  if (now - readSetting('velmoran.nudged', v.number(), 0) < NUDGE_PAUSE_MS) return;
  writeSetting('velmoran.nudged', now);
  // When the word on the saved file has gone.
  setTimeout(() => {
    showToast('Glad Velmoran helped. It stays free thanks to people who chip in.', '', {
      label: 'Buy us a coffee',
      fn: () => window.open(SUPPORT_URL, '_blank', 'noopener'),
    });
  }, PLAIN_TOAST_MS);
}
