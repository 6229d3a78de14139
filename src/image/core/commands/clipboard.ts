/** Copying and pasting layers, also into another design, and pasting pictures from elsewhere. */
import { byId, isCovered, isTyping, listen, showToast } from '../../../shell';
import { followPage, selectedLayers } from '../document';
import { editDesign } from '../history/undo';
import { imAddImageBlob, imOpenFiles } from '../operations';
import { encodeHere } from '../pixels/away';
import { ownBitmaps } from '../pixels/bitmaps';
import { imExportCanvas } from '../render/document';
import { IM, IMB } from '../state';
import { isPictureFile, tellUnread } from '../store/open-files';
import { typeOf } from '../tables/layer-types';
import type { BitmapEntry, DesignLayer } from '../types';
import { copiesOf, deleteSelected } from './layers';

/** On the system's clipboard it tells our own last copy from an older one, or from somebody else's. */
const MARK = 'text/x-velmoran-layers';

/** With its bitmaps, since the next design doesn't have them. */
interface Clip {
  mark: string;
  layers: DesignLayer[];
  bitmaps: [id: string, BitmapEntry][];
  /** The page that it was copied from is shown. */
  isSamePage(): boolean;
}
let clip: Clip | null = null;

export function copySelected(): void {
  const layers = structuredClone(selectedLayers());
  if (layers.length === 0) return;
  const ids = new Set(layers.flatMap(ownBitmaps));
  const bitmaps = [...IMB].filter(([id]) => ids.has(id));
  clip = { mark: String(Math.random()), layers, bitmaps, isSamePage: followPage() };
}

export function pasteLayers(): boolean {
  if (!clip || !IM.doc) return false;
  const { layers, bitmaps, isSamePage } = clip;
  return editDesign((doc) => {
    for (const [id, entry] of bitmaps) if (!IMB.has(id)) IMB.set(id, entry);
    const copies = copiesOf(layers);
    if (!isSamePage()) for (const copy of copies) typeOf(copy)?.beforePaste?.(copy);
    doc.layers.push(...copies);
    IM.sel = copies.map(({ id }) => id);
  });
}

/** The page as a picture for other programs. */
export async function copyDesignImage(): Promise<void> {
  const { doc } = IM;
  if (!doc) return;
  // The press must still be fresh when the clipboard is asked, so it gets the picture as a promise.
  const picture = imExportCanvas(doc).then((canvas) => encodeHere(canvas));
  try {
    await navigator.clipboard.write([new ClipboardItem({ 'image/png': picture })]);
    showToast('Copied. Paste it anywhere.');
  } catch {
    showToast("Your browser didn't allow copying the image. Use Export instead.", 'warn');
  }
}

const isAtStart = () => !byId('view-image').hidden && byId('imEditor').hidden && !isCovered();

function mayAct(event: ClipboardEvent): boolean {
  return (
    !byId('view-image').hidden &&
    !byId('imEditor').hidden &&
    IM.doc !== null &&
    !isCovered() &&
    !isTyping(event.target)
  );
}

function copy(event: ClipboardEvent): void {
  if (!mayAct(event) || IM.sel.length === 0) return;
  copySelected();
  event.clipboardData?.setData(MARK, clip!.mark);
  event.clipboardData?.setData('text/plain', ' ');
  event.preventDefault();
  if (event.type === 'cut') deleteSelected();
}

function paste(event: ClipboardEvent): void {
  const picture = [...(event.clipboardData?.files ?? [])].find(isPictureFile);
  if (picture && isAtStart() && !isTyping(event.target)) {
    event.preventDefault();
    // Its ending may be all that tells what it is.
    const [ending = ''] = /\.\w+$/.exec(picture.name) ?? [];
    void imOpenFiles([new File([picture], `Pasted image${ending}`, { type: picture.type })]);
  }
  if (!mayAct(event)) return;
  const isOurs = clip && event.clipboardData?.getData(MARK) === clip.mark;
  if (picture && !isOurs) {
    event.preventDefault();
    void imAddImageBlob(picture, 'Pasted image').catch((error) => tellUnread(error, 'Pasted image'));
  } else if (pasteLayers()) event.preventDefault();
}

export function startClipboard(): void {
  listen(document, 'copy', copy);
  listen(document, 'cut', copy);
  listen(document, 'paste', paste);
}
