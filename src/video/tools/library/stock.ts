/** The library for the open video: what is chosen is imported. */
import { type LibraryTab, libSave, openLibraryDialog, type StockItem } from '../../../library';
import { showToast } from '../../../shell';
import { type MediaRecord, type StockChoice, VX, vImport, vPause, vSaveSoon, vStock } from '../../core';
import { vSounds } from './add-sound';
import { addMusicCredit, tellOfCredit } from './credits';

async function importFound(file: File, _found: StockItem | null, credit: string): Promise<void> {
  // The import's own result isn't used: a media id that wasn't there before is what shows that the
  // file came in. Without one, no credit is added.
  const before = new Set(VX.media.keys());
  await vImport([file]);
  const isIn = [...VX.media.keys()].some((id) => !before.has(id));
  if (!isIn || !credit) return;
  addMusicCredit(credit);
  // The credit is written after the import has ended and outside an `edit`, so saving is asked for
  // here.
  vSaveSoon();
  tellOfCredit(credit);
}

/** Completes when the library shows. */
export async function openStock(tab?: LibraryTab, { only, title, onPick }: StockChoice = {}): Promise<void> {
  // With `onPick` the choice goes to the caller instead of the project: playback goes on, and the
  // link to the sounds is left out.
  if (!onPick) vPause();
  await openLibraryDialog({
    tab: tab ?? only?.[0] ?? 'video',
    tabs: only,
    title,
    orient: VX.aspect === '9:16' ? 'portrait' : '',
    aside: onPick ? undefined : { label: 'Quick effects and free music', open: vSounds },
    onPick: onPick ? (file, found) => onPick(file, found ?? {}) : importFound,
  });
}

export async function saveMedia(media: MediaRecord | undefined): Promise<void> {
  if (!media?.file) {
    showToast("This file can't be saved.", 'warn');
    return;
  }
  const { file, kind, thumb, duration, name } = media;
  try {
    // Pictures are stored with a length of 0, whatever duration the project gives them.
    await libSave(file, { kind, thumb: thumb ?? null, dur: kind === 'image' ? 0 : duration });
    showToast(`“${name}” saved to My library`, '', { label: 'Open', fn: () => vStock('mine') });
  } catch {
    showToast("Couldn't save it. The device may be out of space.", 'warn');
  }
}
