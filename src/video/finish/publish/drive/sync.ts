/** Brings projects into the user's Drive, each file once, and never an older state over a newer one. */
import * as v from 'valibot';
import { failureCode, Store, showToast } from '../../../../shell';
import {
  nameProject,
  type ProjectIndexEntry,
  projSaveNow,
  type SavedVideoProject,
  storedProjects,
  VX,
} from '../../../core';
import { fileOf, signOf, toCloud } from './cloud-project';
import { DriveUpload, driveJson, ensureFolder, GD, tellDrive, tokenValid } from './connection';
import { driveLinks, linkMedia, linkProject, mediaKey, noteOf } from './links';

/** Saving again within this time starts it anew. */
const QUIET_MS = 15_000;

const DriveFile = v.object({
  id: v.string(),
  name: v.optional(v.string(), ''),
  modifiedTime: v.optional(v.string(), ''),
  trashed: v.optional(v.boolean(), false),
  appProperties: v.optional(v.record(v.string(), v.string()), {}),
});
type DriveFile = v.InferOutput<typeof DriveFile>;

const Page = v.object({ files: v.array(DriveFile), nextPageToken: v.optional(v.string()) });

/** All files that suit, however many pages they fill. */
async function findFiles(q: string, fields: string, more: Record<string, string> = {}): Promise<DriveFile[]> {
  const files: DriveFile[] = [];
  let pageToken: string | undefined;
  do {
    const asked = { q, fields: `nextPageToken,files(${fields})`, pageSize: '100', ...more };
    const query = new URLSearchParams({ ...asked, ...(pageToken && { pageToken }) });
    const page = v.parse(Page, await driveJson(`drive/v3/files?${query}`));
    files.push(...page.files);
    pageToken = page.nextPageToken;
  } while (pageToken);
  return files;
}

export interface CloudEntry {
  fid: string;
  pid: string;
  name: string;
  /** Milliseconds since 1970. */
  modified: number;
}

const PROJECTS = "appProperties has { key='velmoran' and value='project' } and trashed=false";
const PROJECT_ENDING = '.velmoran.json';

export async function gdList(): Promise<CloudEntry[]> {
  const files = await findFiles(PROJECTS, 'id,name,modifiedTime,appProperties', {
    orderBy: 'modifiedTime desc',
  });
  return files.map(({ id, name, modifiedTime, appProperties }) => ({
    fid: id,
    pid: appProperties['pid'] ?? '',
    name: name.endsWith(PROJECT_ENDING) ? name.slice(0, -PROJECT_ENDING.length) : name,
    modified: Date.parse(modifiedTime) || 0,
  }));
}

/** What a project file in Drive is now; none when it has gone. */
async function stateOf(id: string): Promise<DriveFile | null> {
  const path = `drive/v3/files/${encodeURIComponent(id)}?fields=id,modifiedTime,trashed,appProperties`;
  try {
    const file = v.parse(DriveFile, await driveJson(path));
    return file.trashed ? null : file;
  } catch (error) {
    if (['notFound', 'http 404'].includes(failureCode(error))) return null;
    throw error;
  }
}

/** What older versions noted in the list of projects: the file in Drive, and when both sides were last the same. */
const Older = v.object({ gd: v.string(), synced: v.number() });
/** By so much a computer's clock may differ from Drive's. */
const CLOCKS_MS = 60_000;

/** The file that an older version has made of a project; none when it was changed since, or belongs to another one. */
async function olderFile(entry: ProjectIndexEntry): Promise<DriveFile | null> {
  const noted = v.safeParse(Older, entry);
  const file = noted.success ? await stateOf(noted.output.gd) : null;
  if (!noted.success || !file) return null;
  const { pid, rev } = file.appProperties;
  const isSame = Date.parse(file.modifiedTime) < noted.output.synced + CLOCKS_MS;
  return isSame && pid === entry.id && rev === undefined ? file : null;
}

export async function storedRecord(pid: string): Promise<SavedVideoProject | undefined> {
  return (await Store.get(storedProjects.key(pid))) as SavedVideoProject | undefined;
}

let isOwnSave = false;

/** Saves the open project without beginning to sync it once more. */
export async function saveQuietly(): Promise<void> {
  isOwnSave = true;
  try {
    await projSaveNow();
  } finally {
    isOwnSave = false;
  }
}

/** The work of this browser goes on beside that of another computer, under a name of its own. */
export async function keepApart(entry: Pick<ProjectIndexEntry, 'id' | 'name'>): Promise<void> {
  const name = `${entry.name} (2)`;
  isOwnSave = true;
  try {
    await nameProject(entry.id, name);
  } finally {
    isOwnSave = false;
  }
  showToast(
    `“${entry.name}” was changed on another computer, too. What you did here is kept as “${name}”.`,
    'warn',
  );
}

type Progress = (fraction: number) => void;

/** Uploads the media that Drive lacks, and answers all their ids. */
async function sendMedia(
  record: SavedVideoProject,
  signal: AbortSignal,
  onProgress: Progress,
): Promise<string[]> {
  const folder = await ensureFolder('Media', await ensureFolder('Velmoran'));
  const all = await findFiles(`'${folder}' in parents and trashed=false`, 'id', { pageSize: '1000' });
  const there = new Set(all.map(({ id }) => id));
  const files = record.media.map(fileOf);
  const total = files.reduce((sum, { size }) => sum + size, 0) || 1;
  const ids: string[] = [];
  let done = 0;
  for (const file of files) {
    const key = mediaKey(file);
    const known = driveLinks().media[key];
    let id = known !== undefined && there.has(known) ? known : undefined;
    if (id === undefined) {
      const properties = { velmoran: 'media', mkey: noteOf(key) };
      const upload = new DriveUpload(file, { name: file.name, appProperties: properties, parents: [folder] });
      id = await upload.run(signal, (fraction) => onProgress((done + fraction * file.size) / total));
      linkMedia(key, id);
      there.add(id);
    }
    ids.push(id);
    done += file.size;
    onProgress(done / total);
  }
  return ids;
}

/** Tabs take turns, so that none takes the other's work for that of another computer. Waiting may be cancelled. */
export function inTurn<T>(work: () => Promise<T>, signal: AbortSignal): Promise<T> {
  return navigator.locks.request('velmoran-drive', { signal }, work) as Promise<T>;
}

/** "newer" says that Drive has a later state, and that nothing was changed here since. */
export type Synced = 'same' | 'saved' | 'newer' | undefined;

export async function gdSync(
  pid: string | null = VX.pid,
  onProgress: Progress = () => {},
  signal: AbortSignal = new AbortController().signal,
): Promise<Synced> {
  if (pid === null) return undefined;
  try {
    return await inTurn(() => syncProject(pid, onProgress, signal), signal);
  } catch (error) {
    // The user may have removed a folder.
    GD.sub = {};
    throw error;
  }
}

async function syncProject(pid: string, onProgress: Progress, signal: AbortSignal): Promise<Synced> {
  if (pid === VX.pid) await saveQuietly();
  let record = await storedRecord(pid);
  let entry = (await storedProjects.list()).find(({ id }) => id === pid);
  if (!record || !entry) return undefined;
  const link = driveLinks().projects[pid];
  // Every browser begins with an empty video.
  if (!link && record.media.length === 0 && !entry.dur) return undefined;
  let sign = await signOf(record);
  let there = link ? await stateOf(link.id) : await olderFile(entry);
  if (link && there && there.appProperties['rev'] !== link.rev) {
    if (sign === link.sign) return 'newer';
    await keepApart(entry);
    record = await storedRecord(pid);
    entry = (await storedProjects.list()).find(({ id }) => id === pid);
    if (!record || !entry) return undefined;
    sign = await signOf(record);
    there = null;
  }

  const places = await sendMedia(record, signal, onProgress);
  if (there && sign === link?.sign && places.join() === link.media) return 'same';
  // Media may have taken long, and another computer may have saved the project meanwhile.
  const now = there && (await stateOf(there.id));
  if (there && now?.appProperties['rev'] !== link?.rev) return syncProject(pid, onProgress, signal);

  const rev = crypto.randomUUID();
  const upload = new DriveUpload(
    toCloud(record, entry, places),
    {
      name: `${record.name || 'Project'}${PROJECT_ENDING}`,
      appProperties: { velmoran: 'project', pid, rev },
      parents: [await ensureFolder('Velmoran')],
    },
    there?.id,
  );
  const id = await upload.run(signal);
  linkProject(pid, { id, rev, sign, media: places.join(), synced: Date.now() });
  return 'saved';
}

let timer: ReturnType<typeof setTimeout> | undefined;
/** Saved here, but not there: whoever opens another project soon doesn't leave the last edits behind. */
const waiting = new Set<string>();

/** Called after each save of a project. */
export function syncSoon(): void {
  if (isOwnSave || !GD.on || VX.pid === null) return;
  waiting.add(VX.pid);
  clearTimeout(timer);
  timer = setTimeout(() => void syncNow(), QUIET_MS);
  tellDrive('pending');
}

/** Never opens a sign-in window: that needs a press. */
export async function syncNow(): Promise<void> {
  if (!GD.on) return;
  clearTimeout(timer);
  if (GD.busy) {
    timer = setTimeout(() => void syncNow(), QUIET_MS);
    return;
  }
  if (!tokenValid()) {
    tellDrive('auth');
    return;
  }
  GD.busy = true;
  tellDrive('sync');
  try {
    if (VX.pid !== null) waiting.add(VX.pid);
    for (const pid of [...waiting]) {
      // What is saved meanwhile waits again.
      waiting.delete(pid);
      const synced = await gdSync(pid).catch((error: unknown) => {
        waiting.add(pid);
        throw error;
      });
      if (synced !== 'newer' || pid !== VX.pid) continue;
      showToast(`“${VX.pname}” was changed on another computer. “Get latest” in Google Drive opens it.`);
    }
    // Something may have been saved meanwhile.
    if (GD.state === 'sync') tellDrive('ok');
  } catch (error) {
    tellDrive(failureCode(error) === 'auth' ? 'auth' : 'err');
  } finally {
    GD.busy = false;
  }
}
