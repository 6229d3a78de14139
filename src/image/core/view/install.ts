/** Brings the view to life, once. */
import { byId, isCovered, isTyping, listen } from '../../../shell';
import {
  imDraw,
  imRedo,
  imUndo,
  openLastDesign,
  refreshHeader,
  renderLeftPanel,
  renderRightPanel,
  renderStartScreen,
  showDesignEditor,
} from '../operations';
import { installGestures } from '../pointer/gestures';
import { IM } from '../state';
import { designKeys, designTools } from '../tables/tools';
import { drawHeader, drawTools, imSetTool } from './header';
import { drawLeftPanel, drawRightPanel } from './panels';
import { drawSoon, fitView, watchStage, zoomAt } from './stage';
import { drawStartScreen } from './start-screen';

function showEditor(on: boolean): void {
  byId('imEditor').hidden = !on;
  byId('imStart').hidden = on;
  // Only after the editor is shown: a hidden stage has no size to fit the page to.
  if (on) fitView();
  else void renderStartScreen();
}

/** The keys held and the letter, as the table of shortcuts writes them. */
function keyName(event: KeyboardEvent): string {
  // The order is fixed as ctrl, shift, alt, and the table has to write its keys that way. The
  // Command key counts as ctrl.
  const held = [
    event.ctrlKey || event.metaKey ? 'ctrl' : '',
    event.shiftKey ? 'shift' : '',
    event.altKey ? 'alt' : '',
  ];
  // Lower case, because Shift makes the key "Z": Ctrl+Shift+Z becomes "ctrl+shift+z".
  return [...held, event.key.toLowerCase()].filter(Boolean).join('+');
}

function pressKey(event: KeyboardEvent): void {
  // Keys belong to the editor only while it is on show with a design, nothing covers it and nobody
  // is typing.
  if (byId('view-image').hidden || byId('imEditor').hidden || !IM.doc || isCovered() || isTyping(event.target))
    return;
  const name = keyName(event);
  const row = designKeys.rows().find(({ keys, when }) => keys.includes(name) && when?.() !== false);
  if (row) {
    // A shortcut that returns `false` leaves the key to the browser, but still keeps it from
    // choosing a tool.
    if (row.run(event) !== false) event.preventDefault();
    return;
  }
  // The name includes held keys, so a tool whose key is "b" isn't chosen by Shift+B.
  const tool = designTools.rows().find(({ key }) => key === name);
  if (!tool) return;
  event.preventDefault();
  imSetTool(tool.id);
}

/**
 * Has to run before `startImageView`, which calls `refreshHeader`, filled in here.
 */
export function installImageView(): void {
  imDraw.provide(drawSoon);
  renderLeftPanel.provide(drawLeftPanel);
  renderRightPanel.provide(drawRightPanel);
  refreshHeader.provide(() => drawHeader(() => {}));
  renderStartScreen.provide(async () => drawStartScreen());
  showDesignEditor.provide(showEditor);
  designKeys.add(
    { id: 'undo', keys: ['ctrl+z'], label: 'Undo', run: imUndo },
    { id: 'redo', keys: ['ctrl+shift+z', 'ctrl+y'], label: 'Redo', run: imRedo },
    { id: 'fit', keys: ['ctrl+0'], label: 'Fit to screen', run: fitView },
    { id: 'zoom in', keys: ['ctrl+=', 'ctrl++', 'ctrl+shift++'], label: 'Zoom in', run: () => zoomAt(1.25) },
    { id: 'zoom out', keys: ['ctrl+-'], label: 'Zoom out', run: () => zoomAt(0.8) },
  );
}

/** Once the view's elements are there. */
export function startImageView(): void {
  drawTools();
  refreshHeader();
  installGestures();
  watchStage();
  listen(document, 'keydown', pressKey);
}

export async function enterImageView(): Promise<void> {
  await openLastDesign();
  // A page that was zoomed by hand keeps its place, since `zoomAt` turns `autoFit` off.
  if (IM.doc && !byId('imEditor').hidden && IM.autoFit) fitView();
}
