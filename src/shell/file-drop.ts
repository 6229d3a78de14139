/** Files dropped anywhere on the window go to the editor that shows, or to the one that suits them. */

import { listen } from '../base';
import { currentView, type ViewKey } from './current-view';
import { takerOfDialog } from './dialog';
import { type FileTaker, fileTakers, isPicture } from './files-in';
import { layers } from './layers';
import { openProjectFile } from './project-files';
import type { Table } from './table';

/** Enters and leaves nest: each element that the pointer crosses tells of both. */
let depth = 0;
let layer: HTMLElement | null = null;

function hideLayer(): void {
  depth = 0;
  layer?.remove();
  layer = null;
}

function showLayer(): void {
  if (layer) return;
  layer = document.createElement('div');
  layer.className = 'drop';
  layer.textContent = 'Drop to open';
  document.body.append(layer);
}

/** Who takes files that are dropped while this view shows. */
export function takerOfDrop(
  files: readonly File[],
  view: ViewKey,
  takers: Table<FileTaker> = fileTakers,
): FileTaker | undefined {
  const owner = takers.rows().find((row) => files.every((file) => row.claims?.(file)));
  if (owner) return owner;
  const here = takers.find(view);
  const suits = () => takers.rows().find((row) => row.suits(files, 'dropped'));
  if (files.every(isPicture) && !here?.keepsPictures) return suits();
  if (here) return here;
  return view === 'home' ? suits() : takers.find('audio');
}

/** Jobs and dialogs that cover the page read what the editor holds, which must not change under them. */
const takesNone = () => layers.busy !== null || (layers.dialog !== null && !takerOfDialog());

async function dropFiles(files: File[]): Promise<void> {
  const [first, ...more] = files;
  if (!first || takesNone()) return;
  const dialog = takerOfDialog();
  if (dialog) {
    dialog(files);
    return;
  }
  // A project has an editor of its own, whatever shows.
  if (more.length === 0 && (await openProjectFile(first))) return;
  const view = currentView();
  const taker = takerOfDrop(files, view);
  if (taker?.id === view && taker.drop) void taker.drop(files);
  else void taker?.open(files, 'dropped');
}

export function installFileDrop(): void {
  const withFiles = (run: (event: DragEvent, transfer: DataTransfer) => void) => (event: Event) => {
    const drag = event as DragEvent;
    if (drag.dataTransfer?.types.includes('Files')) run(drag, drag.dataTransfer);
  };
  listen(
    window,
    'dragenter',
    withFiles((event) => {
      event.preventDefault();
      depth++;
      if (!takesNone()) showLayer();
    }),
  );
  listen(
    window,
    'dragover',
    withFiles((event, transfer) => {
      // An element that takes drops itself has already said so.
      if (takesNone() && !event.defaultPrevented) transfer.dropEffect = 'none';
      event.preventDefault();
    }),
  );
  listen(
    window,
    'dragleave',
    withFiles(() => {
      depth = Math.max(0, depth - 1);
      if (depth === 0) hideLayer();
    }),
  );
  listen(
    window,
    'drop',
    withFiles((event, transfer) => {
      hideLayer();
      // An element that takes drops itself has already done so.
      if (event.defaultPrevented) return;
      event.preventDefault();
      void dropFiles([...transfer.files]);
    }),
  );
}
