/*
 * Connects the selecting of pixels to the editor's tables of modes, tools, shortcuts, panel
 * sections and overlays, and publishes functions for page scripts. The shortcuts share the mask in
 * IM with the panel and the outline, and those that need pixels ask for it through `when`. The
 * shortcut for modes looks up its keys and label in the table of modes whenever they are read, so
 * it has no list of its own to keep up to date.
 */
import { publish, shortcutKey } from '../../../shell';
import { refreshSelectionOutline } from '../operations';
import { keyCaps } from '../panels/shortcuts';
import { IM } from '../state';
import { overlays } from '../tables/drawing';
import { rightSections } from '../tables/panels';
import { type DesignKey, designKeys, designTools, selectModes } from '../tables/tools';
import { imSetTool } from '../view/header';
import { imSelDelete, imSelToLayer } from './commands';
import { drawOutline, forgetOutline } from './outline';
import { selectionSection } from './panel';
import { imSelAll, imSelNone, imSetSel, imShapeMask, invertSelection, wandAtOnce } from './selection';
import { drawShape, SELECT_MODES, selectTool } from './tool';

/**
 * A mode without a key, such as the ellipse, is left out of the shortcut and its label.
 */
const modesWithKeys = () => selectModes.rows().filter(({ key }) => key);
const hasPixels = () => IM.selMask !== null;

/** They come before the keys for layers. */
const KEYS: readonly DesignKey[] = [
  {
    id: 'select all pixels',
    order: -20,
    keys: ['ctrl+a'],
    label: 'Select all pixels, with the Select tool',
    // This one goes by the tool, while the entries with hasPixels go by the selection, whatever
    // the tool.
    when: () => IM.tool === 'select',
    run: imSelAll,
  },
  {
    id: 'invert selection',
    order: -20,
    keys: ['ctrl+shift+i'],
    label: 'Invert the selection',
    run: invertSelection,
  },
  {
    id: 'pixels to layer',
    order: -20,
    keys: ['ctrl+j'],
    label: 'Copy the selected pixels to a new layer',
    when: hasPixels,
    run: () => imSelToLayer(false),
  },
  {
    id: 'delete pixels',
    order: -20,
    keys: ['delete', 'backspace'],
    label: 'Delete the selected pixels',
    when: hasPixels,
    run: imSelDelete,
  },
  { id: 'deselect', order: -20, keys: ['escape'], label: 'Deselect', when: hasPixels, run: imSelNone },
  {
    id: 'select mode',
    // A getter, because KEYS is built when the module loads, before installSelecting has added the
    // modes. A plain value would be read too early.
    get keys() {
      return modesWithKeys().map(({ key }) => key!);
    },
    get label() {
      const labels = modesWithKeys().map(({ label }) => label.toLowerCase());
      return `Select: ${labels.join(', ')}`;
    },
    get help() {
      return this.keys.map(keyCaps).join(' / ');
    },
    run(event) {
      // Relies on `run` being called only for one of `keys`. For any other key `find` gives
      // undefined and reading `id` throws.
      IM.selMode = selectModes.rows().find(({ key }) => key === shortcutKey(event))!.id;
      imSetTool(selectTool.id);
    },
  },
];

export function installSelecting(): void {
  // The functions in selection.ts call this operation after a change, since a mask altered in
  // place is still the same canvas and drawOutline would go on showing its old picture.
  refreshSelectionOutline.provide(forgetOutline);
  selectModes.add(...SELECT_MODES);
  designTools.add(selectTool);
  designKeys.add(...KEYS);
  rightSections.add(selectionSection);
  overlays.add(
    { id: 'outline', order: 500, draw: drawOutline },
    { id: 'selecting', order: 510, draw: drawShape },
  );
  publish('__velmoranImage', {
    imWand: wandAtOnce,
    imSetSel,
    imShapeMask,
    imSelToLayer,
    imSelDelete,
    imSelAll,
    imSelNone,
  });
}
