/** Finished designs to begin with. */
import { byId, listen } from '../../../shell';
import { leftSections, leftTabs, startSections } from '../tables/panels';
import { START_TEMPLATES, TEMPLATES } from './panel';
import { imUseTemplate } from './use';

export function installTemplates(): void {
  leftTabs.add({ id: 'templates', order: 0, icon: 'tpl', label: 'Templates' });
  leftSections.add(TEMPLATES);
  startSections.add(START_TEMPLATES);
}

/** Whoever shows a template there only names its place in the list. */
export function startTemplates(): void {
  for (const id of ['imLeft', 'imStart']) {
    const take = (event: Event) => {
      const index = (event.target as Element).closest<HTMLElement>('[data-tpl]')?.dataset['tpl'];
      if (index === undefined) return;
      event.stopPropagation();
      void imUseTemplate(Number(index));
    };
    listen(byId(id), 'click', take, { capture: true });
  }
}
