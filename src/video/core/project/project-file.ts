/** A project with all its media as one file, for another browser, another computer, or safe keeping. */
import * as v from 'valibot';
import {
  arrive,
  cleanFileName,
  isCancel,
  Store,
  saveBlob,
  showToast,
  withBusy,
  type ZipArchive,
  type ZipEntry,
  zipMany,
} from '../../../shell';
import { vRefresh } from '../operations';
import { mediaId } from '../tables/saved';
import { zoomToFit } from '../timeline/zoom';
import type { MediaId, SavedMedia, SavedVideoProject, SeriesId } from '../types';
import { VX } from '../vx';
import { readAttached } from './attached';
import { readState, usableId } from './decode';
import { projIndex, storedProjects } from './index-list';
import { readChapters, readLuts, readTranscripts, writeLuts } from './luts';
import { switchProject } from './open';
import { projectRecord } from './save';
import { newSeriesId, renameSeries, seriesIn } from './series';

const FORMAT = 'velmoran-project';
const LONGEST_NAME = 120;
/** Here lie the long rows of numbers, each as 32-bit floats under its id. */
const SERIES = 'series/';
/** A number for each frame of two days. */
const LONGEST_SERIES = 64 * 1024 * 1024;

/** "media/12-beach.mp4": the id keeps two files of one name apart. */
export function entryName({ id, name, file }: Pick<SavedMedia, 'id' | 'name' | 'file'>): string {
  const own = file instanceof File ? file.name : '';
  const clean = cleanFileName(name || own || 'file') || 'file';
  const extension = /\.[a-z0-9]+$/i.exec(own)?.[0] ?? '';
  return `media/${id}-${clean}${clean.toLowerCase().endsWith(extension.toLowerCase()) ? '' : extension}`;
}

/** Packs the open project as it stands, or a stored one. */
export async function saveProjectFile(id: string | null = VX.pid): Promise<void> {
  try {
    const record =
      id === VX.pid
        ? projectRecord()
        : ((await Store.get(storedProjects.key(id ?? ''))) as SavedVideoProject | undefined);
    if (!record) return;
    const archive = await withBusy('Packing project', (_, signal) => pack(record, signal), {
      cancellable: true,
    });
    await saveBlob(`${cleanFileName(record.name) || 'Project'} (Velmoran project).zip`, archive);
  } catch (error) {
    if (!isCancel(error)) showToast("Couldn't pack the project.", 'warn');
  }
}

/** A project's timeline and what belongs to it, as JSON can hold them. Its media and long rows go their own ways. */
export function describeProject({ name, state, nextId, luts, trans, chapters }: SavedVideoProject) {
  return { name, state, nextId, luts: writeLuts(readLuts(luts)), trans, chapters };
}

function pack(record: SavedVideoProject, signal: AbortSignal): Promise<Blob> {
  const media = record.media.map((saved) => ({
    ...readAttached(saved, 'store'),
    id: saved.id,
    path: entryName(saved),
    name: saved.name || (saved.file instanceof File ? saved.file.name : ''),
    type: saved.file.type,
  }));
  const manifest = { format: FORMAT, version: 1, ...describeProject(record), media };
  const files = record.media.map((saved, i): ZipEntry => ({ name: media[i]?.path ?? '', data: saved.file }));
  const series = Object.entries(record.series ?? {}).map(
    ([id, values]): ZipEntry => ({ name: `${SERIES}${id}`, data: new Blob([values.slice()]) }),
  );
  const first = { name: 'project.json', data: new Blob([JSON.stringify(manifest)]) };
  return zipMany([first, ...files, ...series], signal);
}

type Manifest = Readonly<Record<string, unknown>>;

async function readFiles(archive: ZipArchive, listed: unknown): Promise<SavedMedia[]> {
  const media: SavedMedia[] = [];
  for (const raw of Array.isArray(listed) ? (listed as Manifest[]) : []) {
    const { id, path, name, type } = raw ?? {};
    if (!v.is(mediaId, id)) continue;
    // A program that has packed the file anew may have spelled an umlaut differently.
    const numbered = archive.names.find((entry) => entry.startsWith(`media/${id}-`));
    const data = (await archive.get(String(path))) ?? (numbered && (await archive.get(numbered)));
    // The extension tells some formats apart, and a display name may lack it.
    const own = String(path).replace(/^media\/[^-]*-/, '') || 'media';
    // Without its data it keeps its place, until somebody adds it again.
    const file = new File(data ? [data] : [], own, { type: typeof type === 'string' ? type : '' });
    media.push({
      ...readAttached(raw, 'file'),
      id: id as MediaId,
      file,
      name: typeof name === 'string' && name ? name : own,
    });
  }
  return media;
}

/**
 * The long rows that come with a project, under ids of their own: its items may be copied into others. Answers the
 * manifest with these, too.
 */
async function adoptSeries(found: readonly (readonly [name: string, data: Blob])[], manifest: Manifest) {
  const ids = new Map<string, SeriesId>();
  const series: Record<SeriesId, Float32Array> = {};
  for (const [name, data] of found) {
    const [old] = seriesIn(name);
    if (!old || data.size % 4 !== 0) continue;
    const values = new Float32Array(await data.arrayBuffer());
    if (!values.every(Number.isFinite)) continue;
    const id = newSeriesId();
    ids.set(old, id);
    series[id] = values;
  }
  if (ids.size === 0) return { series, manifest };
  return { series, manifest: JSON.parse(renameSeries(JSON.stringify(manifest), ids)) as Manifest };
}

async function readArchive(archive: ZipArchive, manifest: Manifest): Promise<SavedVideoProject> {
  const rows: [string, Blob][] = [];
  for (const name of archive.names) {
    const data = name.startsWith(SERIES) && (await archive.get(name, LONGEST_SERIES));
    if (data) rows.push([name, data]);
  }
  return readProject(manifest, rows, (listed) => readFiles(archive, listed));
}

/** Reads what `describeProject` wrote, which may have been changed by anybody. */
export async function readProject(
  described: Manifest,
  rows: readonly (readonly [name: string, data: Blob])[],
  readMedia: (listed: unknown) => Promise<SavedMedia[]>,
): Promise<SavedVideoProject> {
  const { series, manifest } = await adoptSeries(rows, described);
  const { fields, nextId } = readState(String(manifest['state']), Number(manifest['nextId']), 'file');
  const media = await readMedia(manifest['media']);
  let next = Math.max(nextId, ...media.map(({ id }) => usableId(id, 'file') + 1));
  // The clip maker's media outlive a project, so a file must not bring any: they get ids of the project.
  const ids = new Map(media.map(({ id }) => [id, usableId(id, 'file') || next++]));
  const placed = <I extends { mediaId?: MediaId }>(items: readonly I[] = []) =>
    items.map((item) => ({ ...item, mediaId: item.mediaId && ids.get(item.mediaId) }));
  const state = {
    ...fields,
    v1: placed(fields.v1).filter(({ mediaId }) => mediaId),
    ovl: placed(fields.ovl).filter(({ adj, mediaId }) => adj || mediaId),
    audio: placed(fields.audio).filter(({ mediaId }) => mediaId),
  };
  const words = Object.entries(readTranscripts(manifest['trans']));
  return {
    name: String(manifest['name'] || 'Imported project').slice(0, LONGEST_NAME),
    state: JSON.stringify(state),
    nextId: next,
    series,
    luts: readLuts(manifest['luts']),
    trans: Object.fromEntries(words.map(([id, list]) => [ids.get(id as MediaId) ?? id, list])),
    chapters: readChapters(manifest['chapters']),
    media: media.map((saved) => ({ ...saved, id: ids.get(saved.id) ?? saved.id })),
  };
}

/** Stores the project of a file as a new one and opens it. */
export async function importProject(archive: ZipArchive, manifest: Manifest): Promise<void> {
  let record: SavedVideoProject;
  try {
    record = await withBusy('Opening project', () => readArchive(archive, manifest));
  } catch {
    showToast("That isn't a Velmoran project file.", 'warn');
    return;
  }
  let id: string;
  try {
    const index = await projIndex();
    if (index.some(({ name }) => name === record.name)) record.name += ' (imported)';
    id = await withBusy('Opening project', () => storedProjects.add(record, { name: record.name }));
  } catch {
    showToast(`There is no room for “${record.name}” in this browser. Nothing was changed.`, 'warn');
    return;
  }
  await arrive('video');
  await switchProject(id);
  vRefresh();
  zoomToFit();
}
