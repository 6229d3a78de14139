import { wingParts } from '../../shell';

export function addTextRows(): void {
  wingParts.add({ id: 'auto-text', wing: 'video', load: () => import('./hooks') });
}
