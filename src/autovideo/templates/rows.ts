/*
 * Registers the editor's template parts and claims addresses that carry `t`; others pass to the
 * next handler.
 */
import { openToolFromUrl, takeFromAddress, wingParts } from '../../shell';
import { templates } from './later';

export function addTemplateRows(): void {
  wingParts.add({ id: 'auto-templates', wing: 'video', load: () => import('./hooks') });
  openToolFromUrl.extend('template links', (next) => (target) => {
    const code = target.get('t');
    // An empty `t` is still claimed.
    if (code === null) return next(target);
    takeFromAddress(target);
    void templates.fn('tplOpenLink')(code);
  });
}
