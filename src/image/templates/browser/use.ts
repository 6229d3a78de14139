/** Begins designs from templates, and draws how they will look. */
import { byId, withBusy } from '../../../shell';
import {
  type BuiltPage,
  type DesignTemplate,
  editDesign,
  IM,
  imAll,
  imRender,
  imStartDoc,
  imTplBuild,
  loadTemplates,
  pageReady,
  scheduleDesignSave,
} from '../../core';

/** Built twice: lines break where they should only once the fonts are there. */
async function buildReady(template: DesignTemplate): Promise<BuiltPage> {
  const [, , w, h] = template;
  await pageReady(imTplBuild(template, w, h));
  return imTplBuild(template, w, h);
}

const PREPARING_SHOWN_MS = 300;

/** Of two presses in a row the second counts. */
let latest = 0;

/** An empty page of that size, which the user looks at, takes the template; else it begins a design. */
export async function useTemplate(index: number): Promise<void> {
  const template = (await loadTemplates())[index];
  if (!template) return;
  const [name, , w, h] = template;
  const own = ++latest;
  const page = await withBusy('Preparing the template', () => buildReady(template), {
    after: PREPARING_SHOWN_MS,
  });
  if (own !== latest) return;
  const { bg, layers } = page;
  const { doc } = IM;
  const isFree = doc?.layers.length === 0 && doc.w === w && doc.h === h && !byId('imEditor').hidden;
  if (isFree) {
    editDesign((open) => Object.assign(open, { name, bg, layers }));
    return;
  }
  if (!(await imStartDoc(w, h, name)) || !IM.doc) return;
  Object.assign(IM.doc, { bg, layers });
  imAll();
  scheduleDesignSave();
}

function draw(canvas: HTMLCanvasElement, [, , w, h]: DesignTemplate, page: BuiltPage): void {
  const scale = Math.min(canvas.width / w, canvas.height / h);
  const context = canvas.getContext('2d')!;
  context.resetTransform();
  context.clearRect(0, 0, canvas.width, canvas.height);
  context.save();
  context.translate((canvas.width - w * scale) / 2, (canvas.height - h * scale) / 2);
  context.scale(scale, scale);
  context.beginPath();
  context.rect(0, 0, w, h);
  context.clip();
  // Nothing of it is worth keeping for the next frame of the open design.
  imRender(context, { w, h, ...page }, { scale, full: true });
  context.restore();
}

/** Draws it as large as the canvas allows, and better ones when fonts have come. */
export function drawThumb(canvas: HTMLCanvasElement, template: DesignTemplate): void {
  const [, , w, h] = template;
  draw(canvas, template, imTplBuild(template, w, h));
  void buildReady(template).then((page) => draw(canvas, template, page));
}
