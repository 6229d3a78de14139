/** What the brand kit, B-roll and Auto edit add in the video editor. */
import { html } from 'lit-html';
import type { TimedWord } from '../../audio/dsp';
import { icon, publish, type ScriptProgress, viewParts, workForScript } from '../../shell';
import { applyBrandToNewProject, brandCaptions, exportMenu, VX, videoTools } from '../../video/core';
import type { AutoEditOptions } from './auto/options';
import { brandNewCaptions } from './brand/caption-look';
import { brandGet, brandSet } from './brand/kit';
import type { BrollOptions } from './broll/add';
import { autoEditing } from './later';

/** What page scripts don't name isn't done. */
const NO_EDIT: AutoEditOptions = {
  pauses: false,
  caps: '',
  shape: 'keep',
  music: 'none',
  broll: false,
  brand: false,
  lufs: false,
};

/**
 * Adds the buttons, menu entries and hooks once the video wing loads this. Most actions are taken
 * from `autoEditing` by name, so a name here must match an export of `./index`. The kit and the
 * caption look are imported directly, as they are needed without waiting.
 */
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
    order: 210,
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
  // Whoever starts a new project waits for the brand, as the promise is passed on.
  applyBrandToNewProject.provide(async () => {
    // Most people have none: nothing is loaded for them.
    if (brandGet().auto) await autoEditing.fn('brandNewProject')();
  });
  // `next` goes first, so that the kit's look is laid over what the others have set and isn't
  // overwritten by them.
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
    // Page scripts cancel with a function and the editor with a signal: `isCancelled` is taken out
    // of the options, and `workForScript` gives a signal in its place.
    vAutoBroll: (
      words: readonly TimedWord[],
      { isCancelled, ...options }: BrollOptions & { isCancelled?: () => boolean } = {},
      progress?: ScriptProgress,
    ) =>
      workForScript(progress, isCancelled, (report, signal) =>
        autoEditing.fn('vAutoBroll')(words, options, { report, signal }),
      ),
    vBrollDialog,
    // Given options win over `NO_EDIT`: `{ broll: true }` adds clips and leaves pauses, captions
    // and shape alone. Here `isCancelled` is the third argument, not an option.
    vAutoEditRun: (options: Partial<AutoEditOptions>, progress?: ScriptProgress, isCancelled?: () => boolean) =>
      workForScript(progress, isCancelled, (report, signal) =>
        autoEditing.fn('vAutoEditRun')({ ...NO_EDIT, ...options }, { report, signal }),
      ),
    vAutoEdit,
    vBatch,
  });
}
