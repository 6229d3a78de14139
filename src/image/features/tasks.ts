/** Tasks that begin elsewhere, on the start page or with a link, and need more than the editor's core. */
import { arrive, query, showToast } from '../../shell';
import {
  IM,
  imAll,
  imDesignDialog,
  imSetTool,
  imStartDoc,
  openPhoto,
  openProperties,
  showPanel,
  useTemplateNamed,
  whereProperties,
} from '../core';
import { imAddChart } from './charts/add';
import { imAnimateAll, imPlayer } from './motion';

const FEATURE_TASKS = {
  async aiimg() {
    if (!(await imStartDoc(1080, 1080, 'AI picture'))) return;
    // On narrow windows a second call would close the panel again.
    IM.panel = '';
    showPanel('photos');
    query('#imAiQ')?.focus();
  },

  aidesign: () => imDesignDialog(),

  async chart() {
    if (!(await imStartDoc(1920, 1080, 'Chart'))) return;
    imAddChart('bar');
    openProperties(true);
    query('#imCsv')?.scrollIntoView({ block: 'nearest' });
    showToast(`Type or paste your numbers ${whereProperties()}.`);
  },

  async animate() {
    const before = IM.doc?.layers;
    await useTemplateNamed('Sale post');
    // The open design stays when it can't be saved and its owner wants to keep it.
    if (!IM.doc || IM.doc.layers === before) return;
    imAnimateAll('mix');
    IM.sel = [];
    imAll();
    imPlayer(0);
  },
} satisfies Record<string, () => unknown>;

export type FeatureTask = keyof typeof FEATURE_TASKS;

export async function startFeatureTask(task: FeatureTask): Promise<void> {
  await arrive('image');
  await FEATURE_TASKS[task]();
}

/** Generative fill, with a photo that was chosen for it. */
export async function startFill(file: File): Promise<void> {
  if (!(await openPhoto(file))) return;
  imSetTool('select');
  showToast(`Drag over the area to change, then type what should be there ${whereProperties()}.`);
}
