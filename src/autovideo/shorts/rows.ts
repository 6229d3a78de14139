import { wingParts } from '../../shell';

export function addShortsRows(): void {
  wingParts.add({ id: 'auto-shorts', wing: 'video', load: () => import('./hooks') });
}
