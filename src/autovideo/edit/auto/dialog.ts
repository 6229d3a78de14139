/** Auto edit of the open video. */
import { html } from 'lit-html';
import { isCancel, openDialog, showToast, withProgress } from '../../../shell';
import { fitPreview, UNDO_ACTION, VX, vPause, vSeek } from '../../../video/core';
import { type Missing, withoutText } from '../missing';
import { autoEditForm } from './form';
import { type AutoEditOptions, autoEditOptions, keepAutoEditOptions } from './options';
import { vAutoEditRun } from './run';

/**
 * Failures of the edit end in a toast here, so the button can start this without waiting for it.
 * Parts that couldn't be added are no failure: they come back as the result.
 */
async function run(options: AutoEditOptions): Promise<void> {
  let missing: Missing[];
  try {
    missing = await withProgress('Editing your video', ({ set }, signal) =>
      vAutoEditRun(options, { report: set, signal }),
    );
  } catch (error) {
    // Cancelling is a choice, so it gets a plain message and nothing in the console.
    if (isCancel(error)) {
      showToast('Auto edit cancelled.');
      return;
    }
    console.error('[auto edit]', error);
    showToast("Couldn't finish the edit. Check your connection and try again.", 'warn');
    return;
  }
  // By now the edited copy is in place. It may be shorter or have another shape, so the playhead
  // returns to the start before the preview is fitted.
  vSeek(0);
  fitPreview();
  if (missing.length > 0) showToast(`Your video is edited, but ${withoutText(missing)}.`, 'warn', UNDO_ACTION);
  else showToast('Your video is edited. Press play to watch it.', '', UNDO_ACTION);
}

export function vAutoEdit(): void {
  if (VX.v1.length === 0) {
    showToast('Add a video or photos first.');
    return;
  }
  vPause();
  // The form writes each choice into this one object, and the button reads the same object, so
  // nothing has to be collected at the end.
  const options = autoEditOptions();
  const dialog = openDialog({
    title: 'Auto edit',
    sub: 'Turns your raw clip into a finished short in one go. You can still change everything afterwards.',
    width: 520,
    body: () => html`${autoEditForm(options, () => dialog.update())}`,
    buttons: [
      { label: 'Cancel', onClick: (close) => close() },
      {
        label: 'Edit it for me',
        icon: 'fx_enhance',
        id: 'aeGo',
        cls: 'primary',
        // Choices are kept only here; Cancel leaves the stored ones as they were.
        onClick(close) {
          keepAutoEditOptions(options);
          close();
          void run(options);
        },
      },
    ],
  });
}
