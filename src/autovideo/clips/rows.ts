/** What the page knows of the clip maker before anybody has used it. */
import { arrive, fileTakers, linkTargets, publish, toolRunners, views, wing, wingParts } from '../../shell';
import { CK } from './state';

const clips = wing(() => import('./wing'));

export function addClipRows(): void {
  views.add({
    id: 'clips',
    wing: clips,
    tip: () => 'Open a long video and Velmoran finds the best moments to turn into short clips.',
    words: 'shorts highlights',
  });
  wingParts.add({ id: 'auto-clips', wing: 'video', load: () => import('./hooks') });
  const open = clips.fn('openFiles');
  // Only what is dropped on its own view: elsewhere, videos are for the editor.
  fileTakers.add({ id: 'clips', suits: () => false, open, keepsPictures: true });
  linkTargets.add({ id: 'clips', open });
  toolRunners.add({
    id: 'clips',
    link: { view: 'clips', body: 'Choose a long video to start.' },
    async run() {
      await arrive('clips');
      await clips.fn('begin')();
    },
  });
  publish('__velmoran', { CK });
  publish('__velmoranAI', { CK_: () => CK, ckOpen: clips.fn('ckOpen') });
}
