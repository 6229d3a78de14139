/** Keeping the open project in the browser's store. */
import { projectKeeper, releaseAddress, Store, showToast } from '../../../shell';
import { aspectParts } from '../frame-size';
import { drawVideoView, vDraw, vOpenProject, vRefresh } from '../operations';
import { isProjectShown } from '../preview/frames';
import { releasePlayers } from '../preview/pool';
import { vDuration } from '../time';
import type { MediaRecord, ProjectIndexEntry, SavedMedia, SavedVideoProject, SeriesId } from '../types';
import { VX } from '../vx';
import { attachedTo } from './attached';
import { projectAutosave } from './autosave';
import { storedProjects } from './index-list';
import { knownFilms, knownPhotos } from './known-media';
import { seriesIn } from './series';
import { takeSnapshot } from './undo';
import { usedMedia } from './used-media';

/** Browsers seldom keep more than this for one site. */
const LARGE_BYTES = 2_000_000_000;

export function hasContent(): boolean {
  return VX.v1.length + VX.ovl.length + VX.texts.length + VX.audio.length > 0;
}

/** Media that belongs to the project: used, or offered in the bin. */
export function keptMedia(): MediaRecord[] {
  const used = usedMedia();
  return [...VX.media.values()].filter(
    ({ id, hiddenInBin }) => used.has(id) || (!hiddenInBin && !String(id).startsWith('ck')),
  );
}

/** What the project names of its long rows, in its items or in what rooms attached to its media. */
function namedSeries(state?: string): Record<SeriesId, Float32Array> {
  if (VX.series.size === 0) return {};
  const named = seriesIn((state ?? takeSnapshot()) + JSON.stringify(keptMedia().map(attachedTo)));
  return Object.fromEntries([...VX.series].filter(([id]) => named.has(id)));
}

export function projectRecord(isClosing = false): SavedVideoProject {
  const media = keptMedia();
  const state = takeSnapshot();
  return {
    name: VX.pname,
    state,
    series: namedSeries(state),
    nextId: VX.nextId,
    luts: VX.luts,
    trans: VX.trans,
    chapters: VX.chapters,
    photos: knownPhotos.write(media, isClosing),
    films: knownFilms.write(media, isClosing),
    media: media.map((record): SavedMedia => {
      const { id, file, name, proxyFile } = record;
      return { ...attachedTo(record), id, file, name, proxy: proxyFile ?? null };
    }),
  };
}

/** A small picture of the preview; none while it shows nothing. */
function thumbnail(): string | undefined {
  const preview = document.getElementById('vPrev');
  if (!(preview instanceof HTMLCanvasElement) || vDuration() === 0 || !isProjectShown()) return undefined;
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

export const keeper = projectKeeper<SavedVideoProject, ProjectIndexEntry>({
  family: storedProjects,
  autosave: projectAutosave,
  open: {
    get id() {
      return VX.pid;
    },
    set id(id) {
      VX.pid = id;
    },
    get name() {
      return VX.pname;
    },
    set name(name) {
      VX.pname = name;
      drawVideoView();
    },
  },
  hasContent,
  record: projectRecord,
  about() {
    const thumb = thumbnail();
    return { dur: vDuration(), aspect: VX.aspect, ...(thumb ? { thumb } : {}) };
  },
  bulk: (record) => [
    ...(record?.media ?? keptMedia()).map(({ file }) => file),
    ...Object.values(record?.series ?? namedSeries()),
    ...Object.values(record?.luts ?? VX.luts).flatMap(({ data, h }) => (h ? [data, h] : [data])),
  ],
  signs: ({ state, media }) => [state, media.map(({ id }) => id).join()],
  lastMoment: () => ({
    name: VX.pname,
    state: takeSnapshot(),
    nextId: VX.nextId,
    chapters: VX.chapters,
  }),
  beforeWriting: (record, fresh) =>
    record.media.some(({ file }) => fresh.has(file)) ? withoutGone(record, fresh) : record,
  afterWriting: useCopies,
  async reopen(id) {
    const opened = await vOpenProject(id);
    if (opened) vRefresh();
    return opened;
  },
});

export async function saveProject(): Promise<boolean | undefined> {
  const saved = await keeper.save();
  const bytes = keptMedia().reduce((sum, { file }) => sum + file.size, 0);
  if (saved === false && bytes > LARGE_BYTES && !VX.bigWarned) {
    VX.bigWarned = true;
    showToast(
      "This project is over 2 GB, too big to keep in the browser. Export it, or save it as a project file, so you don't lose it.",
      'warn',
    );
  }
  return saved;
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

/**
 * Files that were moved or changed on the disk since they were added can't be stored. The rest of the project doesn't
 * wait for them, and they keep their place, with the items that use them.
 */
async function withoutGone(record: SavedVideoProject, fresh: ReadonlySet<object>): Promise<SavedVideoProject> {
  const there = await Promise.all(record.media.map(({ file }) => !fresh.has(file) || isThere(file)));
  const gone = record.media.filter((_, i) => !there[i]);
  const news = gone.find(({ file }) => !told.has(file));
  if (news) {
    showToast(
      `“${news.name}” can't be kept here: the file was moved or changed since you added it. Put it back, or add it again.`,
      'warn',
    );
  }
  for (const { file } of gone) told.add(file);
  return {
    ...record,
    media: record.media.map((saved) => (gone.includes(saved) ? { ...saved, file: placeOf(saved) } : saved)),
  };
}

function placeOf({ file, name }: SavedMedia): File {
  return new File([], file instanceof File ? file.name : name, { type: file.type });
}

/**
 * From now on the project works with the store's own copies, so that people can move their files or unplug the disk.
 * What plays just now keeps the old address.
 */
async function useCopies(
  pid: string,
  record: SavedVideoProject,
  fresh: ReadonlySet<object>,
): Promise<readonly Blob[]> {
  const kept = record.media.filter(({ file }) => fresh.has(file) && file.size > 0);
  if (kept.length === 0) return [];
  const used: Blob[] = [];
  const copies = ((await Store.get(storedProjects.key(pid))) as SavedVideoProject).media;
  for (const { id, file } of kept) {
    const media = VX.media.get(id);
    const copy = copies.find((other) => other.id === id)?.file;
    if (VX.pid !== pid || media?.file !== file || !(copy instanceof File)) continue;
    const { url } = media;
    used.push(copy);
    media.file = copy;
    media.url = URL.createObjectURL(copy);
    if (!VX.playing) releasePlayers(id);
    releaseAddress(url);
  }
  vDraw();
  return used;
}
