/** What the brand kit, B-roll and Auto edit add in the video editor. */
import { html } from 'lit-html';
import { icon, publish, viewParts } from '../../shell';
import { applyBrandToNewProject, brandCaptions, exportMenu, VX, videoTools } from '../../video/core';
import { brandNewCaptions } from './brand/caption-look';
import { brandGet, brandSet } from './brand/kit';
import { autoEditing } from './later';

export function install(): void {
  const vAutoEdit = autoEditing.fn('vAutoEdit');
  const vBrollDialog = autoEditing.fn('vBrollDialog');
  const vBatch = autoEditing.fn('vBatch');
  videoTools.add(
    {
      id: 'vAuto',
      place: 'add',
      order: 540,
      menu: 'uxmCreate',
      icon: 'fx_enhance',
      label: 'Auto edit',
      title: 'Pauses cut, reshaped, captions, B-roll and music, in one go',
      press: vAutoEdit,
      dock: [300, 'Auto edit'],
    },
    {
      id: 'vBroll',
      place: 'add',
      order: 720,
      menu: 'uxmSmart',
      icon: 'film',
      label: 'B-roll',
      title: 'Cover some moments with stock clips that match what is said',
      press: vBrollDialog,
      dock: [1400, 'B-roll'],
    },
  );
  exportMenu.add({
    id: 'batch',
    order: 530,
    group: 'batch',
    icon: 'batch',
    label: 'Batch: edit many videos…',
    run: () => void vBatch(),
  });
  // Export can't be pressed yet, and nothing needs to be open for it.
  viewParts.add({
    id: 'vBatchS',
    view: 'video',
    place: 'sample',
    order: 20,
    markup: () =>
      html`<button class="btn ghost" @click=${() => void vBatch()}>${icon('batch')}Edit many videos at once</button>`,
  });
  applyBrandToNewProject.provide(async () => {
    // Most people have none: nothing is loaded for them.
    if (brandGet().auto) await autoEditing.fn('brandNewProject')();
  });
  brandCaptions.extend('brand kit', (next) => (captions) => {
    next(captions);
    brandNewCaptions(captions, VX);
  });
  publish('__velmoranPlus', {
    brandGet,
    brandSet,
    vBrandKit: autoEditing.fn('vBrandKit'),
    vApplyBrand: autoEditing.fn('vApplyBrand'),
    brollPicks: autoEditing.fn('brollPicks'),
    vAutoBroll: autoEditing.fn('vAutoBroll'),
    vBrollDialog,
    vAutoEditRun: autoEditing.fn('vAutoEditRun'),
    vAutoEdit,
    vBatch,
  });
}
