/** Ready-made videos: found, filled with clips, kept and shared. */
export { tplApply } from './apply';
export { vTemplates } from './catalogue-dialog';
export { vTemplateFromProject } from './from-project';
export { tplDecode, tplEncode } from './links';
export { tplOpenLink } from './open-link';
