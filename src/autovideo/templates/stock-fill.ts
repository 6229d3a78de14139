/** Makes a video of a template with free clips, without anything to choose. */
import { isCancel, showToast, withProgress } from '../../shell';
import { fetchStock } from '../stock-file';
import { tplApply } from './apply';
import { clipsFor } from './find-stock';
import { kindOf } from './kinds';
import type { VideoTemplate } from './record';

const NOTHING_FOUND = "Couldn't find stock clips for this one right now. Try “My clips” instead.";

type Tools = Parameters<Parameters<typeof withProgress>[1]>;

/**
 * Clips come one after another, so the progress only moves forward. What comes back is either
 * files or a text to show: the caller tells them apart by type, and a text means that no file
 * arrived.
 */
async function getClips(template: VideoTemplate, [dialog, signal]: Tools): Promise<File[] | string> {
  const { clips, failure = NOTHING_FOUND } = await clipsFor(template, signal);
  const files: File[] = [];
  for (const [i, clip] of clips.entries()) {
    // With four clips, the second one half loaded gives (1 + 0.5) / 4 = 0.375 of the bar.
    const tell = (fraction: number) =>
      dialog.set((i + fraction) / clips.length, `Downloading clip ${i + 1} of ${clips.length}…`);
    tell(0);
    // A clip that fails is left out and the rest go on. The catch swallows a cancellation too, so
    // the signal is asked right after it; otherwise the loop would run on after "Cancel".
    const file = await fetchStock(clip, tell, signal).catch(() => null);
    signal.throwIfAborted();
    if (file) files.push(file);
  }
  return files.length > 0 ? files : failure;
}

/** `back` brings the catalogue back when nothing comes of it. */
export async function tplStockFill(template: VideoTemplate, back: () => void): Promise<void> {
  const kind = kindOf(template);
  if (kind) {
    kind.use(template);
    return;
  }
  let got: File[] | string;
  try {
    got = await withProgress(`Finding clips for “${template.name}”`, (...tools) => getClips(template, tools));
  } catch (error) {
    back();
    if (isCancel(error)) showToast('Cancelled.');
    else showToast(NOTHING_FOUND, 'warn');
    return;
  }
  if (typeof got !== 'string') {
    await tplApply(template, got, { back });
    return;
  }
  back();
  showToast(got, 'warn');
}
