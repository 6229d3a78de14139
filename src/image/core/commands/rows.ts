/** The editor's shortcuts and menus for layers, and the tools that only add something. */
import { clamp } from '../../../shell';
import { layerById, selectedLayers } from '../document';
import { editDesign } from '../history/undo';
import { imDraw, imRedo, imUndo, refreshPanels } from '../operations';
import { IM } from '../state';
import { pickPhotos } from '../store/pick-photos';
import { type DesignMenuRow, moreRows, stageRows } from '../tables/panels';
import { type DesignKey, type DesignTool, designKeys } from '../tables/tools';
import { startTextEdit } from '../text/inline-edit';
import { showPanel } from '../view/panels';
import { fitView, zoomAt } from '../view/stage';
import { imAddText } from './add';
import { copyDesignImage } from './clipboard';
import { imGroup, imUngroup } from './groups';
import {
  arrangeSelected,
  deleteSelected,
  duplicateSelected,
  nudgeSelected,
  selectAllLayers,
  selectLayers,
} from './layers';

/**
 * Asked again at each key press, so Delete and the arrows are held back only while nothing is
 * selected.
 */
const hasSelection = () => IM.sel.length > 0;

/**
 * Takes the wanted size unrounded and keeps it a whole number from 1 to 800. The larger-brush key
 * multiplies by 1.18 and adds 1, because a small brush would otherwise never grow: from 1 it gets
 * 2.18, rounded to 2, where 1.18 alone would round back to 1. From 100 the keys lead to 119 or 85.
 */
function resizeBrush(size: number): void {
  IM.brush.size = clamp(Math.round(size), 1, 800);
  refreshPanels();
  imDraw();
}

/**
 * Looks the pressed key up in one small table per axis; an arrow that isn't in a table gives 0
 * there. Shift+ArrowLeft gives dx -10 and dy 0. `repeat` is handed on so that nudgeSelected can
 * tell a held key from a fresh press.
 */
function nudge({ key, shiftKey, repeat }: KeyboardEvent): void {
  const step = shiftKey ? 10 : 1;
  const dx = { ArrowLeft: -step, ArrowRight: step }[key] ?? 0;
  const dy = { ArrowUp: -step, ArrowDown: step }[key] ?? 0;
  nudgeSelected(dx, dy, repeat);
}

/**
 * Only the first selected layer counts. With an empty selection, or when that layer isn't text, it
 * returns false to say that it did nothing with the key.
 */
function typeInto(): boolean {
  const layer = layerById(IM.sel[0]);
  if (layer?.type !== 'text') return false;
  startTextEdit(layer);
  return true;
}

/**
 * Lower case, as in the key names below, whereas nudge compares with the browser's own spelling,
 * such as "ArrowLeft".
 */
const ARROWS = ['arrowleft', 'arrowright', 'arrowup', 'arrowdown'];

/**
 * Some commands list two characters for one key, since Shift can change what the browser reports:
 * Ctrl+Shift+] may arrive as "]" or as "}", depending on the keyboard.
 */
const KEYS: readonly DesignKey[] = [
  { id: 'undo', keys: ['ctrl+z'], label: 'Undo', run: () => imUndo() },
  { id: 'redo', keys: ['ctrl+shift+z', 'ctrl+y'], label: 'Redo', run: () => imRedo() },
  { id: 'duplicate', keys: ['ctrl+d'], label: 'Duplicate', run: duplicateSelected },
  { id: 'select all', keys: ['ctrl+a'], label: 'Select everything', run: selectAllLayers },
  { id: 'zoom in', keys: ['ctrl+=', 'ctrl++', 'ctrl+shift++'], label: 'Zoom in', run: () => zoomAt(1.25) },
  { id: 'zoom out', keys: ['ctrl+-'], label: 'Zoom out', run: () => zoomAt(0.8) },
  { id: 'fit', keys: ['ctrl+0'], label: 'Fit to screen', run: fitView },
  { id: 'forward', keys: ['ctrl+]'], label: 'Bring forward', run: () => arrangeSelected(1) },
  {
    id: 'front',
    keys: ['ctrl+shift+]', 'ctrl+shift+}'],
    label: 'Bring to front',
    // The sign gives the direction; 1 is a single step and 2 goes all the way.
    run: () => arrangeSelected(2),
  },
  { id: 'backward', keys: ['ctrl+['], label: 'Send backward', run: () => arrangeSelected(-1) },
  { id: 'back', keys: ['ctrl+shift+[', 'ctrl+shift+{'], label: 'Send to back', run: () => arrangeSelected(-2) },
  { id: 'group', keys: ['ctrl+g'], label: 'Group', run: imGroup },
  { id: 'ungroup', keys: ['ctrl+shift+g'], label: 'Ungroup', run: imUngroup },
  { id: 'delete', keys: ['delete', 'backspace'], label: 'Delete', when: hasSelection, run: deleteSelected },
  {
    id: 'select none',
    order: 100,
    keys: ['escape'],
    label: 'Select nothing',
    run: () => {
      IM.inGroup = null;
      selectLayers([]);
    },
  },
  { id: 'type', order: 100, keys: ['enter'], label: 'Type in the selected text', run: typeInto },
  {
    id: 'space',
    keys: [' '],
    label: 'Hold to move around',
    run() {
      IM.space = true;
    },
  },
  {
    id: 'nudge',
    keys: ARROWS.flatMap((key) => [key, `shift+${key}`]),
    label: 'Move by a pixel; with Shift by ten',
    help: 'Arrows',
    when: hasSelection,
    run: nudge,
  },
  { id: 'thinner', keys: ['['], label: 'Smaller brush', run: () => resizeBrush(IM.brush.size * 0.85) },
  { id: 'thicker', keys: [']'], label: 'Larger brush', run: () => resizeBrush(IM.brush.size * 1.18 + 1) },
];

/**
 * The layers stay in the design and are only marked. The selection has to be emptied after the
 * loop, because selectedLayers reads it.
 */
function hideSelected(): void {
  editDesign(() => {
    for (const layer of selectedLayers()) layer.hidden = true;
    IM.sel = [];
  });
}

/**
 * Empties the open page only; its background and the other pages stay. On a page without layers
 * the callback returns false before it touches anything, so that an idle press doesn't count as an
 * edit.
 */
function clearPage(): void {
  editDesign((doc) => {
    if (doc.layers.length === 0) return false;
    doc.layers = [];
    IM.sel = [];
    return true;
  });
}

const MORE: readonly DesignMenuRow[] = [
  { id: 'copy image', order: 210, icon: 'copy', label: 'Copy image to clipboard', run: copyDesignImage },
  { id: 'add images', order: 300, icon: 'image', label: 'Add images…', run: pickPhotos },
  {
    id: 'clear',
    order: 2000,
    icon: 'del',
    label: 'Clear the page',
    // Without an open design the count falls back to 0, and the row is disabled as on an empty
    // page.
    enabled: () => (IM.doc?.layers.length ?? 0) > 0,
    run: clearPage,
  },
];

/** In steps of 100, for other rooms to come between. */
const STAGE: readonly DesignMenuRow[] = [
  { id: 'duplicate', order: 100, icon: 'copy', label: 'Duplicate', keys: 'Ctrl+D', run: duplicateSelected },
  { id: 'delete', order: 200, icon: 'del', label: 'Delete', keys: 'Del', run: deleteSelected },
  { id: 'front', order: 300, line: true, icon: 'fwd', label: 'Bring to front', run: () => arrangeSelected(2) },
  { id: 'back', order: 400, icon: 'back', label: 'Send to back', run: () => arrangeSelected(-2) },
  { id: 'hide', order: 500, line: true, icon: 'eyeoff', label: 'Hide', run: hideSelected },
];

/**
 * imAddText may give no layer back, and then there is nothing to type into.
 */
function addAndType(): void {
  const layer = imAddText();
  if (layer) startTextEdit(layer);
}

/**
 * installCommands doesn't register these, so whoever imports the list has to. Text is added at
 * once, while the shape tool merely opens the panel to choose from.
 */
export const ADDING_TOOLS: readonly DesignTool[] = [
  { id: 'text', order: 200, icon: 'text', title: 'Add text (T)', key: 't', run: addAndType },
  { id: 'shape', order: 300, icon: 'shape', title: 'Shapes', run: () => showPanel('design') },
];

/**
 * The lists above do nothing until this has put them into the shared tables for keys and menus.
 */
export function installCommands(): void {
  designKeys.add(...KEYS);
  moreRows.add(...MORE);
  stageRows.add(...STAGE);
}
