/** Begins a design with a photo, and a text on it that waits to be typed. */
import { IM, imAddText, loadDesignFont, openPhoto, whereProperties } from '../../image/core';
import { openDialog, pickFiles, showToast } from '../../shell';
import { QT_IMAGE_ACCEPT } from '../frame';

const FONT = 'Montserrat';

async function writeOn(file: File): Promise<void> {
  if (!(await openPhoto(file))) return;
  const { pid } = IM;
  await loadDesignFont(FONT).catch(() => {});
  // Another design may have been opened meanwhile.
  if (!IM.doc || IM.pid !== pid) return;
  const { w, h } = IM.doc;
  const side = Math.min(w, h);
  // With a place and no text, one can type at once.
  imAddText({
    x: w / 2,
    y: h / 2,
    w: Math.round(0.8 * w),
    font: FONT,
    weight: 800,
    size: Math.round(0.09 * side),
    color: '#ffffff',
    name: 'Text',
    shadow: { x: 0, y: Math.round(0.004 * side), b: Math.round(0.02 * side), c: 'rgba(0,0,0,.55)' },
  });
  showToast(`Type your text. Drag it to move it, and pick a font and colour ${whereProperties()}.`);
}

export function qtTextOnPhoto(): void {
  const dialog = openDialog({
    title: 'Add text to a photo',
    width: 420,
    body: 'Choose a photo. It stays on your device.',
    takeFiles([file]) {
      dialog.close();
      void writeOn(file!);
    },
    buttons: [
      { label: 'Cancel', onClick: (close) => close() },
      {
        label: 'Choose a photo',
        cls: 'primary',
        async onClick(close) {
          close();
          const [file] = await pickFiles({ accept: QT_IMAGE_ACCEPT, multiple: false });
          if (file) await writeOn(file);
        },
      },
    ],
  });
}
