/** Makes a video of a template with free clips, without anything to choose. */
import { isCancel, operation, showToast, withProgress } from '../../shell';
import { fetchStock } from '../stock-file';
import { tplApply } from './apply';
import { clipsFor } from './find-stock';
import { kindOf } from './kinds';
import type { VideoTemplate } from './record';

const NOTHING_FOUND = "Couldn't find stock clips for this one right now. Try “My clips” instead.";

type Tools = Parameters<Parameters<typeof withProgress>[1]>;

async function getClips(template: VideoTemplate, [dialog, signal]: Tools): Promise<File[] | string> {
  const { clips, failure = NOTHING_FOUND } = await clipsFor(template, signal);
  const files: File[] = [];
  for (const [i, clip] of clips.entries()) {
    const tell = (fraction: number) =>
      dialog.set((i + fraction) / clips.length, `Downloading clip ${i + 1} of ${clips.length}…`);
    tell(0);
    const file = await fetchStock(clip, tell, signal).catch(() => null);
    signal.throwIfAborted();
    if (file) files.push(file);
  }
  return files.length > 0 ? files : failure;
}

/** Answers whether the video is there, or another form has taken over. */
export const tplStockFill = operation('tplStockFill', async (template: VideoTemplate): Promise<boolean> => {
  const kind = kindOf(template);
  if (kind) {
    kind.use(template);
    return true;
  }
  let got: File[] | string;
  try {
    got = await withProgress(`Finding clips for “${template.name}”`, (...tools) => getClips(template, tools));
  } catch (error) {
    if (isCancel(error)) showToast('Cancelled.');
    else showToast(NOTHING_FOUND, 'warn');
    return false;
  }
  if (typeof got !== 'string') return tplApply(template, got);
  showToast(got, 'warn');
  return false;
});
