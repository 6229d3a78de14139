/** Masters, lists for other editors, camera files and smooth copies. */
import { later, publish } from '../../../shell';
import { exportMenu, importMedia, mediaFields, vMakeProxy } from '../../core';
import { importProHook } from './camera/import';
import { proSchema } from './camera/pro-media';

/**
 * Each import stands inside a function, so a module's code runs only once that function has been
 * called, not when this one is read.
 */
const masters = later(() => import('./master/dialog'));
const edl = later(() => import('./lists/edl'));
const xml = later(() => import('./lists/export-xml'));
const smooth = later(() => import('./smooth-copy'));

export function installMasters(): void {
  mediaFields.add({ id: 'pro', schema: proSchema });
  importMedia.extend('camera files', importProHook);
  vMakeProxy.provide(smooth.fn('vMakeProxy'));
  const group = 'finishing';
  // Made once, because the menu entry and the published object below must both hand out the same
  // function.
  const vExportXML = xml.fn('vExportXML');
  exportMenu.add(
    {
      id: 'xml',
      order: 610,
      group,
      icon: 'film',
      label: 'Timeline for Premiere or Resolve (XML)…',
      // The promise is dropped on purpose with void, as the menu gets no result; messages to the
      // user have to come from vExportXML itself.
      run: () => void vExportXML(),
    },
    {
      id: 'edl',
      order: 620,
      group,
      icon: 'film',
      label: 'EDL for conforming (CMX 3600)…',
      run: () => void edl.fn('exportEdl')(),
    },
    {
      id: 'master',
      order: 630,
      group,
      icon: 'film',
      label: 'Master file (ProRes or DNxHR)…',
      run: () => void masters.fn('masterDialog')(),
    },
  );
  publish('__velmoranExtra', { vExportXML });
  publish('__velmoran', { vMakeProxy });
}
