/** The clip maker's work lies in the browser, with its video, and comes back at the next visit. */
import * as v from 'valibot';
import {
  autosave,
  confirmLeaving,
  drawView,
  type ListEntry,
  lastMomentOf,
  projectKeeper,
  recordFamily,
  releaseAddress,
  Store,
  withBusy,
} from '../../shell';
import { importMedia, type MediaRecord, releaseMedia } from '../../video/core';
import { previewTime, releasePlayer, seekPreview } from './preview';
import { readWork } from './read-work';
import { ckRender } from './select';
import { CK } from './state';

/** Larger files would fill the browser's store. */
const LARGEST = 2e9;

interface Entry extends ListEntry {
  dur?: number | undefined;
  thumb?: string | undefined;
}

const works = recordFamily<Entry>({
  prefix: 'clips',
  entry: v.looseObject({
    id: v.string(),
    name: v.fallback(v.string(), ''),
    updated: v.fallback(v.number(), 0),
    dur: v.fallback(v.optional(v.number()), undefined),
    thumb: v.fallback(v.optional(v.pipe(v.string(), v.startsWith('data:image/'))), undefined),
  }),
  idStart: 'w',
  openKey: 'velmoran.clips.open',
});

let openId: string | null = null;

/** All that is edited: small enough for a setting, too. */
function edited() {
  const { clips, opts, nextId, sel } = CK;
  return { clips: clips.map(({ thumb, ...clip }) => clip), opts, nextId, sel };
}

/** The very same file each time: the store knows it and writes it once. */
function record() {
  const { media, an } = CK;
  return { file: media!.file, id: media!.id, name: media!.name, an, ...edited() };
}
type Work = ReturnType<typeof record>;

export const isTooLarge = (media: MediaRecord | null) => media !== null && media.file.size > LARGEST;

const saving = autosave(() => keeper.save());
export const ckSaveSoon = saving.soon;

export const keeper = projectKeeper<Work, Entry>({
  family: works,
  autosave: saving,
  open: {
    get id() {
      return openId;
    },
    set id(id) {
      setOpen(id);
    },
    get name() {
      return CK.media?.name ?? '';
    },
    set name(name) {
      const { media } = CK;
      if (media) media.name = name;
      drawView('clips');
    },
  },
  hasContent: () => CK.an !== null,
  // A damaged one is looked through anew, and has nothing to be kept until then.
  isHeld: () => CK.an === null || isTooLarge(CK.media),
  record,
  about() {
    const { media } = CK;
    return { dur: media?.duration, thumb: media?.thumb };
  },
  bulk(work) {
    const file = work?.file ?? CK.media?.file;
    return file ? [file] : [];
  },
  signs: ({ id, an, clips, opts }) => [id, an?.words?.length, JSON.stringify([clips, opts])],
  lastMoment: edited,
  afterWriting: useCopy,
  async reopen(id) {
    const opened = await openWork(id);
    ckRender();
    return opened;
  },
});

/** From now on it works with the store's own copy, so that people can move their file or unplug the disk. */
async function useCopy(id: string, { file }: Work, fresh: ReadonlySet<object>): Promise<readonly Blob[]> {
  if (!fresh.has(file)) return [];
  const { file: copy } = (await Store.get(works.key(id))) as Work;
  const { media } = CK;
  if (openId !== id || media?.file !== file || !(copy instanceof File)) return [];
  const { url } = media;
  Object.assign(media, { file: copy, url: URL.createObjectURL(copy) });
  releaseAddress(url);
  if (!CK.playing) seekPreview(previewTime());
  return [copy];
}

// ---------------------------------------------------------------- One of several

/** Every tab that shows a work holds this. */
const lockOf = (id: string) => `velmoran-clips-${id}`;
let letGo = () => {};
/** Each ends when this tab has let go of that work. */
const shown = new Map<string, Promise<void>>();
/** The last one that this tab has left. */
let leftId: string | null = null;

function setOpen(id: string | null): void {
  if (id === null) leftId = openId;
  openId = id;
  letGo();
  if (id !== null) {
    const left = new Promise<void>((resolve) => {
      letGo = resolve;
    });
    shown.set(
      id,
      navigator.locks.request(lockOf(id), { mode: 'shared' }, () => left).catch(() => {}),
    );
  }
  void findOthers();
}

/** Left in this tab, and perhaps still to be had back. */
const dropped = new Set<string>();
let others: readonly Entry[] = [];

/** What other tabs have made, the latest first. */
export const otherWork = () => others;

async function findOthers(): Promise<void> {
  const all = await works.list().catch(() => []);
  others = all.filter(({ id }) => id !== openId && !dropped.has(id)).toSorted((a, b) => b.updated - a.updated);
  drawView('clips');
}

/** Stores the open work as one of its own. */
export async function keepAsNew(): Promise<boolean | undefined> {
  keeper.becomeNew(CK.media?.name ?? '');
  // Minutes of work, which a closed page would cost.
  saving.soon();
  return keeper.save();
}

/** Called before something takes the place of the open work. Answers where that lies, for `dropWork`. */
export function leaveWork(): string | null {
  leftId = null;
  // With another tab's work in its place, this one's is stored beside it and has another id from then on.
  void keeper.leave();
  if (leftId !== null) dropped.add(leftId);
  return leftId;
}

/** Deletes what was left, unless a tab still shows it. */
export async function dropWork(id: string | null): Promise<void> {
  if (id === null) return;
  await shown.get(id);
  const remove = (lock: Lock | null) => (lock ? keeper.remove(id) : undefined);
  // What can't be deleted now comes back in the list.
  await navigator.locks.request(lockOf(id), { ifAvailable: true }, remove).catch(() => {});
}

/** Whether the open work may give way to another one and is found again later. */
export async function mayLeaveWork(): Promise<boolean> {
  const { media } = CK;
  if (!media || (await keeper.save())) return true;
  return confirmLeaving('video', media.name, 'Export your clips first, or they will be lost.');
}

// ---------------------------------------------------------------- Coming back

/** Shows work that was stored, in place of what is open. */
async function show(stored: object): Promise<boolean> {
  const read = readWork(stored);
  if (!read) return false;
  const media = await withBusy('Restoring your clips', () => importMedia(read.file, read.id));
  Object.assign(media, { hiddenInBin: true, name: read.name || media.name });
  const before = CK.media;
  releasePlayer();
  Object.assign(CK, { src: media.id, media, ...read.work });
  if (before) releaseMedia(before);
  return true;
}

/** Opens stored work. What is open stays when that can't be read. */
export async function openWork(id: string): Promise<boolean> {
  try {
    const stored = await keeper.read(id);
    if (!stored) {
      // Deleted by a page that was closed before it could strike it off the list.
      await works.remove(id);
      await findOthers();
      return false;
    }
    if (!(await show({ ...stored.record, ...stored.lastMoment }))) return false;
    setOpen(id);
    works.remember(id);
    keeper.noteOpened(stored.version);
    if (stored.lastMoment) saving.soon();
    return true;
  } catch {
    return false;
  }
}

/** Older versions kept one work for all tabs. It becomes one of several. */
const OLD_KEY = 'clips';

async function showOldWork(): Promise<boolean> {
  const old = (await Store.get(OLD_KEY)) as Partial<Work> | null | undefined;
  if (!old?.file) return false;
  const id = String(old.id);
  const work = { ...old, ...lastMomentOf(works.prefix, id, id) };
  try {
    await withBusy('Restoring your clips', () => works.replace(id, work, { name: old.name ?? '' }));
    await Store.del(OLD_KEY);
  } catch {
    // Without room for a second copy of its file it goes on from where it lies.
    if (!(await show(work))) return false;
    void keepAsNew();
    return true;
  }
  return openWork(id);
}

/** Brings back what was open at the last visit; once, and only while nothing else is open. Answers whether it did. */
export async function ckRestore(): Promise<boolean> {
  if (CK.loaded || CK.src) return false;
  CK.loaded = true;
  if (await showOldWork().catch(() => false)) return true;
  const remembered = works.remembered();
  if (remembered !== null && (await openWork(remembered))) return true;
  await findOthers();
  for (const { id } of others) if (await openWork(id)) return true;
  return false;
}
