/** AI pictures and Fit to audio in the video editor. */
import { html } from 'lit-html';
import { icon, later, viewParts } from '../../shell';
import { VX, vImport, videoTools } from '../../video/core';
import { smallWay } from '../start-ways';
import { fitHint, fitToAudio } from './fit-to-audio';

/**
 * Behind a dynamic import, so the dialog's code can load apart from this module, which the editor
 * needs from the start.
 */
const picture = later(() => import('./dialog'));

const LABEL = 'AI picture or song cover';

export function installPictures(): void {
  const make = picture.fn('aiPictureDialog');
  videoTools.add(
    {
      id: 'vAiPic',
      place: 'add',
      order: 530,
      menu: 'uxmCreate',
      icon: 'image',
      label: 'AI picture',
      title: 'Make a picture with AI, like a cover for your song',
      press: make,
      dock: [1850, 'AI picture'],
    },
    {
      id: 'vFitA',
      place: 'add',
      order: 640,
      menu: 'uxmSound',
      icon: 'fit',
      label: 'Fit to audio',
      title: 'Make the video exactly as long as the song or other audio',
      press: fitToAudio,
      // An intro or outro alone counts as a clip here too; a press then ends with the message for
      // 'novisual', because fitPlan() leaves those out.
      enabled: () => VX.audio.length > 0 && VX.v1.length > 0,
    },
  );
  viewParts.add(
    {
      id: 'vAiPicE',
      view: 'video',
      place: 'start',
      order: 30,
      markup: () => smallWay('vAiPicE', LABEL, make),
    },
    {
      id: 'vAiPicS',
      view: 'video',
      place: 'sample',
      markup: () => html`<button class="btn ghost" @click=${make}>${icon('image')}${LABEL}</button>`,
    },
  );
  // The hint waits for the whole import, since fitPlan() can measure just what already lies on the
  // tracks. An import that fails skips the hint and passes its error on.
  vImport.extend('fit to audio', (next) => async (...given) => {
    await next(...given);
    try {
      fitHint();
    } catch (error) {
      // The files are in all the same.
      console.error('[fit to audio]', error);
    }
  });
}
