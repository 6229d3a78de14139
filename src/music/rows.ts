/** What the page knows of the music tools before anybody has opened one. */
import { type ViewKey, views, wing } from '../shell';
import { firstSteps } from './first-steps';
import { installProjects } from './projects/install';

const music = wing(() => import('./wing'));

/** In the order of their tabs. */
const BUILT: readonly ViewKey[] = ['keys'];

export function addMusicRows(): void {
  installProjects();
  views.add(...BUILT.map((id) => ({ id, wing: music, ...firstSteps[id] })));
}
