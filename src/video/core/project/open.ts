/** Opening, starting and leaving projects. Nothing is emptied before it is safe or the user agreed. */
import * as v from 'valibot';
import { confirmDialog, Store, showToast, withBusy } from '../../../shell';
import {
  importMedia,
  loadPeaks,
  prepareRender,
  projSaveNow,
  releasePlayers,
  resetProject,
  showVideoProjectName,
  vDraw,
  vNewProject,
  vOpenProject,
  vPause,
  vRefresh,
  zoomToFit,
} from '../operations';
import type { MediaId, MediaRecord, SavedVideoProject } from '../types';
import { SNAPSHOT_KEYS, VX } from '../vx';
import { vSaveSoon } from './autosave';
import { readState } from './decode';
import {
  changeIndex,
  newProjectId,
  nextProjectName,
  projectKey,
  projIndex,
  rememberedProject,
  rememberProject,
} from './index-list';
import { lastMomentOf } from './last-moment';
import { readChapters, readLuts, readTranscripts } from './luts';
import { type MediaExtras, noteStored } from './save';

export function hasContent(): boolean {
  return VX.v1.length + VX.ovl.length + VX.texts.length + VX.audio.length > 0;
}

export function emptyProject(): void {
  vPause();
  releasePlayers();
  for (const media of [...VX.media.values()]) {
    if (String(media.id).startsWith('ck')) continue;
    VX.media.delete(media.id);
    for (const address of [media.url, media.proxyUrl]) if (address) URL.revokeObjectURL(address);
    media.url = '';
    media.bitmap?.close();
  }
  for (const { id, initial } of SNAPSHOT_KEYS.rows()) Object.assign(VX, { [id]: initial() });
  Object.assign(VX, { luts: {}, trans: {}, sel: null, msel: [], pick: null, time: 0, undo: [], redo: [] });
}

/** True when the open project may be left: it is stored, empty, or the user agreed to lose it. */
async function mayLeave(): Promise<boolean> {
  if (!hasContent()) return true;
  if ((await projSaveNow()) === true) return true;
  return confirmDialog(
    'Leave this video?',
    `“${VX.pname}” could not be saved in this browser. Export it or save it as a project file first, or it will be lost.`,
    'Leave it',
  );
}

export async function startProject(name?: string, keep = false): Promise<boolean> {
  if (keep) await projSaveNow();
  else if (!(await mayLeave())) return false;
  const named = name ?? nextProjectName(await projIndex());
  if (!keep) resetProject();
  VX.pid = newProjectId();
  VX.pname = named;
  showVideoProjectName();
  rememberProject(VX.pid);
  await projSaveNow();
  return true;
}

const Stored = v.looseObject({
  name: v.fallback(v.string(), ''),
  state: v.string(),
  nextId: v.fallback(v.number(), 1),
  media: v.array(v.looseObject({ id: v.union([v.number(), v.string()]), file: v.instance(Blob) })),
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
): Promise<Map<MediaId, MediaExtras>> {
  const media = new Map<MediaId, MediaExtras>();
  for (const [i, saved] of stored.media.entries()) {
    const { id, proxy, pro, nest } = saved;
    const name = saved.name || 'media';
    const file =
      saved.file instanceof File ? saved.file : new File([saved.file], name, { type: saved.file.type });
    const record: MediaExtras = await importMedia(file, id).catch(() =>
      unreadable(id, file, name, lengthOf(id)),
    );
    record.name = name;
    if (proxy) Object.assign(record, { proxyFile: proxy, proxyUrl: URL.createObjectURL(proxy) });
    if (pro) record.pro = pro;
    if (nest) record.nest = nest;
    media.set(id, record);
    onProgress((i + 1) / stored.media.length);
  }
  return media;
}

export async function openProject(id: string, quiet = false): Promise<boolean> {
  const stored = await Store.get(projectKey(id)).catch(() => undefined);
  if (stored === undefined) return false;
  const lastMoment = lastMomentOf(id);
  const raw = { ...(stored as object), ...lastMoment };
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
    resetProject();
    const known = (item: { mediaId?: MediaId }) => item.mediaId !== undefined && media.has(item.mediaId);
    Object.assign(VX, fields, {
      v1: (fields.v1 ?? []).filter(known),
      ovl: (fields.ovl ?? []).filter((clip) => clip.adj || known(clip)),
      audio: (fields.audio ?? []).filter(known),
      pid: id,
      pname: read.name || 'My video',
      nextId: Math.max(VX.nextId, nextId),
      ...others,
    });
    for (const [key, record] of media) VX.media.set(key, record);
    noteStored(media.values());
  } catch {
    reportDamaged(typeof name === 'string' && name ? `“${name}”` : 'This project');
    return false;
  }
  afterOpening(id);
  if (lastMoment) vSaveSoon();
  return true;
}

function afterOpening(id: string): void {
  for (const { link, mediaId } of VX.audio) {
    const media = VX.media.get(mediaId);
    if (link !== undefined && media) loadPeaks(media);
  }
  showVideoProjectName();
  rememberProject(id);
  const lost = [...VX.media.values()].filter(({ missing }) => missing);
  if (lost.length > 0) {
    const told = lost.length === 1 ? `“${lost[0]?.name}” can't` : `${lost.length} files can't`;
    showToast(`${told} be shown in this browser. Nothing of it is lost: it stays in the project.`, 'warn');
  }
  void Promise.resolve(prepareRender(VX)).then(vDraw);
}

/** With a project open, that stays; without one, an empty video takes the damaged one's place. */
function reportDamaged(name: string): void {
  if (VX.pid) {
    showToast(`${name} could not be opened. It may be damaged.`, 'warn');
    return;
  }
  rememberProject(null);
  showToast(`${name} could not be opened. It may be damaged, so a new video was started instead.`, 'warn');
}

/** Opens another stored project in place of the open one, which is kept first. */
export async function switchProject(id: string): Promise<boolean> {
  if (id === VX.pid) return true;
  if (!(await mayLeave())) return false;
  const opened = await vOpenProject(id);
  vRefresh();
  zoomToFit();
  if (opened) showToast(`Opened “${VX.pname}”`);
  return opened;
}

/** The one project that older versions kept becomes the first of the list. */
async function adoptOldProject(): Promise<void> {
  const old = (await Store.get('video2')) as { media?: unknown[] } | undefined;
  if (!old?.media?.length) return;
  const id = newProjectId();
  await Store.put(projectKey(id), { trans: {}, chapters: {}, ...old, name: 'My video' });
  await changeIndex((entries) => [...entries, { id, name: 'My video', updated: Date.now() }]);
}

async function chooseStartupProject(): Promise<void> {
  if ((await projIndex()).length === 0) await adoptOldProject().catch(() => {});
  const index = await projIndex();
  if (index.length === 0) {
    await vNewProject('My video', true);
    return;
  }
  if (hasContent()) {
    await vNewProject(nextProjectName(index), true);
    return;
  }
  const remembered = rememberedProject();
  const latest = index.toSorted((a, b) => b.updated - a.updated)[0];
  const candidate = index.find(({ id }) => id === remembered) ?? latest;
  if (candidate) await vOpenProject(candidate.id);
}

export function loadVideo(): Promise<void> {
  VX.loaded = true;
  VX.loadP ??= chooseStartupProject().catch(() => {});
  return VX.loadP;
}
