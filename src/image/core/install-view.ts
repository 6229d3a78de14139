/** Brings the view to life, once. */

import {
  belongsToControl,
  byId,
  giveKeysBack,
  isCovered,
  isTyping,
  listen,
  shortcutKey,
  showContextMenu,
} from '../../shell';
import { startBrand } from './brand/install';
import { startClipboard } from './commands/clipboard';
import { withGroup } from './commands/groups';
import { selectLayers } from './commands/layers';
import { installCommands } from './commands/rows';
import { startFrameDrops } from './elements/fill-frame';
import { imExportDialog } from './export/dialog';
import { imHit, screenToDoc } from './geometry';
import { followHand } from './history/live-edit';
import {
  imDraw,
  refreshHeader,
  renderLeftPanel,
  renderRightPanel,
  renderStartScreen,
  showDesignEditor,
} from './operations';
import { installGestures, isDragging } from './pointer/gestures';
import { startHand } from './pointer/hand';
import { installPointerTools } from './pointer/install';
import { IM } from './state';
import { openLastDesign } from './store/open';
import { overlays } from './tables/drawing';
import { stageRows } from './tables/panels';
import { designKeys, designTools } from './tables/tools';
import { redrawWithFonts } from './text/fonts';
import { placeTextEditor, startInlineEdit, typeOverWords } from './text/inline-edit';
import { drawHeader, drawTools, imSetTool, menuItems } from './view/header';
import { installOverlays } from './view/overlays';
import { drawLeftPanel, drawRightPanel, uncoverPage } from './view/panels';
import { drawSoon, fitView, viewCanvas, watchStage } from './view/stage';
import { drawStartScreen } from './view/start-screen';

/**
 * Swaps the editor and the start screen, so that exactly one of the two shows. The tool falls back
 * to move only when the editor was hidden; opening another design from within the editor leaves
 * the tool as it is.
 */
function showEditor(on: boolean): void {
  // Whoever opens a design looks at it first: a brush kept from another one would draw on it.
  if (on && byId('imEditor').hidden) imSetTool('move');
  // Only now, because the check above must still see how things were before this call.
  byId('imEditor').hidden = !on;
  byId('imStart').hidden = on;
  // The fit comes after the editor is shown, as an element that is not displayed has no size to
  // measure.
  if (on) fitView();
  else void renderStartScreen();
}

/** The keys held and the letter, as the table of shortcuts writes them. */
function keyName(event: KeyboardEvent): string {
  const held = [
    event.ctrlKey || event.metaKey ? 'ctrl' : '',
    event.shiftKey ? 'shift' : '',
    event.altKey ? 'alt' : '',
  ];
  // Modifiers come in a fixed order, whichever was pressed first: Shift, then Ctrl, with a key
  // that reads 'z' gives 'ctrl+shift+z'. The command key counts as ctrl.
  return [...held, shortcutKey(event)].filter(Boolean).join('+');
}

/** What can be done with the layer under the pointer. */
function showStageMenu(event: MouseEvent): void {
  // Comes before the check for a drag, so the browser's own menu stays away during one too.
  event.preventDefault();
  if (isDragging()) return;
  const { left, top } = viewCanvas().getBoundingClientRect();
  const layer = imHit(...screenToDoc(event.clientX - left, event.clientY - top));
  // A layer that is already selected keeps the whole selection, so the menu acts on all of it.
  // Over an empty spot the selection stays, and the menu still opens for it.
  if (layer && !IM.sel.includes(layer.id)) selectLayers(withGroup(layer));
  if (IM.sel.length > 0) showContextMenu(menuItems(stageRows.rows()), event.clientX, event.clientY);
}

function pressKey(event: KeyboardEvent): void {
  if (byId('view-image').hidden || byId('imEditor').hidden || !IM.doc || isCovered()) return;
  // typeOverWords goes last, as it may use up the key: fields and controls have had their claim by
  // then.
  if (isTyping(event.target) || belongsToControl(event) || typeOverWords(event)) return;
  const name = keyName(event);
  // A row without a condition counts as allowed; only an answer of false rules it out. The first
  // row that fits wins.
  const row = designKeys.rows().find(({ keys, when }) => keys.includes(name) && when?.() !== false);
  if (row) {
    // A command that answers false leaves the key to the browser, but no tool is tried after it.
    if (row.run(event) !== false) event.preventDefault();
    return;
  }
  // The whole name is compared, so a tool with the key 'b' does not answer to 'shift+b'.
  const tool = designTools.rows().find(({ key }) => key === name);
  if (!tool) return;
  event.preventDefault();
  imSetTool(tool.id);
}

export function installImageView(): void {
  imDraw.provide(drawSoon);
  renderLeftPanel.provide(drawLeftPanel);
  renderRightPanel.provide(drawRightPanel);
  refreshHeader.provide(() => drawHeader(imExportDialog));
  // Wrapped to answer a promise, whatever drawing the screen returns.
  renderStartScreen.provide(async () => drawStartScreen());
  showDesignEditor.provide(showEditor);
  installOverlays();
  overlays.add({ id: 'typing', draw: placeTextEditor });
  installPointerTools();
  installCommands();
}

/** Once the view's elements are there. */
export function startImageView(): void {
  drawTools();
  refreshHeader();
  // Two fingers are seen before the tools see them.
  startHand();
  installGestures();
  startInlineEdit();
  startClipboard();
  watchStage();
  startFrameDrops();
  startBrand();
  listen(viewCanvas(), 'contextmenu', showStageMenu);
  listen(viewCanvas(), 'pointerdown', uncoverPage);
  followHand(byId('imRight'));
  listen(document, 'keydown', pressKey);
  giveKeysBack(byId('view-image'));
  // Words drawn on a canvas do not change by themselves when their font arrives.
  listen(document.fonts, 'loadingdone', redrawWithFonts);
}

export async function enterImageView(): Promise<void> {
  await openLastDesign();
  // Checked after the wait, since opening may have brought a design or left the start screen
  // showing.
  if (IM.doc && !byId('imEditor').hidden && IM.autoFit) fitView();
}
