/*
 * Adds the GIF, thumbnail and chapter entries to the export menu and publishes functions under two
 * names. The dialogs come from `maker`, which a dynamic import brings in through `later`, while
 * `chapterList` and `renderFrames` are imported directly.
 */
import { gifEncoder, later, publish } from '../../../shell';
import { exportMenu } from '../../core';
import { chapterList } from './chapters';
import { renderFrames } from './frames';

/**
 * A plain import of these modules here would load them at the start.
 */
const maker = later(() => import('./maker'));

export const vExportGif = maker.fn('vExportGif');
export const vGifDialog = maker.fn('vGifDialog');
const vChapters = maker.fn('vChapters');
export const vThumbnail = maker.fn('vThumbnail');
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
