/** Keeping the open project in the browser's store. */
import { Store, showToast } from '../../../shell';
import { aspectParts } from '../frame-size';
import { releaseAddress } from '../media/frames/hidden-video';
import { releasePlayers, showVideoProjectName, vDraw } from '../operations';
import { vDuration } from '../time';
import type { MediaRecord, ProjectIndexEntry, SavedMedia, SavedVideoProject } from '../types';
import { VX } from '../vx';
import { cancelAutosave } from './autosave';
import { changeIndex, newProjectId, projectKey, rememberProject } from './index-list';
import { writePhotos } from './known-photos';
import { forgetLastMoment, keepLastMoment } from './last-moment';
import { takeSnapshot } from './undo';
import { beginVersion, endVersion, isOvertaken, noteVersion, type Version } from './versions';

/** Browsers seldom keep more than this for one site. */
const LARGE_BYTES = 2_000_000_000;

/** What other rooms attach to a media, which is stored as it is. */
export type MediaExtras = MediaRecord & { pro?: unknown; nest?: unknown };

/** Media that belongs to the project: used, or offered in the bin. */
export function keptMedia(): MediaExtras[] {
  const used = new Set([...VX.v1, ...VX.ovl, ...VX.audio].map(({ mediaId }) => mediaId));
  return [...VX.media.values()].filter(
    ({ id, hiddenInBin }) => used.has(id) || (!hiddenInBin && !String(id).startsWith('ck')),
  );
}

export function projectRecord(): SavedVideoProject {
  const media = keptMedia();
  return {
    name: VX.pname,
    state: takeSnapshot(),
    nextId: VX.nextId,
    luts: VX.luts,
    trans: VX.trans,
    chapters: VX.chapters,
    photos: writePhotos(media),
    media: media.map(
      ({ id, file, name, proxyFile, pro, nest }): SavedMedia => ({
        id,
        file,
        name,
        proxy: proxyFile ?? null,
        pro: pro ?? null,
        nest: nest ?? null,
      }),
    ),
  };
}

/** A small picture of the preview; none while it shows nothing. */
function thumbnail(): string | undefined {
  const preview = document.getElementById('vPrev');
  if (!(preview instanceof HTMLCanvasElement) || vDuration() === 0) return undefined;
  // A low window leaves no room for the picture.
  if (preview.width === 0 || preview.height === 0) return undefined;
  const [across, down] = aspectParts(VX.aspect);
  const canvas = document.createElement('canvas');
  canvas.width = across >= down ? 192 : 108;
  canvas.height = Math.round((canvas.width * down) / across);
  try {
    canvas.getContext('2d')?.drawImage(preview, 0, 0, canvas.width, canvas.height);
    return canvas.toDataURL('image/jpeg', 0.7);
  } catch {
    // The one before stays.
    return undefined;
  }
}

/** Files that the store holds; they take too long to be written while the page closes. */
const stored = new WeakSet<Blob>();
/** The store refused the last save, or has been silent for long. */
let failed = false;
const SILENCE_MS = 5000;
/** The open project as the store has it. */
let last: SavedVideoProject | null = null;

/** The project was opened in this version. */
export function noteOpened(version: Version): void {
  last = projectRecord();
  for (const { file } of last.media) stored.add(file);
  noteVersion(version);
}

/** The open project is a new one from now on. */
export function becomeNewProject(name: string): void {
  VX.pid = newProjectId();
  VX.pname = name;
  noteVersion(null);
  rememberProject(VX.pid);
  showVideoProjectName();
}

/** Whether closing the page now would lose a file, or everything since the store refused the last save. */
export function isLeftUnsaved(): boolean {
  return failed || keptMedia().some(({ file }) => !stored.has(file));
}

/** One save at a time: a second one begins when the first is through, with what the project holds by then. */
let running: Promise<unknown> = Promise.resolve();
let waiting = 0;

/** Whether a save is under way. */
export function isSaving(): boolean {
  return waiting > 0;
}

export function saveProject(): Promise<boolean | undefined> {
  // This may take long, and the page may not last as long.
  if (isSaving() || isLeftUnsaved()) keepLastMoment();
  waiting++;
  const silence = setTimeout(() => {
    failed = true;
  }, SILENCE_MS);
  const save = running.then(saveOnce).finally(() => {
    waiting--;
    clearTimeout(silence);
  });
  // One that fails must not fail all that come after it.
  running = save.catch(() => {});
  return save;
}

function isSame(a: SavedVideoProject, b: SavedVideoProject | null): boolean {
  const rest = ({ name, media }: SavedVideoProject) => JSON.stringify([name, media.map(({ id }) => id)]);
  return b !== null && a.state === b.state && rest(a) === rest(b);
}

async function saveOnce(): Promise<boolean | undefined> {
  cancelAutosave();
  if (!VX.pid || VX.swapped) return undefined;
  try {
    if (isOvertaken()) {
      // Neither tab's work may take the place of the other's.
      if (isSame(projectRecord(), last)) return true;
      const { pname } = VX;
      becomeNewProject(`${pname} (2)`);
      showToast(
        `“${pname}” was changed in another tab, too. What you do here is kept as “${VX.pname}”.`,
        'warn',
      );
    }
    await store(VX.pid);
    failed = false;
    return true;
  } catch {
    failed = true;
    keepLastMoment();
    const bytes = keptMedia().reduce((sum, { file }) => sum + file.size, 0);
    if (bytes > LARGE_BYTES && !VX.bigWarned) {
      VX.bigWarned = true;
      showToast(
        "This project is over 2 GB, too big to keep in the browser. Export it, or save it as a project file, so you don't lose it.",
        'warn',
      );
    }
    return false;
  }
}

async function store(pid: string): Promise<void> {
  const record = projectRecord();
  const about = { name: record.name, dur: vDuration(), aspect: VX.aspect };
  const thumb = thumbnail();
  const version = beginVersion();
  const fresh = record.media.filter(({ file }) => !stored.has(file));
  // Without new files nothing is waited for: the page may be closing.
  const gone = fresh.length > 0 ? await findGone(fresh) : [];
  await Store.put(projectKey(pid), {
    ...record,
    version,
    media: record.media.map((saved) => (gone.includes(saved) ? { ...saved, file: placeOf(saved) } : saved)),
  });
  await changeIndex((entries) => {
    const old = entries.find(({ id }) => id === pid);
    const entry: ProjectIndexEntry = {
      ...old,
      id: pid,
      ...about,
      updated: Date.now(),
      ...(thumb ? { thumb } : {}),
    };
    return old ? entries.map((other) => (other === old ? entry : other)) : [...entries, entry];
  });
  if (pid === VX.pid) last = record;
  endVersion(pid, version);
  forgetLastMoment(pid, version);
  const kept = fresh.filter((saved) => !gone.includes(saved));
  for (const { file } of kept) stored.add(file);
  if (kept.length > 0) await useCopies(pid, kept).catch(() => {});
}

/** Whether a file can still be read. */
export function isThere(file: Blob): Promise<boolean> {
  return file
    .slice(0, 1)
    .arrayBuffer()
    .then(
      () => true,
      () => false,
    );
}

const told = new WeakSet<Blob>();

/** Files that were moved or changed on the disk since they were added. The rest of the project doesn't wait for them. */
async function findGone(media: readonly SavedMedia[]): Promise<SavedMedia[]> {
  const there = await Promise.all(media.map(({ file }) => isThere(file)));
  const gone = media.filter((_, i) => !there[i]);
  const news = gone.find(({ file }) => !told.has(file));
  if (news) {
    showToast(
      `“${news.name}” can't be kept here: the file was moved or changed since you added it. Put it back, or add it again.`,
      'warn',
    );
  }
  for (const { file } of gone) told.add(file);
  return gone;
}

/** Keeps the place of a file that is gone, and with it the items that use it. */
function placeOf({ file, name }: SavedMedia): File {
  return new File([], file instanceof File ? file.name : name, { type: file.type });
}

/**
 * From now on the project works with the store's own copies, so that people can move their files or unplug the disk.
 * What plays just now keeps the old address.
 */
async function useCopies(pid: string, kept: readonly SavedMedia[]): Promise<void> {
  const copies = ((await Store.get(projectKey(pid))) as SavedVideoProject).media;
  for (const { id, file } of kept) {
    const media = VX.media.get(id);
    const copy = copies.find((other) => other.id === id)?.file;
    if (VX.pid !== pid || media?.file !== file || !(copy instanceof File)) continue;
    const { url } = media;
    media.file = copy;
    media.url = URL.createObjectURL(copy);
    stored.add(copy);
    if (!VX.playing) releasePlayers(id);
    releaseAddress(url);
  }
  vDraw();
}
