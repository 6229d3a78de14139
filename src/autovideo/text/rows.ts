/*
 * Lets the video wing load `./hooks` by itself, and has "text2video" open the dialog with `p` as
 * its text.
 */
import { arrive, toolRunners, wingParts } from '../../shell';
import { textToVideoDialog } from './later';

export function addTextRows(): void {
  wingParts.add({ id: 'auto-text', wing: 'video', load: () => import('./hooks') });
  toolRunners.add({
    id: 'text2video',
    link: false,
    async run(parameters) {
      await arrive('video');
      await textToVideoDialog(parameters?.get('p') ?? '');
    },
  });
}
