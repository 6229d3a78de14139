/** Keeping the open design in the browser's store. */
import { autosave, confirmLeaving, isReadable, projectKeeper, Store, showToast } from '../../../shell';
import { openDesign } from '../document';
import { imOpenProject, imSaveNow, refreshHeader } from '../operations';
import { imSyncPage } from '../page-list';
import { storedBitmap } from '../pixels/bitmaps';
import { keptBitmaps } from '../pixels/design-bitmaps';
import type { StoredBitmap } from '../pixels/stored-bitmap';
import { imRender, scaledCanvas } from '../render/document';
import { IM } from '../state';
import { recordParts } from '../tables/files';
import type { BitmapId, DesignDocument, DesignIndexEntry, SavedDesign } from '../types';
import { savedDesigns } from './designs';

const THUMB_SIDE = 240;
const THUMB_QUALITY = 0.7;

export const designAutosave = autosave(() => imSaveNow());

interface Source {
  readonly id: BitmapId;
  readonly bitmap: StoredBitmap;
  /** As it is now: a stroke may be under way. */
  readonly content: object;
}

function sourcesOf(doc: DesignDocument): Source[] {
  return [...keptBitmaps(doc)].flatMap((id) => {
    const bitmap = storedBitmap(id);
    return bitmap ? [{ id, bitmap, content: bitmap.content }] : [];
  });
}

/** What other rooms keep with a document belongs to it as it is now. */
const partsOf = (doc: DesignDocument): object =>
  Object.fromEntries(recordParts.rows().map(({ id, keep }) => [id, keep(doc) ?? null]));

/** What each record was made of. */
const sources = new WeakMap<SavedDesign, readonly Source[]>();

function recordOf(doc: DesignDocument): SavedDesign {
  imSyncPage(doc);
  const own = sourcesOf(doc);
  const files = own.flatMap(({ id, bitmap: { blob } }) => (blob ? [[id, blob] as const] : []));
  const record = { ...partsOf(doc), doc: structuredClone(doc), bm: Object.fromEntries(files) };
  sources.set(record, own);
  return record;
}

/** Clips and songs are files on the disk until they are stored. */
const onDisk = (record: SavedDesign, fresh: ReadonlySet<object>) =>
  (sources.get(record) ?? []).filter(({ id, content }) => fresh.has(content) && record.bm[id] instanceof File);

/** A page that closes has no time for promises, so there are none when all files are there. */
function withFiles(record: SavedDesign, fresh: ReadonlySet<object>): SavedDesign | Promise<SavedDesign> {
  const missing = (sources.get(record) ?? []).filter(({ id }) => !record.bm[id]);
  const given = onDisk(record, fresh);
  return missing.length + given.length === 0 ? record : makeFiles(record, missing, given);
}

async function makeFiles(
  record: SavedDesign,
  missing: readonly Source[],
  given: readonly Source[],
): Promise<SavedDesign> {
  const gone: Source[] = [];
  for (const source of given) if (!(await isReadable(record.bm[source.id]!))) gone.push(source);
  for (const { id, bitmap } of gone) {
    const { name } = record.bm[id] as File;
    showToast(
      `“${name}” can't be kept here: the file was moved or changed since you added it. Add it again.`,
      'warn',
    );
    // Its picture stays, and the rest of the design is safe.
    bitmap.blob = null;
  }
  // One after the other: each takes as much memory as its pixels.
  for (const { id, bitmap } of [...missing, ...gone]) record.bm[id] = await bitmap.file();
  return record;
}

/** From now on the design works with the store's own copies, so that people can move their files. */
async function useCopies(pid: string, record: SavedDesign, fresh: ReadonlySet<object>): Promise<object[]> {
  const given = onDisk(record, fresh);
  if (given.length === 0) return [];
  const { bm } = (await Store.get(savedDesigns.key(pid))) as SavedDesign;
  for (const { id, bitmap } of given) {
    const copy = bm[id];
    if (copy instanceof Blob && bitmap.blob === record.bm[id]) bitmap.blob = copy;
  }
  return [];
}

/** A small picture of the page that is edited, on white: JPEG knows no transparency. */
export function designThumb(doc: DesignDocument, side = THUMB_SIDE, quality = THUMB_QUALITY): string {
  const scale = Math.min(1, side / Math.max(doc.w, doc.h));
  const canvas = scaledCanvas(doc, scale);
  const context = canvas.getContext('2d')!;
  context.fillStyle = '#fff';
  context.fillRect(0, 0, doc.w, doc.h);
  imRender(context, doc, { scale });
  return canvas.toDataURL('image/jpeg', quality);
}

/** A design whose picture can't be drawn is kept without one. */
function listThumb(doc: DesignDocument): string {
  try {
    return designThumb(doc);
  } catch {
    return '';
  }
}

export const keeper = projectKeeper<SavedDesign, DesignIndexEntry>({
  family: savedDesigns,
  autosave: designAutosave,
  open: {
    get id() {
      return openDesign() && IM.pid;
    },
    set id(id) {
      IM.pid = id;
    },
    get name() {
      return openDesign()?.name ?? '';
    },
    set name(name) {
      const doc = openDesign();
      if (doc) doc.name = name;
      refreshHeader();
    },
  },
  hasContent,
  isShared: () => recordParts.rows().some((part) => part.isShared?.()),
  record: () => recordOf(openDesign()!),
  about() {
    const doc = openDesign()!;
    // What is saved now is the newest, whatever the cloud has.
    return { w: doc.w, h: doc.h, thumb: listThumb(doc), cloud: false, cloudNewer: false };
  },
  bulk(record) {
    const doc = openDesign();
    const own = (record && sources.get(record)) ?? (doc ? sourcesOf(doc) : []);
    return own.map(({ content }) => content);
  },
  signs({ doc }) {
    taken = workOn(doc);
    return [designText(doc)];
  },
  lastMoment() {
    const doc = openDesign()!;
    imSyncPage(doc);
    // They stand in the list of pages.
    return { ...partsOf(doc), doc: { ...doc, layers: [] } };
  },
  beforeWriting: withFiles,
  afterWriting: useCopies,
  reopen: (id) => imOpenProject(id),
});

function hasContent(): boolean {
  const doc = openDesign();
  return doc !== null && (doc.layers.length > 0 || (doc.pages?.length ?? 0) > 1);
}

/** Equal texts are equal work. Which page is looked at is none. */
export function designText(doc: DesignDocument | null): string {
  imSyncPage(doc);
  return JSON.stringify({ ...doc, cur: 0, layers: [], bg: null });
}

/** In a shared design, others may know of what has been taken back since: that is work, too. */
const workOn = (doc: DesignDocument | null) =>
  IM.pid + designText(doc) + (doc?.room ? designAutosave.changes() : '');

/** The open design as the keeper has taken it last, which may be later than it was asked to save. */
let taken = '';
/** The open design as the store has it. */
let stored = '';
export function noteStored(doc: DesignDocument | null): void {
  stored = workOn(doc);
}

export async function saveDesign(): Promise<boolean> {
  const doc = openDesign();
  const now = workOn(doc);
  if (now === stored && !keeper.isSaving() && !keeper.isLeftUnsaved()) {
    // Looking at a design is no work on it: its place among the others stays.
    designAutosave.cancel();
    IM.dirty = false;
    return true;
  }
  const saved = await keeper.save();
  if (saved) stored = taken;
  if (saved && !designAutosave.isDue()) IM.dirty = false;
  return saved !== false;
}

/** True when the open design may be left: it is stored, empty, or the user agreed to lose it. */
export async function mayLeaveDesign(): Promise<boolean> {
  let saved: boolean;
  // What is changed while the store is at work must be stored, too.
  do saved = await imSaveNow();
  while (saved && designAutosave.isDue());
  if (saved || !hasContent()) return true;
  return confirmLeaving('design', openDesign()?.name ?? '');
}
