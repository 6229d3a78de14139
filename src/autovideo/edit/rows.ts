/*
 * Makes the editing tools reachable before their code is loaded: as a part of the video wing, as
 * two start tools, and as the brand kit's dialog, which the library and the tool runner share.
 */
import { openBrandKit } from '../../library';
import { toolRunners, wingParts } from '../../shell';
import { addStartTool } from '../../video/core';
import { autoEditing } from './later';

export function addEditRows(): void {
  wingParts.add({ id: 'auto-edit', wing: 'video', load: () => import('./hooks') });
  addStartTool(
    { id: 'auto', title: 'Edit a video automatically', run: autoEditing.fn('vAutoEdit') },
    { id: 'broll', title: 'Add B-roll to a video', run: autoEditing.fn('vBrollDialog') },
  );
  // Here, since the library shows its tab in every editor.
  openBrandKit.provide(autoEditing.fn('vBrandKit'));
  toolRunners.add({ id: 'brand', run: openBrandKit, link: false });
}
