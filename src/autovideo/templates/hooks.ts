/** What video templates add in the video editor. */
import { later, publish } from '../../shell';
import { textMenu, videoTools } from '../../video/core';
import { STARTER_TPL, TP_ALL } from './catalogue';
import { templates } from './later';

const titles = later(() => import('../titles/dialog'));

/** Written here, since the styles themselves come with their dialog. */
const TITLE_COUNT = 66;

export function install(): void {
  // Looked up at each press, and called without whatever arguments the button may pass.
  const vTemplates = () => templates.fn('vTemplates')();
  videoTools.add({
    id: 'vTpl',
    place: 'add',
    order: 520,
    menu: 'uxmCreate',
    icon: 'tpl',
    label: 'Templates',
    title: 'Ready-made videos that you fill with your clips',
    press: vTemplates,
    dock: [1000, 'Templates'],
  });
  // The dialog of styles has its own deferred import, apart from the templates.
  textMenu.add({
    id: 'titles',
    order: 100,
    icon: 'text',
    label: `Title styles (${TITLE_COUNT})…`,
    run: titles.fn('titleStylesDialog'),
  });
  const tplApply = templates.fn('tplApply');
  // The lists come from a direct import and are there at once, while the functions go through
  // `templates`, which loads its module on demand. Both published objects share one `tplApply`.
  publish('__tpl', { TP_ALL, tplApply });
  publish('__velmoranPlus', {
    STARTER_TPL,
    vTemplates,
    tplApply,
    tplEncode: templates.fn('tplEncode'),
    tplDecode: templates.fn('tplDecode'),
    vTemplateFromProject: templates.fn('vTemplateFromProject'),
  });
}
