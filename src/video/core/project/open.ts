/** Opening, starting and leaving projects. Nothing is emptied before it is safe or the user agreed. */
import * as v from 'valibot';
import {
  confirmLeaving,
  counted,
  hasStoppedPage,
  isCancel,
  Store,
  type StoredProject,
  showToast,
  waitMs,
  withBusy,
} from '../../../shell';
import { releaseMedia } from '../media/import/import-made';
import { knownPhoto, readMedia as readAsItIs } from '../media/import/import-media';
import { rememberLook } from '../media/import/video-file';
import {
  drawVideoView,
  importMedia,
  isLoudnessSet,
  openDocument,
  prepareRender,
  projSaveNow,
  resetProject,
  vDraw,
  vNewProject,
  vOpenProject,
  vPause,
  vRefresh,
} from '../operations';
import { forgetShown, withShownFrames } from '../preview/frames';
import { releasePlayers } from '../preview/pool';
import { loadPeaks } from '../sound/peaks';
import { mediaId, SNAPSHOT_KEYS } from '../tables/saved';
import { zoomToFit, zoomToSeeAll } from '../timeline/zoom';
import type {
  MediaId,
  MediaRecord,
  ProjectIndexEntry,
  SavedVideoProject,
  SeriesId,
  VideoDocument,
} from '../types';
import { VX } from '../vx';
import { attach, readAttached } from './attached';
import { projectAutosave, vSaveSoon } from './autosave';
import { readState } from './decode';
import { nextProjectName, projIndex, storedProjects } from './index-list';
import { knownFilms, knownPhotos } from './known-media';
import { readChapters, readLuts, readTranscripts } from './luts';
import { hasContent, isThere, keeper, keptMedia } from './save';
import { keepOnlySeries } from './series';
import { applySnapshot, takeSnapshot } from './undo';
import { isStillWanted } from './waiting';

export function emptyProject(): void {
  vPause();
  releasePlayers();
  forgetShown();
  for (const media of [...VX.media.values()]) {
    if (String(media.id).startsWith('ck')) continue;
    VX.media.delete(media.id);
    releaseMedia(media);
  }
  for (const { id, initial } of SNAPSHOT_KEYS.rows()) Object.assign(VX, { [id]: initial() });
  Object.assign(VX, { luts: {}, trans: {}, sel: null, msel: [], pick: null, time: 0, undo: [], redo: [] });
  Object.assign(VX, { nodeSel: 0, nodeShow: null });
  // The last choices for an export stay; the name belonged to what has gone.
  VX.exportMem &&= { ...VX.exportMem, name: undefined };
  keepOnlySeries(VX.series.keys(), () => false);
}

/** True when the open project may be left: it is stored, empty, or the user agreed to lose it. */
export async function mayLeaveVideo(): Promise<boolean> {
  if (!VX.pid && hasContent()) await vNewProject(VX.pname, true);
  let saved: boolean | undefined;
  // What is changed while the store is at work must be stored, too.
  do saved = await projSaveNow();
  while (saved && projectAutosave.isDue());
  if (saved || !hasContent()) return true;
  const wayOut = 'Export it or save it as a project file first, or it will be lost.';
  return confirmLeaving('video', VX.pname, wayOut);
}

const isEmptyProject = () => VX.pid !== null && !hasContent() && keptMedia().length === 0;

/**
 * Puts another video into the open one's place, which has been kept. At one go: what came between would be lost. An empty
 * video leaves no project behind, since the next one takes its place in the store as well.
 */
function replaceVideo(name: string, content?: VideoDocument): void {
  const isEmpty = isEmptyProject();
  // Files that both use must not be let go.
  for (const [id, media] of content?.media ?? []) if (VX.media.get(id) === media) VX.media.delete(id);
  resetProject();
  if (content) {
    const { luts, trans, series } = content;
    applySnapshot(takeSnapshot(content));
    Object.assign(VX, { luts, trans, series: new Map([...VX.series, ...series]) });
    for (const [id, media] of content.media) VX.media.set(id, media);
  }
  if (isEmpty) VX.pname = name;
  else keeper.becomeNew(name);
}

export async function startProject(name?: string, keep = false): Promise<boolean> {
  const named = name ?? (isEmptyProject() ? VX.pname : nextProjectName(await projIndex()));
  if (keep) {
    await projSaveNow();
    keeper.becomeNew(named);
  } else {
    if (!(await mayLeaveVideo())) return false;
    replaceVideo(named);
  }
  drawVideoView();
  await projSaveNow();
  return true;
}

export async function openFinished(name: string, document: VideoDocument): Promise<boolean> {
  await vLoad();
  if (!(await mayLeaveVideo())) return (await isStillWanted(name)) && openDocument(name, document);
  replaceVideo(name, document);
  afterOpening();
  vRefresh();
  zoomToFit();
  // The list gets its picture once there is one.
  withShownFrames(vSaveSoon);
  await projSaveNow();
  return true;
}

const Stored = v.looseObject({
  name: v.fallback(v.string(), ''),
  state: v.string(),
  nextId: v.fallback(v.number(), 1),
  series: v.fallback(v.record(v.string(), v.instance(Float32Array)), {}),
  // One damaged file must not keep all others shut: its place stays.
  media: v.array(
    v.looseObject({
      id: mediaId,
      file: v.fallback(v.instance(Blob), () => new File([], 'media')),
      name: v.fallback(v.string(), ''),
      proxy: v.fallback(v.nullish(v.instance(Blob)), null),
    }),
  ),
});

/** A file that can't be read here and now stays in the project, with everything that uses it. */
function unreadable(id: MediaId, file: File, name: string, duration: number): MediaRecord {
  const kind = file.type.startsWith('audio/') ? 'audio' : file.type.startsWith('image/') ? 'image' : 'video';
  return { id, file, name, kind, url: '', width: 0, height: 0, duration, hasAudio: false, missing: true };
}

async function readMedia(
  stored: SavedVideoProject,
  lengthOf: (id: MediaId) => number,
  onProgress: (fraction: number) => void,
): Promise<Map<MediaId, MediaRecord>> {
  const media = new Map<MediaId, MediaRecord>();
  const photos = knownPhotos.read(stored.photos);
  const films = knownFilms.read(stored.films);
  let read: typeof readAsItIs = importMedia;
  for (const [i, saved] of stored.media.entries()) {
    const { id, proxy } = saved;
    const name = saved.name || 'media';
    const file =
      saved.file instanceof File ? saved.file : new File([saved.file], name, { type: saved.file.type });
    const photo = photos.get(id);
    const look = films.get(id);
    if (look) rememberLook(file, look);
    const record: MediaRecord =
      photo && file.size > 0 && (await isThere(file))
        ? knownPhoto(file, id, photo)
        : await read(file, id).catch((error) => {
            // Whoever stops one file from being converted wants to see the project, not the next one's progress.
            if (isCancel(error)) read = readAsItIs;
            return unreadable(id, file, name, lengthOf(id));
          });
    record.name = name;
    if (proxy) Object.assign(record, { proxyFile: proxy, proxyUrl: URL.createObjectURL(proxy) });
    attach(record, readAttached(saved, 'store'));
    media.set(id, record);
    onProgress((i + 1) / stored.media.length);
  }
  return media;
}

export async function openProject(id: string, quiet = false): Promise<boolean> {
  let stored: StoredProject | undefined;
  try {
    stored = await keeper.read(id);
  } catch {
    reportDamaged('This project');
    return false;
  }
  if (stored === undefined) {
    // Deleted by a page that was closed before it could strike it off the list.
    showToast('This project is no longer in this browser.', 'warn');
    await storedProjects.remove(id).catch(() => {});
    return false;
  }
  const raw = { ...stored.record, ...stored.lastMoment };
  let converted: File[] = [];
  const name = (raw as { name?: unknown }).name;
  try {
    const read = v.parse(Stored, raw) as unknown as SavedVideoProject;
    const { fields, nextId } = readState(read.state, read.nextId);
    const items = [...(fields.v1 ?? []), ...(fields.ovl ?? []), ...(fields.audio ?? [])];
    const lengthOf = (media: MediaId) =>
      Math.max(0, ...items.filter(({ mediaId }) => mediaId === media).map(({ out }) => out));
    // All is read before anything of the open project is let go.
    const media = quiet
      ? await readMedia(read, lengthOf, () => {})
      : await withBusy('Opening project', (job) => readMedia(read, lengthOf, job.progress));
    const others = {
      luts: readLuts(read.luts),
      trans: readTranscripts(read.trans),
      chapters: readChapters(read.chapters),
    };
    if (!VX.pid && hasContent()) {
      // Somebody began without waiting for the last project. That goes on, as a project of its own.
      await vNewProject(undefined, true);
      return false;
    }
    if (projectAutosave.isDue() && !(await mayLeaveVideo())) return false;
    resetProject();
    const known = (item: { mediaId?: MediaId }) => item.mediaId !== undefined && media.has(item.mediaId);
    Object.assign(VX, fields, {
      v1: (fields.v1 ?? []).filter(known),
      ovl: (fields.ovl ?? []).filter((clip) => clip.adj || known(clip)),
      audio: (fields.audio ?? []).filter(known),
      pid: id,
      pname: read.name || 'My video',
      nextId: Math.max(VX.nextId, nextId, ...[...media.keys()].map((key) => (Number(key) || 0) + 1)),
      series: new Map([...VX.series, ...(Object.entries(read.series ?? {}) as [SeriesId, Float32Array][])]),
      ...others,
    });
    for (const [key, record] of media) VX.media.set(key, record);
    const kept = new Set<Blob>(read.media.map(({ file }) => file));
    converted = [...media.values()].map(({ file }) => file).filter((file) => !kept.has(file));
    keeper.noteOpened(stored.version, converted);
  } catch {
    reportDamaged(typeof name === 'string' && name ? `“${name}”` : 'This project');
    return false;
  }
  storedProjects.remember(id);
  afterOpening();
  // What was found out about the photos is kept for the next time.
  const isNews = !('photos' in raw) && [...VX.media.values()].some(({ kind }) => kind === 'image');
  if (stored.lastMoment || isNews || converted.length > 0) vSaveSoon();
  return true;
}

function afterOpening(): void {
  for (const { link, mediaId } of VX.audio) {
    const media = VX.media.get(mediaId);
    if (link !== undefined && media) void loadPeaks(media);
  }
  // A mix that was brought to its loudness keeps it, whatever the last export of another project was brought to.
  if (isLoudnessSet(VX)) VX.exportMem &&= { ...VX.exportMem, lufs: null };
  drawVideoView();
  const lost = [...VX.media.values()].filter(({ missing }) => missing);
  const [gone, ...others] = lost.filter(({ file }) => file.size === 0);
  if (gone) {
    const [whose, again] =
      others.length > 0
        ? [`and ${counted(others.length, 'more file')} are missing: they`, 'them']
        : ['is missing: its file', 'it'];
    showToast(`“${gone.name}” ${whose} couldn't be found. Add ${again} again.`, 'warn');
  } else if (lost.length > 0) {
    const told = lost.length === 1 ? `“${lost[0]?.name}” can't` : `${lost.length} files can't`;
    showToast(`${told} be shown in this browser. Nothing of it is lost: it stays in the project.`, 'warn');
  }
  void Promise.resolve(prepareRender(VX)).then(vDraw, vDraw);
}

/** With a project open, that stays; without one, an empty video takes the damaged one's place. */
function reportDamaged(name: string): void {
  if (VX.pid) {
    showToast(`${name} could not be opened. It may be damaged.`, 'warn');
    return;
  }
  storedProjects.remember(null);
  showToast(`${name} could not be opened. It may be damaged, so a new video was started instead.`, 'warn');
}

/** Opens another stored project in place of the open one, which is kept first. */
export async function switchProject(id: string): Promise<boolean> {
  if (id === VX.pid) return true;
  if (!(await mayLeaveVideo())) return false;
  const opened = await vOpenProject(id);
  vRefresh();
  zoomToFit();
  if (opened) showToast(`Opened “${VX.pname}”`);
  return opened;
}

/** The one project that older versions kept becomes the first of the list. */
async function adoptOldProject(): Promise<void> {
  const old = (await Store.get('video2')) as Partial<SavedVideoProject> | undefined;
  if (!old?.media?.length) return;
  const name = 'My video';
  await storedProjects.add({ trans: {}, chapters: {}, ...old, name }, { name });
}

/** A store that never answers must not keep the editor shut. */
const MOST_PATIENCE_MS = 10_000;

async function chooseStartupProject(stored: Promise<ProjectIndexEntry[]>): Promise<void> {
  // When it fails, the first edit tells the user.
  let index = await stored;
  if (VX.pid) return;
  const remembered = storedProjects.remembered();
  if (remembered && !hasContent() && !index.some(({ id }) => id === remembered)) {
    // The page may have closed after it had stored a new project, but before the list knew.
    const unlisted = await keeper.read(remembered).catch(() => undefined);
    if (unlisted && (await vOpenProject(remembered))) {
      vSaveSoon();
      return;
    }
  }
  if (index.length === 0) {
    await adoptOldProject().catch(() => {});
    index = await projIndex();
  }
  if (index.length === 0 || hasContent()) {
    await vNewProject(nextProjectName(index), true);
    return;
  }
  const latest = index.toSorted((a, b) => b.updated - a.updated)[0];
  const candidate = index.find(({ id }) => id === remembered) ?? latest;
  if (candidate && (await hasStoppedPage(candidate.id))) {
    await vNewProject(nextProjectName(index), true);
    showToast(
      `“${candidate.name}” stopped the editor when it was opened, so a new video was started. You find it under Projects.`,
      'warn',
    );
    return;
  }
  if (!candidate) return;
  if (await vOpenProject(candidate.id)) {
    zoomToSeeAll();
    return;
  }
  const left = await storedProjects.list();
  if (left.length < index.length) await chooseStartupProject(Promise.resolve(left));
}

/** Loads the last project, or makes one; every caller gets the same promise. Await it before adding content. */
export function vLoad(): Promise<void> {
  if (VX.loadP) return VX.loadP;
  VX.loaded = true;
  const index = storedProjects.list();
  let isAnswered = false;
  const answered = () => {
    isAnswered = true;
  };
  index.then(answered, answered);
  const chosen = chooseStartupProject(index).catch(() => {});
  const patience = waitMs(MOST_PATIENCE_MS).then(() => (isAnswered ? chosen : undefined));
  VX.loadP = Promise.race([chosen, patience]);
  return VX.loadP;
}
