/** The panel with the settings of what is selected. */
export * from './fields';
export { listenToControls } from './input';
export { editClip, inspected, inspectedClip } from './inspected';
export { transformFields } from './motion';
export { FADE_CHOICES } from './sounds';
export { openSections } from './view';
