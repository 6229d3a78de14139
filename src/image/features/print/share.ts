/** Hands the design to another app on this device. */
import { html } from 'lit-html';
import { cleanFileName, isCancel, openDialog, saveBlob, showToast, withBusy } from '../../../shell';
import {
  type DesignDocument,
  type ExportFile,
  endOpenDesignGestures,
  exportFormats,
  IM,
  imSyncPage,
} from '../../core';

/** What apps show at most, in pixels. */
const MOST_SIDE = 2160;

function fileToShare(doc: DesignDocument): Promise<ExportFile | null> {
  const format = exportFormats.rows().findLast(({ shared }) => shared?.(doc))!;
  const isPicture = format.id === 'png';
  const choices = {
    pages: [doc.cur ?? 0],
    scale: isPicture ? Math.min(2, MOST_SIDE / Math.max(doc.w, doc.h)) : 1,
    quality: 0.95,
    transparent: doc.bg === null,
  };
  const name = cleanFileName(doc.name) || 'Design';
  return withBusy(
    'Getting it ready to share',
    async ({ progress }, signal) => {
      const made = await format.make(doc, name, choices, { progress, signal });
      // Of one page among several, it names the number.
      return made && isPicture ? { ...made, name: `${name}.png` } : made;
    },
    { cancellable: true },
  );
}

async function saveInstead(file: File): Promise<void> {
  if (await saveBlob(file.name, file)) showToast('Saved. Upload it to the app you want to post on.');
}

/** Work that took long has used up the press that began it, and without one nothing can be shared. */
function askAgain(file: File, title: string): void {
  openDialog({
    title: 'Ready to share',
    width: 400,
    body: html`<p class="muted">${file.name}</p>`,
    buttons: [
      { label: 'Cancel', onClick: (close) => close() },
      {
        label: 'Share',
        cls: 'primary',
        onClick(close) {
          close();
          void share(file, title, () => saveInstead(file));
        },
      },
    ],
  });
}

async function share(file: File, title: string, refused: () => unknown): Promise<void> {
  try {
    await navigator.share({ files: [file], title });
  } catch (error) {
    // Only the person's own cancel needs no word.
    if (!isCancel(error)) await refused();
  }
}

export async function imShareToApps(): Promise<void> {
  endOpenDesignGestures();
  const { doc } = IM;
  if (!doc) return;
  imSyncPage(doc);
  try {
    const made = await fileToShare(doc);
    if (!made) return;
    const file = new File([made.blob], made.name, { type: made.blob.type });
    if (navigator.canShare?.({ files: [file] })) {
      await share(file, doc.name, () => askAgain(file, doc.name));
    } else {
      await saveInstead(file);
    }
    if (made.warning) showToast(made.warning, 'warn');
  } catch (error) {
    if (!isCancel(error)) showToast("Couldn't get it ready to share.", 'warn');
  }
}
