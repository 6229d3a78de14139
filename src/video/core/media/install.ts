import { arrive, fileTakers, isVideo, linkTargets, publish, showToast } from '../../../shell';
import { importMedia, vImport } from '../operations';
import { addStartTool } from '../tables';
import { importFiles } from './import/import-files';
import { readMedia } from './import/import-media';
import { vAddMedia } from './import/place-media';
import { MP4 } from './mp4';
import { decodeVideo } from './packets/table-packets';

export function installMedia(): void {
  importMedia.provide(readMedia);
  vImport.provide(importFiles);

  fileTakers.add({
    id: 'video',
    suits: (files) => files.some(isVideo),
    async open(files) {
      await arrive('video');
      await vImport(files);
    },
    keepsPictures: true,
  });
  linkTargets.add({
    id: 'video',
    async open(files) {
      await arrive('video');
      await vImport(files);
    },
  });
  addStartTool({
    id: 'vcut',
    title: 'Cut and trim a video',
    run: () => showToast('Drag the ends of the clip to trim it, or press S to split it at the playhead.'),
  });

  publish('__velmoran', { MP4, decodeVideo, vAddMedia });
  publish('__velmoranAI', { vImport });
  publish('__velmoranExtra', { vImport });
}
