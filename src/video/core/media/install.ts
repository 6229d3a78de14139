/*
 * Connects the operations importMedia and vImport to the functions that do their work, and
 * publishes media functions under three names; the wiring happens when installMedia runs.
 */
import { publish } from '../../../shell';
import { importMedia, vImport } from '../operations';
import { importFiles } from './import/import-files';
import { readMedia } from './import/import-media';
import { vAddMedia } from './import/place-media';
import { MP4 } from './mp4';
import { decodeVideo } from './packets/table-packets';

export function installMedia(): void {
  importMedia.provide(readMedia);
  vImport.provide(importFiles);

  publish('__velmoran', { MP4, decodeVideo, vAddMedia });
  publish('__velmoranAI', { vImport });
  publish('__velmoranExtra', { vImport });
}
