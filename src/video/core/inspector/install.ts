/*
 * Connects the inspector to the editor. It fills the tables from which inspected() picks a panel,
 * provides the drawing behind renderInspector, and starts the listeners. The element vProps has to
 * be in the page by then, because the listeners are attached to it.
 */
import { publish } from '../../../shell';
import { renderInspector } from '../operations';
import { inspectorBlocks, inspectorPanels, inspectorSections } from '../tables';
import { applyLook } from './apply-look';
import { CLIP_BLOCKS, CLIP_SECTIONS } from './clips';
import { COLOUR_SECTIONS } from './colour';
import { listenToInspector } from './input';
import { PANELS } from './panels';
import { PROJECT_BLOCKS } from './project';
import { SOUND_SECTIONS } from './sounds';
import { TEXT_BLOCKS, TEXT_SECTIONS } from './texts';
import { showInspector } from './view';

export function installInspector(): void {
  inspectorPanels.add(...PANELS);
  inspectorSections.add(...CLIP_SECTIONS, ...COLOUR_SECTIONS, ...SOUND_SECTIONS, ...TEXT_SECTIONS);
  inspectorBlocks.add(...PROJECT_BLOCKS, ...TEXT_BLOCKS, ...CLIP_BLOCKS);
  renderInspector.provide(showInspector);
  listenToInspector();
  publish('__velmoran', { applyLook });
}
