/*
 * Registers the shorts' lazily loaded hooks and a tool runner, which waits for the video wing
 * before starting one.
 */
import { arrive, toolRunners, wingParts } from '../../shell';
import { shorts } from './later';

export function addShortsRows(): void {
  wingParts.add({ id: 'auto-shorts', wing: 'video', load: () => import('./hooks') });
  toolRunners.add({
    id: 'viral',
    link: false,
    async run(parameters) {
      await arrive('video');
      await shorts.fn('startShort')(parameters?.get('f'));
    },
  });
}
