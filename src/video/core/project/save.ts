/** Keeping the open project in the browser's store. */
import { Store, showToast } from '../../../shell';
import { aspectParts } from '../frame-size';
import { vDuration } from '../time';
import type { MediaRecord, ProjectIndexEntry, SavedMedia, SavedVideoProject } from '../types';
import { VX } from '../vx';
import { cancelAutosave } from './autosave';
import { changeIndex, projectKey } from './index-list';
import { forgetLastMoment } from './last-moment';
import { takeSnapshot } from './undo';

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
  return {
    name: VX.pname,
    state: takeSnapshot(),
    nextId: VX.nextId,
    luts: VX.luts,
    trans: VX.trans,
    chapters: VX.chapters,
    media: keptMedia().map(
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
  canvas.getContext('2d')?.drawImage(preview, 0, 0, canvas.width, canvas.height);
  return canvas.toDataURL('image/jpeg', 0.7);
}

/** Files that the store holds; they take too long to be written while the page closes. */
const stored = new WeakSet<Blob>();
let failed = false;

export function noteStored(media: Iterable<{ file: Blob }>): void {
  for (const { file } of media) stored.add(file);
}

/** Whether closing the page now would lose a file, or everything since the store refused the last save. */
export function isLeftUnsaved(): boolean {
  return failed || keptMedia().some(({ file }) => !stored.has(file));
}

/** One save at a time: a second one begins when the first is through, with what the project holds by then. */
let running: Promise<unknown> = Promise.resolve();

export function saveProject(): Promise<boolean | undefined> {
  const save = running.then(saveOnce);
  // One that fails must not fail all that come after it.
  running = save.catch(() => {});
  return save;
}

async function saveOnce(): Promise<boolean | undefined> {
  cancelAutosave();
  const { pid } = VX;
  if (!pid || VX.swapped) return undefined;
  const savedAt = Date.now();
  const record = projectRecord();
  const thumb = thumbnail();
  const dur = vDuration();
  const { aspect } = VX;
  try {
    await Store.put(projectKey(pid), record);
    await changeIndex((entries) => {
      const old = entries.find(({ id }) => id === pid);
      const entry: ProjectIndexEntry = {
        ...old,
        id: pid,
        name: record.name,
        updated: Date.now(),
        dur,
        aspect,
        ...(thumb ? { thumb } : {}),
      };
      return old ? entries.map((other) => (other === old ? entry : other)) : [...entries, entry];
    });
    noteStored(record.media);
    forgetLastMoment(pid, savedAt);
    failed = false;
    return true;
  } catch {
    failed = true;
    const bytes = record.media.reduce((sum, { file }) => sum + file.size, 0);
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
