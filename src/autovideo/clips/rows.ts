import { wingParts } from '../../shell';

export function addClipRows(): void {
  wingParts.add({ id: 'auto-clips', wing: 'video', load: () => import('./hooks') });
}
