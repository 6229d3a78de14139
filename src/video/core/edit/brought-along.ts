/** What copied items need when they are pasted into another project: their files and colour tables. */
import { withBusy } from '../../../shell';
import { importMedia } from '../operations';
import type { AnyItem, CubeLut, ItemKind, MediaId, MediaRecord, TimelineClip } from '../types';
import { nextItemId, VX } from '../vx';

/** Not the whole record, which may hold a decoded song. */
export type CopiedFile = Pick<MediaRecord, 'id' | 'name' | 'file'>;

/** A copied item. */
export interface ClipboardEntry {
  kind: ItemKind;
  /** A copy of its own. */
  item: AnyItem;
  /** Where it started on the timeline. */
  start: number;
  /** What it needs in another project. */
  media?: CopiedFile | undefined;
  lut?: CubeLut | undefined;
}

/** A project that was opened again has its files in new objects. */
function isSameFile({ file: one }: CopiedFile, { file: other }: CopiedFile): boolean {
  return one.name === other.name && one.size === other.size && one.lastModified === other.lastModified;
}

/** Under which id the open project has a file, if it does. */
function idHere(media: CopiedFile): MediaId | undefined {
  const own = VX.media.get(media.id);
  const here =
    own && isSameFile(own, media) ? own : [...VX.media.values()].find((one) => isSameFile(one, media));
  return here?.id;
}

const isSameLut = (one: CubeLut, other: CubeLut) =>
  one === other ||
  (one.name === other.name && one.n === other.n && one.data.every((value, i) => value === other.data[i]));

/** The key that a colour table has in the open project, which gets it if need be. */
export function lutHere(lut: CubeLut): string {
  const known = Object.entries(VX.luts).find(([, other]) => isSameLut(other, lut));
  const key = known?.[0] ?? `lut${nextItemId()}`;
  VX.luts[key] ??= lut;
  return key;
}

/** The files that the open project lacks. */
export function strangeFiles(entries: readonly ClipboardEntry[]): CopiedFile[] {
  const used = new Map(entries.flatMap(({ media }) => (media ? [[media.file, media] as const] : [])));
  return [...used.values()].filter((media) => idHere(media) === undefined);
}

/** Reads files of another project anew, whose records went with it. */
export function readAnew(files: readonly CopiedFile[]): Promise<MediaRecord[]> {
  return withBusy('Adding files', async ({ progress }) => {
    const records: MediaRecord[] = [];
    for (const { file, name } of files) {
      records.push(Object.assign(await importMedia(file), { name }));
      progress(records.length / files.length);
    }
    return records;
  });
}

/** The entries with the keys that their files and tables have in the open project, which has them all. */
export function atHome(entries: readonly ClipboardEntry[]): ClipboardEntry[] {
  return entries.map((entry) => {
    const { media, lut } = entry;
    const item = structuredClone(entry.item);
    if (media) Object.assign(item, { mediaId: idHere(media) });
    if (lut) (item as TimelineClip).fx.lut = lutHere(lut);
    return { ...entry, item };
  });
}
