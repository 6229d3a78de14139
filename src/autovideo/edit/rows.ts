import { wingParts } from '../../shell';

export function addEditRows(): void {
  wingParts.add({ id: 'auto-edit', wing: 'video', load: () => import('./hooks') });
}
