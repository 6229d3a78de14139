/** Begins a design with a photo, and a text on it that waits to be typed. */
import { IM, imAddText, loadDesignFont, openPhoto, whereProperties } from '../../image/core';
import { showToast } from '../../shell';
import { QT_IMAGE_ACCEPT } from '../frame';
import { askForFiles } from './ask-for-files';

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
  askForFiles({
    title: 'Add text to a photo',
    width: 420,
    body: 'Choose a photo. It stays on your device.',
    choose: 'Choose a photo',
    picks: { accept: QT_IMAGE_ACCEPT, multiple: false },
    take: ([file]) => writeOn(file!),
  });
}
