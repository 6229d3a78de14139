/** Asks for the clips that a template is made with. */
import { html, nothing } from 'lit-html';
import { whereSpeechGoes } from '../../audio/dsp';
import { icon, openDialog, pickFiles, showToast } from '../../shell';
import { vPause, vStock } from '../../video/core';
import { listeningModel } from '../listening';
import { tplApply } from './apply';
import { kindOf } from './kinds';
import { tplSummary } from './links';
import type { VideoTemplate } from './record';

const CLIPS = 'video/*,image/*';

/**
 * A template of a special kind is handled by that kind and never gets to the dialog below.
 */
export function tplUseDialog(template: VideoTemplate): void {
  const kind = kindOf(template);
  if (kind) kind.use(template);
  else askForClips(template, []);
}

/** With the files that were chosen before, if the video couldn't be made of them. */
function askForClips(template: VideoTemplate, before: readonly File[]): void {
  vPause();
  const { length: spots } = template.slots;
  const isMany = spots > 1;
  let files = before;
  // Closing the file picker without a choice keeps the files from before. Surplus files are cut
  // off: of ten files for four spots, the first four stay. A new choice replaces the old one and
  // doesn't add to it.
  const choose = async () => {
    const picked = await pickFiles({ accept: CLIPS, multiple: isMany });
    if (picked.length === 0) return;
    files = picked.slice(0, spots);
    dialog.update();
  };
  const findStock = async () => {
    dialog.close();
    // A dialog that opens takes messages away.
    await vStock('video');
    showToast('Add the clips you like, then open Templates again.');
  };
  // Without files the dialog stays open. Otherwise it closes first, and the way back opens a new
  // one with the same files, so that nobody has to choose them again.
  const make = (close: () => void) => {
    if (files.length === 0) {
      showToast('Choose your clips first.');
      return;
    }
    close();
    void tplApply(template, files, { back: () => askForClips(template, files) });
  };
  // The functions above use this constant before it is set. That works because they run only on a
  // click, when openDialog has returned; body and buttons are given as functions so that they read
  // the current files, and must not touch the dialog themselves.
  const dialog = openDialog({
    title: `Use “${template.name}”`,
    sub: tplSummary(template),
    width: 480,
    body: () => html`<p>${
      isMany
        ? `Pick up to ${spots} videos or photos. They fill the spots in order, and repeat if you pick fewer.`
        : 'Pick the video to use.'
    }</p>
      <div class="btnrow vtpick"><button class="btn ${files.length > 0 ? '' : 'primary'}" id="tuPick" @click=${choose}>${icon('insfile')}Choose files</button>
        <button class="btn" id="tuStock" @click=${findStock}>${icon('lib')}Find stock clips</button>
        <span class="muted" role="status">${files.length > 0 ? `${files.length} chosen` : 'Nothing chosen'}</span></div>
      ${template.caps ? html`<p class="hint">${whereSpeechGoes(listeningModel())}</p>` : nothing}`,
    buttons: () => [
      { label: 'Cancel', onClick: (close) => close() },
      { label: 'Make my video', cls: files.length > 0 ? 'primary' : '', onClick: make },
    ],
  });
}
