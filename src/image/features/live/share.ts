/** The way into a shared design: a link that anybody can open. */
import { failureCode, Store, showToast, withBusy } from '../../../shell';
import {
  IM,
  imOpenProject,
  openDesign,
  openLastDesign,
  refreshHeader,
  savedDesigns,
  scheduleDesignSave,
  sharedPart,
  showDesignEditor,
} from '../../core';
import { makeSyncCode } from '../sync/code';
import { IMC, namePages } from './collab';
import { disconnectCollab, docTick, imConnect } from './connection';
import { publishDesign, roomDesign, roomFile } from './room-files';

/** A room's code is the only key to it, so whoever has the link may edit. */
export const roomLink = (code: string) => `${location.origin}/?edit=${code}#image`;

/** Gives the open design a room. Answers its code, or nothing when the server can't be reached. */
export async function imShareStart(): Promise<string | null> {
  const doc = openDesign();
  if (!doc) return null;
  const code = doc.room ?? makeSyncCode();
  doc.room = code;
  namePages();
  try {
    await withBusy('Making the link', () => publishDesign(code));
  } catch (error) {
    if (IMC.code !== code) {
      delete doc.room;
      // It may have been saved with the room meanwhile.
      scheduleDesignSave();
    }
    const isFull = failureCode(error) === 'full';
    const why = isFull ? 'The site has no room for it right now.' : 'Check your connection.';
    showToast(`Couldn't make the link. ${why}`, 'warn');
    return null;
  }
  if (openDesign() !== doc) return null;
  scheduleDesignSave();
  imConnect(code);
  refreshHeader();
  return code;
}

export function stopSharing(): void {
  const doc = openDesign();
  if (!doc) return;
  docTick();
  delete doc.room;
  disconnectCollab();
  scheduleDesignSave();
  refreshHeader();
  showToast('Sharing stopped. People with the link can no longer get new changes.');
}

/** Stores a first copy of the design. One of an earlier time stays, and goes on from where it was. */
async function firstCopy(id: string, room: string): Promise<void> {
  const { doc, bm, meta } = await roomDesign(room);
  const files: Record<string, Blob> = {};
  for (const file of bm) {
    // Those that are still on their way come later.
    const blob = await roomFile(room, file).catch(() => null);
    if (blob) files[file] = blob;
  }
  const live = { id: '', clashes: [], design: sharedPart(doc) };
  await savedDesigns.replace(id, { doc: { ...doc, room }, bm: files, live }, meta);
}

/** Opens the design of a room, to edit it with whoever else is there. */
export async function imJoin(room: string): Promise<void> {
  const id = `r${room.slice(0, 16)}`;
  try {
    await openLastDesign().catch(() => {});
    // Whoever opens a link of their own needs no second copy.
    const isOpen = openDesign()?.room === room;
    await withBusy('Opening the shared design', async () => {
      if (!isOpen && !(await Store.get(savedDesigns.key(id)))) await firstCopy(id, room);
    });
    if (isOpen) showDesignEditor(true);
    else if (IM.pid !== id && !(await imOpenProject(id))) return;
    const doc = openDesign();
    if (doc && !doc.room) {
      // Somebody has stopped sharing it here, and comes back.
      doc.room = room;
      scheduleDesignSave();
    }
    imConnect(room);
    showToast('You are editing this design together. Changes show up for everyone straight away.');
  } catch (error) {
    const isGone = failureCode(error) === 'gone';
    const text = isGone
      ? "That shared design isn't available any more."
      : "The shared design couldn't be opened. Check your connection and open the link again.";
    showToast(text, 'warn');
  }
}
