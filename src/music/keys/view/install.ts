/** Joins the view to the song. */
import { byId, currentView, drawView, giveKeysBack } from '../../../shell';
import { ksDrawGrid, ksRenderPartsBar, ksShowPlaying, ksSyncUi } from '../operations';
import { ksLoadSaved, startEmptySong } from '../song';
import { drawRoll } from './drawing';

function drawControls(): void {
  if (currentView() === 'keys') drawView('keys');
}

function drawAll(): void {
  drawControls();
  ksDrawGrid();
}

export function installKeysView(): void {
  ksDrawGrid.provide(drawRoll);
  ksSyncUi.provide(drawAll);
  ksRenderPartsBar.provide(drawControls);
  ksShowPlaying.provide(drawControls);
  giveKeysBack(byId('view-keys'));
  if (!ksLoadSaved()) startEmptySong();
}

let watched: Element | null = null;

/** Other rooms write into the song, so each visit begins with what it is now. */
export function enterKeysView(): void {
  ksSyncUi();
  const scroller = byId('ksScroll');
  if (watched === scroller) return;
  watched = scroller;
  new ResizeObserver(() => ksDrawGrid()).observe(scroller);
}
