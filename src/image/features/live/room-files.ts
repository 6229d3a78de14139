/** Pictures, clips and music of a shared design: they lie in the room's space on the server, beside a copy of it. */
import { failureCode, showToast, waitMs } from '../../../shell';
import {
  addBitmap,
  addFile,
  type BitmapId,
  bitmapArrived,
  bitmapBlob,
  type DesignLayer,
  decodeToCanvas,
  designFileIds,
  designThumb,
  drawnBitmaps,
  IM,
  IMB,
  newCanvas,
  openDesign,
  ownBitmaps,
  type SharedDesign,
  scheduleDesignSave,
  sharedPart,
  storedBitmap,
} from '../../core';
import { syncSpace } from '../sync/space';
import { IMC } from './collab';
import { documentOf } from './messages';

/** The name of the design in the space of its room. */
const DESIGN = 'design';
const RETRY_MS = 1500;
const LONGEST_RETRY_MS = 30_000;
const FULL = "The shared design has no room for all of its pictures and clips. Others can't see some of them.";

const filesOf = new WeakMap<DesignLayer, readonly BitmapId[]>();

function layerFiles(layer: DesignLayer): readonly BitmapId[] {
  const known = filesOf.get(layer) ?? ownBitmaps(layer);
  filesOf.set(layer, known);
  return known;
}

/** As `designFileIds` tells them, for designs that nobody changes any more: each layer is asked once. */
function sharedFiles(design: SharedDesign): BitmapId[] {
  const ids = designFileIds({ ...documentOf(design), layers: [], pages: [] });
  for (const { layers } of design.pages)
    for (const layer of layers) for (const id of layerFiles(layer)) ids.add(id);
  return [...ids];
}

/** Files that the others can't have yet, as far as this page knows. */
export function unsentFiles(design: SharedDesign): BitmapId[] {
  const unsent = new Set([...IMB.keys()].filter((id) => !IMC.sent.has(id) && !IMC.refused.has(id)));
  // Mostly there are none, and many layers.
  return unsent.size > 0 ? sharedFiles(design).filter((id) => unsent.has(id)) : [];
}

/** Somebody is painting: the pixels aren't what they will be. */
export const isBeingPainted = (id: BitmapId) => storedBitmap(id)?.isOpen ?? false;

let thumb = { room: '', picture: '' };

/** Stores the design in its room, and answers which of its files the room lacks. */
async function storeDesign(room: string, design: SharedDesign): Promise<BitmapId[]> {
  const doc = openDesign();
  if (doc && thumb.room !== room) thumb = { room, picture: designThumb(doc) };
  const { name, w, h } = design;
  // Also those that only others have: the room forgets what nobody names.
  const bm = sharedFiles(design);
  const meta = { name, w, h, thumb: thumb.picture };
  const need = await syncSpace(room).put(DESIGN, {
    doc: documentOf(design),
    meta,
    bm,
    updated: Date.now(),
  });
  if (IMC.code === room) for (const id of bm) IMC.sent[need.includes(id) ? 'delete' : 'add'](id);
  return need;
}

async function sendFiles(room: string, ids: readonly BitmapId[]): Promise<void> {
  for (const id of ids) {
    if (!IMB.has(id) || isBeingPainted(id) || IMC.refused.has(id)) continue;
    const blob = await bitmapBlob(id).catch(() => null);
    try {
      if (blob) await syncSpace(room).putFile(DESIGN, id, blob);
      if (IMC.code === room) IMC.sent.add(id);
    } catch (error) {
      if (failureCode(error) !== 'full') throw error;
      // Smaller ones may still have room.
      if (IMC.refused.size === 0) showToast(FULL, 'warn');
      IMC.refused.add(id);
    }
  }
}

let uploading: Promise<void> | null = null;
/** When the server refused one. */
let refusedAt = 0;

/** One after the other. What the network loses is sent again a little later. */
export function uploadBitmaps(room: string, design: SharedDesign): void {
  if (uploading || Date.now() - refusedAt < RETRY_MS) return;
  uploading = storeDesign(room, design)
    .then((need) => sendFiles(room, need))
    .catch(() => {
      refusedAt = Date.now();
    })
    .finally(() => {
      uploading = null;
    });
}

/** Keeps a copy in the room, for whoever opens the link. Fails when that can't be done. */
export async function publishDesign(room: string): Promise<void> {
  await uploading;
  const doc = openDesign();
  if (!doc || doc.room !== room) return;
  thumb = { room, picture: designThumb(doc) };
  const need = await storeDesign(room, IMC.code === room && IMC.copy ? IMC.copy.latest : sharedPart(doc));
  // The next edit sends those that don't arrive.
  await sendFiles(room, need).catch(() => {});
}

/** When each was first missed. */
const missing = new Map<BitmapId, number>();

/** What a design shows that this page hasn't got. It is on its way from now on. */
export function fetchRoomBitmaps(design: SharedDesign): BitmapId[] {
  const { code } = IMC;
  const ids = sharedFiles(design).filter((id) => !IMB.has(id));
  if (ids.length === 0) return ids;
  const drawn = drawnBitmaps(documentOf(design));
  for (const id of ids) {
    if (!code || missing.has(id)) continue;
    missing.set(id, Date.now());
    void fetchBitmap(code, id, drawn.has(id)).finally(() => missing.delete(id));
  }
  return ids;
}

export const missedFor = (id: BitmapId) => Date.now() - (missing.get(id) ?? Date.now());

async function fetchBitmap(room: string, id: BitmapId, isDrawn: boolean): Promise<void> {
  // Whoever has changed the design may still be sending it.
  for (let attempt = 1; IMC.code === room && !IMB.has(id); attempt++) {
    const blob = await syncSpace(room)
      .getFile(DESIGN, id)
      .catch(() => null);
    if (blob && IMC.code === room) {
      // The file stays in the design, even if this browser can't show it.
      if (isDrawn) addBitmap(await decodeToCanvas(blob).catch(() => newCanvas(1, 1)), id, blob);
      else addFile(blob, id);
      IMC.sent.add(id);
      if (IM.doc) bitmapArrived(id);
      scheduleDesignSave();
      return;
    }
    await waitMs(Math.min(RETRY_MS * attempt, LONGEST_RETRY_MS));
  }
}

export const roomDesign = (room: string) => syncSpace(room).get(DESIGN);
export const roomFile = (room: string, id: BitmapId) => syncSpace(room).getFile(DESIGN, id);
