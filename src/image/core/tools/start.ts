/** Tasks that begin elsewhere: on the start page, in the tool search, or with a link. */
import { arrive, byId, gently, isTouchScreen, promptText, SITE_HOST, showToast } from '../../../shell';
import { imAutoEnhance } from '../ai/enhance';
import { imUpscale } from '../ai/upscale';
import { addLayer } from '../document';
import { imAddGrid } from '../elements/add';
import { PHOTO_GRIDS } from '../elements/frames';
import { editDesign } from '../history/undo';
import { imAll, imRemoveBg, imSaveNow, imStartDoc, showDesignEditor } from '../operations';
import { IM } from '../state';
import { takeFiles } from '../store/open-files';
import { useTemplateNamed } from '../templates/find';
import type { DesignLayer } from '../types';
import { imSetTool } from '../view/header';
import { openProperties, showPanel } from '../view/panels';

/** What is done with a photo that was chosen for it. */
const PHOTO_TASKS = {
  imbg: (photo: DesignLayer) => imRemoveBg(photo),
  imerase() {
    imSetTool('magic');
    showToast('Paint over what you want gone, then let go.');
  },
  imup: (photo: DesignLayer) => imUpscale(photo, 2),
  imenhance: imAutoEnhance,
  crop: () => imSetTool('crop'),
  imedit() {
    showPanel('layers');
    // Narrow windows show one of both, and the photo's own settings matter more.
    openProperties(true);
  },
} satisfies Record<string, (photo: DesignLayer) => unknown>;

export type PhotoTask = keyof typeof PHOTO_TASKS;

/** The photo becomes a design of its own, and is selected. None when it can't be read: the open design stays then. */
export async function openPhoto(file: File): Promise<DesignLayer | null> {
  await arrive('image');
  const before = IM.pid;
  await takeFiles([file]);
  const photo = IM.doc?.layers[0];
  if (IM.pid === before || !photo) return null;
  IM.sel = [photo.id];
  imAll();
  return photo;
}

export async function startWithPhoto(task: PhotoTask, file: File): Promise<void> {
  const photo = await openPhoto(file);
  if (photo) await PHOTO_TASKS[task](photo);
}

/** "2 × 2" */
const FOUR_PHOTOS = 5;

const DESIGN_TASKS = {
  async collage() {
    if (!(await imStartDoc(1080, 1080, 'Photo collage'))) return;
    imAddGrid(PHOTO_GRIDS[FOUR_PHOTOS]![1]);
    showPanel('design');
    showToast(
      isTouchScreen()
        ? 'Tap a frame, then choose its photo under Edit.'
        : 'Drop photos on the frames, or pick a different grid on the left.',
    );
  },

  async qr() {
    if (!(await imStartDoc(1000, 1000, 'QR code'))) return;
    const { pid } = IM;
    const home = `https://${SITE_HOST}`;
    const answer = await promptText('Link or text for the QR code', 'https://', { longest: 2400 });
    if (IM.pid !== pid) return;
    // A code of the mere beginning of a link leads nowhere.
    const text = answer && answer !== 'https://' ? answer : home;
    const look = { color: '#000000', bg: '#ffffff', x: 100, y: 100, w: 800, h: 800 };
    editDesign(() => addLayer({ type: 'qr', text, name: 'QR code', ...look }));
  },

  async design() {
    await imSaveNow();
    showDesignEditor(false);
    byId('imSecTpl').scrollIntoView({ behavior: gently(), block: 'start' });
  },

  /** The editor as it was left. */
  image() {},
};

export type DesignTask = keyof typeof DESIGN_TASKS;

export async function startDesignTask(task: DesignTask): Promise<void> {
  await arrive('image');
  await DESIGN_TASKS[task]();
}

export async function startTemplate(name: string): Promise<void> {
  await arrive('image');
  await useTemplateNamed(name);
}
