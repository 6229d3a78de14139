import { gifEncoder, later, publish } from '../../../shell';
import { addStartTool, exportMenu } from '../../core';
import { chapterList } from './chapters';
import { renderFrames } from './frames';

const maker = later(() => import('./maker'));

export const vExportGif = maker.fn('vExportGif');
const vGifDialog = maker.fn('vGifDialog');
const vChapters = maker.fn('vChapters');
const vThumbnail = maker.fn('vThumbnail');
const thMask = maker.fn('thMask');

export function installStills(): void {
  exportMenu.add(
    { id: 'gif', order: 500, group: 'stills', icon: 'export', label: 'GIF…', run: () => void vGifDialog() },
    {
      id: 'thumbnail',
      order: 510,
      group: 'stills',
      icon: 'camera',
      label: 'Thumbnail…',
      run: () => void vThumbnail(),
    },
    {
      id: 'chapters',
      order: 520,
      group: 'stills',
      icon: 'flag',
      label: 'YouTube chapters…',
      run: () => void vChapters(),
    },
  );
  addStartTool(
    { id: 'gif', title: 'Turn a video into a GIF', run: vGifDialog },
    { id: 'thumb', title: 'Make a thumbnail', run: vThumbnail },
  );
  publish('__velmoran', {
    gifEncoder,
    renderFrames,
    vExportGif,
    vGifDialog,
    chapterList,
    vChapters,
    vThumbnail,
  });
  publish('__velmoranPlus', { vThumbnail, thMask });
}
