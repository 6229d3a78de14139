/** What videos from text, AI pictures and Fit to audio add in the video editor. */
import { viewParts } from '../../shell';
import { videoTools } from '../../video/core';
import { installPictures } from '../pictures/install';
import { smallWay } from '../start-ways';
import { textToVideoDialog } from './later';

export function install(): void {
  const open = () => textToVideoDialog();
  videoTools.add({
    id: 'vMagicB',
    place: 'add',
    order: 500,
    menu: 'uxmCreate',
    icon: 'fx_enhance',
    label: 'Text to video',
    title: 'Make a whole video from a text prompt',
    press: open,
    dock: [50, 'From text'],
  });
  viewParts.add({
    id: 'vMagicE',
    view: 'video',
    place: 'start',
    order: 20,
    markup: () => smallWay('vMagicE', 'Make one from text', open),
  });
  installPictures();
}
