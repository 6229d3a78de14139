/** My library, from which every editor can take. */
import { libSave } from '../../../library';
import { SITE_NAME, withBusy } from '../../../shell';
import { sentItemFile } from '../item-file';
import { isEditor, type SentItem, ST_EDITOR_LABELS } from '../types';

/**
 * A source that isn't an editor is put down to the site itself.
 */
export function editorName(src: string): string {
  return isEditor(src) ? ST_EDITOR_LABELS[src] : SITE_NAME;
}

/**
 * Only sound gets a length, in seconds: 88,200 samples at a rate of 44,100 are 2. Without a
 * channel it is 0. Credits are joined one to a line.
 */
export async function putIntoLibrary(item: SentItem): Promise<string> {
  await withBusy('Sending to My library', async () => {
    const dur = item.kind === 'audio' ? (item.ch[0]?.length ?? 0) / item.sr : undefined;
    const credit = item.credits?.join('\n') ?? '';
    await libSave(await sentItemFile(item), { src: `Made in ${editorName(item.src)}`, dur, credit });
  });
  return 'Saved to My library';
}
