/** Where people look for a template, and what happens when they take one. */
import {
  imUseTemplate,
  leftSections,
  leftTabs,
  renderTemplatesPanel,
  startSections,
  tplThumb,
} from '../../core';
import { drawGrid, START_TEMPLATES, TEMPLATES } from './grid';
import { drawThumb, useTemplate } from './use';

export function installTemplateBrowser(): void {
  tplThumb.provide(drawThumb);
  imUseTemplate.provide(useTemplate);
  renderTemplatesPanel.provide((into, options) => void drawGrid(into, options));
  leftTabs.add({ id: 'templates', order: 0, icon: 'tpl', label: 'Templates' });
  leftSections.add(TEMPLATES);
  startSections.add(START_TEMPLATES);
}
