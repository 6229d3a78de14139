import { wingParts } from '../../shell';

export function addTemplateRows(): void {
  wingParts.add({ id: 'auto-templates', wing: 'video', load: () => import('./hooks') });
}
