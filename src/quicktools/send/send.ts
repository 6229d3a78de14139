/** Sends what an editor holds to another one. */
import { byId, go, isCancel, showToast, VIEW_SECTIONS } from '../../shell';
import { ST_DEST, ST_MAKE } from './tables';
import { isEditor, type SendOptions, type SentItem, ST_EDITOR_VIEWS } from './types';

/**
 * Gives nothing in three cases that stSend treats alike: no producer has that name, the producer
 * had nothing to send, or it failed. A cancelled one stays silent.
 */
async function prepare(from: string, options: SendOptions): Promise<SentItem | null | undefined> {
  try {
    return await ST_MAKE[from]?.(options);
  } catch (error) {
    if (!isCancel(error)) showToast("Couldn't prepare that. Try again.", 'warn');
    return null;
  }
}

/** Tells of everything itself, and never fails. */
export async function stSend(from: string, dest: string, options: SendOptions = {}): Promise<void> {
  const item = await prepare(from, options);
  if (!item) return;
  try {
    const message = await ST_DEST[dest]?.put(item, options);
    if (!message) return;
    const view = isEditor(dest) ? ST_EDITOR_VIEWS[dest] : null;
    // Looked up after the item was put there, so a destination that has shown itself by then gets
    // no button. The library is no editor and has no view to go to.
    const isElsewhere = view !== null && byId(VIEW_SECTIONS[view]).hidden;
    const told = item.note ? `${message}. ${item.note}` : `${message}.`;
    showToast(told, '', isElsewhere ? { label: 'Go there', fn: () => go(view) } : undefined);
  } catch (error) {
    if (!isCancel(error)) showToast("Couldn't send it there. Try again.", 'warn');
  }
}
