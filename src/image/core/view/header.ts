/** The bar above the design, and the tools beside it. */
import { html, nothing, render } from 'lit-html';
import { byId, type ContextMenuItem, icon, partsAt, promptText, showContextMenu } from '../../../shell';
import { editDesign } from '../history/undo';
import { imDraw, imRedo, imSaveNow, imUndo, refreshPanels, showDesignEditor } from '../operations';
import { IM } from '../state';
import { type DesignMenuRow, headerButtons, moreRows } from '../tables/panels';
import { designTools } from '../tables/tools';
import { openProperties } from './panels';
import { fitView, zoomAt } from './stage';

/** Rows as the shell's menu takes them. */
export function menuItems(rows: readonly DesignMenuRow[]): ContextMenuItem[] {
  // Hidden rows are dropped before the index is counted, so a `line` on the first visible row puts
  // no divider at the top of the menu. `null` is that divider. Only an explicit `false` hides or
  // disables a row, so one without `shown` or `enabled` shows and can be used.
  return rows
    .filter(({ shown }) => shown?.() !== false)
    .flatMap(({ icon: name, label, keys = '', line, enabled, run }, i): ContextMenuItem[] => [
      ...(line && i > 0 ? [null] : []),
      [name, typeof label === 'function' ? label() : label, keys, () => void run(), enabled?.() !== false],
    ]);
}

/** Each hundred of their order is a group. */
function groupedRows(): DesignMenuRow[] {
  // An order of 150 is in group 1 and 210 in group 2; a row without an order is in group 0.
  const group = ({ order = 0 }: DesignMenuRow) => Math.floor(order / 100);
  // Filtered first, so that each row is compared with the one visible above it. With orders 110,
  // 150 and 210, only the last gets a line, even if a hidden row lies between.
  const rows = moreRows.rows().filter(({ shown }) => shown?.() !== false);
  return rows.map((row, i) => ({ ...row, line: i > 0 && group(row) !== group(rows[i - 1]!) }));
}

function showMoreMenu(event: Event): void {
  // `currentTarget` is the button even when its icon was clicked, and it has to be read before the
  // event is over.
  const { left, bottom } = (event.currentTarget as HTMLElement).getBoundingClientRect();
  showContextMenu(menuItems(groupedRows()), left, bottom + 4);
}

async function leaveEditor(): Promise<void> {
  // Awaited before the switch: if saving rejects, the editor stays open.
  await imSaveNow();
  showDesignEditor(false);
}

async function renameDesign(): Promise<void> {
  // Another design may be opened while the prompt waits, and the name must not land on that one.
  // An empty answer changes nothing either.
  const { pid } = IM;
  const name = await promptText('Rename design', IM.doc?.name ?? '');
  if (!name || IM.pid !== pid) return;
  editDesign((doc) => {
    doc.name = name;
  });
}

export function drawHeader(openExport: () => void): void {
  const { doc } = IM;
  // The zoom button is left empty here because `showZoom` writes its text. Undo and redo are
  // enabled by the length of their stacks at this moment, so the bar has to be drawn again when
  // those change.
  render(
    html`<button class="btn ghost" id="imBack" title="All designs" @click=${leaveEditor}>${icon('chevl')}<span class="lbl">All designs</span></button>
    <span class="sep"></span>
    <button class="vtitle" id="imDocName" title="Rename" @click=${renameDesign}>${doc?.name}</button>
    <span class="meta">${doc ? `${doc.w} × ${doc.h}` : nothing}</span><span class="grow"></span>
    <button class="btn ghost icon" id="imUndo" title="Undo (Ctrl+Z)" aria-label="Undo" ?disabled=${IM.undo.length === 0} @click=${imUndo}>${icon('undo')}</button>
    <button class="btn ghost icon" id="imRedo" title="Redo (Ctrl+Shift+Z)" aria-label="Redo" ?disabled=${IM.redo.length === 0} @click=${imRedo}>${icon('redo')}</button>
    <span class="sep"></span>
    <div class="imz">
      <button class="btn ghost icon" id="imZOut" title="Zoom out" aria-label="Zoom out" @click=${() => zoomAt(0.8)}>${icon('zout')}</button>
      <button class="btn ghost" id="imZoomV" title="Fit to screen (Ctrl+0)" @click=${fitView}></button>
      <button class="btn ghost icon" id="imZIn" title="Zoom in" aria-label="Zoom in" @click=${() => zoomAt(1.25)}>${icon('zin')}</button>
    </div>
    <span class="sep"></span>
    ${headerButtons.rows().map(({ body }) => body())}
    <button class="btn ghost icon" id="imMore" title="More" aria-label="More" aria-haspopup="menu" @click=${showMoreMenu}>${icon('dots')}</button>
    ${partsAt('image', 'export')}<button class="btn primary" id="imDl" title="Export" @click=${openExport}>${icon('export')}<span class="lbl">Export</span></button>`,
    byId('imBar'),
  );
}

/** Switches to a tool, or does what its button does at once. */
export function imSetTool(id: string): void {
  const tool = designTools.find(id);
  if (!tool) return;
  // Such a tool never becomes `IM.tool`: the one in hand stays, without being left.
  if (tool.run) {
    tool.run();
    return;
  }
  const before = designTools.find(IM.tool);
  // Runs while `IM.tool` is still the old tool, and is told which one follows. `enter` runs after
  // the change, so it finds the new one there.
  before?.leave?.(id);
  // Masks are painted with these two alone: after any other one, a brush is a brush again.
  if (id !== 'brush' && id !== 'erase') IM.opt.maskEdit = false;
  IM.tool = id;
  tool.enter?.();
  // Its settings can't stay closed: the button that ends cropping is among them.
  if (tool.panel || before?.panel) openProperties(Boolean(tool.panel));
  // Has to come before the search below, which finds the button by the `aria-pressed` that is set
  // here.
  drawTools();
  // On narrow windows the row goes on beyond its edge.
  byId('imTools').querySelector('[aria-pressed=true]')?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  refreshPanels();
  imDraw();
}

/** What a button is called without its key. */
const withoutKey = (title: string) => title.replace(/ \(.*/, '');

/**
 * Without a name of its own, a button titled "Crop (C)" is read out as "Crop". Buttons that act at
 * once get no `aria-pressed`, since they can't stay pressed.
 */
export function drawTools(): void {
  render(
    designTools.rows().map(
      ({ id, icon: sign, title, name = withoutKey(title), line, run }) =>
        html`${line ? html`<hr>` : nothing}<button class="btn icon" data-t=${id} title=${title} aria-label=${name}
          aria-pressed=${run ? nothing : IM.tool === id} @click=${() => imSetTool(id)}>${icon(sign)}</button>`,
    ),
    byId('imTools'),
  );
}
