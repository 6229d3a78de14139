/** Copying items, within a project and into another. */
import { showToast } from '../../../shell';
import {
  isFilmSound,
  isPictureKind,
  itemLength,
  itemStart,
  linkedSounds,
  mediaOf,
  refKey,
  soundsBack,
  vFind,
} from '../items';
import { edit } from '../project/undo';
import { selAll, vSetSel } from '../selection';
import { itemDur, v1Starts } from '../time';
import type {
  AnyItem,
  ClipGrade,
  CubeLut,
  GradeNode,
  ItemId,
  ItemKind,
  ItemRef,
  MainClip,
  MediaRecord,
  OverlayClip,
  SoundItem,
  TextItem,
  TimelineClip,
} from '../types';
import { nextItemId, VX } from '../vx';
import { atHome, type ClipboardEntry, type CopiedFile, readAnew, strangeFiles } from './brought-along';
import { followClips } from './follow-clips';
import { vSyncLinks } from './links';
import { partBetween } from './pieces';

/** Kept while the page is open, over a change of project too. */
export const videoClipboard: {
  items: ClipboardEntry[];
  /** A clip's copied look. */
  fx?: ClipGrade;
  /** Its colour table: another project has others under the same keys. */
  lut?: CubeLut | undefined;
  nodes?: GradeNode[] | undefined;
} = { items: [] };

/** Copies of the items, with the sounds that belong to copied clips. */
export function cloneSel(refs: readonly ItemRef[] = selAll()): ClipboardEntry[] {
  const chosen = new Set(refs.map(refKey));
  const seen = new Set(chosen);
  const entries: ClipboardEntry[] = [];
  const add = (kind: ItemKind, item: AnyItem) => {
    const lut = 'fx' in item && item.fx.lut ? VX.luts[item.fx.lut] : undefined;
    const used = mediaOf(item);
    const media = used && { id: used.id, name: used.name, file: used.file };
    entries.push({ kind, item: structuredClone(item), start: itemStart(kind, item), media, lut });
  };
  for (const { kind, id } of refs) {
    const item = kind === 'tr' ? null : vFind({ kind, id });
    if (!item || kind === 'tr') continue;
    add(kind, item);
    if (!isPictureKind(kind)) continue;
    for (const sound of linkedSounds(item as TimelineClip)) {
      const key = refKey({ kind: 'audio', id: sound.id });
      if (!seen.has(key)) add('audio', sound);
      seen.add(key);
    }
    if (kind !== 'v1') continue;
    // What came back for a clip's sound may be heard for others, too.
    const start = itemStart(kind, item);
    for (const sound of soundsBack(item as MainClip)) {
      if (sound.volume === 0 || chosen.has(refKey({ kind: 'audio', id: sound.id }))) continue;
      const [part] = partBetween(sound, start, start + itemLength(kind, item));
      if (part) add('audio', { ...part, id: nextItemId() });
    }
  }
  return entries;
}

/** Where on the main track new clips go in at a time: before or after the clip that lies there. */
function placeOnMainTrack(t: number): number {
  const starts = v1Starts();
  const under = VX.v1.findIndex((clip, i) => (starts[i] ?? 0) <= t && t < (starts[i] ?? 0) + itemDur(clip));
  if (under < 0) return VX.v1.length;
  return t > (starts[under] ?? 0) + itemDur(VX.v1[under] as MainClip) / 2 ? under + 1 : under;
}

/** Adds copies of the entries, the earliest at this time; answers the new items. Takes no undo step. */
export function pasteItems(entries: readonly ClipboardEntry[], t: number): ItemRef[] {
  const base = Math.min(...entries.map((entry) => entry.start));
  let place = placeOnMainTrack(t);
  const follow = followClips();
  const ids = new Map<ItemId, ItemId>(entries.map(({ item }) => [item.id, nextItemId()]));
  const pasted = entries.map(({ kind, item, start }): ItemRef => {
    const copy = structuredClone(item);
    copy.id = ids.get(item.id) ?? nextItemId();
    if (kind === 'v1') {
      VX.v1.splice(place++, 0, copy as MainClip);
      return { kind, id: copy.id };
    }
    const placed = copy as OverlayClip | TextItem | SoundItem;
    placed.start = Math.max(0, t + start - base);
    if (kind === 'audio') {
      const sound = placed as SoundItem;
      const clip = sound.link === undefined ? undefined : ids.get(sound.link);
      if (clip === undefined) delete sound.link;
      else sound.link = clip;
      VX.audio.push(sound);
    } else if (kind === 'ovl') VX.ovl.push(placed as OverlayClip);
    else VX.texts.push(placed as TextItem);
    return { kind, id: copy.id };
  });
  follow();
  placeWithClips(entries, ids);
  return pasted;
}

/** What stands for a clip's sound begins with its copy, which has found a place of its own. */
function placeWithClips(entries: readonly ClipboardEntry[], ids: ReadonlyMap<ItemId, ItemId>): void {
  const starts = v1Starts();
  const copies = new Set(ids.values());
  const isBack = (sound: SoundItem) => sound.link === undefined && isFilmSound(sound);
  for (const { item, start } of entries) {
    const sound = VX.audio.find(({ id }) => id === ids.get(item.id));
    const clip = entries.find(
      (one) => one.kind === 'v1' && one.start <= start && start < one.start + itemLength('v1', one.item),
    );
    if (!sound || !clip || !isBack(sound)) continue;
    sound.start = starts[VX.v1.findIndex(({ id }) => id === ids.get(clip.item.id))]! + start - clip.start;
    // Music that went on behind the film would now be heard twice.
    for (const other of VX.audio) {
      const over = other.start + itemDur(other) - sound.start;
      if (!copies.has(other.id) && isBack(other) && other.start < sound.start && over > 0) other.out -= over;
    }
  }
}

/** False when there was nothing to copy or paste, so that the platform may act on the keys. */
export function copySel(): boolean {
  const selected = selAll();
  if (selected.length === 0) return false;
  vSyncLinks();
  videoClipboard.items = cloneSel(selected);
  showToast(selected.length === 1 ? 'Copied' : `Copied ${selected.length} items`);
  return true;
}

export function pasteClipboard(): boolean {
  const { items } = videoClipboard;
  if (items.length === 0) return false;
  const strange = strangeFiles(items);
  if (strange.length === 0) paste(items);
  else void pasteWithFiles(items, strange);
  return true;
}

function paste(entries: readonly ClipboardEntry[], files: readonly MediaRecord[] = []): void {
  edit(() => {
    for (const media of files) VX.media.set(media.id, media);
    vSyncLinks();
    vSetSel(pasteItems(atHome(entries), VX.time));
  });
}

async function pasteWithFiles(
  entries: readonly ClipboardEntry[],
  strange: readonly CopiedFile[],
): Promise<void> {
  const project = VX.pid;
  try {
    const files = await readAnew(strange);
    if (VX.pid === project) paste(entries, files);
  } catch {
    showToast("Couldn't read the files of what was copied.", 'warn');
  }
}

export function vDuplicateSel(): void {
  const entries = cloneSel();
  if (entries.length === 0) return;
  const end = Math.max(...entries.map(({ kind, item, start }) => start + itemLength(kind, item)));
  edit(() => {
    vSyncLinks();
    vSetSel(pasteItems(entries, end));
  });
}
