/** Designs: a picture or a film of one, and what is put into it. */
import {
  centerBox,
  encodePicture,
  endOpenDesignGestures,
  IM,
  IMB,
  imAddImageBlob,
  imAll,
  imExportCanvas,
  imGoPage,
  imOpenFiles,
  imSaveNow,
  imStartDoc,
  openLastDesign,
  pagesOf,
  scheduleDesignSave,
} from '../../../image/core';
import { designCredits, imAddVideo, imExportMotion, imSetMusic, namePages } from '../../../image/features';
import { byId, fittingScale, loadView, showToast, withBusy } from '../../../shell';
import { cleanItemName, sentItemFile } from '../item-file';
import type { ItemKind, SendOptions, SentItem } from '../types';

/** A picture that comes in leaves a margin on the page. */
const MOST_OF_PAGE = 0.9;
const PAGE_WIDTH = 1080;
const FILM_HEIGHT = 1920;

/** Also the last visit's design is an open one. At the start screen none is: what was left there must not change unseen. */
async function openDoc(): Promise<typeof IM.doc> {
  await loadView('image');
  await openLastDesign().catch(() => {});
  return byId('imEditor').hidden ? null : IM.doc;
}

export async function designToSend({ what, ret }: SendOptions = {}): Promise<SentItem | null> {
  // The one that a copy waits for was left at the start screen, too.
  const doc = (await openDoc()) ?? (ret ? IM.doc : null);
  if (!doc) {
    showToast('Open a design first.');
    return null;
  }
  endOpenDesignGestures();
  namePages();
  await imSaveNow().catch(() => {});
  const { pid } = IM;
  const name = doc.name || 'Design';
  if (what === 'video') {
    const films: Blob[] = [];
    await imExportMotion('mp4', 1, { sink: (_, file) => films.push(file) > 0 });
    const [blob] = films;
    const from = { name, key: `image:${pid}:video`, src: 'image', credits: designCredits(doc) };
    return blob ? { kind: 'video', blob, ...from } : null;
  }
  const id = (ret?.to === 'video' && ret.page) || openPageId();
  const pages = pagesOf(doc);
  const page = pages[doc.pages!.findIndex((one) => one.id === id)]!;
  const blob = await withBusy('Making the picture', async (_, signal) => {
    const canvas = await imExportCanvas(page, fittingScale(page.w, page.h));
    const picture = await encodePicture(canvas, 'image/png', 1, signal);
    // Freed now, not when garbage is collected.
    canvas.width = 0;
    return picture;
  });
  const oldKey = pages.length === 1 ? `image:${pid}` : undefined;
  return { kind: 'image', blob, name, key: `image:${pid}:${id}`, oldKey, src: 'image' };
}

/** The page that is edited, by a name that it keeps wherever it moves. */
export function openPageId(): string | undefined {
  namePages();
  return IM.doc?.pages?.[IM.doc.cur ?? 0]?.id;
}

export const hasPage = (page: string) => IM.doc?.pages?.some(({ id }) => id === page) ?? false;

/** False when the open design has no such page any more. */
export function showPage(page: string): boolean {
  if (!hasPage(page)) return false;
  if (openPageId() !== page) imGoPage(IM.doc!.pages!.findIndex(({ id }) => id === page));
  return true;
}

/** The file becomes a design of its own, and the open one is kept. False when that one stays. */
export async function openAsDesign(file: File): Promise<boolean> {
  endOpenDesignGestures();
  const before = IM.pid;
  IM.doc = null;
  await imOpenFiles([file]);
  return IM.pid !== before;
}

/** Adds a file to the open design. False when it isn't there, which the user then knows. */
export async function addToDesign(
  file: File,
  kind: ItemKind,
  name: string,
  { credit, ...src }: { credit?: string | undefined; from?: object } = {},
): Promise<boolean> {
  if (kind === 'video') return imAddVideo(file, credit);
  if (kind === 'audio') {
    imSetMusic(file, name, credit);
    Object.assign(IM.doc?.music ?? {}, src);
    scheduleDesignSave();
    return true;
  }
  const { doc } = IM;
  const layer = await imAddImageBlob(file, cleanItemName(name), { noFrame: true });
  const picture = layer && IMB.get(layer.src);
  if (!doc || !layer || !picture) return false;
  // It belongs to the step that has put it there.
  const factor = Math.min((MOST_OF_PAGE * doc.w) / picture.w, (MOST_OF_PAGE * doc.h) / picture.h, 1);
  const [w, h] = [picture.w * factor, picture.h * factor];
  Object.assign(layer, { w, h, ...centerBox(w, h, doc) });
  imAll();
  scheduleDesignSave();
  return true;
}

export async function needDesign(kind: ItemKind, name: string): Promise<boolean> {
  if (await openDoc()) return true;
  return imStartDoc(PAGE_WIDTH, kind === 'video' ? FILM_HEIGHT : PAGE_WIDTH, cleanItemName(name));
}

export async function putIntoDesign(item: SentItem, { where }: SendOptions = {}): Promise<string | null> {
  const { kind, name, key, src, credits } = item;
  const doc = await openDoc();
  const file = await withBusy('Sending to Image', () => sentItemFile(item));
  if (kind === 'image' && (where === 'new' || !doc)) {
    return (await openAsDesign(file)) ? 'Opened as a new design' : null;
  }
  if (!(await needDesign(kind, name))) return null;
  const about = { from: { key, src }, credit: credits?.join('\n') };
  if (!(await addToDesign(file, kind, name, about))) return null;
  return kind === 'audio' ? 'Set as the music of your design' : 'Added to your design';
}
