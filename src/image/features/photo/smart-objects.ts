/**
 * Smart objects: a layer's picture is made from a file, which is edited as a design of its own. That design knows where
 * it belongs, so the way back outlasts a reload.
 */
import { html, render } from 'lit-html';
import * as v from 'valibot';
import { byId, icon, readSetting, Store, showToast, withBusy, writeSetting } from '../../../shell';
import {
  addBitmap,
  type DesignDocument,
  type DesignLayer,
  editDesign,
  IM,
  IMB,
  imExportCanvas,
  imGoPage,
  imOpenProject,
  imSaveNow,
  isPixelLayer,
  type LayerId,
  layerById,
  type PixelLayer,
  plainId,
  type RightSection,
  refreshHeader,
  savedDesigns,
  selectLayers,
  takeFiles,
} from '../../core';

/** Which design holds the contents of a layer, from the moment they are opened. */
const KEY = 'velmoran.contents';
const MOST_KNOWN = 100;
const contents = v.array(v.tuple([v.string(), plainId]));
const placeOf = (pid: string, layerId: LayerId) => `${pid}/${layerId}`;

function noteContents(place: string, pid: string): void {
  const others = readSetting(KEY, contents, []).filter(([other]) => other !== place);
  writeSetting(KEY, [...others, [place, pid]].slice(-MOST_KNOWN));
}

const smartOf = v.object({ own: plainId, pid: plainId, layerId: plainId, name: v.string() });

/** The design that the open one belongs to. */
function parentOf(doc: DesignDocument | null): v.InferOutput<typeof smartOf> | null {
  const read = v.safeParse(smartOf, doc?.smartOf);
  return read.success && read.output.own === IM.pid ? read.output : null;
}

const isStored = (pid: string) =>
  Store.get(savedDesigns.key(pid)).then(
    (record) => record !== undefined,
    () => false,
  );

async function editSmartObject({ id, smart }: PixelLayer): Promise<void> {
  const { doc, pid } = IM;
  if (!doc || !pid || !smart) return;
  const place = placeOf(pid, id);
  const known = smart.pid ?? readSetting(KEY, contents, []).find(([other]) => other === place)?.[1];
  const file = IMB.get(smart.id)?.blob;
  const name = smart.name || 'Smart object.psb';
  if (known && known !== pid && (await isStored(known))) {
    if (!(await imOpenProject(known))) return;
  } else if (file) {
    await takeFiles([new File([file], /\.\w+$/.test(name) ? name : `${name}.psb`, { type: file.type })]);
  } else {
    showToast("The contents of this smart object weren't saved in the file.");
    return;
  }
  const { pid: own } = IM;
  // What can't be read has been told, and the design stays.
  if (!own || own === pid) return;
  // Who closes the page before its pixels are kept gets them from the file again.
  await withBusy('Opening the contents', imSaveNow, { after: 300 });
  if (!IM.doc || IM.pid !== own) return;
  IM.doc.smartOf = { own, pid, layerId: id, name: doc.name };
  noteContents(place, own);
  refreshHeader();
  await imSaveNow();
}

/** On whatever page it is, which is shown then. */
function findLayer(id: LayerId): DesignLayer | undefined {
  const page = IM.doc?.pages?.findIndex(({ layers }) => layers.some((layer) => layer.id === id)) ?? -1;
  if (!layerById(id) && page >= 0) imGoPage(page);
  return layerById(id);
}

/** The box of a layer whose picture has got another shape: as wide as it was, around the same middle. */
function undistorted({ src, y, h }: PixelLayer, picture: HTMLCanvasElement): { y: number; h: number } {
  const before = IMB.get(src);
  const change = before ? (picture.height * before.w) / (picture.width * before.h) : 1;
  // Half a pixel more or less is no other shape.
  return Math.abs(change - 1) < 0.01 ? { y, h } : { y: y + (h - h * change) / 2, h: h * change };
}

async function updateSmartObject(): Promise<void> {
  const { doc, pid } = IM;
  const parent = parentOf(doc);
  if (!doc || !pid || !parent) return;
  try {
    await withBusy('Updating the smart object', async () => {
      if (!(await imSaveNow())) throw new Error('The contents could not be saved.');
      const picture = await imExportCanvas(doc);
      if (!(await imOpenProject(parent.pid))) throw new Error('The design could not be opened.');
      const layer = findLayer(parent.layerId);
      if (!isPixelLayer(layer) || !layer.smart) throw new Error('The layer has gone.');
      const { smart } = layer;
      editDesign(() => {
        Object.assign(layer, undistorted(layer, picture));
        Object.assign(layer, { type: 'image', src: addBitmap(picture), smart: { ...smart, pid } });
      });
      selectLayers([layer.id]);
    });
    showToast('The smart object is updated. Edit contents again any time.');
  } catch {
    showToast("Couldn't update the smart object.", 'warn');
  }
}

async function goBack(): Promise<void> {
  const { doc } = IM;
  const parent = parentOf(doc);
  if (!doc || !parent || (await imOpenProject(parent.pid)) || IM.doc !== doc) return;
  // There is nothing to go back to any more.
  if (await isStored(parent.pid)) return;
  delete doc.smartOf;
  refreshHeader();
}

export function showSmartObjectBar(): void {
  const parent = parentOf(IM.doc);
  const editor = byId('imEditor');
  let bar = editor.querySelector<HTMLElement>('.imsmartbar');
  if (!parent) {
    bar?.remove();
    return;
  }
  if (!bar) {
    bar = Object.assign(document.createElement('div'), { className: 'imsmartbar' });
    bar.setAttribute('role', 'status');
    editor.prepend(bar);
  }
  render(
    html`${icon('link')}<span>Editing a smart object from <b>${parent.name || 'your design'}</b></span>
      <button class="btn primary" id="imSmUp" @click=${updateSmartObject}>Update the design</button>
      <button class="btn" id="imSmBack" @click=${goBack}>Back</button>`,
    bar,
  );
}

export const SMART_OBJECT: RightSection = {
  id: 'smart object',
  order: 10,
  title: 'Smart object',
  when: ({ layer }) => isPixelLayer(layer ?? undefined) && Boolean((layer as PixelLayer).smart),
  body: ({ layer }) =>
    html`<button class="btn" data-im24="smart" @click=${() => editSmartObject(layer as PixelLayer)}>${icon('link')}Edit contents</button>`,
};
