/** Beginning, opening and copying designs. Nothing is emptied before it is safe or the user agreed. */
import { byId, hasStoppedPage, oneByOne, openMarked, showToast, waitMs, withBusy } from '../../../shell';
import { layOutWithFont } from '../commands/layers';
import { allLayers, newDesignDocument, openDesign } from '../document';
import { endOpenDesignGestures, endUndoOffer, rewriteSteps } from '../history/undo';
import { imAll, imOpenProject, imSaveNow, showDesignEditor } from '../operations';
import { drawnBitmaps } from '../pixels/design-bitmaps';
import { cancelGesture } from '../pointer/gestures';
import { IM, IMB } from '../state';
import { recordParts } from '../tables/files';
import { loadDesignFont } from '../text/fonts';
import { isFontMissing } from '../text/missing-fonts';
import type { BitmapEntry, BitmapId, DesignDocument, DesignLayer, GradientFill } from '../types';
import { fitView } from '../view/stage';
import { savedDesigns } from './designs';
import { type LoadedBitmaps, loadBitmaps, readFiles } from './load-bitmaps';
import { readDesign } from './read-design';
import { designAutosave, keeper, mayLeaveDesign, noteStored } from './save';

/** A store that never answers must not keep the editor shut. */
const MOST_PATIENCE_MS = 10_000;
const OPENING_SHOWN_MS = 300;

/** Designs take each other's place one after the other. */
const inTurn = oneByOne();

function putInPlace(doc: DesignDocument | null, bitmaps: ReadonlyMap<BitmapId, BitmapEntry>): void {
  cancelGesture();
  // Whatever was begun while this one was on its way is a step of the other design.
  endOpenDesignGestures();
  endUndoOffer();
  IMB.clear();
  for (const [id, entry] of bitmaps) IMB.set(id, entry);
  Object.assign(IM, {
    doc,
    sel: [],
    undo: [],
    redo: [],
    selMask: null,
    inGroup: null,
    hover: null,
    guides: [],
    pen: null,
    // It was drawn on another page.
    crop: null,
  });
  // It was a place on the other design's page.
  IM.opt.cloneSrc = null;
  // None of its files may go before it is known which ones its older versions need.
  IM.verIds = new Set(bitmaps.keys());
}

/** Whoever left for the list of designs while this one was on its way in a newer state stays there. */
function show(isNewerState = false): void {
  showDesignEditor(!isNewerState || !byId('imEditor').hidden);
  imAll();
  fitView();
}

/** All that these designs show is read before anything of the open one is let go. */
function readShown(files: unknown, designs: readonly DesignDocument[]): Promise<LoadedBitmaps> {
  const shown = new Set(designs.flatMap((doc) => [...drawnBitmaps(doc)]));
  return withBusy('Opening the design', (job) => loadBitmaps(files, (id) => shown.has(id), job.progress), {
    after: OPENING_SHOWN_MS,
  });
}

function showRead(doc: DesignDocument, unreadable: number, isNewerState = false): void {
  for (const layer of doc.layers) if ('font' in layer) layOutWithFont(layer);
  show(isNewerState);
  tellMissing(doc.name, unreadable);
  void tellMissingFonts(doc);
}

async function tellMissingFonts(doc: DesignDocument): Promise<void> {
  const fonts = new Set(allLayers(doc).flatMap((layer) => ('font' in layer && layer.font) || []));
  await Promise.all([...fonts].map(loadDesignFont));
  const [first, ...others] = [...fonts].filter(isFontMissing);
  if (!first || openDesign() !== doc) return;
  const count = 1 + others.length;
  const text =
    count === 1
      ? `The font “${first}” isn't on this device. Another one stands in.`
      : `${count} fonts aren't on this device. Others stand in.`;
  showToast(text, 'warn');
}

/** The open design has been deleted. */
export function forgetOpenDesign(): void {
  designAutosave.cancel();
  putInPlace(null, new Map());
  savedDesigns.remember(null);
}

export function beginDesign(w: number, h: number, name?: string, bg?: GradientFill | null): Promise<boolean> {
  return inTurn(async () => {
    endOpenDesignGestures();
    if (!(await mayLeaveDesign())) return false;
    const doc = newDesignDocument(w, h, name, bg);
    putInPlace(doc, new Map());
    keeper.becomeNew(doc.name);
    show();
    // The last moment before the page closes is kept for designs that the store has.
    designAutosave.soon();
    designAutosave.now();
    return true;
  });
}

export async function putFinishedDesign(
  made: DesignDocument,
  files: Readonly<Record<BitmapId, Blob>>,
): Promise<boolean> {
  // Else the one of last time could still come in its place.
  await openLastDesign().catch(() => {});
  return inTurn(async () => {
    endOpenDesignGestures();
    // Whoever edits the other one, or holds it as a part of theirs, has no part in this.
    const { room: _room, smartOf: _smartOf, ...doc } = structuredClone(made);
    const { entries, unreadable } = await readShown(files, [doc]);
    if (!(await mayLeaveDesign())) return false;
    putInPlace(doc, entries);
    keeper.becomeNew(doc.name);
    showRead(doc, unreadable);
    await imSaveNow();
    return true;
  });
}

/**
 * The last moment of a page knows no pixels. A layer whose new ones the store lacks shows those that it had before, or
 * goes.
 */
function withStoredPixels(
  latest: DesignDocument,
  stored: DesignDocument,
  known: ReadonlyMap<BitmapId, BitmapEntry>,
): DesignDocument {
  const before = new Map(
    [stored, ...(stored.pages ?? [])].flatMap(({ layers }) => layers.map((layer) => [layer.id, layer])),
  );
  const isWhole = (layer: DesignLayer) =>
    [...drawnBitmaps({ ...latest, layers: [layer], pages: undefined })].every((id) => known.has(id));
  const withPixels = (layers: DesignLayer[]) =>
    layers.flatMap((layer) => {
      if (isWhole(layer)) return [layer];
      const old = before.get(layer.id);
      return old && isWhole(old) ? [old] : [];
    });
  const pages = latest.pages?.map((page) => ({ ...page, layers: withPixels(page.layers) }));
  return { ...latest, layers: withPixels(latest.layers), ...(pages ? { pages } : {}) };
}

/** When it is damaged, what the store has is still whole. */
function readLastMoment(raw: object | null): DesignDocument | null {
  try {
    return raw && readDesign((raw as { doc?: unknown }).doc);
  } catch {
    return null;
  }
}

function tellMissing(name: string, count: number): void {
  if (count === 0) return;
  const what = count === 1 ? 'A picture' : `${count} pictures`;
  showToast(
    `${what} of “${name}” can't be shown in this browser. Nothing is lost: the files stay in the design.`,
    'warn',
  );
}

export interface StoredDesign {
  readonly doc: DesignDocument;
  /** Its last edits, which came too late for the store. */
  readonly latest: DesignDocument | null;
  readonly files: Readonly<Record<BitmapId, Blob>>;
}

/** A saved design without opening it; none when there is no such design, or none that can be read. */
export async function storedDesign(id: string): Promise<StoredDesign | null> {
  const stored = await keeper.read(id);
  if (!stored) return null;
  const { doc, bm } = stored.record as { doc?: unknown; bm?: unknown };
  try {
    return { doc: readDesign(doc), latest: readLastMoment(stored.lastMoment), files: readFiles(bm) };
  } catch {
    return null;
  }
}

export function openSavedDesign(id: string): Promise<boolean> {
  return inTurn(async () => {
    endOpenDesignGestures();
    const before = IM.pid;
    const stored = await keeper.read(id).catch(() => undefined);
    const failed = () => {
      showToast("Couldn't open that design.", 'warn');
      return false;
    };
    if (!stored) return failed();
    const { doc: rawDoc, bm } = stored.record as { doc?: unknown; bm?: unknown };
    let doc: DesignDocument;
    try {
      doc = readDesign(rawDoc);
    } catch {
      return failed();
    }
    const latest = readLastMoment(stored.lastMoment);
    const { entries, unreadable } = await readShown(bm, latest ? [doc, latest] : [doc]);
    if (latest) doc = withStoredPixels(latest, doc, entries);
    // Somebody may have begun another one without waiting for this.
    if (IM.pid !== before || !(await mayLeaveDesign())) return false;
    const isNewerState = id === before && openDesign() !== null;
    putInPlace(doc, entries);
    IM.pid = id;
    savedDesigns.remember(id);
    keeper.noteOpened(stored.version);
    // What came too late for the store is still to be written.
    noteStored(stored.lastMoment ? null : doc);
    const parts: Readonly<Record<string, unknown>> = { ...stored.record, ...(latest && stored.lastMoment) };
    for (const part of recordParts.rows()) part.opened(parts[part.id]);
    IM.dirty = false;
    showRead(doc, unreadable, isNewerState);
    if (stored.lastMoment) designAutosave.soon();
    return true;
  });
}

async function openLast(): Promise<void> {
  const id = savedDesigns.remembered();
  const answered = id ? keeper.read(id).then(Boolean, () => false) : false;
  const isThere = await Promise.race([answered, waitMs(MOST_PATIENCE_MS).then(() => false)]);
  if (isThere && id && !IM.doc) {
    if (await hasStoppedPage(id)) {
      showToast(
        'Your last design stopped the editor when it was opened. It is still among your designs.',
        'warn',
      );
    } else if (!IM.doc) {
      await openMarked(id, () => imOpenProject(id));
    }
  }
  showDesignEditor(IM.doc !== null);
}

/** The design of last time, once for each page load; whoever hands pictures over waits for it first. */
export function openLastDesign(): Promise<void> {
  IM.loaded = true;
  IM.loadP ??= openLast();
  return IM.loadP;
}

/** From now on a copy of that name is edited, and the design stays as it is. False when that can't be saved. */
export async function continueAsCopy(name: string): Promise<boolean> {
  endOpenDesignGestures();
  const doc = openDesign();
  if (!doc || !(await imSaveNow()) || openDesign() !== doc) return false;
  // Whoever edits the other one with us has no part in this.
  const copy = structuredClone(doc);
  delete copy.room;
  IM.doc = copy;
  keeper.becomeNew(name);
  // Undoing an edit must not bring the old name back.
  rewriteSteps((before) => {
    before.name = name;
  });
  imAll();
  return true;
}

export async function duplicateDesign(): Promise<void> {
  const isCopy = await continueAsCopy(`${openDesign()?.name} copy`);
  if (isCopy && (await imSaveNow())) showToast('Made a copy. You are editing the copy.');
}
