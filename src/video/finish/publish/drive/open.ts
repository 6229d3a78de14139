/** Opens a project out of Drive, as it is there, without taking anything from this browser. */
import * as v from 'valibot';
import { arrive, failureCode, readBody } from '../../../../shell';
import { storedProjects, VX, vOpenProject, vRefresh, zoomToFit } from '../../../core';
import { type CloudMedia, CloudProject, fileOf, fromCloud, signOf } from './cloud-project';
import { driveFetch, driveJson } from './connection';
import { driveLinks, linkMedia, linkProject, mediaKey, unlinkProject } from './links';
import { inTurn, keepApart, saveQuietly, storedRecord } from './sync';

const Revision = v.object({ appProperties: v.optional(v.record(v.string(), v.string()), {}) });

const contentOf = (id: string) => `drive/v3/files/${encodeURIComponent(id)}?alt=media`;

/** A file that was removed from Drive leaves its place in the project. */
async function fetchMedia(
  { driveId, fname, name, type }: CloudMedia,
  signal: AbortSignal,
  onProgress: (fraction: number) => void,
): Promise<File> {
  const own = fname || name || 'media';
  try {
    const body = await readBody(await driveFetch(contentOf(driveId), { signal }), onProgress);
    const file = new File([body], own, { type });
    // With this note, the next sync finds the file's id by its key and doesn't upload the same
    // media again.
    linkMedia(mediaKey(file), driveId);
    return file;
  } catch (error) {
    // Only a file that is gone gets an empty one in its place. Other failures end the opening, so
    // a broken connection can't pass for missing media.
    if (!['notFound', 'http 404'].includes(failureCode(error))) throw error;
    return new File([], own, { type });
  }
}

async function show(pid: string): Promise<void> {
  await arrive('video');
  // Throwing keeps openProject from linking a project that never opened.
  if (!(await vOpenProject(pid))) throw new Error('The project can’t be opened.');
  vRefresh();
  zoomToFit();
}

type Progress = (fraction: number, name?: string) => void;

export function gdOpen(
  fileId: string,
  onProgress: Progress = () => {},
  signal: AbortSignal = new AbortController().signal,
): Promise<void> {
  // The same lock as for syncing, held until the project is open. Work in here must not call
  // gdSync or gdOpen, which would wait for this very lock.
  return inTurn(() => openProject(fileId, onProgress, signal), signal);
}

/** All is here before anything of this browser is touched. */
async function openProject(fileId: string, onProgress: Progress, signal: AbortSignal): Promise<void> {
  const about = `drive/v3/files/${encodeURIComponent(fileId)}?fields=appProperties`;
  const rev = v.parse(Revision, await driveJson(about, { signal })).appProperties['rev'] ?? '';
  // Brings the last edits into the store, where they are read for the comparison further down.
  if (VX.pid !== null) await saveQuietly();
  const entries = await storedProjects.list();
  const linked = Object.entries(driveLinks().projects).find(([, { id }]) => id === fileId);
  let here = linked && entries.find(({ id }) => id === linked[0]);
  // An equal rev means that Drive has had no new state since the last sync or opening. The
  // download is skipped, and edits made here stay.
  if (here && linked?.[1].rev === rev) {
    // What is here is as new, or newer.
    if (here.id !== VX.pid) await show(here.id);
    return;
  }

  const project = v.parse(CloudProject, await driveJson(contentOf(fileId), { signal }));
  const before = here && (await storedRecord(here.id));
  const links = driveLinks().media;
  // Media that this browser has stay as they are, with all that Drive doesn't keep: the inside of compound clips, say.
  const own = project.media.map(({ id, driveId }) =>
    before?.media.find((saved) => saved.id === id && links[mediaKey(fileOf(saved))] === driveId),
  );
  // `own` runs in the order of the project's media, so one index serves both. An empty file marks
  // media that were missing before, and these are tried again.
  const fetched = await fromCloud(project, async (media, i) => {
    const known = own[i];
    if (known && known.file.size > 0) return fileOf(known);
    const tell = (fraction: number) =>
      onProgress((i + fraction) / project.media.length, media.name || media.fname);
    tell(0);
    return fetchMedia(media, signal, tell);
  });
  // The last check for a cancel: from here on, projects in this browser are changed.
  signal.throwIfAborted();
  // What Drive has wins over the stored fields of the same name, and the stored ones fill in what
  // it lacks.
  const record = {
    ...fetched,
    series: { ...before?.series, ...fetched.series },
    media: fetched.media.map((saved, i) => ({ ...own[i], ...saved })),
  };

  // Read anew, because the downloads may have taken long and the project may have been changed
  // meanwhile. If its sign differs from the linked one, it is renamed and loses its link, so that
  // it later syncs to a file of its own.
  const mine = here && (await storedRecord(here.id));
  if (here && mine && (await signOf(mine)) !== linked?.[1].sign) {
    await keepApart(here);
    unlinkProject(here.id);
    here = undefined;
  }
  const isTaken = entries.some(({ id }) => id === project.pid);
  // An unchanged project is replaced under its own id. One that was kept apart still holds its id,
  // so if Drive's project has the same, the opened one gets a new id.
  const pid = here?.id ?? (isTaken ? storedProjects.newId() : project.pid);
  const { thumb, dur } = project;
  await storedProjects.replace(pid, record, { name: record.name, dur, ...(thumb && { thumb }) });
  await show(pid);
  // Opening may complete what older versions have left out.
  await saveQuietly();
  const opened = await storedRecord(pid);
  // Taken from what is stored after opening, so that changes made by the opening itself don't
  // count as the user's work at the next sync.
  const sign = opened ? await signOf(opened) : '';
  // Joined in the project's order, as syncProject compares it to find out whether anything must be
  // sent.
  const media = project.media.map(({ driveId }) => driveId).join();
  linkProject(pid, { id: fileId, rev, sign, media, synced: Date.now() });
}
